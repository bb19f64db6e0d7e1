import { remember } from "../boundedCache";
import { readNumber } from "../import/numberText";
import { roundQty } from "../money/quantities";
import { normalizeSearch } from "../searchText";

/** The attributes that say how large a thing is, of which a business type has one at most. */
export const SIZE_KEYS: readonly string[] = ["size", "pack_size", "spec", "variant", "shade"];

/** What sizes are measured in, as people write it, and how many of the smaller unit it has. */
const MEASURES: readonly (readonly [spellings: string, count: number, unit: "g" | "ml"])[] = [
  ["g gm gms gr grm grms gram grams گرام", 1, "g"],
  ["pao pau پاؤ", 250, "g"],
  ["kg kgs kilo kilos kilogram kilograms کلو", 1000, "g"],
  ["ml mls millilitre millilitres milliliter milliliters", 1, "ml"],
  ["l lt ltr ltrs litre litres liter liters لیٹر", 1000, "ml"],
];
const measures = new Map(
  MEASURES.flatMap(([spellings, count, unit]) => spellings.split(" ").map((each) => [each, { count, unit }] as const)),
);
/** All that people write for grams, kilos, millilitres and litres. */
export const MEASURE_WORDS: readonly string[] = [...measures.keys()];

/**
 * How many of the unit that goods are sold by one of a typed unit is, as far as that is typed: of a kilo, "gr" is a
 * thousandth. Nothing where the two don't measure the same.
 */
export function shareOfUnit(typed: string, unit: string): number | undefined {
  const sold = measures.get(normalizeSearch(unit));
  const [, meant] = [...measures].find(([spelling]) => spelling.startsWith(typed)) ?? [];
  return sold && meant?.unit === sold.unit ? meant.count / sold.count : undefined;
}

const AMOUNT = String.raw`(?:\d+ )?\d+[/⁄]\d+|\d[\d.,]*`;
const NUMBER_ALONE = new RegExp(`^(?:${AMOUNT})$`);
const WITH_UNIT = new RegExp(String.raw`(${AMOUNT}) ?(\p{L}+)\.?`, "gu");

const plain = new Map<string, string>();

/**
 * A text with the sizes in it as they are compared: "1 KG", "1kg" and "1000 gm." are one, and so is "1" of what has the unit
 * Kg.
 */
export function plainSize(written: string, unit = ""): string {
  const text = normalizeSearch(written);
  const isUnitApart = unit !== "" && measures.has(normalizeSearch(unit).replace(/\.$/, "")) && NUMBER_ALONE.test(text);
  const whole = isUnitApart ? `${text} ${normalizeSearch(unit)}` : text;
  return plain.get(whole) ?? remember(plain, whole, withPlainUnits(whole));
}

const withPlainUnits = (text: string): string =>
  text
    .replace(WITH_UNIT, (_, amount: string, unit: string) => {
      const measure = measures.get(unit);
      // Nobody halves a gram: "4/64G" and "8/128G" are phones.
      const isPart = measure?.count === 1 && /[/⁄]/.test(amount);
      const number = measure && !isPart && numberOf(amount) * measure.count;
      return number ? roundQty(number) + measure.unit : amount + unit;
    })
    // Between two figures alone a space says something.
    .replace(/(?<!\d) | (?!\d)/g, "");

function numberOf(amount: string): number {
  const [part = "", whole = "0"] = amount.split(" ").reverse();
  const [count, parts] = part.split(/[/⁄]/);
  return parts ? Number(whole) + Number(count) / Number(parts) : readNumber(amount);
}

export const isSameSize = (one: string, other: string): boolean => one === other || plainSize(one) === plainSize(other);

/** Whether a plain size is nothing but an amount with what it is measured in. */
export const isMeasured = (size: string): boolean => /^\d+(?:\.\d+)?(?:g|ml)$/.test(size);

/** The amounts in a text with what they are measured in, as they are compared: of "Atta 5 KG" that is "5000g". */
export const sizesIn = (text: string): string[] =>
  Array.from(normalizeSearch(text).matchAll(WITH_UNIT), ([size]) => plainSize(size)).filter(isMeasured);

/** The value of an attribute that says how large a thing is, as it is compared. A shade has no measure: 5G and 5GR are two. */
export const plainOption = (key: string, value: string, unit?: string): string =>
  key.endsWith("shade") ? normalizeSearch(value).replaceAll(" ", "") : plainSize(value, unit);

/** The attributes of a variant with its size as it is compared. */
export const withPlainSize = (attributes: Readonly<Record<string, string>> | undefined, unit?: string) =>
  Object.fromEntries(
    Object.entries(attributes ?? {}).map(([key, value]) => [
      key,
      SIZE_KEYS.includes(key) ? plainOption(key, value, unit) : value,
    ]),
  );
