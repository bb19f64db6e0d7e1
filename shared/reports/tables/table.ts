import { isLong } from "../longTable";
import type { ReportCell, Table } from "../reportFile";

/** The titles of a table with what stands below each. */
export type Columns<Row> = readonly (readonly [title: string, cell: (row: Row) => ReportCell])[];

/** A table whose cells are worked out as they are taken. Of one that is long, only those that are taken ever are. */
export function tableOf<Row>(columns: Columns<Row>, rows: Iterable<Row>): Table {
  const cellsOf = (row: Row) => columns.map(([, cell]) => cell(row));
  const cells = {
    *[Symbol.iterator]() {
      for (const row of rows) yield cellsOf(row);
    },
  };
  const long = isLong(rows) && {
    length: rows.length,
    slice: (start: number, end: number) => rows.slice(start, end).map(cellsOf),
  };
  return { columns: columns.map(([title]) => title), rows: long ? Object.assign(cells, long) : cells };
}
