/*
 * Holds the rules of the scheme form: its choices, start values, checks and the change into a
 * stored record. Numbers stay text while they are typed. `schemeProblems` judges that text and
 * `schemeOf` converts it without any check of its own, so the problems must be cleared before a
 * scheme is built.
 */
import { type Season, type SeasonDueDays, seasonFromKey, seasonOf } from "../../../../shared/agri/seasons";
import type { SupplierScheme } from "../../../../shared/records/supplierScheme";
import type { Problems } from "../../../kit";

export const SCHEME_TYPES: readonly { type: SupplierScheme["type"]; label: string }[] = [
  { type: "free", label: "Free bags (e.g. 10+1)" },
  { type: "perBag", label: "Bonus per bag" },
  { type: "target", label: "Target bonus" },
  { type: "rebate", label: "Season rebate %" },
];

export const NAME_LENGTH = 60;
export const CATEGORIES_LENGTH = 200;

/** What stands in the form of a new scheme. */
export interface SchemeFields extends Pick<SupplierScheme, "season" | "name" | "type" | "basis" | "categories"> {
  /**
   * Text as typed; an empty field reads as 0 and so fails the checks below.
   */
  buy: string;
  free: string;
  rate: string;
  target: string;
  percent: string;
}

/**
 * The form opens as a 10+1 free-bag scheme, which lacks only a name.
 */
export const newScheme = (season: string): SchemeFields => ({
  season,
  name: "",
  type: "free",
  basis: "purchases",
  categories: "",
  buy: "10",
  free: "1",
  rate: "",
  target: "",
  percent: "",
});

/** The seasons that a scheme can be for: the next one, that of the day, and the one before. */
export function schemeSeasons(today: string, rules: SeasonDueDays): Season[] {
  // A key is the crop and the year in which the season starts: "rabi-2025" gives "rabi" and 2025,
  // also for a day in February 2026. The next season is then kharif-2026 and the one before
  // kharif-2025. From kharif-2025 the neighbours are rabi-2025 and rabi-2024.
  const [crop, start] = seasonOf(today, rules).key.split("-");
  const year = Number(start);
  const keys =
    crop === "rabi"
      ? [`kharif-${year + 1}`, `rabi-${year}`, `kharif-${year}`]
      : [`rabi-${year}`, `kharif-${year}`, `rabi-${year - 1}`];
  // A key that yields no season is dropped from the list.
  return keys.flatMap((key) => seasonFromKey(key, rules) ?? []);
}

/**
 * Empty text gives 0 and letters give NaN, and both fail the first test. The upper limit itself is
 * allowed: 100 passes as a percentage, 101 does not.
 */
const isWithin = (text: string, most: number) => Number(text) > 0 && Number(text) <= most;
const isCount = (text: string, most: number) => isWithin(text, most) && Number.isInteger(Number(text));

const MOST_BAGS = 100_000;
const MOST_RATE = 1_000_000;
const MOST_TARGET = 10_000_000;

/** What is wrong with the fields; only those of the chosen type count. */
export function schemeProblems({ name, type, buy, free, rate, target, percent }: SchemeFields): Problems<SchemeFields> {
  const wholeBags = "Enter whole bags: buy (e.g. 10) and free (e.g. 1).";
  const isPerBag = type === "perBag" || type === "target";
  // `false` means that the field is in order. Target and per-bag schemes share the rate, so both
  // need it.
  return {
    name: !name.trim() && 'Enter the scheme name, for example "Engro Urea Rabi target".',
    buy: type === "free" && !isCount(buy, MOST_BAGS) && wholeBags,
    free: type === "free" && !isCount(free, MOST_BAGS) && wholeBags,
    rate: isPerBag && !isWithin(rate, MOST_RATE) && "Enter the bonus in rupees per bag.",
    target: type === "target" && !isCount(target, MOST_TARGET) && "Enter the season target in whole bags.",
    percent: type === "rebate" && !isWithin(percent, 100) && "Enter the rebate % (up to 100).",
  };
}

/** The scheme as it is stored: of the numbers only those of its type. */
export function schemeOf(fields: SchemeFields, supplierId: string): Omit<SupplierScheme, "id" | "createdAt"> {
  const { season, type, basis } = fields;
  // All four sets are built and one is picked by type. The others may hold 0 or NaN from unused
  // fields, but they are thrown away here. A rebate of "1.5" leaves `{ percent: 1.5 }`.
  const numbers = {
    free: { buy: Number(fields.buy), free: Number(fields.free) },
    perBag: { rate: Number(fields.rate) },
    target: { rate: Number(fields.rate), target: Number(fields.target) },
    rebate: { percent: Number(fields.percent) },
  }[type];
  return {
    supplierId,
    season,
    name: fields.name.trim().slice(0, NAME_LENGTH),
    type,
    basis,
    categories: fields.categories.trim().slice(0, CATEGORIES_LENGTH),
    ...numbers,
  };
}
