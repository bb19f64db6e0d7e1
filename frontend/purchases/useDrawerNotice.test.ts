import { expect, test } from "vitest";
import type { CashEntry } from "../../shared/records/cash";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import { expectedMore } from "./useDrawerNotice";

const [YESTERDAY, TODAY] = ["2026-03-09", "2026-03-10"];
const purchase = (totalCost: number, paymentMode: "Cash" | "Credit" = "Cash") => ({
  ...{ id: "p-1", status: "Received" as const, paymentMode, totalCost },
});
const row = (direction: "in" | "out", amount: number, date: string, counterId?: string) =>
  ({ documentId: "p-1", direction, amount, date, counterId }) as CashEntry;
const paid = (date: string, counterId?: string) => row("out", 12_000, date, counterId);
const close = (date: string, counterId?: string) => ({ date, counterId }) as DayCloseRecord;

test.each<[string, ReturnType<typeof purchase> | undefined, CashEntry[], number]>([
  ["yesterday's becomes credit", purchase(12_000, "Credit"), [paid(YESTERDAY)], 12_000],
  ["yesterday's is cancelled", undefined, [paid(YESTERDAY)], 12_000],
  ["yesterday's has cost less", purchase(10_000.5), [paid(YESTERDAY)], 1_999.5],
  ["yesterday's has cost more", purchase(13_000), [paid(YESTERDAY)], 0],
  ["today's is cancelled", undefined, [paid(TODAY)], 0],
  ["yesterday's was paid again today", undefined, [paid(YESTERDAY), row("in", 12_000, TODAY), paid(TODAY)], 12_000],
  ["yesterday's was half of it", undefined, [row("out", 6_000, YESTERDAY), row("out", 6_000, TODAY)], 6_000],
  ["another counter's is cancelled before its close", undefined, [paid(YESTERDAY, "Till 2")], 0],
  ["another counter's is cancelled after its close", undefined, [paid(YESTERDAY, "Till 3")], 12_000],
])("what the drawer expects more when %s", (_, corrected, cash, more) => {
  const drawers = { cash, closes: [close(YESTERDAY)], othersCloses: [close(YESTERDAY, "Till 3")] };
  expect(expectedMore(purchase(12_000), corrected, drawers, "Main PC")).toBe(more);
});
