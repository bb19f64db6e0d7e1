import { searchedOptions } from "../../../shared/catalogue/itemTitle";
import { normalizeSearch } from "../../../shared/searchText";
import { linesMatch, searchLines } from "../../../shared/searchWords";
import type { CatalogueItem } from "../../catalogue";
import { textRelevance } from "../../core/text/searchMatching";

/** What a search reads of an item. */
export interface SearchText {
  /** Name, SKU and barcode: by them the found items are sorted. */
  titles: readonly [name: string, sku: string, barcode: string];
  /** The name, with its sizes also as they are typed. */
  name: string;
  /** The words beside it: size, colour, pack and price, with a space before and behind each. */
  beside: string;
  /** The number of a single phone or the like. */
  serial: string;
  /** Every value that a search looks at. */
  lines: string;
}

/** Shops write a size as 12x12, 12 x 12 or 12×12. */
function withSizes(name: string): string {
  const joined = name.replace(/(\d) ?[x×*] ?(?=\d)/g, "$1x");
  return joined === name ? name : `${name} ${joined}`;
}

export function searchText(item: CatalogueItem): SearchText {
  const { name, sku, barcode, formula, gtin, serial, size, color, variantLabel, baseLabel, price } = item;
  const title = normalizeSearch(name);
  // Nobody asks for a batch by its number.
  const options = searchedOptions({ size, color, variantLabel: baseLabel });
  return {
    titles: [title, normalizeSearch(sku), normalizeSearch(barcode)],
    name: withSizes(title),
    beside: ` ${[...options, price].map(normalizeSearch).join(" ")} `,
    serial: normalizeSearch(serial),
    lines: searchLines([name, sku, barcode, formula, gtin, serial, variantLabel, price]),
  };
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

/** Whether somebody has typed the end of a phone's number: beside its name, fewer digits are a quantity or a size. */
export const endsSerial = (word: string, serial: string): boolean => /^\d{4,}$/.test(word) && serial.endsWith(word);

const LONGEST_NAME = 10_000;

/**
 * What somebody looks for at the till. Beside what finds any record, words anywhere in the name of goods do, and next to one
 * of them those of the size, colour and pack, and the last digits of a phone's number: "chino 32", but "white" is the White
 * Kurta.
 */
export function tillSearch(term: string) {
  const wanted = normalizeSearch(term);
  const words = /^[=*]/.test(wanted) ? [] : wanted.split(" ").map((word) => ({ word, begins: ` ${word}` }));
  const options = words.length > 1 ? words.map(({ begins }) => `${begins} `) : [];

  function isCalled({ name, beside, serial }: SearchText): boolean {
    let isNamed = false;
    for (const { word, begins } of words) {
      if (name.includes(word)) isNamed = true;
      else if (words.length === 1 || !(beside.includes(begins) || endsSerial(word, serial))) return false;
    }
    return isNamed;
  }
  return {
    finds: (text: SearchText): boolean => linesMatch(wanted, text.lines) || isCalled(text),

    /** How many of several words are the item's own size, colour, pack or price: those of its product with fewer aren't meant. */
    optionsOf({ beside }: SearchText): number {
      let count = 0;
      for (const option of options) if (beside.includes(option)) count += 1;
      return count;
    },

    /** Sorts what was found, lowest first: the best match, and of equal ones the shorter name. */
    priority({ titles }: SearchText): number {
      if (titles.includes(wanted)) return 0;
      return textRelevance(wanted, titles) + Math.min(titles[0].length, LONGEST_NAME) / 100_000;
    },
  };
}
