/*
 * Checks which variant takes over a barcode when the batch that carried it is removed. The plans
 * of removeVariants and saveProduct run on small in-memory records, and the tests look at the
 * variants they want written. Both ways of removing must pass the code on alike.
 */
import { expect, test } from "vitest";
import { saveProduct } from "../events/product";
import { removeVariants } from "../events/productRemoval";
import type { ProductHeader, Variant } from "../records/product";

/**
 * Thirteen digits, so it matches MAKERS_CODE. The default "MV-" codes have letters and match
 * neither kind, so a batch that has just those can inherit.
 */
const CODE = "8961000000017";
const product = { id: 7, name: "Cream", attributes: {} } as unknown as ProductHeader;
const batch = (id: number, expiry_date: string, more: Partial<Variant> = {}) =>
  ({
    id,
    productId: 7,
    sku: `MV-${id}`,
    barcode: `MV-${id}`,
    stock: 0,
    attributes: { expiry_date },
    ...more,
  }) as Variant;

/** The barcodes of those that stay, after the first one was removed. */
const afterRemoval = (...variants: Variant[]) => afterRemovalOf(product, ...variants);

/**
 * Removes id 1 through the real plan. The variant to be removed must come first and have that id,
 * since the result leaves out the first one by position.
 */
function afterRemovalOf(header: ProductHeader, ...variants: Variant[]) {
  const request = { id: "r", at: "2026-06-15T10:00:00Z", variantIds: [1], userName: "Sana" };
  const { changes } = removeVariants.plan(request, { products: [header], variants, suppliers: [] }, new Date());
  // The plan need not write a variant that stays unchanged, so those missing here are read from
  // the input below.
  const written = new Map((changes?.pos_variants?.upsert ?? []).map((variant) => [variant.id, variant]));
  return variants.slice(1).map((variant) => (written.get(variant.id) ?? variant).barcode);
}

test("a removed batch leaves the maker's barcode to the one that expires last, which keeps its own label", () => {
  const first = batch(1, "2026-01", { sku: CODE, barcode: CODE });
  // Expires last of all, yet its 1 kg pack makes it another item. The code therefore goes to batch
  // 2, as 2027-06 is later than the 2026-12 of batch 3.
  const large = batch(4, "2029-01", { attributes: { pack_size: "1 kg", expiry_date: "2029-01" } });
  expect(afterRemoval(first, batch(2, "2027-06"), batch(3, "2026-12"), large)).toEqual([CODE, "MV-3", "MV-4"]);
  // Others may have the code by now, or one of their own.
  expect(afterRemoval(first, batch(2, "2027-06"), batch(3, "", { barcode: CODE, productId: 8 }))).toEqual([
    "MV-2",
    CODE,
  ]);
  // Batch 2 has a maker's barcode of its own, which counts as another pack, so it keeps that one.
  expect(afterRemoval(first, batch(2, "2027-06", { barcode: "8961000000024" }))).toEqual(["8961000000024"]);
  // The removed batch had just "MV-1", which is neither a maker's nor a scale's code, so nothing
  // is passed on.
  expect(afterRemoval(batch(1, "2026-01"), batch(2, "2027-06"))).toEqual(["MV-2"]);
  // The hair colour 5GR isn't one of five grams.
  const [ash, red] = ["5G", "5GR"].map((shade) => ({ attributes: { shade, expiry_date: "2027-06" } }));
  expect(afterRemoval(batch(1, "", { ...ash, sku: CODE, barcode: CODE }), batch(2, "", red))).toEqual(["MV-2"]);
  // A scale goes on printing its number on what it weighs; a short code on packed goods was that batch's own.
  const short = [batch(1, "2026-01", { sku: "123", barcode: "123" }), batch(2, "2027-06")];
  expect(afterRemovalOf({ ...product, attributes: { unit: "Kg" } }, ...short)).toEqual(["123"]);
  expect(afterRemoval(...short)).toEqual(["MV-2"]);
});

test("a row taken off the product form leaves its barcode too", () => {
  const variants = [batch(1, "2026-01", { sku: CODE, barcode: CODE }), batch(2, "2027-06")];
  // With the same header before and after and no saved or added rows, the removal is the one
  // change in the form.
  const form = { formId: "f", product, variantOnly: false, before: product, header: product, saved: [], added: [] };
  const stored = { products: [product], variants, suppliers: [] };
  const { changes } = saveProduct.plan({ ...form, removedIds: [1], userName: "Sana" }, stored, new Date());
  // The last value tells whether the row is still live. The removed row is written too, marked as
  // deleted and with its code untouched.
  const written = (changes?.pos_variants?.upsert ?? []).map(({ id, barcode, deletedAt }) => [id, barcode, !deletedAt]);
  expect(written).toEqual([
    [1, CODE, false],
    [2, CODE, true],
  ]);
});
