// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { expect, test, vi } from "vitest";
import { addVariants } from "../../../shared/events/productVariants";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { openRealShop, type StoredForTest } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { AttributesProvider } from "./AttributesProvider";
import { ProductsProvider } from "./ProductsProvider";
import { useProducts } from "./products";

/**
 * The `attributes` object matters: the rows of an old version, made by `old` further down, have
 * none.
 */
const product = (id: number, name: string) => ({ id, name, status: "Active", attributes: {} });
const variant = (id: number, productId: number, sku: string, more: object = {}) => ({
  id,
  productId,
  sku,
  barcode: sku,
  price: 100,
  stock: 4,
  ...more,
});

/**
 * The products stand inside the option lists, as they need the colours. With `isReadOnly`, writing
 * is stopped before the first draw, so the first load already meets a store that takes no changes.
 */
async function openCatalogue(values: StoredForTest, { isReadOnly = false } = {}) {
  const shop = await openRealShop(values);
  if (isReadOnly) shop.stopWrites();
  const around = (screen: ReactNode) => (
    <AttributesProvider>
      <ProductsProvider>{screen}</ProductsProvider>
    </AttributesProvider>
  );
  const screen = await renderHook(useProducts, around);
  return {
    shop,
    screen,
    // These two read the store, not the screen, to show what was really written.
    variants: () => shop.value("pos_variants") as Variant[],
    products: () => shop.value("pos_products") as ProductHeader[],
  };
}

/**
 * The rows cover the edges: an inactive variant, a belt with negative stock and `null` for
 * attributes, and variant 4, whose product 999 does not exist.
 */
const shirts = {
  pos_products: [product(1001, "Shirt"), product(1002, "Belt")],
  pos_variants: [
    variant(1, 1001, "S", { attributes: { size: "S", color: "Sky" } }),
    variant(2, 1001, "M", { attributes: { size: "M", color: "Black" }, status: "Inactive" }),
    variant(3, 1002, "B", { stock: -2, deletedAt: null, attributes: null }),
    variant(4, 999, "X"),
  ],
  pos_colors: [{ name: "Sky", hex: "#00aaff" }],
};

test("variants are joined with their products, and only what changes is made anew", async () => {
  const { shop, screen } = await openCatalogue(shirts);
  const [small, medium, belt, ...others] = screen.current.products;
  // Variant 4 has no product and is left out, while the inactive one and the one with negative
  // stock stay.
  expect(others).toEqual([]);
  expect(small).toMatchObject({ id: 1, headerId: 1001, name: "Shirt", size: "S", color: { hex: "#00aaff" } });
  // `Black` is not among the stored colours, so it gets the hex for unknown ones. The pack name is
  // the fallback of the provider.
  expect(medium).toMatchObject({ status: "Inactive", color: { name: "Black", hex: "#64748b" }, packName: "carton" });

  // Only the price of variant 2 changes, and below only the brand of the belt's product, so the
  // small shirt is untouched in both lists.
  const dearer = shirts.pos_variants.map((each) => (each.id === 2 ? { ...each, price: 120 } : each));
  await act(async () => {
    shop.changeOutside({
      pos_variants: dearer,
      pos_products: [product(1001, "Shirt"), { ...product(1002, "Belt"), brand: "Khan" }],
    });
  });
  await expect.poll(() => screen.current.products[2]?.brand).toBe("Khan");
  // A change of the variant and a change of its product must each make a new item, with all other
  // values as before.
  expect(screen.current.products.slice(1)).toEqual([
    { ...medium, price: 120 },
    { ...belt, brand: "Khan" },
  ]);
  // `toBe` asks for the very same object, which equal values alone would not prove. Screens can
  // rely on it to skip unchanged rows.
  expect(screen.current.products[0]).toBe(small);

  // Customers are not among the keys of the catalogue, so a change there must not draw the screen
  // again.
  const drawn = screen.draws;
  await act(async () => shop.changeOutside({ pos_customers: [] }));
  expect(screen.draws).toBe(drawn);
  const changed = dearer.map((each) => (each.id === 3 ? { ...each, stock: 9 } : each));
  await act(async () => shop.changeOutside({ pos_variants: changed }));
  await expect.poll(() => screen.current.products[2]?.stock).toBe(9);
  expect(screen.current.products[0]).toBe(small);
});

test("new variants get the next ids, also when two screens add some at once", async () => {
  const { variants } = await openCatalogue(shirts);
  // The sku doubles as `formId`, so the two calls with `N1` stand for one form that is sent twice.
  // The barcode is left empty to be filled in from the sku.
  const add = (sku: string) => {
    const batch = { ...variant(0, 0, sku), barcode: "", cost: 0, discount: 0, lowStockLimit: 0 };
    return performEvent(addVariants, { formId: sku, productId: 1002, variants: [batch] });
  };
  await act(() => Promise.all([add("N1"), add("N2"), add("N1")]));
  // Behind the four stored variants come only two new ones: the highest id was 4, so they get 5
  // and 6, and the second `N1` adds nothing.
  await expect
    .poll(() => variants().slice(4))
    .toMatchObject([
      { id: 5, productId: 1002, barcode: "N1" },
      { id: 6, productId: 1002, barcode: "N2" },
    ]);
});

