import { itemOptions } from "../../../shared/catalogue/itemTitle";
import { normalizeSearch } from "../../../shared/searchText";
import type { CatalogueItem } from "../../catalogue";
import { endsSerial } from "../scan/searchItems";
import type { ProductGroup } from "./productGroups";

export const NUMBER = /^\d+(?:\.\d+)?$/;
/** Inches are written in halves to 64ths: 1 1/2 is one number, in which there is neither a 1 nor a 1/2. */
const NUMBERS = /(?:\d+[ -])?\d+\/(?:2|4|8|16|32|64)(?!\d)|\d+(?:\.\d+)?/g;
const numbersIn = (text: string): readonly string[] =>
  (normalizeSearch(text).match(NUMBERS) ?? []).map((number) => number.replace("-", " "));

/** What tells goods from the others of their product: a size, colour or pack, or a number of their own. */
export const ownMarks = ({ size, color, baseLabel, serial = "" }: CatalogueItem): string =>
  [itemOptions({ size, color, variantLabel: baseLabel }), serial].filter(Boolean).join(", ");

/**
 * The number of a search text that isn't written on the goods that it has found, and may be meant as their quantity: the 10
 * of "flagyl 10" finds a code. One alone has to begin their name: the 501 of "501 Soap".
 */
export function strangeNumber(term: string, { variants }: ProductGroup): string | undefined {
  // Whoever says where in a text the digits stand means no quantity.
  const wanted = /^[=*]/.test(term) ? [] : numbersIn(term);
  const [first] = wanted;
  if (first === normalizeSearch(term) && NUMBER.test(first)) {
    const begins = ({ name }: { name: string }) =>
      normalizeSearch(name).startsWith(first) && numbersIn(name)[0] === first;
    return variants.some(begins) ? undefined : first;
  }
  const strange = variants.map((item) => {
    const { name, formula, serial = "", price, sku, barcode } = item;
    const written = numbersIn([name, formula, ownMarks(item), price].join(", "));
    const others = wanted.filter((number) => !written.includes(number) && !endsSerial(number, serial));
    // Beside its code, the other one is the quantity.
    return others.find((number) => number !== sku && number !== barcode) ?? others[0];
  });
  return strange.includes(undefined) ? undefined : strange[0];
}
