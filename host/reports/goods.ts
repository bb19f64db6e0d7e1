import type { ProductHeader, Variant } from "../../shared/records/product";
import type { SaleOrder } from "../../shared/records/sale";
import type { ReportedItem } from "../../shared/reports/figures/productPerformance";
import type { ShopDatabase } from "../database/engine/types";

/** The articles on these bills. Reading the whole catalogue would hold up the till. */
export function soldItems(database: ShopDatabase, sales: readonly SaleOrder[]): ReportedItem[] {
  const ids = new Set(sales.flatMap(({ items = [] }) => items.flatMap(({ productId }) => productId ?? [])));
  const variants = database.rows("pos_variants", [...ids]);
  const headerOf = readHeaders(database, variants);
  return variants.map((variant) => {
    const { name = "", category = "", attributes } = headerOf(variant) ?? {};
    const { id, sku, stock } = variant;
    return { id, sku, name, category, unit: attributes?.unit ?? "", stock };
  });
}

export interface StockAlert {
  name: string;
  sku: string;
  stock: number;
}

/** What has run out or is about to, the least first. */
export function stockAlerts(database: ShopDatabase): StockAlert[] {
  const variants = database.rows("pos_variants", database.queries.lowStock()).filter(({ deletedAt }) => !deletedAt);
  const headerOf = readHeaders(database, variants);
  return variants
    .flatMap((variant) => {
      const header = headerOf(variant);
      return header && !header.deletedAt ? { name: header.name, sku: variant.sku, stock: variant.stock } : [];
    })
    .sort((a, b) => a.stock - b.stock || a.name.localeCompare(b.name));
}

function readHeaders(
  database: ShopDatabase,
  variants: readonly Variant[],
): (variant: Variant) => ProductHeader | undefined {
  const ids = new Set(variants.map(({ productId }) => productId));
  const headers = new Map(database.rows("pos_products", [...ids]).map((header) => [header.id, header]));
  return ({ productId }) => headers.get(productId);
}
