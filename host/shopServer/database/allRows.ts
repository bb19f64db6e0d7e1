import type { QueryResultRow } from "pg";

export type Query = <Row extends QueryResultRow>(sql: string) => Promise<Row[]>;

const PAGE = 2_000;

/** Whatever a question finds, some rows at a time. To be asked in a transaction, one question after the other. */
export async function* allRows<Row extends QueryResultRow>(query: Query, select: string): AsyncGenerator<Row[]> {
  await query(`DECLARE all_rows NO SCROLL CURSOR FOR ${select}`);
  for (;;) {
    const rows = await query<Row>(`FETCH ${PAGE} FROM all_rows`);
    if (rows.length === 0) break;
    yield rows;
  }
  await query("CLOSE all_rows");
}
