import type { Database } from "better-sqlite3";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { statementCache } from "../engine/statements";

const SALES = "pos_completed_orders";
const MOVES = "pos_stock_moves";

/** The day that a return was made on; the time of an older one can be a day off here. */
const RETURN_DAY = `coalesce(nullif(payload ->> '$.businessDate', ''), payload ->> '$.time', payload ->> '$.date')`;

/** Where the records of a period stand, in the order of their lists. An empty day leaves its end open. */
export function reportedRows(connection: Database) {
  const column = statementCache(connection, (statement) => statement.pluck());
  const rows = (sql: string, values: object) => column(sql).all({ ...values }) as number[];
  /** Beyond any day. */
  const ends = ({ from, to }: ReportPeriod) => ({ from, to: to || "~" });

  return {
    sales(period: ReportPeriod): number[] {
      if (!period.from && !period.to) {
        return rows("SELECT rowid FROM sales WHERE source_key = @key ORDER BY position", { key: SALES });
      }
      return rows(
        `SELECT row FROM (
           SELECT rowid AS row, position FROM sales
           WHERE source_key = @key AND business_date BETWEEN @from AND @to
           UNION ALL
           SELECT rowid, position FROM sales WHERE source_key = @key AND business_date IS NULL
         ) ORDER BY position`,
        { key: SALES, ...ends(period) },
      );
    },

    salesWithIds: (ids: readonly string[]): number[] =>
      rows(
        `SELECT sales.rowid FROM json_each(@ids) AS wanted CROSS JOIN sales ON sales.id = '${SALES}:' || wanted.value`,
        { ids: JSON.stringify(ids) },
      ),

    /** Those that were made in the period. */
    returns: (period: ReportPeriod): number[] =>
      rows(
        `SELECT rowid FROM sale_returns WHERE source_key = 'pos_returns'
         AND ${RETURN_DAY} >= coalesce(date(@from, '-1 day'), '') AND ${RETURN_DAY} < coalesce(date(@to, '+2 days'), '~')
         ORDER BY position`,
        ends(period),
      ),

    /** Those of the sales of the period. */
    givenBack: (period: ReportPeriod): number[] =>
      rows(
        `SELECT record.rowid FROM sale_returns AS record
         CROSS JOIN sales ON sales.id = '${SALES}:' || original_order_id
         WHERE record.source_key = 'pos_returns' AND coalesce(business_date, '') BETWEEN @from AND @to
         ORDER BY record.position`,
        ends(period),
      ),

    moves(period: ReportPeriod): number[] {
      const isOpen = !period.from && !period.to;
      return rows(
        `SELECT rowid FROM stock_moves
         WHERE ${isOpen ? "" : "date BETWEEN @from AND @to AND +"}source_key = @key ORDER BY position`,
        isOpen ? { key: MOVES } : { key: MOVES, ...ends(period) },
      );
    },

    soldDays(): ReportPeriod {
      const day = (end: "min" | "max") =>
        (column(`SELECT ${end}(business_date) FROM sales WHERE source_key = ?`).get(SALES) as string | null) ?? "";
      return { from: day("min"), to: day("max") };
    },

    /** The accounts of these customers. */
    customerLedger: (ids: readonly string[]): number[] =>
      rows(
        `SELECT rowid FROM ledger WHERE party_type = 'customer'
         AND party_id IN (SELECT 'pos_customers:' || value FROM json_each(@ids))`,
        { ids: JSON.stringify(ids) },
      ),
  };
}
