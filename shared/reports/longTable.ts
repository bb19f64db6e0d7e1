/** Rows that can be too many for a list: whoever needs some of them takes those. A list is one too. */
export interface LongTable<Row> extends Iterable<Row> {
  readonly length: number;
  slice(start: number, end: number): Row[];
}

/** A table that is read row by row, and not a list. */
export const isLong = <Row>(rows: Iterable<Row>): rows is LongTable<Row> => !Array.isArray(rows) && "slice" in rows;
