import type { Database } from "better-sqlite3";

/** The ids of the variants that have run out or are about to. */
export const lowStock = (connection: Database) => (): string[] => {
  const rows = connection
    .prepare<[], string>("SELECT variant_id FROM stock WHERE quantity <= 0 OR quantity <= low_stock_limit")
    .pluck()
    .all();
  return rows.map((row) => row.slice(row.indexOf(":") + 1));
};
