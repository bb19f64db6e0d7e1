import { isLength, isLooseUnit, LENGTHS } from "../money/quantities";
import { normalizeSearch } from "../searchText";
import { shareOfUnit } from "./sizes";

const AMOUNT = /^(-?(?:\d+\.?\d*|\.\d+)) ?(\p{L}*)\.?$/u;

/** Words for several of a thing, in their spellings: how many, only the goods can say. */
const SEVERAL = [
  "strip patta",
  "box bx",
  "carton ctn",
  "bag bori katta بوری",
  "peti",
  "crate",
  "tray",
  "dozen dzn doz dz درجن",
].map((words) => words.split(" "));

export const WORDS_FOR_SEVERAL: readonly string[] = SEVERAL.flat();

const [METRE = [], ...OTHER_LENGTHS] = LENGTHS;

/** Other units that are written in several ways: behind a number, a metre is hardly more than its letter. */
const SPELLED = [
  ["m", ...METRE],
  ...OTHER_LENGTHS,
  ...["tablet capsule goli گولی", "vial ampoule injection", "pair jora جوڑا"].map((words) => words.split(" ")),
];

/** Words for one of a thing that is counted, whatever its unit is called. */
export const WORDS_FOR_ONE: readonly string[] =
  "pc piece pk pkt pack packet btl bottle sachet tube jar tin suit pr pair unit no nag adad عدد".split(" ");

/** What the quantity of some goods is counted in. */
export interface CountedIn {
  /** What they are sold by; empty where they are sold whole. */
  unit: string;
  /** The trade's word for a pack, and how many of the unit one holds. */
  packName?: string | undefined;
  cartonQty?: number | undefined;
}

/** A unit without its plural, and without what is typed between its letters. */
const wordOf = (name = ""): string => {
  const word = normalizeSearch(name).replace(/[^\p{L}]/gu, "");
  return word.replace(word.endsWith("xes") ? /es$/ : /s$/, "");
};

function spellingsOf(name: string | undefined): readonly string[] {
  const word = wordOf(name);
  return [...SEVERAL, ...SPELLED].find((each) => each.includes(word)) ?? [word];
}

/** Whether two names mean the same unit: "Strips" and "strip", "Carton" and "ctn". */
export const isSameUnit = (one: string, other: string): boolean =>
  wordOf(one) !== "" && spellingsOf(one).includes(wordOf(other));

/** Whether letters name a unit: its beginning does, too, but one letter alone can begin anything. */
const means = (letters: string, name: string | undefined): boolean =>
  letters !== "" &&
  spellingsOf(name).some((spelling) => spelling === letters || (letters.length > 1 && spelling.startsWith(letters)));

/** Whether goods are counted one by one, so that a word for one of them says nothing new. */
const isCounted = (unit: string): boolean =>
  !isLooseUnit(unit) && !isLength(unit) && !WORDS_FOR_SEVERAL.includes(wordOf(unit));

/**
 * A quantity as it was typed, in the unit that its goods are sold by: of a kilo, "250 gram" is a quarter, and of tablets in
 * tens "2 strip" are 20. A word that says something else makes it no number: 50 rupees of sugar are no 50 kilos.
 */
export function amountOf(text: string, { unit, packName, cartonQty }: CountedIn): number {
  const written = normalizeSearch(text);
  const [, number = written && Number.NaN, letters = ""] = AMOUNT.exec(written) ?? [];
  const word = wordOf(letters);
  const share = letters ? shareOfUnit(letters, unit) : 1;
  // What is sold whole by its weight is a sack.
  if (share !== undefined || means(word, unit || "bag")) return Number(number) * (share ?? 1);
  if (cartonQty && means(word, packName)) return Number(number) * cartonQty;
  return isCounted(unit) && WORDS_FOR_ONE.some((one) => one.startsWith(word)) ? Number(number) : Number.NaN;
}

/** Whether a text can be read as a quantity of such goods, though it may be no bare number. */
export const isAmount = (text: string, goods: CountedIn = { unit: "" }): boolean =>
  !Number.isNaN(amountOf(text, goods));
