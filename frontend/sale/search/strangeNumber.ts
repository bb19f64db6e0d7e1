import { itemOptions } from "../../../shared/catalogue/itemTitle";
import { normalizeSearch } from "../../../shared/searchText";
import type { ProductGroup } from "./productGroups";

const NUMBERS = /\d+(?:\.\d+)?/g;
const numbersIn = (text: string): readonly string[] => normalizeSearch(text).match(NUMBERS) ?? [];

/**
 * The number of a search text that isn't written on the goods that it has found, and may be meant as their quantity: the 10
 * of "flagyl 10" finds a code. One alone has to begin their name: the 501 of "501 Soap".
 */
export function strangeNumber(term: string, { variants }: ProductGroup): string | undefined {
  // Whoever says where in a text the digits stand means no quantity.
  const wanted = /^[=*]/.test(term) ? [] : numbersIn(term);
  const [first] = wanted;
  if (first === normalizeSearch(term)) {
    const begins = ({ name }: { name: string }) =>
      normalizeSearch(name).startsWith(first) && numbersIn(name)[0] === first;
    return variants.some(begins) ? undefined : first;
  }
  const strange = variants.map((item) => {
    const { name, formula, baseLabel, serial, price } = item;
    const options = itemOptions({ ...item, variantLabel: baseLabel });
    const written = numbersIn([name, formula, options, serial, price].join(" "));
    return wanted.find((number) => !written.includes(number));
  });
  return strange.includes(undefined) ? undefined : strange[0];
}

/** Says how the quantity is typed that a number may have been meant as: one that is a part of a word is none. */
export function howToCount(number: string, term: string, { first }: ProductGroup): string {
  const words = term.split(/\s+/);
  const others = words.filter((word) => normalizeSearch(word) !== number);
  if (others.length === words.length) return `Only ${first.name} was found. To sell it, press ↓ and Enter.`;
  return others.length > 0
    ? `${number} isn't part of ${first.name}. To sell ${number} of it, type ${number}*${others.join(" ")}.`
    : `${number} alone is no article. To sell ${number} of one, type ${number}* and then its name or code.`;
}
