/*
 * Checks how much more or less today's drawer expects when a purchase is corrected, cancelled or
 * entered late. The cases vary the purchase, the rows of the cash book and the counter that paid.
 * The fixed day closes decide which of those rows count as already counted.
 */
import { expect, test } from "vitest";
import type { CashEntry } from "../../shared/records/cash";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import { expectedLess, expectedMore } from "./useDrawerNotice";

const [YESTERDAY, TODAY] = ["2026-03-09", "2026-03-10"];
const purchase = (totalCost: number, paymentMode: "Cash" | "Credit" = "Cash", date = YESTERDAY) => ({
  ...{ id: "p-1", date, status: "Received" as const, paymentMode, totalCost },
});
/**
 * Carries the id of the purchase, which is how the cash book's rows are matched to it.
 */
const row = (direction: "in" | "out", amount: number, date: string, counterId?: string) =>
  ({ documentId: "p-1", direction, amount, date, counterId }) as CashEntry;
/** What the administrator has entered on the server PC belongs to no document. */
const byHand = { ...row("in", 500, YESTERDAY, "Server"), documentId: undefined };
const paid = (date: string, counterId?: string) => row("out", 12_000, date, counterId);
const close = (date: string, counterId?: string) => ({ date, counterId }) as DayCloseRecord;
/** The second one of yesterday. */
const evening = { ...close(YESTERDAY), closedAt: `${YESTERDAY}T17:00Z`, nextBusinessDate: TODAY };

// Expected is the smaller of the stored cost and its counted cash, less the new cash cost. With
// 12,000 counted and a corrected cost of 10,000.5, that leaves 1,999.5. A dearer correction would
// go below 0 and gives 0. Where half was paid today, only yesterday's 6,000 is counted.
test.each<[string, ReturnType<typeof purchase> | undefined, CashEntry[], number]>([
  ["yesterday's becomes credit", purchase(12_000, "Credit"), [paid(YESTERDAY)], 12_000],
  ["yesterday's is cancelled", undefined, [paid(YESTERDAY)], 12_000],
  ["yesterday's has cost less", purchase(10_000.5), [paid(YESTERDAY)], 1_999.5],
  ["yesterday's has cost more", purchase(13_000), [paid(YESTERDAY)], 0],
  ["today's is cancelled", undefined, [paid(TODAY)], 0],
  ["yesterday's was paid again today", undefined, [paid(YESTERDAY), row("in", 12_000, TODAY), paid(TODAY)], 12_000],
  ["yesterday's was half of it", undefined, [row("out", 6_000, YESTERDAY), row("out", 6_000, TODAY)], 6_000],
  [
    "today's was paid and counted last evening",
    undefined,
    [{ ...paid(TODAY), createdAt: `${YESTERDAY}T15:00Z` }],
    12_000,
  ],
  ["another counter's is cancelled before its close", undefined, [paid(YESTERDAY, "Till 2")], 0],
  ["another counter's is cancelled after its close", undefined, [paid(YESTERDAY, "Till 3")], 12_000],
])("what the drawer expects more when %s", (_, corrected, cash, more) => {
  // The cash dated today but created at 15:00 precedes this 17:00 close and must pass as counted.
  const closes = [{ ...evening, countedAhead: { cashOut: 12_000 } }];
  // Till 3 has closed yesterday and Till 2 hasn't, which alone separates 12,000 from 0 in the last
  // two cases.
  const drawers = { cash, closes, othersCloses: [close(YESTERDAY, "Till 3")] };
  expect(expectedMore(purchase(12_000), corrected, drawers, "Main PC")).toBe(more);
});

// What the stored purchase cost in cash is subtracted: 13,000 - 12,000 = 1,000, but the full
// 12,000 if it was on credit. A new purchase has no id to look up, so the row without a document
// must not be taken for its own.
test.each<[string, ReturnType<typeof purchase> | undefined, ReturnType<typeof purchase>, CashEntry[], number]>([
  ["yesterday's is entered late", undefined, purchase(5_000), [], 5_000],
  ["yesterday's is entered late, beside cash that was entered by hand", undefined, purchase(5_000), [byHand], 5_000],
  ["yesterday's was on credit", undefined, purchase(5_000, "Credit"), [], 0],
  ["today's is entered", undefined, purchase(5_000, "Cash", TODAY), [], 0],
  ["yesterday's has cost more", purchase(12_000), purchase(13_000), [paid(YESTERDAY)], 1_000],
  ["yesterday's was no credit", purchase(12_000, "Credit"), purchase(12_000), [], 12_000],
  [
    "another counter's has cost more before its close",
    purchase(12_000),
    purchase(13_000),
    [paid(YESTERDAY, "Till 2")],
    0,
  ],
])("what the drawer expects less when %s", (_, stored, saved, cash, less) => {
  // No other counter has closed, so Till 2's payment is uncounted and leaves this drawer alone.
  const drawers = { cash, closes: [close(YESTERDAY)], othersCloses: [] };
  expect(expectedLess(stored, saved, drawers, { counterId: "Main PC", open: TODAY })).toBe(less);
});
