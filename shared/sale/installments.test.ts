/*
 * Checks instalments from the plan made at the sale to what is still unpaid of it later. The first
 * tests build plans and compare their rounding, due dates and refusals. The later ones put planned
 * sales and account rows into installmentRows, which shares out per customer what the account
 * shows as paid, and some pass its rows on to summarizeInstallments. The helpers in between make
 * sales and ledger rows with only the fields that a case needs.
 */
import { expect, test } from "vitest";
import type { LedgerEntry } from "../records/ledger";
import type { SaleOrder } from "../records/sale";
import { addMonths, buildInstallmentPlan, installmentRows, markupRow, summarizeInstallments } from "./installments";

// Second row: 904.5 becomes 905, less 100 leaves 805, and 10% of it is 80.5, rounded to 81. Of the
// 886 financed, four months take 221 each, and the last one 886 - 3 × 221 = 223.
test.each([
  [10_000, 2_000, 3, 10, "2025-01-31", [800, 8_800, 2_933], ["2025-02-28", "2025-03-31", "2025-04-30"], 2_934],
  [904.5, 100, 4, 10, "2024-11-30", [81, 886, 221], ["2024-12-30", "2025-01-30", "2025-02-28", "2025-03-30"], 223],
  [1_000, 0.4, 1, 0, "2024-01-29", [0, 1_000, 1_000], ["2024-02-29"], 1_000],
])("%d less %d in %d months at %d%%", (bill, advance, months, percent, start, sums, dates, last) => {
  // Without a zone the text is read as local time, so the due dates must follow the local day even
  // late in the evening.
  const plan = buildInstallmentPlan(bill, advance, months, percent, new Date(`${start}T23:00:00`));
  expect([plan.markup, plan.financed, plan.monthly]).toEqual(sums);
  expect(plan.schedule.map(({ due }) => due)).toEqual(dates);
  expect(plan.schedule.at(-1)?.amount).toBe(last);
  // Whatever the division leaves over, the instalments must add up to exactly what was financed.
  expect(plan.schedule.reduce((sum, { amount }) => sum + amount, 0)).toBe(plan.financed);
});

// Rows that break several rules pin the order of the checks: months, then markup, then advance. A
// bill of 0.4 rounds to 0, so even an advance of 0 isn't less than it.
test.each([
  [1_000, 0, 0, 0, "Enter 1 to 60 installments."],
  [1_000, 1_000, 61, -1, "Enter 1 to 60 installments."],
  [1_000, 0, 2.5, 0, "Enter 1 to 60 installments."],
  [1_000, 1_000, 3, 100.5, "Enter a markup between 0 and 100%."],
  [1_000, 0, 3, Number.NaN, "Enter a markup between 0 and 100%."],
  [1_000, 1_000, 60, 100, "The advance must be less than the bill."],
  [0.4, 0, 3, 0, "The advance must be less than the bill."],
])("%d less %d in %d months at %d%% is refused", (bill, advance, months, percent, message) => {
  expect(() => buildInstallmentPlan(bill, advance, months, percent)).toThrow(message);
});

test("a markup is a row of its sale", () => {
  const row = { id: "INV-1:khata:markup", type: "markup", debit: 800, credit: 0, documentId: "INV-1" };
  expect(markupRow("INV-1", "5", 800)).toMatchObject(row);
  // Month 10 is November, counted from 0; two months on is month 12, which Date carries over into
  // January of the next year.
  expect(addMonths(new Date(2024, 10, 15), 2)).toBe("2025-01-15");
});

/**
 * The first amount falls due on 10 February 2025 and each further one a month later. The month is
 * pasted after a fixed zero, so this gives valid dates for at most eight amounts.
 */
const planned = (id: string, customerId: string, amounts: number[], fields: Partial<SaleOrder> = {}) =>
  ({
    id,
    customerId,
    installment: {
      schedule: amounts.map((amount, index) => ({ no: index + 1, due: `2025-0${index + 2}-10`, amount })),
    },
    ...fields,
  }) as SaleOrder;
const owes = (partyId: string, debit: number) =>
  ({ party: "customer", partyId, type: "sale", debit, credit: 0 }) as const;

test("where the account says less than the instalments, the earliest count as paid", () => {
  const rows = installmentRows([planned("INV-1", "5", [300, 300, 301])], [owes("5", 450), owes("6", 9_000)], []);
  // The plan comes to 901 and the account owes 450, so 451 counts as paid: 300 for the first
  // instalment and 151 of the second, which leaves 149.
  expect(rows.map(({ unpaid }) => unpaid)).toEqual([0, 149, 301]);
  expect(summarizeInstallments(rows, "2025-03-20")).toMatchObject({
    remaining: 450,
    overdue: 149,
    overdueCount: 1,
    nextDue: { due: "2025-04-10" },
  });
  // An instalment isn't late on its due day itself, only from the day after.
  expect(summarizeInstallments(rows, "2025-03-10")).toMatchObject({ overdue: 0, nextDue: { due: "2025-03-10" } });
  // With nothing left to come, the oldest unpaid one is named; February's is settled and doesn't
  // count.
  expect(summarizeInstallments(rows, "2026-01-01").nextDue?.due).toBe("2025-03-10");
  expect(summarizeInstallments([])).toEqual({ remaining: 0, overdue: 0, overdueCount: 0, nextDue: undefined });
});

