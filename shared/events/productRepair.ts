/*
 * Turns products that carry price, stock and size themselves into a header and one variant each,
 * and replaces variant ids that are no finite numbers. The plan reads both lists and hands them to
 * repairedCatalogue, which answers null if there is nothing to do, so that a second run stores
 * nothing. Otherwise both lists are stored whole. The counters for ids and the set of used codes
 * are shared by all rows, so their order decides who gets which.
 */
import { highestId } from "../catalogue/highestId";
import { sizeAttributeKey } from "../catalogue/import/productFields";
import { generateProductBarcode, UsedCodes } from "../catalogue/productCodes";
import { roundQty } from "../money/quantities";
import type { ProductHeader, Variant } from "../records/product";
import { shopEvent } from "./event";

/** A product as an earlier import left it: with a text as id, and what belongs to a variant on the product itself. */
type FlatRow = Partial<Record<keyof ProductHeader | keyof Variant | "size" | "importedAt", unknown>>;

/**
 * A text such as "12" is no number here, and neither are NaN and Infinity.
 */
export const numericId = (value: unknown): value is number => typeof value === "number" && Number.isFinite(value);

interface Repair {
  businessTypeId: string | null;
}

const ASKED = { products: "pos_products", variants: "pos_variants", codesFrom: "pos_label_codes_from" } as const;

/**
 * Gives products and variants of an earlier import their numbers as ids, and each of its products a variant. Answers
 * whether there was anything to do.
 */
export const repairImportedProducts = shopEvent({
  asks: (_request: Repair) => ASKED,

  plan({ businessTypeId }, { products = [], variants = [], codesFrom }, now) {
    const repaired = repairedCatalogue(products, variants, { businessTypeId, codesFrom, now: now.toISOString() });
    if (!repaired) return { answer: false };
    return { sets: { pos_products: repaired.products, pos_variants: repaired.variants }, answer: true };
  },
});

/**
 * A row without a name, or one that has attributes already, is not split and stays among the
 * products unchanged.
 */
const isFlat = (row: FlatRow) => !numericId(row.id) && !row.attributes && Boolean(row.name);

/** The whole catalogue with numbers as ids; null when it has them. */
function repairedCatalogue(
  products: readonly ProductHeader[],
  variants: readonly Variant[],
  { businessTypeId, codesFrom, now }: { businessTypeId: string | null; codesFrom?: number; now: string },
): { products: ProductHeader[]; variants: Variant[] } | null {
  const flat = products.filter(isFlat) as FlatRow[];
  if (flat.length === 0 && variants.every(({ id }) => numericId(id))) return null;

  // Both counters run on through the steps below. If the highest variant id is 7, a variant with a
  // text as id becomes 8 and the variant of the first flat row 9.
  let productId = highestId(products, 1000);
  let variantId = highestId(variants, 0);
  const numbered = variants.map((variant) => {
    if (numericId(variant.id)) return variant;
    variantId += 1;
    return { ...variant, id: variantId };
  });
  const used = new UsedCodes(
    numbered.flatMap(({ sku, barcode }) => [sku, barcode]),
    codesFrom,
  );
  const sizeKey = sizeAttributeKey(businessTypeId) ?? "size";

  const split = flat.map((row) => {
    productId += 1;
    variantId += 1;
    // A row keeps its own code only while that is free. Of two rows with the code "S" the first
    // keeps it and the second gets a generated one, which is why each code is added before the
    // next row.
    const own = text(row.sku).trim();
    const code = own && !used.has(own) ? own : generateProductBarcode({}, used);
    used.add(code);
    const origin = {
      createdAt: text(row.importedAt) || now,
      updatedAt: now,
      ...(row.externalId != null && { externalId: text(row.externalId) }),
    };
    const price = amount(row.price);
    const header: ProductHeader = {
      id: productId,
      name: text(row.name).trim(),
      category: text(row.category),
      brand: text(row.brand),
      supplierId: null,
      taxRate: null,
      image: "",
      status: "Active",
      description: "",
      attributes: {},
      ...origin,
    };
    // The discount can't exceed the price: at a price of 90, a discount of 120 becomes 90.
    const variant: Variant = {
      id: variantId,
      productId,
      sku: code,
      barcode: code,
      price,
      cost: 0,
      discount: Math.min(price, amount(row.discount)),
      stock: roundQty(amount(row.stock)),
      lowStockLimit: 0,
      attributes: row.size ? { [sizeKey]: text(row.size) } : {},
      status: "Active",
      ...origin,
    };
    return { header, variant };
  });
  return {
    products: [...products.filter((row) => !isFlat(row)), ...split.map(({ header }) => header)],
    variants: [...numbered, ...split.map(({ variant }) => variant)],
  };
}

const text = (value: unknown) => String(value ?? "");

/**
 * " 90 " counts as 90, while an empty text, "abc", -3 and null all become 0.
 */
function amount(value: unknown): number {
  const number = typeof value === "string" && value.trim() ? Number(value) : value;
  return numericId(number) && number >= 0 ? number : 0;
}
