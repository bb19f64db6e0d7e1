import { normalizeSearch } from "../../../shared/searchText";
import type { CatalogueItem } from "../../catalogue";
import { beginsUnit } from "../scan/beginsUnit";
import { groupStock, type ProductGroup, whyNoneIsSold } from "./productGroups";
import { NUMBER, ownMarks } from "./strangeNumber";

const inFront = (number: string, name: string): string => `To sell ${number} of it, type ${number}*${name}.`;

/**
 * Says how the quantity is typed that a number may have been meant as: one that is a part of a word is none, and one alone can
 * be that of the article which is on the bill already.
 */
export function howToCount(number: string, term: string, group: ProductGroup, hasLine: boolean): string {
  const { first } = group;
  const words = term.split(/\s+/);
  const others = words.filter((word) => normalizeSearch(word) !== number);
  if (others.length > 0 && groupStock(group) === 0) return whyNoneIsSold(group).sentence;
  if (others.length === words.length || !NUMBER.test(number))
    return `Only ${first.name} was found. To sell it, press ↓ and Enter.`;
  if (others.length > 0) return `${number} isn't part of ${first.name}. ${inFront(number, others.join(" "))}`;
  return hasLine
    ? `${number} alone is no article. To sell ${number} of the last one, press Tab and type ${number}.`
    : `${number} alone is no article. To sell ${number} of one, type ${number}* and then its name or code.`;
}

/** A number, a unit or both; the 200mg of a tablet are none. */
const isOfAmount = (word: string) => beginsUnit(normalizeSearch(word).replace(/^[\d./]+/, ""));

type Find = (name: string) => CatalogueItem | undefined;

/**
 * Says that nothing was found, and how goods are sold whose name was typed together with how much of them is wanted: "2 kg
 * sugar". `find` answers the goods with a name, if there are any.
 */
export const nothingFound = (term: string, find: Find): string =>
  `Nothing found for ${term}. ${howToAsk(term.split(/\s+/), find)}`.trim();

function howToAsk(words: readonly string[], find: Find): string {
  for (let count = 1; count < words.length; count += 1) {
    for (const [amount, others] of [
      [words.slice(0, count), words.slice(count)],
      [words.slice(-count), words.slice(0, -count)],
    ] as const) {
      const name = others.join(" ");
      const found = amount.some(isOfAmount) && find(name);
      if (!found) continue;
      if (found.loose) return `Type “${name}” alone and press Enter: how much of it is asked then.`;
      // Behind their name it can be a size or a phone that the shop lacks.
      if (others[0] === words[0] && ownMarks(found)) return `“${name}” alone finds ${found.name}.`;
      const number = normalizeSearch(amount.join(" "));
      return NUMBER.test(number) ? inFront(number, name) : `Type “${name}” and press Tab, then how many.`;
    }
  }
  return "";
}
