import { normalizeSearch } from "../../../shared/searchText";
import { linesMatch, searchLines } from "../../../shared/searchWords";
import { type CatalogueItem, listedCode } from "../../catalogue";
import { matchesAmountSearch, matchesTextPrefix } from "../../core/text/searchMatching";
import type { LabelFilters } from "./labelFilters";

/** A product with those of its variants that fit the filters. */
export interface LabelGroup {
  /** The product's id. */
  id: number;
  /** The first of the variants, whose name and picture stand for all. */
  product: CatalogueItem;
  variants: CatalogueItem[];
}

type Attributes = Readonly<Record<string, string>>;

/** Narrows the catalogue, product by product. `attributesOf` answers a variant's own attributes over its product's. */
export function labelGroups(
  products: readonly CatalogueItem[],
  { query, category, price, attributes }: LabelFilters,
  attributesOf: (item: CatalogueItem) => Attributes,
): LabelGroup[] {
  const search = listedCode(products, query);
  const amount = amountSearch(price);
  const asked = Object.entries(attributes).filter(([, text]) => text.trim());
  const groups = new Map<number, LabelGroup>();
  for (const item of products) {
    if (item.deletedAt || (category && item.category !== category)) continue;
    if (search && !linesMatch(search, searchedLines(item))) continue;
    if (amount && !matchesAmountSearch(item.price, amount)) continue;
    if (asked.length > 0) {
      const own = attributesOf(item);
      if (!asked.every(([key, text]) => matchesTextPrefix(own[key], text))) continue;
    }
    const group = groups.get(item.headerId);
    if (group) group.variants.push(item);
    else groups.set(item.headerId, { id: item.headerId, product: item, variants: [item] });
  }
  return [...groups.values()];
}

const known = new WeakMap<CatalogueItem, string>();

/** What goods are found by. Worked out once, since every letter asks thousands of them again. */
export function searchedLines(item: CatalogueItem): string {
  const before = known.get(item);
  if (before !== undefined) return before;
  const { name, barcode, sku, category, brand, size, color, variantLabel, formula, serial } = item;
  const words = name.split(/\s+/);
  const values = [name, ...words, barcode, sku, category, brand, size, color.name, variantLabel, formula, serial];
  const lines = searchLines(values.filter(Boolean));
  known.set(item, lines);
  return lines;
}

/** A number alone is the price itself, and not the beginning of one. */
function amountSearch(price: string): string {
  const wanted = normalizeSearch(price).replaceAll(",", "");
  return /^[+-]?(\d+\.?\d*|\.\d+)$/.test(wanted) ? `=${wanted}` : wanted;
}

/** The goods with exactly this code; several can share one. */
export function exactLabelMatches(products: readonly CatalogueItem[], query: string): CatalogueItem[] {
  const code = listedCode(products, query);
  if (!code) return [];
  return products.filter(
    ({ deletedAt, barcode, sku }) => !deletedAt && [barcode, sku].some((text) => normalizeSearch(text) === code),
  );
}