test("a missing barcode is filled in where it is free, and two old articles with one code don't stop the shop", async () => {
  // `A1` belongs to one variant, `D4` to two. All barcodes are emptied below, so each variant
  // would need its sku as the code.
  const missing = [variant(1, 1001, "A1"), variant(2, 1001, "D4"), variant(3, 1001, "D4")];
  const { screen, variants } = await openCatalogue({
    pos_products: shirts.pos_products,
    pos_variants: missing.map((each) => ({ ...each, barcode: "" })),
  });
  // `A1` is free and gets filled in. Neither variant with `D4` gets a barcode, as one code can't
  // stand for both.
  await expect.poll(() => variants().map(({ barcode }) => barcode)).toEqual(["A1", "", ""]);
  // Blank barcodes are no load error: all three variants are still on the screen.
  expect([screen.current.error, screen.current.products.length]).toEqual(["", 3]);
});

/**
 * In the old format one row holds both the product and its price and stock. Every row has the sku
 * `SAME`, so the conversion has to cope with shared codes.
 */
const old = (id: number, more: object = {}) => ({ id, name: `Item ${id}`, sku: "SAME", price: 50, stock: 3, ...more });
const oldShop = {
  pos_products: [old(7, { unit: "Kg", size: "L", color: { name: "Red" } }), old(9, { color: "Blue" }), old(8)],
};

test("the catalogue of an old version is split, whatever codes its articles share", async () => {
  const { screen, products, variants } = await openCatalogue(oldShop);
  // The items keep their old ids, now as variants, and also their order: 7, 9, 8. The products
  // split off from them get new ids from 1001.
  await expect.poll(() => screen.current.products.map(({ id }) => id)).toEqual([7, 9, 8]);
  // The unit stays with the product, while size and colour move to the variant. Item 9 had only a
  // colour, so its product has no attributes left.
  expect(products().map(({ id, attributes }) => [id, attributes])).toEqual([
    [1001, { unit: "Kg" }],
    [1002, {}],
    [1003, {}],
  ]);
  // An old colour may be an object or plain text; `{ name: "Red" }` becomes `Red`.
  expect(variants()[0]).toMatchObject({ id: 7, productId: 1001, price: 50, attributes: { size: "L", color: "Red" } });
});

test("it can be sold from also while the store takes no changes", async () => {
  // The failed conversion is logged to the console, which is expected here and kept out of the
  // test output.
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  const { screen, products } = await openCatalogue(oldShop, { isReadOnly: true });
  expect(screen.current.products.map(({ name }) => name)).toEqual(["Item 7", "Item 9", "Item 8"]);
  // The screen shows converted rows without an error, while the store still holds the old row with
  // id 7.
  expect([screen.current.error, products()[0]?.id]).toEqual(["", 7]);
});

test("rows that an earlier import left with texts as ids are put right", async () => {
  // A flat row with a text id, spaces around its name, and a discount of 500 that is larger than
  // its price of 200.
  const flat = { id: "a-1", name: " Soap ", sku: "S", price: 200, discount: 500, stock: 2.5, size: "M" };
  // The copy `a-2` has `attributes` and so already looks like a product, not like a flat row.
  // Variant 40 sets the highest number from which new variant ids go on.
  const { screen, products, variants } = await openCatalogue({
    pos_products: [...shirts.pos_products, flat, { ...flat, id: "a-2", attributes: {} }],
    pos_variants: [...shirts.pos_variants, variant(40, 1002, "Z"), { ...variant(0, 1002, "Y"), id: "b-1" }],
  });
  await expect.poll(() => screen.current.products.at(-1)?.name).toBe("Soap");
  // `a-1` is gone and has become product 1003, while `a-2` stays with its text id.
  expect(products().map(({ id }) => id)).toEqual([1001, 1002, "a-2", 1003]);
  // `b-1` becomes 41, the next after 40, and the soap gets 42. Its discount is cut to the price,
  // 500 to 200, and its sku `S`, which variant 1 has too, is replaced.
  expect(variants().slice(-2)).toMatchObject([
    { id: 41, productId: 1002 },
    { id: 42, productId: 1003, sku: "1001", price: 200, discount: 200, stock: 2.5, attributes: { size: "M" } },
  ]);
});

test("what can't be read keeps the last catalogue on the screen", async () => {
  const toast = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
  const { shop, screen } = await openCatalogue(shirts);
  // The store is lost only after a good load, so there is a catalogue to keep.
  await act(async () => shop.loseStore("pos_variants"));
  await expect.poll(() => screen.current.error).toMatch(/^Products could not be loaded: ./);
  // Loading has ended although it failed, and the three joined items of the earlier load are still
  // there.
  expect([screen.current.loading, screen.current.products.length]).toEqual([false, 3]);
  expect(toast).toHaveBeenCalledWith(screen.current.error);
});
