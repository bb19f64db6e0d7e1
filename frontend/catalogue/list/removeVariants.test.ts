// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openRealShop } from "../../core/testing/realShop";
import { removeVariants } from "./removeVariants";
import { switchStatus } from "./switchStatus";

const product = (id: number) => ({ id, name: `Shirt ${id}`, status: "Active", attributes: {} });
const variant = (id: number, productId: number, stock: number) => ({
  id,
  productId,
  stock,
  sku: `S-${id}`,
  price: 100,
});
/**
 * Removing variants 1 to 3 empties product 1001, while 1002 keeps variant 4. Variant 2 is
 * oversold, to show what happens to stock below zero.
 */
const STORED = {
  pos_products: [product(1001), product(1002)],
  pos_variants: [variant(1, 1001, 5), variant(2, 1001, -2), variant(3, 1002, 4), variant(4, 1002, 1)],
};

test("a removed product takes its variants along, and its stock is written off", async () => {
  const shop = await openRealShop(STORED);
  const deleted = { deletedAt: expect.any(String) };
  // 5 and 4 are written off; the -2 of variant 2 adds nothing and takes nothing away.
  expect(await removeVariants([1, 2, 3], "Nadia")).toBe(9);
  expect(shop.value("pos_products")).toMatchObject([deleted, { id: 1002 }]);
  // The line above ignores extra fields and would pass even if product 1002 were deleted too, so
  // this one rules that out.
  expect(shop.value("pos_products")).not.toMatchObject([{}, deleted]);
  expect(shop.value("pos_variants")).toMatchObject([
    { stock: 0, ...deleted },
    { stock: -2, ...deleted },
    { stock: 0, ...deleted },
    { stock: 1 },
  ]);
  const explained = { type: "adjustment", user: "Nadia", reason: "Stock written off: product deleted" };
  // The `productId` of a move holds the id of a variant. Variant 2 gets no move, as it had nothing
  // to write off.
  expect(shop.value("pos_stock_moves")).toMatchObject([
    { productId: 1, qty: -5, ...explained },
    { productId: 3, qty: -4, ...explained },
  ]);
  await expect(removeVariants([1], "Nadia")).rejects.toThrow("This product was already deleted.");
  // Variant 3 is already deleted and is passed over, so only the 1 of variant 4 counts.
  expect(await removeVariants([3, 4], "Nadia")).toBe(1);
});

test("the variants of a line change their status together", async () => {
  const shop = await openRealShop(STORED);
  await switchStatus([1, 2], "Inactive");
  const inactive = { status: "Inactive" };
  expect(shop.value("pos_variants")).toMatchObject([inactive, inactive, { id: 3 }, { id: 4 }]);
  // Only the variants are switched; their product keeps its own status.
  expect(shop.value("pos_products")).toMatchObject([{ status: "Active" }, {}]);
});
