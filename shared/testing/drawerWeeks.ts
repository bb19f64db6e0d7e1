/** What happens at one drawer, at "09:30" of a day that is named by its number. */
export type Act = readonly [day: number, time: string, what: "close" | number];

export interface Weeks {
  name: string;
  acts: readonly Act[];
  /** What the clock shows too much, in minutes. */
  clockError?(day: number, time: string): number;
  /** The date of each close, as the number of its day. */
  closes: readonly number[];
  /** By how many days the open day is ahead of the calendar in the end. */
  ahead: number;
}

const DAYS = (count: number) => Array.from({ length: count }, (_, day) => day + 1);
const HOUR = 60;
const DAY = 24 * HOUR;

/** The same each day, but for what is left out. */
function daily(days: number, ...acts: readonly (readonly [time: string, what: Act[2], except?: readonly number[]])[]) {
  return DAYS(days).flatMap((day) =>
    acts.filter(([, , except = []]) => !except.includes(day)).map(([time, what]): Act => [day, time, what]),
  );
}

/** Weeks of one drawer, the first day of which is a Monday. */
export const WEEKS: readonly Weeks[] = [
  {
    name: "one close each evening",
    acts: daily(7, ["10:00", 100], ["17:00", 50], ["22:00", "close"]),
    closes: DAYS(7),
    ahead: 1,
  },
  {
    name: "two closes a day",
    acts: daily(14, ["10:00", 100], ["13:00", "close"], ["17:00", 50], ["22:00", "close"]),
    closes: DAYS(14).flatMap((day) => [day, day]),
    ahead: 1,
  },
  {
    name: "a forgotten close, made up for after the first customer of the next morning",
    acts: daily(7, ["09:00", 10], ["10:00", 100], ["22:00", "close", [3]]).concat([[4, "09:30", "close"]]),
    closes: [1, 2, 3, 4, 5, 6, 7],
    ahead: 1,
  },
  {
    name: "never closed, and counted at 8 in the morning",
    acts: daily(10, ["02:00", 5], ["07:00", 10], ["08:00", "close", [1]], ["15:00", 100], ["23:00", 30]),
    closes: DAYS(9),
    ahead: 0,
  },
  {
    name: "the same, where a first close at noon had put the date a day ahead",
    acts: daily(5, ["07:00", 10], ["08:00", "close", [1]], ["15:00", 100], ["23:00", 30]).concat([
      [1, "13:00", "close"],
    ]),
    closes: [1, 1, 2, 3, 4],
    ahead: 0,
  },
  {
    name: "open from 5 to 11, with a late customer, and once not closed",
    acts: daily(10, ["06:00", 100], ["10:00", 50], ["11:00", "close", [4]], ["11:10", 5]),
    closes: [1, 2, 3, 5, 6, 7, 8, 9, 10],
    ahead: 1,
  },
  {
    name: "a clock that is an hour and three days ahead from 15 to 16 o'clock of the second day",
    acts: daily(8, ["10:00", 100], ["15:30", 600], ["17:00", 50], ["22:00", "close"]),
    clockError: (day, time) => (day === 2 && time > "15:00" && time < "16:00" ? 3 * DAY + HOUR : 0),
    closes: DAYS(8),
    ahead: 1,
  },
  {
    name: "the same, with a close in that hour",
    acts: daily(15, ["10:00", 100], ["15:30", 600], ["17:00", 50], ["22:00", "close"]).concat([[2, "15:45", "close"]]),
    clockError: (day, time) => (day === 2 && time > "15:00" && time < "16:00" ? 3 * DAY + HOUR : 0),
    closes: [1, 2, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15],
    ahead: 1,
  },
  {
    name: "two closes a day, and the first day a clock that is five days ahead",
    acts: daily(14, ["10:00", 100], ["13:00", "close", [1]], ["17:00", 50], ["22:00", "close"]),
    clockError: (day) => (day === 1 ? 5 * DAY : 0),
    closes: [6, 6, 6, 6, 6, 6, 6, 6, 6, 7, 8, 8, 8, 8, 8, 9, 9, 10, 10, 11, 11, 12, 12, 13, 13, 14, 14],
    ahead: 1,
  },
  {
    name: "a clock that is set back by two days on the fourth",
    acts: daily(9, ["10:00", 100], ["17:00", 50], ["22:00", "close"]),
    clockError: (day) => (day >= 4 ? -2 * DAY : 0),
    closes: [1, 2, 3, 3, 4, 4, 5, 6, 7],
    ahead: -1,
  },
  {
    name: "a clock that begins anew each morning",
    acts: daily(7, ["10:00", 100], ["17:00", 50], ["22:00", "close"]),
    clockError: (day) => -4_000 * DAY - day * DAY,
    closes: DAYS(7),
    ahead: 1,
  },
];

