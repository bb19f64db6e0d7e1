/*
 * Reads articles for reports, with their stock and date of removal. Both queries build on one
 * SELECT and answer in the order of `position`; only the one for the whole catalogue adds option
 * texts, made in JavaScript from the stored attributes.
 */
import type { Database } from "better-sqlite3";
import { itemFields } from "../../../shared/catalogue/itemFields";
import { itemOptions } from "../../../shared/catalogue/itemTitle";
import type { CartLine } from "../../../shared/records/sale";
import type { ReportedItem } from "../../../shared/reports/figures/productPerformance";

/**
 * CROSS JOIN holds SQLite to this order: variants first, then the product of each.
 */
const GOODS = "variants CROSS JOIN products ON products.id = variants.product_id";
/**
 * The variant's own date goes before its product's; an empty text counts as none.
 */
const REMOVED =
  "coalesce(nullif(variants.payload ->> '$.deletedAt', ''), nullif(products.payload ->> '$.deletedAt', ''))";

/** Articles with what sums need of them. */
const ARTICLES = `
  SELECT CAST(substr(variants.id, 14) AS INTEGER) AS id, sku, products.name,
    ifnull(products.payload ->> '$.category', '') AS category,
    ifnull(products.payload ->> '$.attributes.unit', '') AS unit, variants.attributes,
    ifnull((SELECT quantity FROM stock WHERE stock.id = variants.id), 0) AS stock, ${REMOVED} AS deletedAt
  FROM ${GOODS}`;

function optionsOf({ attributes, unit }: { attributes: string; unit: string }): string {
  // A stored JSON `null` becomes an empty record, so reading `size` can't throw.
  const own: Record<string, string> = JSON.parse(attributes) ?? {};
  const { variantLabel } = itemFields({ attributes: { unit } }, { attributes: own }, "");
  return itemOptions({ size: own.size, color: own.color, variantLabel });
}

/** What is asked of the catalogue so often that nobody can read all of it each time. */
export const soldGoods = (connection: Database) => ({
  /** The whole catalogue, removed articles too. */
  articles: (): ReportedItem[] =>
    connection
      .prepare<[], ReportedItem & { attributes: string }>(
        `${ARTICLES} WHERE variants.source_key = 'pos_variants' ORDER BY variants.position`,
      )
      .all()
      .map((item) => Object.assign(item, { options: optionsOf(item) })),

  /** The articles that these lines can mean. */
  articlesOf(lines: readonly Pick<CartLine, "productId" | "sku">[]): ReportedItem[] {
    // The prefix has 13 characters, so ARTICLES reads the number from the 14th: `pos_variants:7`
    // gives 7.
    const ids = JSON.stringify([...new Set(lines.map(({ productId }) => `pos_variants:${productId}`))]);
    // An empty code would bring in every article whose sku is empty.
    const codes = JSON.stringify([...new Set(lines.map(({ sku }) => sku).filter(Boolean))]);
    // UNION drops repeated rows: an article found by both id and sku comes once.
    return connection
      .prepare<[string, string], ReportedItem>(`
        ${ARTICLES} WHERE variants.rowid IN (
          SELECT rowid FROM variants WHERE id IN (SELECT value FROM json_each(?))
          UNION SELECT rowid FROM variants WHERE sku IN (SELECT value FROM json_each(?)))
        ORDER BY variants.position`)
      .all(ids, codes);
  },
});
