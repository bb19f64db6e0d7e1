/*
 * Checks the credit that a farmer takes by season: which season a day belongs to, when it falls
 * due, how payments are spread and what late charge may be added. Ledger rows from `row` go
 * through seasonKhata, and its season lines go on into the reminder text. Today is always passed
 * in, so the results don't depend on the clock.
 */
import { expect, test } from "vitest";
import { lateTag, monthsOverdue, seasonKhata } from "../../shared/agri/seasonCredit";
import { seasonFromKey, seasonOf, seasonRange } from "../../shared/agri/seasons";
import { seasonReminderUrdu } from ".";

/**
 * Due days are month and day without a year; the season supplies the year.
 */
const rules = { kharifDue: "12-15", rabiDue: "05-31", lateChargePercent: 2 };

/**
 * Shared by all tests, so every row gets an id of its own.
 */
let created = 0;
const row = (date: string, debit: number, credit = 0, refNo = "") => ({
  id: `r${created++}`,
  refNo,
  date,
  debit,
  credit,
});

// Seasons turn on 1 April and 1 October, so January to March still belong to the Rabi of the year
// before. The last case moves the Kharif due day to January, which then falls in the next year.
test.each([
  ["2024-03-31", {}, "rabi-2023", "Rabi 2023-24", "2024-05-31"],
  ["2024-04-01", {}, "kharif-2024", "Kharif 2024", "2024-12-15"],
  ["2024-10-01", {}, "rabi-2024", "Rabi 2024-25", "2025-05-31"],
  ["1999-12-01", {}, "rabi-1999", "Rabi 1999-00", "2000-05-31"],
  ["2024-09-30", { kharifDue: "01-15" }, "kharif-2024", "Kharif 2024", "2025-01-15"],
])("%s with %o belongs to %s", (date, changed, key, label, due) => {
  expect(seasonOf(date, { ...rules, ...changed })).toEqual({ key, label, due });
  expect(seasonFromKey(key, { ...rules, ...changed })).toEqual({ key, label, due });
});

test("a season has its days, anything else has none", () => {
  expect(seasonRange("rabi-2024")).toEqual({ from: "2024-10-01", to: "2025-03-31" });
  expect([seasonRange("rabi-24"), seasonFromKey("spring-2024", rules)]).toEqual([undefined, undefined]);
});

// The month is full only after its last day: 30 June is still 0 months late, 1 July is 1.
test.each([
  ["2025-05-31", 0],
  ["2025-06-30", 0],
  ["2025-07-01", 1],
  ["2025-07-31", 2],
  ["2026-06-01", 12],
])("on %s a debt of 31 May is so many months late", (today, months) => {
  expect(monthsOverdue("2025-05-31", today)).toBe(months);
});

test("payments settle what is due first, and the charge grows on the unpaid purchases alone", () => {
  // The payment is the oldest row, yet it counts for later purchases. Of 10,100.1, Kharif takes
  // its 100.1 first and Rabi the other 10,000, which leaves 40,000 open. Two months late at 2%
  // make 40,000 × 0.02 × 2 = 1,600.
  const taken = [row("2024-11-02", 50_000), row("2024-06-01", 100.1), row("2024-01-01", 0, 10_100.1)];
  const { seasons, advance } = seasonKhata(taken, rules, "2025-08-15");
  expect(seasons).toEqual([
    expect.objectContaining({ key: "kharif-2024", paid: 100.1, balance: 0, overdueDays: 0, months: 0, lateDue: 0 }),
    expect.objectContaining({ key: "rabi-2024", paid: 10_000, balance: 40_000, overdueDays: 76, lateDue: 1_600 }),
  ]);
  expect(advance).toBe(0);

  // Charged in Kharif, for Rabi; on a shop server's copy only the reference tells.
  const charged = [...taken, row("2025-08-15", 1_600, 0, "LATE-rabi-2024-20250815")];
  expect(lateTag(charged[3] ?? row("", 0))).toBe("rabi-2024");
  const rabiOn = (today: string) => seasonKhata(charged, rules, today).seasons.at(-1);
  // The charge raises the balance to 41,600 but not the base for further charges. After three
  // months 40,000 × 0.02 × 3 = 2,400 are due, less the 1,600 charged already, which leaves 800.
  expect(rabiOn("2025-08-15")).toMatchObject({ taken: 50_000, late: 1_600, balance: 41_600, lateDue: 0 });
  expect(rabiOn("2025-09-15")).toMatchObject({ months: 3, lateDue: 800 });
  expect(seasonKhata(charged, { ...rules, lateChargePercent: 0 }, "2026-09-15").seasons.at(-1)?.lateDue).toBe(0);
  // Only 40,000 was open before this payment, so the other 1,000.5 stays as an advance.
  expect(seasonKhata([...taken, row("2025-01-01", 0, 41_000.5)], rules, "2025-08-15").advance).toBe(1_000.5);
});

test("a due day of 29 February counts as 1 March where the year has none", () => {
  // The due date keeps its text 2025-02-29, though the days are counted from 1 March: 3 March is 2
  // days late.
  const { seasons } = seasonKhata([row("2024-11-02", 500)], { ...rules, rabiDue: "02-29" }, "2025-03-03");
  expect(seasons).toMatchObject([{ due: "2025-02-29", overdueDays: 2, months: 0 }]);
});

test("the reminder names open seasons, and how late they are", () => {
  // The 900 paid settles Kharif 2024, the season due first, so the reminder leaves it out. 1,600 +
  // 700 = 2,300 remain, and only Rabi is past its due day.
  const rows = [row("2024-06-01", 900), row("2024-11-02", 1_600), row("2025-05-01", 700), row("2025-05-02", 0, 900)];
  const { seasons } = seasonKhata(rows, rules, "2025-06-02");
  expect(seasonReminderUrdu("Kissan Store", "Aslam", seasons, 2_300).split("\n")).toEqual([
    "السلام علیکم Aslam،",
    "Kissan Store پر آپ کا ادھار:",
    "Rabi 2024-25: Rs. 1,600 — آخری تاریخ 2025-05-31 (2 دن گزر گئے)",
    "Kharif 2025: Rs. 700 — آخری تاریخ 2025-12-15",
    "کل بقایا: Rs. 2,300",
    "",
    "براہ کرم وقت پر ادائیگی کریں۔ شکریہ",
    "Kissan Store",
  ]);
});
