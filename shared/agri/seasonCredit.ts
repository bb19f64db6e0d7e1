import { cents } from "../events/customerAccount";
import { wholeRupees } from "../money/money";
import type { LedgerEntry } from "../records/ledger";
import type { AgriConfig } from "../records/settings";
import { type Season, type SeasonDueDays, seasonFromKey, seasonOf } from "./seasons";

/** What a farmer took on credit in one season and how it stands. Rupees. */
export interface SeasonCreditLine extends Season {
  taken: number;
  /** Late-payment charges that were posted. */
  late: number;
  paid: number;
  balance: number;
  /** This and the next: 0 once nothing is left to pay. */
  overdueDays: number;
  /** Whole months since the due date. */
  months: number;
  /** The late-payment charge that may still be posted, in whole rupees. */
  lateDue: number;
}

type AccountRow = Pick<LedgerEntry, "id" | "refNo" | "date" | "debit" | "credit">;
type SeasonRules = SeasonDueDays & Pick<AgriConfig, "lateChargePercent">;

/** The id of the late-payment charge that is posted on a season today: one a day. */
export function lateChargeId(seasonKey: string, today: string): string {
  return `LATE-${seasonKey}-${today.replaceAll("-", "")}`;
}

/** The season that a late-payment charge belongs to; nothing for any other row. */
export function lateTag({ id, refNo }: Pick<AccountRow, "id" | "refNo">): string | undefined {
  const seasonIn = (text: string) => /^LATE-((?:rabi|kharif)-\d{4})-\d{8}$/.exec(text)?.[1];
  return seasonIn(String(id)) ?? seasonIn(refNo ?? "");
}

/** The whole months from a due date to today. */
export function monthsOverdue(due: string, today: string): number {
  if (today <= due) return 0;
  const [dueYear = 0, dueMonth = 0, dueDay = 0] = due.split("-").map(Number);
  const [year = 0, month = 0, day = 0] = today.split("-").map(Number);
  return Math.max(0, (year - dueYear) * 12 + month - dueMonth - Number(day < dueDay));
}

/** Reads 29 February as 1 March where the year has none. */
function dayNumber(date: string): number {
  const [year = 0, month = 0, day = 0] = date.split("-").map(Number);
  return Date.UTC(year, month - 1, day) / 86_400_000;
}

/** In whole paisa. */
interface SeasonDebits extends Season {
  taken: number;
  late: number;
}

/**
 * A customer's account by season, the earliest due first. Whatever came in settles that one first, whenever it came.
 * `advance` is what is left of it after the last.
 */
export function seasonKhata(
  rows: readonly AccountRow[],
  rules: SeasonRules,
  today: string,
): { seasons: SeasonCreditLine[]; advance: number } {
  let pool = 0;
  const debits = new Map<string, SeasonDebits>();
  for (const row of rows) {
    pool += cents(row.credit);
    const debit = cents(row.debit);
    if (debit <= 0) continue;
    const tag = lateTag(row);
    const season = (tag && seasonFromKey(tag, rules)) || seasonOf(row.date, rules);
    const held = debits.get(season.key) ?? { ...season, taken: 0, late: 0 };
    held[tag ? "late" : "taken"] += debit;
    debits.set(season.key, held);
  }

  const seasons = [...debits.values()]
    .sort((a, b) => (a.due < b.due ? -1 : Number(a.due > b.due)))
    .map((season) => {
      const paid = Math.min(season.taken + season.late, pool);
      pool -= paid;
      return creditLine(season, paid, rules.lateChargePercent, today);
    });
  return { seasons, advance: pool / 100 };
}

function creditLine({ taken, late, ...season }: SeasonDebits, paid: number, percent: number, today: string) {
  const balance = taken + late - paid;
  const isOverdue = balance > 0 && today > season.due;
  const months = isOverdue ? monthsOverdue(season.due, today) : 0;
  // Payments count for the purchases first, and no charge is taken on a charge.
  const principal = Math.max(0, balance - late) / 100;
  const charge = wholeRupees((principal * percent * months) / 100);
  return {
    ...season,
    taken: taken / 100,
    late: late / 100,
    paid: paid / 100,
    balance: balance / 100,
    overdueDays: isOverdue ? dayNumber(today) - dayNumber(season.due) : 0,
    months,
    lateDue: Math.max(0, charge - wholeRupees(late / 100)),
  };
}
