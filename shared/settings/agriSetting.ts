/*
 * Builds a complete farm-supplies setting out of whatever was stored, field by field, and rejects
 * nothing as a whole. A value of the wrong kind or outside its range gives way to its default or
 * to an empty text, while the other fields keep theirs. The result holds the known fields alone;
 * `settingOf` lays it over the stored record, so that unknown ones stay.
 */
import { money } from "../money/money";
import type { AgriConfig } from "../records/settings";

/**
 * The `bagLimit` of 0 lies outside the 1 to 10,000 that `agriSetting` accepts: a stored 0 comes
 * out as 0 only because it falls back to this default.
 */
export const AGRI_DEFAULTS: Readonly<AgriConfig> = {
  notifiedPrice: "warn",
  pesticideLicence: "",
  fertilizerLicence: "",
  seedLicence: "",
  bagLimit: 0,
  bagLimitCategories: "Urea, DAP",
  rabiDue: "05-31",
  kharifDue: "12-15",
  lateChargePercent: 0,
  pesticideLicenceExpiry: "",
  fertilizerLicenceExpiry: "",
  seedLicenceExpiry: "",
  returnAlertDays: 90,
  kissanCard: false,
};

/**
 * February has 29 days because no year is known here, so "02-29" passes.
 */
const DAYS_OF_MONTH = [31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];

/** Whether a text is a day of the year as MM-DD. */
export function isMonthDay(value: string): boolean {
  // Without a match both parts are undefined, and the NaN made of them fails the comparison below.
  const [, month, day] = /^(\d{2})-(\d{2})$/.exec(value) ?? [];
  // Months "00" and "13" find no entry and get 0 days, so no day fits them.
  return Number(day) >= 1 && Number(day) <= (DAYS_OF_MONTH[Number(month) - 1] ?? 0);
}

const licence = (value: unknown) => (typeof value === "string" ? value.trim().slice(0, 60) : "");

const monthDay = (value: unknown, usual: string) => (typeof value === "string" && isMonthDay(value) ? value : usual);

const expiryDate = (value: unknown) =>
  typeof value === "string" && /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/.test(value) ? value : "";

function numberWithin(value: unknown, least: number, most: number, usual: number): number {
  // A blank text is ruled out first, since `Number("")` is 0 and would pass as a chosen value
  // wherever `least` is 0.
  const isNumber = typeof value === "number" || (typeof value === "string" && value.trim() !== "");
  const number = isNumber ? Number(value) : Number.NaN;
  // NaN fails both comparisons and so ends at `usual` too; both bounds are included.
  return number >= least && number <= most ? number : usual;
}

function wholeNumberWithin(value: unknown, least: number, most: number, usual: number): number {
  const number = numberWithin(value, least, most, usual);
  // A fraction isn't rounded: 2.5 bags gives the usual limit, while the text "12" gives 12.
  return Number.isInteger(number) ? number : usual;
}

/** How a shop of farm supplies sells, whatever of it was ever stored. */
export function agriSetting(stored: { readonly [Field in keyof AgriConfig]?: unknown }): AgriConfig {
  const usual = AGRI_DEFAULTS;
  return {
    notifiedPrice: stored.notifiedPrice === "block" ? "block" : "warn",
    pesticideLicence: licence(stored.pesticideLicence),
    fertilizerLicence: licence(stored.fertilizerLicence),
    seedLicence: licence(stored.seedLicence),
    bagLimit: wholeNumberWithin(stored.bagLimit, 1, 10_000, usual.bagLimit),
    bagLimitCategories:
      typeof stored.bagLimitCategories === "string"
        ? stored.bagLimitCategories.slice(0, 200)
        : usual.bagLimitCategories,
    rabiDue: monthDay(stored.rabiDue, usual.rabiDue),
    kharifDue: monthDay(stored.kharifDue, usual.kharifDue),
    lateChargePercent: money(numberWithin(stored.lateChargePercent, 0, 10, usual.lateChargePercent)),
    pesticideLicenceExpiry: expiryDate(stored.pesticideLicenceExpiry),
    fertilizerLicenceExpiry: expiryDate(stored.fertilizerLicenceExpiry),
    seedLicenceExpiry: expiryDate(stored.seedLicenceExpiry),
    returnAlertDays: wholeNumberWithin(stored.returnAlertDays, 0, 365, usual.returnAlertDays),
    kissanCard: stored.kissanCard === true,
  };
}
