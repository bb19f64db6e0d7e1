// @vitest-environment jsdom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { openScreen } from "../../core/testing/openScreen";
import { KissanDueStrip } from "./KissanDueStrip";
import { KissanReceivable } from "./KissanReceivable";

beforeEach(() => {
  // Only the date is faked. Real timers keep running, so that waiting for the screen can still
  // time out or go on.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-14T10:00:00+05:00") });
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * The sale's time is text here, as it is stored, and the farmer's name carries the bill's id, so
 * that a row can be told by its farmer.
 */
const bill = (id: string, day: string, amount: number) => ({
  ...{ id, businessDate: day, time: `${day}T09:00:00+05:00`, items: [], status: "completed" },
  ...{ total: amount, paymentMethod: "Kissan Card", payments: { kissan: amount }, kissanCard: { name: `Of ${id}` } },
});

// INV-2 is settled already, while INV-1 and INV-3 are due: 1,000 + 500 = 1,500.
test("the bank owes what nobody has marked received, however old, and has paid what was marked this month", async () => {
  const paid = { id: "ks-INV-2", invoiceId: "INV-2", amount: 2_000, user: "Amina", at: "2026-03-02T10:00:00.000Z" };
  const screen = await openScreen(
    <>
      <KissanDueStrip />
      <KissanReceivable />
    </>,
    {
      stored: {
        biz_type: "agri",
        pos_completed_orders: [
          bill("INV-3", "2026-03-13", 500),
          bill("INV-2", "2025-02-01", 2_000),
          bill("INV-1", "2025-01-10", 1_000),
        ],
        pos_kissan_settlements: [{ ...paid, receivedOn: "2026-03-02" }],
      },
    },
  );
  // From 2025-01-10 to 2026-03-14 is 365 + 63 = 428 days. The two texts run together because they
  // sit in neighbouring elements.
  await screen.until(() => expect(screen.texts("a")[0]).toContain("Due from bank Rs. 1,500 · 2 billsOldest 428 days"));
  expect(screen.texts("a")[0]).toContain("Received this month Rs. 2,000");

  await screen.press("Select all bills", "label, input");
  // The box starts ticked, so this press turns booking off.
  await screen.press("Add to Cash Book (bank)", "label, input");
  await screen.press("Mark received (2)");
  await screen.until(() => expect(screen.page.textContent).toContain("Nothing due from the bank."));
  // The key may never have been written, which counts as empty too.
  expect(screen.shop.value("pos_cash_txns") ?? []).toEqual([]);
  await screen.press("Received (3)");
  const rows = () => screen.texts('[aria-label="Received from the bank"] tbody tr');
  // INV-3 and INV-1 were both received on the faked today, ahead of INV-2 of 2 March. Within one
  // day the order is that of marking reversed: INV-1 is older and was marked first, so it comes
  // second. The farmers' names prove that the sales were found.
  await screen.until(() =>
    expect(rows().map((row) => /Of INV-\d/.exec(row)?.[0])).toEqual(["Of INV-3", "Of INV-1", "Of INV-2"]),
  );
});

test.each([
  ["OUTCOME_UNKNOWN", "Whether the bank receipt is in the Cash Book isn't known yet."],
  ["REFUSED", "The bank receipt could not be added to the Cash Book. Add it there by hand."],
])(
  "where the shop server answers %s, the bank's money is marked received, and it is said whether it is booked",
  async (code, said) => {
    // Answers everything but a submit with success, so that only the booking fails.
    const customer = async ({ op }: { op: string }) =>
      op === "submit" ? { ok: false, error: "No.", code } : { ok: true, data: {} };
    vi.stubGlobal("posCounter", { customer });
    // Runs also when the test fails, so the stub doesn't reach the next one.
    onTestFinished(() => void vi.stubGlobal("posCounter", undefined));
    const { press, texts, notices, until } = await openScreen(<KissanReceivable />, {
      stored: { biz_type: "agri", pos_completed_orders: [bill("INV-1", "2026-03-13", 500)] },
      user: { multiCounter: true },
    });
    await until(() => expect(texts("tbody tr")).toHaveLength(1));
    await press("Select all bills", "label, input");
    await press("Mark received (1)");
    // The success notice names no Cash Book, and the warning follows it: the bill counts as
    // received although the booking failed.
    await until(() => expect(notices).toEqual(["1 bill marked received (Rs. 500)", expect.stringContaining(said)]));
  },
);
