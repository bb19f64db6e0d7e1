import type { Database } from "better-sqlite3";
import type { DayCost, DaySales, GoodsSold, PaidSale } from "../../../shared/reports/figures/reportRecords";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { EVERY_TENDER, type Tender } from "../../../shared/sale/tenders";
import { daysOf } from "./reportedRows";

const SALES = "sales.source_key = 'pos_completed_orders' AND business_date BETWEEN @from AND @to";
const LINES = "sale_lines AS line ON line.source_key = sales.source_key AND line.sale_id = sales.id";

/** The short rows that sales are searched by: where they know enough, there is a sixth to read. */
const SHORT = "sale_search AS sales";

const SOLD_BY = "AND ifnull(nullif(trim(sales.payload ->> '$.cashier'), ''), 'Unassigned') = @cashier";

/** Ends a query within another one so that SQLite sorts what it answers, and not the long texts that it is made from. */
const APART = "LIMIT -1";

/** As `isCostUnknown` says it of a line. */
const UNKNOWN_COST = "(cost_paisa IS NULL OR (cost_paisa = 0 AND unit_price_paisa <> 0))";

const KEPT_SHARE = `
  CASE WHEN subtotal_paisa > 0 THEN max(0, 1 - 1.0 * sales.discount_paisa / subtotal_paisa) ELSE 1 END`;

/** SQLite says 1 for yes. */
function withAnswer<Row extends { missingCost: boolean }>(row: Row): Row {
  row.missingCost = Boolean(row.missingCost);
  return row;
}

/**
 * The sums of the sales of a period that have a business date, as `salesSums.ts` makes them of sales at hand: the database
 * sums up years in the time that it takes to hand out a few months.
 */
export const soldSums = (connection: Database) => {
  const read = <Row>(sql: string, period: ReportPeriod, more: object = {}): Row[] =>
    connection.prepare<[object], Row>(sql).all({ ...daysOf(period), ...more });

  return {
    byDay(period: ReportPeriod): DaySales[] {
      const days = read<DaySales>(
        `SELECT business_date AS day, count(*) AS sales, sum(total_paisa) / 100.0 AS total, sum(tax_paisa) / 100.0 AS tax,
           0 AS markup
         FROM ${SHORT} WHERE ${SALES} GROUP BY business_date`,
        period,
      );
      const markups = read<Pick<DaySales, "day" | "markup">>(
        `SELECT business_date AS day, total(payload ->> '$.installment.markup') AS markup
         FROM sales WHERE has_installment = 1 AND +${SALES} GROUP BY +business_date`,
        period,
      );
      const markupOf = new Map(markups.map(({ day, markup }) => [day, markup]));
      return days.map((sums) => ({ ...sums, markup: markupOf.get(sums.day) ?? 0 }));
    },

    costByDay: (period: ReportPeriod): DayCost[] =>
      read<DayCost>(
        `SELECT business_date AS day, total(cost_paisa * quantity) / 100 AS cost,
           max(CASE WHEN line.id IS NULL THEN total_paisa <> 0 ELSE ${UNKNOWN_COST} END) AS missingCost
         FROM ${SHORT} LEFT JOIN ${LINES} WHERE ${SALES} GROUP BY business_date`,
        period,
      ).map(withAnswer),

    /** Groups by numbers first, which sort several times as fast as the ids and codes do. */
    goods: (period: ReportPeriod, cashier?: string): GoodsSold[] =>
      read<GoodsSold>(
        `SELECT productId, sku, quantity, amount, cost, missingCost, lastSale, (
           SELECT ifnull(payload ->> '$.name', '') FROM sale_lines WHERE rowid = first & 0xffffffff) AS name
         FROM (
           SELECT productId, sku, total(quantity) AS quantity, total(amount) / 100 AS amount, total(cost) / 100 AS cost,
             total(missingCost) > 0 AS missingCost, max(lastSale) AS lastSale, min(place) AS first
           FROM (
             SELECT CAST(substr(line.variant_id, 14) AS INTEGER) AS productId, ifnull(line.sku, '') AS sku,
               CASE WHEN line.variant_id IS NULL AND ifnull(line.sku, '') = '' THEN line.payload ->> '$.name' END AS name,
               quantity, unit_price_paisa * quantity * ${KEPT_SHARE} AS amount, cost_paisa * quantity AS cost,
               ${UNKNOWN_COST} AND quantity <> 0 AS missingCost,
               CASE WHEN quantity > 0 THEN business_date ELSE '' END AS lastSale,
               (sales.position << 32) | line.rowid AS place
             FROM sales CROSS JOIN ${LINES} WHERE ${SALES} ${cashier ? SOLD_BY : ""} ${APART})
           GROUP BY productId, sku, name
         ) ORDER BY first`,
        period,
        cashier ? { cashier } : {},
      ).map(withAnswer),

    /** Sales that were paid alike as one, but those whose sums can't be added up. */
    paid(period: ReportPeriod, cashier?: string): PaidSale[] {
      type Sums = Record<Tender | "total" | "onKhata" | "exchanged" | "hasParts" | "hasKhata", number>;
      const rows = read<Sums & { paymentMethod: string | null }>(
        `SELECT paymentMethod, payments IS NOT NULL AS hasParts, khata IS NOT NULL AS hasKhata, total(total) / 100 AS total,
           ${EVERY_TENDER.map((part) => `total(payments ->> '$.${part}') AS ${part},`).join(" ")}
           total(khata ->> '$.onKhata') AS onKhata, total(exchange ->> '$.amount."$paisa"') / 100 AS exchanged
         FROM (
           SELECT rowid AS sale, position, payment_method AS paymentMethod, total_paisa AS total,
             payload -> '$.payments' AS payments, payload -> '$.khata' AS khata, payload -> '$.exchange' AS exchange
           FROM sales WHERE ${SALES} ${cashier ? SOLD_BY : ""} ${APART})
         GROUP BY paymentMethod, hasParts, hasKhata,
           CASE WHEN exchange IS NOT NULL OR (paymentMethod = 'Credit' AND khata IS NULL) THEN sale END
         ORDER BY min(position)`,
        period,
        cashier ? { cashier } : {},
      );
      return rows.map(({ paymentMethod, total, hasParts, hasKhata, onKhata, exchanged, ...parts }) => ({
        paymentMethod: paymentMethod ?? "",
        total,
        ...(hasParts && { payments: parts }),
        ...(hasKhata && { khata: { onKhata } }),
        exchange: { amount: exchanged },
      }));
    },
  };
};
