import type { ProductHeader, ProductStatus, Variant } from "../records/product";

/** A product of old versions: one row for each article on sale, priced and stocked by itself. */
export interface OldProduct {
  id: number;
  name: string;
  category: string;
  brand: string;
  image: string;
  status: ProductStatus;
  unit?: string;
  gtin?: string;
  size?: string;
  color?: string | { name?: string };
  sku: string;
  barcode?: string;
  price: number;
  cost: number;
  discount: number;
  stock: number;
  lowStockLimit: number;
  deletedAt?: string | null;
}

/** Whether a stored product list is the one of old versions. */
export function isOldFlatFormat(rows: readonly unknown[]): boolean {
  return rows.length > 0 && rows.every(isOldProduct);
}

function isOldProduct(row: unknown): boolean {
  return typeof row === "object" && row !== null && !("attributes" in row) && ("price" in row || "stock" in row);
}

/** Splits the products of old versions into products and their variants, one of each. */
export function migrateFlat(
  oldRows: readonly OldProduct[],
  now: string,
): { products: ProductHeader[]; variants: Variant[] } {
  const times = { createdAt: now, updatedAt: now };
  const products = oldRows.map(
    ({ name, category, brand, image, status, unit, gtin, deletedAt }, index): ProductHeader => ({
      id: 1001 + index,
      name,
      category,
      brand,
      supplierId: null,
      taxRate: null,
      image,
      status,
      description: "",
      attributes: { ...(unit && { unit }), ...(gtin && { gtin }) },
      deletedAt,
      ...times,
    }),
  );
  const variants = oldRows.map(
    (
      { id, sku, barcode, price, cost, discount, stock, lowStockLimit, size, color, status, deletedAt },
      index,
    ): Variant => ({
      id,
      productId: 1001 + index,
      sku,
      barcode: barcode || sku || "",
      price,
      cost,
      discount,
      stock,
      lowStockLimit,
      status,
      attributes: { size: size || "", color: (typeof color === "object" ? color?.name : color) || "" },
      deletedAt,
      ...times,
    }),
  );
  return { products, variants };
}
