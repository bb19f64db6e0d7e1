import type { AgriConfig } from "../records/settings";

/** The month and day on which the credit of each season is due. */
export type SeasonDueDays = Pick<AgriConfig, "kharifDue" | "rabiDue">;

export interface Season {
  /** "kharif-2024", or "rabi-2024" for the season that begins in October 2024. */
  key: string;
  label: string;
  /** When its credit is due. A due day of 29 February stands in every year. */
  due: string;
}

/** The crop season of a date (YYYY-MM-DD): Kharif from April to September, Rabi from October to March. */
export function seasonOf(date: string, rules: SeasonDueDays): Season {
  const year = Number(date.slice(0, 4));
  const month = Number(date.slice(5, 7));
  if (month >= 4 && month <= 9) {
    const dueYear = rules.kharifDue >= "04" ? year : year + 1;
    return { key: `kharif-${year}`, label: `Kharif ${year}`, due: `${dueYear}-${rules.kharifDue}` };
  }
  const start = month < 4 ? year - 1 : year;
  const end = String((start + 1) % 100).padStart(2, "0");
  return { key: `rabi-${start}`, label: `Rabi ${start}-${end}`, due: `${start + 1}-${rules.rabiDue}` };
}

/** The days that belong to a season; nothing for what is no season's key. */
export function seasonRange(key: string): { from: string; to: string } | undefined {
  const [, crop, year] = /^(rabi|kharif)-(\d{4})$/.exec(key) ?? [];
  if (!year) return undefined;
  if (crop === "kharif") return { from: `${year}-04-01`, to: `${year}-09-30` };
  return { from: `${year}-10-01`, to: `${Number(year) + 1}-03-31` };
}

export function seasonFromKey(key: string, rules: SeasonDueDays): Season | undefined {
  const range = seasonRange(key);
  return range && seasonOf(range.from, rules);
}
