import type { Database } from "better-sqlite3";
import type { CartLine } from "../../../shared/records/sale";

const IS_KEPT = "ifnull(variants.payload ->> '$.deletedAt', '') = '' AND ifnull(products.payload ->> '$.deletedAt', '') = ''";
const GOODS = "variants CROSS JOIN products ON products.id = variants.product_id";

/** What is asked of the catalogue so often that nobody can read all of it each time. */
export const soldGoods = (connection: Database) => ({
  /** The articles that these lines can mean, with the categories that they are in now. */
  categories(lines: readonly Pick<CartLine, "productId" | "sku">[]) {
    const ids = JSON.stringify([...new Set(lines.map(({ productId }) => `pos_variants:${productId}`))]);
    const codes = JSON.stringify([...new Set(lines.map(({ sku }) => sku).filter(Boolean))]);
    return connection
      .prepare<[string, string], { id: number; sku: string; category: string }>(`
        SELECT CAST(substr(variants.id, 14) AS INTEGER) AS id, sku, products.payload ->> '$.category' AS category
        FROM ${GOODS} WHERE variants.rowid IN (
          SELECT rowid FROM variants WHERE id IN (SELECT value FROM json_each(?))
          UNION SELECT rowid FROM variants WHERE sku IN (SELECT value FROM json_each(?)))
        ORDER BY variants.position`)
      .all(ids, codes);
  },

  /** How many articles are about to run out; those that have are not among them. */
  lowStockCount: (): number =>
    connection
      .prepare(`
        SELECT count(*) FROM stock CROSS JOIN ${GOODS}
        WHERE variants.id = stock.id AND quantity > 0 AND quantity <= low_stock_limit AND ${IS_KEPT}`)
      .pluck()
      .get() as number,
});