test("several plans of a customer are settled by date, then by number; returned sales owe nothing", () => {
  const sales = [
    planned("INV-9", "5", [100]),
    planned("INV-10", "5", [100]),
    planned("INV-1", "5", [100], { status: "fully_returned" }),
    planned("INV-2", "6", [100]),
    planned("INV-3", "", [100]),
  ];
  const rows = installmentRows(sales, [owes("5", 130.5), owes("6", -20)], []);
  // Both plans of customer 5 fall due on the same day, and as text INV-10 sorts before INV-9. Of
  // 200 planned 130.5 is owed, so 69.5 goes to INV-10. A credit balance leaves INV-2 at 0, and a
  // sale without a customer gives no row.
  expect(rows.map(({ orderId, unpaid }) => [orderId, unpaid])).toEqual([
    ["INV-10", 30.5],
    ["INV-9", 100],
    ["INV-2", 0],
  ]);
});

const row = (
  date: string,
  type: LedgerEntry["type"],
  change: number,
  documentId = `${type} ${date}`,
  id = `${documentId}:khata`,
) => ({ id, party: "customer", partyId: "5", date, type, documentId, ...amounts(change) }) as const;
/** Entered on the account, maybe with the number of a bill. */
const byHand = (date: string, type: LedgerEntry["type"], change: number, documentId?: string) =>
  row(date, type, change, documentId, "entry");
/**
 * Splits a signed change into its side of the account: above 0 is a debit, below 0 a credit. It
 * must be set before the first call of row, which the constants below make while the module loads.
 */
const amounts = (change: number) => ({ debit: Math.max(0, change), credit: Math.max(0, -change) });
const pays = (date: string, amount: number) => row(date, "receipt", -amount);

const OLD_DEBT = row("2024-12-01", "opening", 700);
const LATER_BILL = row("2025-02-20", "sale", 2_000, "INV-2");
/** Three instalments of 1,000, due on the 10th of February, March and April. */
const PHONE = [row("2025-01-10", "sale", 3_300, "INV-1"), row("2025-01-10", "receipt", -500, "INV-1")];
/**
 * With this the phone comes to 3,300 - 500 + 200 = 3,000, just what its three instalments ask.
 */
const MARKUP = row("2025-01-10", "markup", 200, "INV-1");

// The unpaid instalments never come to more than the whole account owes. After 2,000 paid early
// beside an old debt of 700, the account stands at 1,700, hence 0, 700 and 1,000.
test.each<[string, ReturnType<typeof row>[], number[]]>([
  ["nothing was paid", [OLD_DEBT, LATER_BILL], [1_000, 1_000, 1_000]],
  ["one was paid on time, beside an old debt", [OLD_DEBT, pays("2025-02-10", 1_000)], [0, 1_000, 1_000]],
  ["one was paid on time, before a later bill", [pays("2025-02-10", 1_000), LATER_BILL], [0, 1_000, 1_000]],
  ["one was paid early, and more", [OLD_DEBT, pays("2025-01-20", 1_500)], [0, 1_000, 1_000]],
  ["one was paid early, and more than all other debts", [OLD_DEBT, pays("2025-01-20", 2_000)], [0, 700, 1_000]],
  ["two were paid late", [OLD_DEBT, LATER_BILL, pays("2025-03-15", 2_000)], [0, 0, 1_000]],
  ["a part was paid", [OLD_DEBT, pays("2025-02-10", 400)], [600, 1_000, 1_000]],
  [
    "a part was paid, and the rest late",
    [OLD_DEBT, pays("2025-02-10", 400), pays("2025-02-25", 600)],
    [0, 1_000, 1_000],
  ],
  ["other goods came back", [LATER_BILL, row("2025-02-21", "return", -2_000)], [1_000, 1_000, 1_000]],
  ["more came back than was owed besides", [OLD_DEBT, row("2025-02-21", "return", -1_000)], [700, 1_000, 1_000]],
  [
    "a later bill was paid in part at once",
    [LATER_BILL, row("2025-02-20", "receipt", -900, "INV-2")],
    [1_000, 1_000, 1_000],
  ],
  ["an advance stood on the account", [pays("2025-01-05", 1_200)], [0, 800, 1_000]],
  [
    "a payment was entered with a zero too many, and put right on the account",
    [OLD_DEBT, pays("2025-02-10", 10_000), byHand("2025-02-12", "adjustment", 9_000, "INV-1")],
    [0, 1_000, 1_000],
  ],
  [
    "one was paid, and a fee is owed",
    [pays("2025-02-10", 1_000), byHand("2025-02-12", "adjustment", 500)],
    [0, 1_000, 1_000],
  ],
  [
    "one was paid beside an old debt, under the number of the bill",
    [OLD_DEBT, byHand("2025-02-10", "receipt", -1_000, "INV-1")],
    [0, 1_000, 1_000],
  ],
  ["more was paid than is owed", [pays("2025-02-10", 3_500), row("2025-02-20", "sale", 500, "INV-2")], [0, 0, 0]],
])("instalments of which %s", (_what, others, unpaid) => {
  // Turned round, the rows arrive against the order in which they are listed, so the result can't
  // lean on their being passed oldest first.
  const account = [...PHONE, MARKUP, ...others].reverse();
  const rows = installmentRows([planned("INV-1", "5", [1_000, 1_000, 1_000])], account, []);
  expect(rows.map((each) => each.unpaid)).toEqual(unpaid);
});
