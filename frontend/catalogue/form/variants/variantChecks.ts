import { barcodeKey } from "../../../../shared/catalogue/barcodes";
import { activeVariantsOf, getVariantStatus } from "../../../../shared/catalogue/variants";
import type { ProductHeader, Variant } from "../../../../shared/records/product";
import type { FormProblem, TypedAttributes, TypedHeader, VariantRow } from "../formTypes";

/** A row as it would be stored. */
export interface CheckedRow {
  /** None for a new variant. */
  id?: number;
  attributes: TypedAttributes;
  sku: string;
  barcode: string;
  price: number;
}

export interface VariantIssue {
  message: string;
  /** The place of the row. */
  row: number;
  /** The name of the control that it is about. */
  field?: string;
  /** The place of the earlier row that it clashes with. */
  earlier?: number;
  /** The saved variant that has its barcode. */
  variantId?: number;
}

/** Two variants of a product with the same signature are the same thing at the same price. */
function variantSignature(attributes: TypedAttributes = {}, keys: readonly string[], price: number): string {
  return JSON.stringify([keys.map((key) => (attributes[key] ?? "").trim().toLowerCase()), Number(price)]);
}

/**
 * The first row that repeats another variant or its codes. `productId` names the saved product whose variants count;
 * codes must be unique in the whole catalogue.
 */
export function variantValidationIssue(
  rows: readonly CheckedRow[],
  variants: readonly Variant[],
  productId: number | undefined,
  keys: readonly string[],
  ignoredIds: ReadonlySet<number> = new Set(),
): VariantIssue | undefined {
  const onForm = new Set(rows.map(({ id }) => id));
  const codes = new Map<string, { earlier?: number; variantId?: number }>();
  const combinations = new Map<string, number | undefined>();
  for (const variant of variants) {
    if (variant.deletedAt || onForm.has(variant.id) || ignoredIds.has(variant.id)) continue;
    for (const code of codeKeys(variant)) if (!codes.has(code)) codes.set(code, { variantId: variant.id });
    if (variant.productId === productId) {
      combinations.set(variantSignature(variant.attributes, keys, variant.price), undefined);
    }
  }

  for (const [row, checked] of rows.entries()) {
    const combination = variantSignature(checked.attributes, keys, checked.price);
    if (keys.length > 0 && combinations.has(combination)) {
      const message = "A variant with the same attributes and selling price already exists.";
      return { message, row, earlier: combinations.get(combination) };
    }
    combinations.set(combination, row);

    for (const code of new Set([checked.sku.trim(), checked.barcode.trim()])) {
      const owner = code && codes.get(barcodeKey(code));
      if (owner) {
        return { message: `Barcode "${code}" already exists. Use a unique barcode.`, row, field: "barcode", ...owner };
      }
    }
    for (const code of codeKeys(checked)) codes.set(code, { earlier: row });
  }
  return undefined;
}

const codeKeys = ({ sku, barcode }: Pick<Variant, "sku" | "barcode">) => [sku, barcode].map(barcodeKey).filter(Boolean);

/** An issue in the words of the form, which counts its variants from 1. */
export function issueProblem(
  { message, row, field, earlier, variantId }: VariantIssue,
  rows: readonly VariantRow[],
  variants: readonly Variant[],
  products: readonly ProductHeader[],
): FormProblem {
  const owner = variants.find(({ id }) => id === variantId);
  const product = owner && products.find(({ id }) => id === owner.productId);
  const place = earlier === undefined ? ": " : ` matches Variant ${earlier + 1}. `;
  return {
    message: `Variant ${row + 1}${place}${message}${product ? ` Product: ${product.name}.` : ""}`,
    field,
    rows: [row, earlier].flatMap((place) => (place === undefined ? [] : (rows[place]?.key ?? []))),
  };
}

const normalized = (text: string | null | undefined) => (text ?? "").trim().replace(/\s+/g, " ").toLowerCase();

/** Two variants with the same identity are one article entered twice, whichever products they belong to. */
function productIdentity(
  name: string,
  category: string,
  brand: string,
  department: string,
  price: number,
  attributes: TypedAttributes,
): string {
  const sorted = Object.entries(attributes).sort(([a], [b]) => (a < b ? -1 : 1));
  return JSON.stringify([
    [name, category, brand, department].map(normalized),
    Number(price) || 0,
    sorted.map(([key, value]) => [key, normalized(value)]),
  ]);
}

/** A product on sale that already has the name of a new one. */
export const namesakeOf = (name: string, products: readonly ProductHeader[], variants: readonly Variant[]) =>
  products.find(
    (product) =>
      !product.deletedAt &&
      normalized(product.name) === normalized(name) &&
      activeVariantsOf(variants, product.id).some((variant) => getVariantStatus(product, variant) === "Active"),
  );

type SharedFields = Pick<TypedHeader, "name" | "category" | "brand" | "department">;

/** Refuses rows that another variant of the catalogue is already; those of `ignoredIds` don't count. */
export function duplicateProblem(
  header: SharedFields,
  rows: readonly (CheckedRow & { key: string })[],
  catalogue: { variants: readonly Variant[]; products: readonly ProductHeader[] },
  keys: readonly string[],
  ignoredIds: ReadonlySet<number>,
): FormProblem | undefined {
  const identityOf = (shared: SharedFields, { price, attributes }: Pick<Variant, "price" | "attributes">) => {
    const all = Object.fromEntries(keys.map((key) => [key, attributes?.[key] ?? ""]));
    return productIdentity(shared.name, shared.category, shared.brand, shared.department, price, all);
  };
  // A look at the names first spares a large shop the rest.
  const namesakes = new Map(
    catalogue.products
      .filter((product) => !product.deletedAt && normalized(product.name) === normalized(header.name))
      .map((product) => [product.id, { ...product, department: product.attributes?.department ?? "" }]),
  );
  const typed = rows.map((row) => identityOf(header, row));
  for (const variant of catalogue.variants) {
    const product = namesakes.get(variant.productId);
    if (!product || variant.deletedAt || ignoredIds.has(variant.id)) continue;
    const identity = identityOf(product, variant);
    if (!typed.includes(identity)) continue;
    return {
      message: "This product already has a variant with the same attributes and selling price.",
      rows: rows.filter((_, place) => typed[place] === identity).map(({ key }) => key),
      duplicateId: variant.id,
    };
  }
  return undefined;
}