/** What happens one after the other, when it is, and what the clock of the PC shows then. */
export function momentsOf({ acts, clockError }: Weeks, firstDay: string) {
  const moments = acts.map(([day, time, what]) => {
    const now = Date.parse(`${firstDay}T${time}:00`) + (day - 1) * DAY * 60_000;
    return { name: `day ${day}, ${time}`, what, now, shown: now + (clockError?.(day, time) ?? 0) * 60_000 };
  });
  return moments.sort((a, b) => a.now - b.now);
}

/** When a shop sells and counts its drawer, in hours since midnight: 26 is 2 in the night. */
export interface ShopHours {
  name: string;
  opens: number;
  closes: number;
  counts: readonly number[];
  /** Each so many days nobody counts. */
  forgets?: number;
}

export const SHOPS: readonly ShopHours[] = [
  { name: "a milk shop from 5 to 8", opens: 5, closes: 8, counts: [8] },
  { name: "an office", opens: 9, closes: 17, counts: [17] },
  { name: "a bakery at night", opens: 15, closes: 28.5, counts: [26.2, 28.6] },
  { name: "two shifts", opens: 8, closes: 23, counts: [15, 23] },
  { name: "three shifts", opens: 7, closes: 25, counts: [13, 19, 25] },
  { name: "a shop that never closes", opens: 4, closes: 28, counts: [6, 14, 22] },
  { name: "one that forgets every third close", opens: 9, closes: 22, counts: [22], forgets: 3 },
];

/**
 * Two weeks of such a shop. Now and then a customer is late, and the drawer is counted again, at once or next morning. The first
 * bill of each day has that day's date, and so has each one where no door closes; there the first day is still cut in two.
 */
export function daysOf({ opens, closes, counts, forgets = 0 }: ShopHours, firstDay: string) {
  const isOfItsDay = (day: number, hour: number) => hour === opens || (closes - opens === 24 && day > 1);
  const acts = DAYS(14).flatMap((day) => {
    const sold = Array.from({ length: Math.ceil((closes - opens) / 1.5) }, (_, bill) => opens + bill * 1.5);
    const counted = day % forgets === 0 ? [] : counts;
    const late = day % 2 === 0 ? counted.map((hour) => hour + 0.3) : [];
    const again = day % 3 === 0 ? counted.map((hour) => hour + 0.7) : [];
    const nextMorning = day % 2 === 0 ? [opens + (day % 4 === 0 ? 24.5 : 23.8)] : [];
    return [
      ...[...sold, ...late].map((hour) => ({ day, hour, what: 10 + day })),
      ...[...counted, ...again, ...nextMorning].map((hour) => ({ day, hour, what: "close" as const })),
    ];
  });
  const start = Date.parse(`${firstDay}T00:00:00`);
  return acts
    .map(({ day, hour, what }) => ({
      ...{ name: `day ${day}, ${hour} o'clock`, what, isOfItsDay: isOfItsDay(day, hour) },
      now: start + Math.round(((day - 1) * 24 + hour) * HOUR) * 60_000,
    }))
    .sort((a, b) => a.now - b.now);
}
