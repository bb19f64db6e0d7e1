import { normalizeSearch } from "../../../shared/searchText";
import type { CatalogueItem } from "../../catalogue";
import { textRelevance } from "../../core/text/searchMatching";

/** Stands before, between and after the values of a search text, so that one look finds where a value begins or ends. */
const EDGE = "|~|";

/** What a search reads of an item. */
export interface SearchText {
  name: string;
  /** Name, SKU and barcode: by them the found items are sorted. */
  titles: readonly string[];
  /** Every value that a search looks at. */
  all: string;
}

export function searchText(item: CatalogueItem): SearchText {
  const { name, sku, barcode, formula, gtin, serial, variantLabel, price } = item;
  const values = [name, sku, barcode, formula, gtin, serial, variantLabel, price].map((value) =>
    String(value ?? "").trim(),
  );
  const all = normalizeSearch(`${EDGE}${values.join(EDGE)}${EDGE}`);
  const [, ...titles] = all.split(EDGE, 4);
  return { name: titles[0] ?? "", titles, all };
}

type Products = readonly CatalogueItem[];

let latest: { products: Products; texts: (SearchText | undefined)[] } = { products: [], texts: [] };

/**
 * The search texts of a list of items by their places, each made when it is first asked for. Every sale gives a new
 * list, in which most items are the same: these keep their texts.
 */
export function searchTexts(products: Products): (place: number) => SearchText {
  if (latest.products !== products) {
    const before = latest;
    const texts = products.map((item, place) => (before.products[place] === item ? before.texts[place] : undefined));
    latest = { products, texts };
  }
  const { texts } = latest;
  return (place) => {
    const text = texts[place] ?? searchText(products[place] as CatalogueItem);
    texts[place] = text;
    return text;
  };
}

interface Word {
  typed: string;
  /** Without the sign "=" (the whole value) or "*" (anywhere in it). */
  bare: string;
}

let lastSearch = { term: "", wanted: "", words: [] as Word[] };

/** One search asks thousands of items. */
function readSearch(term: string) {
  if (term !== lastSearch.term) {
    const wanted = normalizeSearch(term);
    const words = wanted.split(" ").map((typed) => ({ typed, bare: typed.replace(/^[=*]/, "") }));
    lastSearch = { term, wanted, words };
  }
  return lastSearch;
}

/**
 * Whether a search text finds an item: by words anywhere in its name, or by the beginning of one of its values. With
 * several words each of them may begin another value, or a word in it.
 */
export function matchesSearch({ name, all }: SearchText, term: string): boolean {
  const { wanted, words } = readSearch(term);
  if (!words.every(({ bare }) => all.includes(bare))) return false;
  const hasSign = wanted.startsWith("=") || wanted.startsWith("*");
  if (!hasSign && words.every(({ typed }) => name.includes(typed))) return true;
  if (fits(all, wanted, [EDGE])) return true;
  return words.length > 1 && words.every(({ typed }) => fits(all, typed, [EDGE, " "]));
}

/** Whether a value, or with blanks among the edges a word in it, begins with the text, is it ("=") or holds it ("*"). */
function fits(all: string, text: string, edges: readonly string[]): boolean {
  if (text.startsWith("*")) return all.includes(text.slice(1));
  if (!text.startsWith("=")) return edges.some((edge) => all.includes(edge + text));
  return edges.some((start) => edges.some((end) => all.includes(start + text.slice(1) + end)));
}

const LONGEST_NAME = 10_000;

/** Sorts what a search has found, lowest first: the best match, and of equal ones the shorter name. */
export function searchPriority({ name, titles }: SearchText, term: string): number {
  const { wanted } = readSearch(term);
  if (titles.includes(wanted)) return 0;
  return textRelevance(wanted, titles) + Math.min(name.length, LONGEST_NAME) / 100_000;
}
