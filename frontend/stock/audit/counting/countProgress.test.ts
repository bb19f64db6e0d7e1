/*
 * Checks how counts hold up when stock moves after counting, which items a review lists as
 * changing, and which phones the report prints. The tests store an entry against one state of an
 * item and then build the rows from another, just as when an audit is opened again later. They run
 * the real entry, progress, review and report functions together, without mocks.
 */
import { expect, test } from "vitest";
import { newEntry, withCount } from "../../../../shared/events/stockAuditEntries";
import type { StockAuditSession } from "../../../../shared/records/stock";
import type { CatalogueItem } from "../../../catalogue";
import { auditReportHtml } from "../completion/auditReportHtml";
import { auditReview } from "../completion/auditReview";
import { auditProgress, countedRows } from "./countProgress";
import { countStatus } from "./countResult";

/**
 * The stock includes the godown's part: rice(104, 54) has 50 in the shop. The cast lets the other
 * fields of an item be left out.
 */
const rice = (stock: number, godownStock = 0) => ({ id: 1, name: "Rice", stock, godownStock }) as CatalogueItem;
const audit = (scope: "shop" | "both") => ({ scope, status: "in_progress", entries: {} }) as StockAuditSession;

/** Rice counted in the evening, and what its row says next morning. */
function counted(scope: "shop" | "both", evening: CatalogueItem, counts: Record<string, number>, morning = evening) {
  // Each count is added to the entry before it, always against the evening's item, so the entry
  // remembers the stock of that time.
  const entry = Object.entries(counts).reduce(
    (before, [place, count]) => withCount(scope, before, evening, place as "shop" | "godown", count),
    newEntry(evening),
  );
  // Here the two times meet: the item is the morning's, the entry the evening's, joined by id 1.
  return countedRows([morning], audit(scope), { 1: entry });
}

test("a count says what is recorded now, and is no match once something was sold or bought", () => {
  // Six are counted of six; only the stock of the next morning varies.
  const row = (morning: number) => counted("shop", rice(6), { shop: 6 }, rice(morning));
  const told = [6, 4, 9].map((morning) => {
    const rows = row(morning);
    const { match, shortage, overage, changed } = auditProgress(rows);
    return rows.map((each) => [
      each.shown.baseShop,
      each.difference,
      countStatus(each, false).text,
      { match, shortage, overage, changed },
    ])[0];
  });
  // With 4 left, 6 − 4 = 2 over; with 9, 6 − 9 = −3 short. Such a row adds to overage or shortage
  // and to changed alike, so these figures overlap.
  expect(told).toEqual([
    [6, 0, "Match", { match: 1, shortage: 0, overage: 0, changed: 0 }],
    [4, 2, "Check again", { match: 0, shortage: 0, overage: 1, changed: 1 }],
    [9, -3, "Check again", { match: 0, shortage: 1, overage: 0, changed: 1 }],
  ]);
  // What is stored stays as it was counted, until somebody says that it holds.
  expect(row(4)[0]?.entry.baseShop).toBe(6);
  // Five were carried from the godown, and as many sold.
  const carried = counted("both", rice(30, 20), { shop: 10, godown: 20 }, rice(30, 15));
  // The total is 30 both times, so the difference is 0. Yet the godown went from 20 to 15 and the
  // shop from 10 to 15, and that alone keeps the row from being a match.
  expect([carried[0]?.difference, auditProgress(carried).match]).toEqual([0, 0]);
});

test("goods that only change their place are among those that will change, neither short nor over", () => {
  // Recorded are 50 and 54, counted 54 and 50: the sum of 104 agrees, so it is matched, but both
  // places get a new stock.
  const review = auditReview("both", counted("both", rice(104, 54), { shop: 54, godown: 50 }));
  expect(review).toMatchObject({ counted: 1, matched: 1, shortages: 0, overages: 0, changing: [{ difference: 0 }] });
  // The same item counted exactly as recorded, to show that it is the places and not the scope
  // that make a change.
  expect(auditReview("both", counted("both", rice(104, 54), { shop: 50, godown: 54 })).changing).toEqual([]);
});

test("none counted of what stands below zero is a change as well", () => {
  // A count of 0 against −60 raises the stock by 60; zero must not be taken for nothing to do.
  expect(auditReview("shop", counted("shop", rice(-60), { shop: 0 })).changing).toHaveLength(1);
});

test("the printed report leaves out phones that are sold and that nobody has found", () => {
  const phone = (id: number, stock: number) =>
    ({ ...rice(stock), id, sku: `S${id}`, serial: `S${id}`, color: {} }) as CatalogueItem;
  // One in stock and uncounted, one sold and uncounted, and one recorded as 0 that is counted
  // below.
  const phones = [phone(1, 1), phone(2, 0), phone(3, 0)];
  const found = withCount("shop", newEntry(phone(3, 0)), phone(3, 0), "shop", 1);
  const rows = countedRows(phones, audit("shop"), { 3: found });
  const page = auditReportHtml({ ...audit("shop"), createdAt: "2026-03-10" }, rows, { godown: "", isBlind: false });
  // S2 is gone from stock and was not found, so it is missing. The exact list also demands that a
  // phone whose SKU equals its serial number is printed with it once, not twice.
  expect(page.match(/S\d/g)).toEqual(["S1", "S3"]);
});
