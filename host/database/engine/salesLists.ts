/*
 * Answers filtered lists and sums of sales from `sale_search`, reading whole records only for the
 * page that is shown. A filter first passes through `foundOrWithin`, which may loosen its search,
 * and then through `fittingSales`, which turns it into SQL with its values. Both queries put that
 * condition in their WHERE, so a list and its sums cover the same bills. Amounts stay in whole
 * paisa until the sums are returned.
 */
import type { Database } from "better-sqlite3";
import type { SalesFilter, SalesPage, SalesSums } from "../../../shared/bridge/storeChannel";
import { SALES_KEY } from "../../../shared/day/salesWindow";
import { within } from "../../../shared/searchText";
import type { PageWanted } from "./plainTypes";
import type { RecordReader } from "./records";
import { searchCondition } from "./searchCondition";
import { allOf, type Condition, statementCache } from "./statements";

/** The rows of `sale_search` that fit; an empty condition where all do. */
export function fittingSales(filter: SalesFilter): Condition {
  // The conditions name columns without a table, so they fit any query in which `sale_search`
  // alone has those columns. An empty list of statuses still counts as a filter and fits nothing,
  // while a blank search is left out.
  const { businessFrom, businessTo, search, searchesBuyers, statuses, paymentMethod, isAboveRate } = filter;
  const conditions: Condition[] = [];
  if (businessFrom) conditions.push(["business_date >= ?", businessFrom]);
  if (businessTo) conditions.push(["business_date <= ?", businessTo]);
  // Passing the list as one JSON value keeps the SQL text the same for any number of statuses, so
  // a cached statement can be reused.
  if (statuses) conditions.push(["status IN (SELECT value FROM json_each(?))", JSON.stringify(statuses)]);
  if (paymentMethod) conditions.push(["payment_method = ?", paymentMethod]);
  if (isAboveRate) conditions.push(["is_above_rate = 1"]);
  if (search?.trim()) {
    conditions.push(searchCondition(search, searchesBuyers ? ["bill_texts", "buyer_texts"] : ["bill_texts"]));
  }
  return allOf(conditions);
}

/** The filter that finds them: as it stands, or else with its text anywhere inside. */
export function foundOrWithin<Filter extends SalesFilter>(connection: Database, filter: Filter): Filter {
  // The probe applies the whole filter, not just the search: a match outside the wanted days does
  // not stop the search from widening. A search that isn't blank always yields a condition, so the
  // WHERE below is never empty.
  const { search, orWithin } = filter;
  if (!orWithin || !search?.trim()) return filter;
  const [fits, ...values] = fittingSales(filter);
  const found = connection.prepare(`SELECT 1 FROM sale_search WHERE ${fits} LIMIT 1`).get(...values);
  return found ? filter : { ...filter, search: within(search) };
}

/**
 * In SQLite, CROSS JOIN fixes the order of the joins: the few wanted rows come first, and the
 * others are looked up for them. Sorting by the position in the JSON array keeps the newest first.
 */
const PAGE = `
  SELECT sales.rowid FROM json_each(?) AS wanted
  CROSS JOIN sale_search AS found ON found.rowid = wanted.value
  CROSS JOIN sales ON sales.id = found.id
  ORDER BY wanted.key`;

/** Lists of sales of any age, which nobody has to hold whole. */
export function createSalesLists(connection: Database, records: RecordReader) {
  const column = statementCache(connection, (statement) => statement.pluck());
  const row = statementCache(connection, (statement) => statement.raw());

  return {
    salesPage(key: string, { page, pageSize, ...filter }: SalesFilter & PageWanted): SalesPage {
      if (key !== SALES_KEY) return { count: 0, sales: "[]" };
      const [fits, ...values] = fittingSales(foundOrWithin(connection, filter));
      const found = column(`SELECT rowid FROM sale_search WHERE ${fits || "true"} ORDER BY time DESC`).all(...values);
      const last = Math.max(1, Math.ceil(found.length / pageSize));
      // Pages count from 1, and one past the end becomes the last: 5 bills at 2 a page make 3
      // pages, so page 9 starts at 4 and shows one bill. With none found, page 1 is empty.
      const start = (Math.min(page, last) - 1) * pageSize;
      const wanted = JSON.stringify(found.slice(start, start + pageSize));
      return { count: found.length, sales: records.list("sales", column(PAGE).all(wanted) as number[], true) };
    },

    /** Of a bill, no more comes off than it came to. */
    salesSums(key: string, filter: SalesFilter): SalesSums {
      if (key !== SALES_KEY) return { total: 0, tax: 0, discounts: 0, returned: 0 };
      const [fits, ...values] = fittingSales(foundOrWithin(connection, filter));
      const sold = row(`
        SELECT total(total_paisa), total(tax_paisa), total(discount_paisa), total(status <> 'completed')
        FROM sale_search WHERE ${fits || "true"}`);
      // Refunds count with the bill they belong to, whatever the day of the return. Returns are
      // added up per bill before the cap: two of 600 paisa on a bill of 1000 take off 1000, not
      // 1200.
      const givenBack = row(`
        WITH refunds AS (
          SELECT '${SALES_KEY}:' || original_order_id AS id,
            sum(payload ->> '$.refundTotal."$paisa"') AS refund,
            sum(payload ->> '$.returnedTax."$paisa"') AS tax
          FROM sale_returns WHERE original_order_id IS NOT NULL GROUP BY original_order_id)
        SELECT total(min(total_paisa, refund)), total(min(tax_paisa, tax))
        FROM refunds CROSS JOIN sale_search USING (id) WHERE ${fits || "true"}`);
      // Both statements have question marks only in the shared condition, so the same values go to
      // each. `total` gives 0 rather than null where no row fits.
      const [total, tax, discounts, returned] = sold.get(...values) as [number, number, number, number];
      const [refunds, refundedTax] = givenBack.get(...values) as [number, number];
      return {
        total: (total - refunds) / 100,
        tax: (tax - refundedTax) / 100,
        discounts: discounts / 100,
        returned,
      };
    },
  };
}
