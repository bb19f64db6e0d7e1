import type { CatalogueItem } from "../../catalogue";
import { sortByScore } from "../../core/text/searchMatching";
import { isSellableStatus } from "../cart/cannotSell";
import { readRequest } from "../scan/resolveScan";
import { matchesSearch, searchPriority } from "../scan/searchItems";
import { groupByProduct, type ProductGroup } from "./productGroups";

interface Search {
  products: readonly CatalogueItem[];
  term: string;
  found: readonly CatalogueItem[];
}

let last: Search = { products: [], term: "", found: [] };

const wordCount = (term: string) => term.split(/\s+/).length;

/** What another letter of the same word finds is among what was found before it. */
function isNarrower(products: readonly CatalogueItem[], term: string): boolean {
  const isLonger = last.term !== "" && term.startsWith(last.term) && wordCount(term) === wordCount(last.term);
  return isLonger && products === last.products && !/[=*]/.test(term);
}

/** The products that a search text finds, the best match first; sold out ones too. */
export function suggestionsFor(products: readonly CatalogueItem[], typed: string): readonly ProductGroup[] {
  const { term } = readRequest(products, typed);
  if (!term) return [];
  const found = (isNarrower(products, term) ? last.found : products).filter(
    (item) => !item.deletedAt && isSellableStatus(item.status) && matchesSearch(item, term),
  );
  last = { products, term, found };
  return groupByProduct(sortByScore(found, (item) => searchPriority(item, term)));
}
