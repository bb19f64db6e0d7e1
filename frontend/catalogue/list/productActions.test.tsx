// @vitest-environment jsdom
import { afterEach, expect, test } from "vitest";
import { removeVariants } from "../../../shared/events/productRemoval";
import { switchVariants } from "../../../shared/events/productStatus";
import { performEvent } from "../../core/store/performEvent";
import { openScreen } from "../../core/testing/openScreen";
import { openRealShop } from "../../core/testing/realShop";
import { ProductManagement } from "./ProductManagement";

const product = (id: number) => ({ id, name: `Shirt ${id}`, status: "Active", attributes: {} });
const variant = (id: number, productId: number, stock: number) => ({
  id,
  productId,
  stock,
  sku: `S-${id}`,
  price: 100,
});
/**
 * Variants 1 and 2 belong to product 1001, 3 and 4 to 1002. Variant 2 stands below zero, which
 * matters for what is written off.
 */
const STORED = {
  pos_products: [product(1001), product(1002)],
  pos_variants: [variant(1, 1001, 5), variant(2, 1001, -2), variant(3, 1002, 4), variant(4, 1002, 1)],
};
/**
 * The time also serves as the id, so two calls with the same time are the same event and another
 * time makes a new one.
 */
const remove = (variantIds: number[], at: string) =>
  performEvent(removeVariants, { id: at, at, variantIds, userName: "Nadia" });

test("a removed product takes its variants along, and its stock is written off", async () => {
  const shop = await openRealShop(STORED);
  const at = "2025-03-10T10:00:00.000Z";
  const deleted = { deletedAt: at };
  // Variant 1 gives 5 and variant 3 gives 4. Variant 2, at -2, adds nothing.
  expect(await remove([1, 2, 3], at)).toBe(9);
  expect(shop.value("pos_products")).toMatchObject([deleted, { id: 1002 }]);
  // Product 1002 must stay, because its variant 4 was not removed.
  expect(shop.value("pos_products")).not.toMatchObject([{}, deleted]);
  expect(shop.value("pos_variants")).toMatchObject([
    { stock: 0, ...deleted },
    { stock: -2, ...deleted },
    { stock: 0, ...deleted },
    { stock: 1 },
  ]);
  // There is no move for variant 2, whose stock stays at -2. The productId of a move holds the id
  // of the variant, here 1 and 3.
  const explained = { type: "adjustment", user: "Nadia", reason: "Stock written off: product deleted" };
  const moves = [
    { productId: 1, qty: -5, ...explained },
    { productId: 3, qty: -4, ...explained },
  ];
  expect(shop.value("pos_stock_moves")).toMatchObject(moves);
  // Sent again, and answered with yes.
  await remove([1, 2, 3], at);
  // The comparison also checks the length of the list, so a second write-off would show.
  expect(shop.value("pos_stock_moves")).toMatchObject(moves);
  // A new id, so this is no repeat but a new deletion, and there is nothing left of it to delete.
  await expect(remove([1], "2025-03-11")).rejects.toThrow("This product was already deleted.");
  // Variant 3 is gone already, but 4 is not, so the event goes through and counts the 1 of variant
  // 4 alone.
  expect(await remove([3, 4], "2025-03-11")).toBe(1);
});

test("whoever deletes one of several batches reads which", async () => {
  // Both batches carry the name of the same product, so their bins read alike and only the batch
  // number in the dialog tells them apart.
  const batches = ["B1", "B2"].map((batch_no, place) => ({ ...variant(place + 1, 1001, 5), attributes: { batch_no } }));
  const stored = { biz_type: "pharmacy", pos_products: [product(1001)], pos_variants: batches };
  const { press, texts, until } = await openScreen(<ProductManagement />, { stored });
  await press("By Variant");
  await press("Delete product: Shirt 1001");
  await until(() => expect(texts("[role=dialog] p").join()).toContain("(Batch B2)"));
});

