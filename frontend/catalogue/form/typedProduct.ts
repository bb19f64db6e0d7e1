import type { BusinessType } from "../../../shared/catalogue/businessTypes";
import { isSamePack } from "../../../shared/catalogue/itemFields";
import { getVariantStatus } from "../../../shared/catalogue/variants";
import { isLooseProduct } from "../../../shared/money/quantities";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import type { OpenedProduct, TypedAttributes, TypedProduct, VariantRow } from "./formTypes";

const text = (value: number | null | undefined): string => (value == null ? "" : String(value));

/** What stands on the form when it opens. `units` are the shop's, the usual one first. */
export function typedProduct(opened: OpenedProduct, type: BusinessType, units: readonly string[]): TypedProduct {
  const { product, variants } = opened;
  const attributes = product?.attributes ?? {};
  return {
    header: {
      name: product?.name ?? "",
      category: product?.category ?? "",
      brand: product?.brand ?? "",
      department: attributes.department ?? "",
      unit: attributes.unit || units[0] || "Piece",
      description: product?.description ?? "",
      image: product?.image ?? "",
      supplier: text(product?.supplierId),
      tax: text(product?.taxRate),
    },
    extra: withLooseChoice(attributes, type, variants),
    rows: product ? variants.map((variant) => savedRow(variant, product, type)) : [firstRow(type)],
  };
}

/** Where nobody has chosen, the unit says it, and of packs that differ each by itself: wire by the metre and its coil. */
function withLooseChoice(
  attributes: TypedAttributes,
  type: BusinessType,
  [first, ...others]: readonly Variant[],
): TypedAttributes {
  const differ = others.some((other) => !isSamePack(first?.attributes, other.attributes));
  if (!type.looseChoice || attributes.loose || differ) return attributes;
  return { ...attributes, loose: isLooseProduct(attributes, first?.attributes?.pack_size) ? "Yes" : "No" };
}

function savedRow(variant: Variant, product: ProductHeader, type: BusinessType): VariantRow {
  const { id, sku, barcode } = variant;
  const attributes = variant.attributes ?? {};
  // Older grocery products have the size of their carton on the product.
  const carton = type.id === "grocery" && !attributes.carton_qty && product.attributes?.carton_qty;
  return {
    key: `existing-${id}`,
    id,
    attrs: carton ? { ...attributes, carton_qty: carton } : attributes,
    sku: sku ?? "",
    barcode: barcode || sku || "",
    price: text(variant.price),
    cost: text(variant.cost),
    discount: text(variant.discount),
    stock: text(variant.stock),
    lowStock: text(variant.lowStockLimit),
    status: getVariantStatus(product, variant) === "Active" ? "Active" : "Inactive",
  };
}

/** Stands where nothing is chosen yet, in a text field too. */
export const NOT_CHOSEN: TypedAttributes = { size: "No Size", color: "No Color" };

function firstRow(type: BusinessType): VariantRow {
  return {
    key: "first",
    attrs: Object.fromEntries(type.variantAttributes.map(({ key }) => [key, NOT_CHOSEN[key] ?? ""])),
    sku: "",
    barcode: "",
    price: "",
    cost: "",
    discount: "0",
    stock: "0",
    lowStock: "5",
    status: "Active",
  };
}

/** Another variant like this one, to be saved as a new one. Codes and stock are never copied. */
export function copyVariantRow({ id: _, ...source }: VariantRow): VariantRow {
  const { attrs } = source;
  return { ...source, key: crypto.randomUUID(), attrs: { ...attrs }, copied: attrs, sku: "", barcode: "", stock: "0" };
}

/**
 * The rows with one more for each serial number that the form doesn't have yet, like the last one but for the serial.
 * Each is one unit in the shop. The last row itself becomes the first of them while it stands for no goods yet.
 */
export function withSerials(rows: readonly VariantRow[], serials: readonly string[]): readonly VariantRow[] {
  const source = rows.at(-1);
  if (!source) return rows;
  const known = new Set(rows.map((row) => row.attrs.serial_imei?.trim()));
  const added = new Set(serials.map((serial) => serial.trim()).filter((serial) => serial && !known.has(serial)));
  const isWaiting = source.id === undefined && !source.attrs.serial_imei?.trim() && !Number(source.stock);
  const units = Array.from(added, (serial, place) => {
    const row = isWaiting && place === 0 ? source : copyVariantRow(source);
    return { ...row, attrs: { ...row.attrs, serial_imei: serial }, stock: "1" };
  });
  return [...(isWaiting && units.length > 0 ? rows.slice(0, -1) : rows), ...units];
}
