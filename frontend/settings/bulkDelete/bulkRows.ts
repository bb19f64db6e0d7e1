import { itemFields } from "../../../shared/catalogue/itemFields";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { normalizeSearch } from "../../../shared/searchText";
import { itemTitle } from "../../catalogue";

/** What can be ticked: one row for everything that the shop sells. */
export interface BulkRow {
  variantId: number;
  /** The product with what tells the row from its others: "Basmati Rice (5 Kg)". */
  name: string;
  category: string;
  brand: string;
  barcode: string;
  stock: number;
  price: number;
  status: string;
  /** When it was imported, as an ISO 8601 text; empty for what was entered by hand. */
  importBatch: string;
}

/** Empty texts choose everything. */
export interface BulkFilter {
  search: string;
  category: string;
  brand: string;
  status: string;
  stock: "" | "zero" | "has";
  importBatch: string;
}

export const NO_FILTER: BulkFilter = { search: "", category: "", brand: "", status: "", stock: "", importBatch: "" };

export function bulkDeleteRows(products: readonly ProductHeader[], variants: readonly Variant[]): BulkRow[] {
  const live = new Map(products.filter(({ deletedAt }) => !deletedAt).map((product) => [product.id, product]));
  return variants.flatMap((variant) => {
    const product = live.get(variant.productId);
    if (!product || variant.deletedAt) return [];
    return {
      variantId: variant.id,
      name: itemTitle({
        name: product.name ?? "",
        ...variant.attributes,
        variantLabel: itemFields(product, variant, "").variantLabel,
      }),
      category: product.category ?? "",
      brand: product.brand ?? "",
      barcode: String(variant.barcode ?? variant.sku ?? ""),
      stock: Number(variant.stock) || 0,
      price: Number(variant.price) || 0,
      status: variant.status ?? "Active",
      importBatch: variant.importBatch ?? product.importBatch ?? "",
    };
  });
}

export function matchingRows(rows: readonly BulkRow[], filter: BulkFilter): BulkRow[] {
  const search = normalizeSearch(filter.search);
  const exact = (["category", "brand", "status", "importBatch"] as const).filter((name) => filter[name]);
  return rows.filter((row) => {
    if (exact.some((name) => row[name] !== filter[name])) return false;
    if (filter.stock && row.stock > 0 !== (filter.stock === "has")) return false;
    return [row.name, row.barcode].some((own) => normalizeSearch(own).includes(search));
  });
}

/** What a filter offers of one field. */
export const valuesOf = (rows: readonly BulkRow[], name: "category" | "brand" | "importBatch"): string[] =>
  [...new Set(rows.map((row) => row[name]))].filter(Boolean).sort();