test("the variants of a line change their status together", async () => {
  const shop = await openRealShop(STORED);
  // These are all the variants of product 1001, and still the product's own status stays Active:
  // the event changes variants only.
  await performEvent(switchVariants, { id: "1", variantIds: [1, 2], status: "Inactive" });
  const inactive = { status: "Inactive" };
  expect(shop.value("pos_variants")).toMatchObject([inactive, inactive, { id: 3 }, { id: 4 }]);
  expect(shop.value("pos_products")).toMatchObject([{ status: "Active" }, {}]);
});

// The next test puts a fake shop server on the window, which must not outlive it.
afterEach(() => {
  delete window.posCounter;
});

test("an edit that the shop server has not answered is sent again as it was, before any other one", async () => {
  const sent: { requestId?: string }[] = [];
  let isLost = true;
  const editCatalogue = async (edit: object) => {
    // Noted before the failure, so an edit whose answer is lost counts as sent.
    sent.push(edit);
    if (isLost) throw new Error("Connection lost.");
    return { ok: true, data: null };
  };
  window.posCounter = { editCatalogue } as unknown as typeof window.posCounter;
  // The records carry ids such as "mc:p1", while the edits expected below name plain "p1": the
  // prefix doesn't go to the server.
  const mirrored = (id: string) => ({ externalId: `mc:${id}`, serverRevision: 4 });
  const texts = { category: "", brand: "", description: "", image: "" };
  const { find, press, until, notices } = await openScreen(<ProductManagement />, {
    user: { multiCounter: true },
    stored: {
      pos_products: [
        { ...product(1001), ...texts, ...mirrored("p1") },
        { ...product(1002), ...texts, ...mirrored("p2") },
      ],
      pos_variants: [1, 2].map((place) => ({
        ...variant(place, 1000 + place, 0),
        ...{ cost: 0, discount: 0, lowStockLimit: 0, status: "Active" },
        ...mirrored(`v${place}`),
      })),
    },
  });
  const switchOf = (name: string) => press(`${name} is for sale`, "[role=switch]");
  await until(() => find("[role=switch]", "Shirt 1001 is for sale"));

  // The answer is lost, so this edit stays open and decides what the next presses may do.
  await switchOf("Shirt 1001");
  await until(() => expect(notices).toEqual([expect.stringContaining("This may have been saved")]));
  isLost = false;
  // The connection is back, but another product has to wait. Nothing is sent here, as the next
  // comparison of sent[1] with sent[0] shows.
  await switchOf("Shirt 1002");
  await until(() => expect(notices[1]).toContain("Retry the previous product action first"));
  // The same switch again repeats the open edit as the same object instead of making a new one.
  await switchOf("Shirt 1001");
  await until(() => expect(notices[2]).toBe("Shop product updated."));
  expect(sent[1]).toBe(sent[0]);
  // With the first edit answered, the other product is free to change.
  await switchOf("Shirt 1002");
  await until(() => expect(notices[3]).toBe("Shop product updated."));
  // Three edits in all; the empty object in the middle stands for the repeat, which was compared
  // above. The switch turned an Active variant off, hence active: false.
  expect(sent).toMatchObject([
    { sourceProduct: { id: "p1" }, variants: [{ record: { id: "v1", active: false }, archived: false }] },
    {},
    { sourceProduct: { id: "p2" }, variants: [{ record: { id: "v2" } }] },
  ]);
});

// "Ships" is missing from the stored categories and stands only on the product, yet the filter
// must offer it beside "Shirts".
test("goods are also found by a category that none but they know", async () => {
  const { texts, until } = await openScreen(<ProductManagement />, {
    stored: {
      pos_categories: ["Shirts"],
      pos_products: [{ ...product(1001), category: "Ships" }],
      pos_variants: [variant(1, 1001, 0)],
    },
  });
  await until(() => expect(texts("option")).toEqual(expect.arrayContaining(["Shirts", "Ships"])));
});
