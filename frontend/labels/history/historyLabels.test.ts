/*
 * Checks, on one small made-up shop, which labels are proposed for purchases, stock that came in
 * and new variants, and how the details text is put together. The table's cases share the same
 * records and differ just in the request, so a changed record can shift the expected text and the
 * skipped count of several cases.
 */
import { expect, test } from "vitest";
import type { Variant } from "../../../shared/records/product";
import type { Purchase } from "../../../shared/records/purchase";
import type { StockMove, StockMoveType } from "../../../shared/records/stock";
import type { CatalogueItem } from "../../catalogue";
import { type HistoryRequest, historyLabelItems, historyProductDetails } from "./historyLabels";

const TODAY = "2026-03-14";
const products = [1, 2, 3].map((id) => ({ id, name: `Soap ${id}` }) as CatalogueItem);

/**
 * `more` is spread last, so a case can replace the status or the date. Without it `needsReview` is
 * missing altogether, which has to count as nothing to review.
 */
const purchase = (id: string, lines: [productId: number | null, qty: number][], more: Partial<Purchase> = {}) =>
  ({
    id,
    status: "Received",
    date: TODAY,
    items: lines.map(([productId, qty]) => ({ productId, qty })),
    ...more,
  }) as Purchase;

const move = (productId: number, type: StockMoveType, qty: number, date = TODAY) =>
  ({ id: `${type}${qty}`, productId, type, qty, date }) as StockMove;

/**
 * Received today are 5 + 3 pieces of product 1. The 2.5 pieces and the line without a product make
 * the two skipped entries; pending, unclear and older purchases are passed over without being
 * counted as skipped.
 */
const shop = {
  products,
  purchases: [
    purchase("a", [
      [1, 5],
      [2, 2.5],
      [null, 1],
    ]),
    purchase("b", [[1, 3]], { needsReview: [] }),
    purchase("pending", [[1, 50]], { status: "Pending" }),
    purchase("unclear", [[1, 50]], { needsReview: ["Which soap?"] }),
    purchase("older", [[3, 50]], { date: "2026-03-01" }),
  ],
  moves: [
    move(1, "purchase", 8),
    move(1, "adjustment", 2),
    move(1, "adjustment", -1),
    move(3, "opening", 4),
    move(3, "audit", 3),
    move(2, "opening", 9, "2026-03-13"),
  ],
  variants: [
    { id: 2, createdAt: `${TODAY}T09:00:00+05:00` },
    { id: 9, createdAt: `${TODAY}T09:00:00+05:00` },
    { id: 3, createdAt: "2026-03-13T09:00:00+05:00" },
    { id: 1, createdAt: `${TODAY}T09:00:00+05:00`, deletedAt: TODAY },
  ] as Variant[],
};

// For "stock", product 1 gets 8 from purchases and 2 from the adjustment. The "purchase" move
// would count the same 8 again, and the negative adjustment and the audit add nothing. For "new",
// variant 9 has no product and is skipped, while the removed variant 1 is not.
test.each<[Partial<HistoryRequest>, string, number]>([
  [{ source: "purchase" }, "1×8", 2],
  [{ source: "purchase", purchaseId: "b" }, "1×3", 0],
  [{ source: "purchase", from: "2026-03-01" }, "1×8 3×50", 2],
  [{ source: "stock" }, "1×10 3×4", 2],
  [{ source: "new" }, "2×1", 1],
  [{ source: "stock", from: "" }, "", 0],
])("%j proposes %j", (asked, labels, left) => {
  const { items, skipped } = historyLabelItems({ ...shop, source: "stock", from: TODAY, to: TODAY, ...asked });
  expect([items.map(({ product, qty }) => `${product.id}×${qty}`).join(" "), skipped]).toEqual([labels, left]);
});

test("the details tell a variant from its like", () => {
  // The serial repeats the sku and is told once; "Default", "No Color" and "Piece" are dropped as
  // fillers.
  const item = { sku: "P1", variantLabel: "500 Gram", size: "Default", color: { name: "No Color" }, unit: "Piece" };
  expect(historyProductDetails({ ...item, batch: "B7", serial: "P1" } as CatalogueItem)).toBe("P1 / 500 Gram / B7");
});
