import { BUSINESS_TYPES, optionName } from "../../../shared/catalogue/businessTypes";
import { MEASURE_WORDS } from "../../../shared/catalogue/sizes";
import { WORDS_FOR_ONE, WORDS_FOR_SEVERAL } from "../../../shared/catalogue/typedQuantity";
import { LENGTHS } from "../../../shared/money/quantities";
import { normalizeSearch } from "../../../shared/searchText";
import { readList } from "../../core/settings";

/** What else a number is typed of at the till. */
const OTHERS = ["rupee", "rs", "month", "acre"];
const USUAL = [
  ...[...WORDS_FOR_ONE, ...OTHERS, ...WORDS_FOR_SEVERAL, ...MEASURE_WORDS, ...LENGTHS.flat()],
  ...BUSINESS_TYPES.flatMap(({ defaults }) => defaults.units ?? []).map(optionName),
];

/** Whether letters behind a number are a unit or its beginning, one of the shop's own too: no article is meant. */
export function beginsUnit(letters: string): boolean {
  const typed = normalizeSearch(letters);
  return [...USUAL, ...readList("pos_units").map(optionName)]
    .flatMap((unit) => normalizeSearch(unit).split(" "))
    .some((unit) => unit && [`${unit}s`, `${unit}es`].some((plural) => plural.startsWith(typed)));
}
