import type { Database } from "better-sqlite3";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { statementCache } from "../engine/statements";

const SALES = "pos_completed_orders";
const MOVES = "pos_stock_moves";

/** The day that a return was made on; the time of an older one can be a day off here. */
const RETURN_DAY = `coalesce(nullif(payload ->> '$.businessDate', ''), payload ->> '$.time', payload ->> '$.date')`;

/** The first and the last day of a period; an open end lies beyond those of any shop. */
export const daysOf = ({ from, to }: ReportPeriod): ReportPeriod => ({
  from: from || "0001-01-01",
  to: to || "9998-12-31",
});

/** Where the records of a period stand, in the order of their lists. An empty day leaves its end open. */
export function reportedRows(connection: Database) {
  const column = statementCache(connection, (statement) => statement.pluck());
  const rows = (sql: string, values: object) => column(sql).all({ ...values }) as number[];
  /** Without the few rows that have no day: to look at the day of all others would take several times as long. */
  const without = (undated: readonly number[], all: readonly number[]) => {
    const left = new Set(undated);
    return left.size === 0 ? all : all.filter((row) => !left.has(row));
  };

  return {
    sales(period: ReportPeriod): readonly number[] {
      const values = { key: SALES, ...daysOf(period) };
      const dated = `source_key = @key AND business_date BETWEEN @from AND @to`;
      const undated = `source_key = @key AND business_date IS NULL`;
      const day = "ifnull(payload ->> '$.date', '')";
      if (!period.from && !period.to) {
        return without(
          rows(`SELECT rowid FROM sales WHERE ${undated} AND ${day} = ''`, { key: SALES }),
          rows("SELECT rowid FROM sales WHERE source_key = @key ORDER BY position", { key: SALES }),
        );
      }
      return rows(
        `SELECT row FROM (
           SELECT rowid AS row, position FROM sales WHERE ${dated}
           UNION ALL SELECT rowid, position FROM sales WHERE ${undated} AND ${day} BETWEEN @from AND @to
         ) ORDER BY position`,
        values,
      );
    },

    /** The few without a business date: they have come from elsewhere. */
    undatedSales: (): number[] =>
      rows("SELECT rowid FROM sales WHERE source_key = @key AND business_date IS NULL", { key: SALES }),

    salesWithIds: (ids: readonly string[]): number[] =>
      rows(
        `SELECT sales.rowid FROM json_each(@ids) AS wanted CROSS JOIN sales ON sales.id = '${SALES}:' || wanted.value`,
        { ids: JSON.stringify(ids) },
      ),

    /** Those that were made or settled in the period. */
    returns: (period: ReportPeriod): number[] =>
      rows(
        `SELECT rowid FROM sale_returns WHERE source_key = 'pos_returns' AND (
           ${RETURN_DAY} >= date(@from, '-1 day') AND ${RETURN_DAY} < date(@to, '+2 days')
           OR payload ->> '$.exchangeSettledDate' BETWEEN @from AND @to)
         ORDER BY position`,
        daysOf(period),
      ),

    /** Those of the sales of the period. */
    givenBack: (period: ReportPeriod): number[] =>
      rows(
        `SELECT record.rowid FROM sale_returns AS record
         CROSS JOIN sales ON sales.id = '${SALES}:' || original_order_id
         WHERE record.source_key = 'pos_returns' AND coalesce(business_date, '') BETWEEN @from AND @to
         ORDER BY record.position`,
        daysOf(period),
      ),

    moves(period: ReportPeriod, productId?: string): readonly number[] {
      const ofList = "source_key = @key";
      const values = { key: MOVES, ...daysOf(period), ...(productId && { variant: `pos_variants:${productId}` }) };
      if (productId || period.from || period.to) {
        const driven = productId ? "variant_id = @variant AND +date" : "date";
        return rows(
          `SELECT rowid FROM stock_moves WHERE ${driven} BETWEEN @from AND @to AND +${ofList} ORDER BY position`,
          values,
        );
      }
      return without(
        rows(`SELECT rowid FROM stock_moves WHERE (date IS NULL OR date = '') AND +${ofList}`, { key: MOVES }),
        rows(`SELECT rowid FROM stock_moves WHERE ${ofList} ORDER BY position`, { key: MOVES }),
      );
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
