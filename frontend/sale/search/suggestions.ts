import { type CatalogueItem, isSellableStatus, withOthersInBox } from "../../catalogue";
import { readRequest } from "../scan/resolveScan";
import { searchTexts, tillSearch } from "../scan/searchItems";
import { groupByProduct, type ProductGroup } from "./productGroups";

interface Search {
  products: readonly CatalogueItem[];
  term: string;
  /** The places of the found items in the list. */
  found: readonly number[];
}

let last: Search = { products: [], term: "", found: [] };

const wordCount = (term: string) => term.split(/\s+/).length;

/** What another letter of the same word finds is among what was found before it, unless it ends the number of a phone. */
function isNarrower(products: readonly CatalogueItem[], term: string): boolean {
  const isLonger = last.term !== "" && term.startsWith(last.term) && wordCount(term) === wordCount(last.term);
  return isLonger && products === last.products && !/[=*]| \d{4,}$/.test(term);
}

/** The products that a search text finds, the best match first; sold out ones too. */
export function suggestionsFor(products: readonly CatalogueItem[], typed: string): readonly ProductGroup[] {
  const { term } = readRequest(products, typed);
  if (!term) return [];
  const textAt = searchTexts(products);
  const search = tillSearch(term);
  const found: number[] = [];
  const ranks = new Map<number, CatalogueItem[]>();
  const options = new Map<CatalogueItem, number>();
  /** The most that an item of each product has. */
  const most = new Map<number, number>();
  for (const place of isNarrower(products, term) ? last.found : products.keys()) {
    const item = products[place] as CatalogueItem;
    const text = textAt(place);
    if (item.deletedAt || !isSellableStatus(item.status) || !search.finds(text)) continue;
    found.push(place);
    const count = search.optionsOf(text);
    if (count > 0) {
      options.set(item, count);
      most.set(item.headerId, Math.max(count, most.get(item.headerId) ?? 0));
    }
    // Thousands of items share a few hundred priorities, so that these alone are sorted.
    const priority = search.priority(text);
    const equals = ranks.get(priority);
    if (equals) equals.push(item);
    else ranks.set(priority, [item]);
  }
  last = { products, term, found };
  const isMeant = (item: CatalogueItem) => (options.get(item) ?? 0) === (most.get(item.headerId) ?? 0);
  const all = [...ranks].sort(([a], [b]) => a - b).flatMap(([, items]) => items);
  const sorted = most.size > 0 ? all.filter(isMeant) : all;
  return groupByProduct(withOthersInBox(sorted, products, term).filter(({ status }) => isSellableStatus(status)));
}
