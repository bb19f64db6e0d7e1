/*
 * Checks when a size of a product that somebody has begun to count is listed as missing, with a
 * shop and a godown to count.
 */
import { expect, test } from "vitest";
import { newEntry, withCount } from "../../../../shared/events/stockAuditEntries";
import type { StockAuditSession } from "../../../../shared/records/stock";
import { item } from "../../../catalogue/testing/goods";
import { countedRows } from "./countProgress";
import { unfoundRows } from "./unfoundRows";

test("what is counted in one of two places is missed as long as the books have more than was found", () => {
  const audit = { scope: "both", status: "in_progress", entries: {} } as unknown as StockAuditSession;
  // The second size has its only piece found in the shop. That marks product 7 as begun without
  // being missed itself, so the result depends on the first size alone.
  const missed = (stock: number, godownStock: number, shop: number | null, godown: number | null) => {
    const size = { ...item({ stock }), id: 1, headerId: 7, godownStock };
    const other = { ...item({ stock: 1 }), id: 2, headerId: 7, godownStock: 0 };
    const inShop = withCount("both", newEntry(size), size, "shop", shop);
    const counts = {
      1: withCount("both", inShop, size, "godown", godown),
      2: withCount("both", newEntry(other), other, "shop", 1),
    };
    return unfoundRows("both", countedRows([size, other], audit, counts)).length > 0;
  };
  expect(missed(5, 0, null, null)).toBe(true);
  expect(missed(5, 0, 0, null)).toBe(true);
  expect(missed(5, 5, 0, null)).toBe(true);
  // The godown is uncounted but has nothing in the books, so nothing can be missing there. In the
  // next case both places are counted, which makes it a shortage and no longer an open count.
  expect(missed(5, 0, 5, null)).toBe(false);
  expect(missed(5, 5, 0, 0)).toBe(false);
});
