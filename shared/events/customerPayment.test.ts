// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop, type RealShop } from "../../frontend/core/testing/realShop";
import type { CashEntry } from "../records/cash";
import type { LedgerEntry } from "../records/ledger";
import { cancelPayment, correctPayment, newPaymentId, receivePayment } from "./customerPayment";
import { recordCustomerEntry } from "./ledgerEntry";

let store: RealShop;

// The clock stands at 11:00 on 16 March while the business day is still the 15th, and 12 to 14
// March are closed. The dates in the tests below depend on these three facts. Only `Date` is
// faked, so timers that the store may wait for go on running.
beforeEach(async () => {
  vi.useFakeTimers({ now: Date.parse("2025-03-16T11:00:00+05:00"), toFake: ["Date"] });
  store = await openRealShop({
    pos_customers: [
      { id: 5, name: "Ali Raza" },
      { id: 6, name: "Gone", deletedAt: "2025-01-01" },
    ],
    pos_business_day: "2025-03-15",
    pos_day_closes: [CLOSED],
    pos_ledger_txns: [
      { id: "INV-1:khata:paid", party: "customer", partyId: "5", type: "receipt", date: "2025-03-01", credit: 10 },
    ],
    pos_cash_txns: [],
  });
  // Vitest runs a function returned from `beforeEach` as the cleanup after the test.
  return () => void vi.useRealTimers();
});

/**
 * Declared below the hook that uses it, which works because the hook runs only after the whole
 * module has been evaluated.
 */
const CLOSED = { id: "DC-1", firstDate: "2025-03-12", date: "2025-03-14" };
const ledgerRows = () => store.value("pos_ledger_txns") as LedgerEntry[];
const cashRows = () => store.value("pos_cash_txns") as CashEntry[];
/**
 * Books a valid payment of Rs. 100 unless told otherwise, and returns its id. Passing an `id`
 * sends the same payment again; without one it is a new payment.
 */
const receive = async (payment: Partial<Parameters<typeof receivePayment.plan>[0]>) => {
  const id = payment.id ?? newPaymentId();
  await performEvent(receivePayment, {
    customerId: "5",
    amount: 100,
    date: "2025-03-15",
    userName: "Sana",
    ...payment,
    id,
  });
  return id;
};

test("a customer's payment stands on the account and in the cash book", async () => {
  // The third decimal is rounded before booking, so 1500.255 stands as 1500.26 on both sides, and
  // the spaces around the reference are dropped.
  const id = await receive({ amount: 1500.255, method: "bank", refNo: " 77 " });
  expect(id).toMatch(/^RCV-[0-9a-f-]{36}$/);
  const shared = { id, documentId: id, refNo: "77", date: "2025-03-15" };
  expect(ledgerRows().at(-1)).toMatchObject({ ...shared, credit: 1500.26, description: "Payment received (Sana)" });
  const cash = { ...shared, amount: 1500.26, method: "bank", party: "Ali Raza", head: "Customer Receipt" };
  expect(cashRows()).toMatchObject([{ ...cash, direction: "in", description: "Account payment from Ali Raza" }]);

  // A blank reference falls back to the payment's id. The correction doesn't touch the date or the
  // party.
  await performEvent(correctPayment, { id, amount: 200, method: "cheque", refNo: " " });
  expect(ledgerRows().at(-1)).toMatchObject({ credit: 200, refNo: id, date: "2025-03-15" });
  expect(cashRows()).toMatchObject([{ amount: 200, method: "cheque", refNo: id, party: "Ali Raza" }]);

  // The second cancel finds neither row, and as the id has the prefix of a payment it counts as
  // done already. The one ledger row left is the one the store was opened with.
  await performEvent(cancelPayment, { id });
  await performEvent(cancelPayment, { id });
  expect([ledgerRows().length, cashRows().length]).toEqual([1, 0]);
});

test("a payment that can't be right is refused and nothing stored", async () => {
  // 0.004 is above zero but rounds to 0, so the check has to follow the rounding.
  await expect(receive({ amount: 0.004 })).rejects.toThrow("Enter a valid positive payment amount.");
  await expect(receive({ amount: Number.NaN })).rejects.toThrow("Enter a valid positive payment amount.");
  await expect(receive({ customerId: "6" })).rejects.toThrow("Customer not found.");
  await expect(receive({ date: "2025-02-30" })).rejects.toThrow("Enter a valid payment date.");
  await expect(receive({ method: "card" as "cash" })).rejects.toThrow("Select a valid payment method.");
  // This receipt does exist, but its id lacks the "RCV-" prefix: money paid with a bill can't be
  // cancelled as a payment of its own.
  await expect(performEvent(cancelPayment, { id: "INV-1:khata:paid" })).rejects.toThrow("Payment not found.");
  expect([ledgerRows().length, cashRows().length]).toEqual([1, 0]);
});

test("a payment that is sent again is one, and a changed one is not taken for it", async () => {
  const id = await receive({});
  await receive({ id });
  // Amount, date and method are each compared with what is stored. The date is that of the ledger
  // row, since the cash row may carry another day.
  for (const changed of [{ amount: 50 }, { date: "2025-03-16" }, { method: "bank" } as const]) {
    await expect(receive({ id, ...changed })).rejects.toThrow("This payment was already saved as Rs. 100.");
  }
  expect([ledgerRows().length, cashRows().length]).toEqual([2, 1]);
});

test.each(["2025-03-12", "2025-03-14"])(
  "a payment that is dated back to the closed day %s can be corrected today",
  async (date) => {
    // The account keeps the date that was entered, but the cash is dated 16 March. As the cash row
    // decides whether a day is closed, the payment stays open to correction.
    const id = await receive({ date, amount: 10_000 });
    await performEvent(correctPayment, { id, amount: 1_000, method: "cash" });
    expect([ledgerRows().at(-1), cashRows()]).toMatchObject([
      { date, credit: 1_000 },
      [{ date: "2025-03-16", amount: 1_000 }],
    ]);
    await performEvent(cancelPayment, { id });
    expect([ledgerRows().length, cashRows().length]).toEqual([1, 0]);
  },
);

test.each(["2025-03-12", "2025-03-13", "2025-03-14"])(
  "a payment that was counted on %s stays as it is",
  async (date) => {
    const id = await receive({});
    // Moves only the cash row into the closed days; the ledger row stays on 15 March, so the
    // refusal comes from the cash date. 13 March is neither end of the close and shows that the
    // whole span counts.
    store.changeOutside({ pos_cash_txns: cashRows().map((row) => ({ ...row, date })) });
    await expect(performEvent(cancelPayment, { id })).rejects.toThrow("closed; the payment cannot be cancelled.");
    // The amount has to differ from the stored 100: a correction that changes nothing is answered
    // before the closed day is looked at.
    await expect(performEvent(correctPayment, { id, amount: 1, method: "cash" })).rejects.toThrow("cannot be changed.");
    expect(cashRows()).toMatchObject([{ amount: 100 }]);
  },
);

// The 15th and 16th are open and keep their own date. A date before them, or one still ahead of
// the clock, is counted with today, the 16th.
test.each([
  ["2025-03-10", "2025-03-16"],
  ["2025-03-15", "2025-03-15"],
  ["2025-03-16", "2025-03-16"],
  ["2025-04-01", "2025-03-16"],
])("the cash of a payment dated %s is counted with the day %s", async (date, counted) => {
  const id = await receive({ date });
  expect([ledgerRows().at(-1)?.date, cashRows()[0]?.date]).toEqual([date, counted]);
  // This close covers both days on which the cash can lie, so all four payments are now fixed,
  // whatever date the account shows.
  store.changeOutside({ pos_day_closes: [CLOSED, { id: "DC-2", firstDate: "2025-03-15", date: "2025-03-16" }] });
  await expect(performEvent(cancelPayment, { id })).rejects.toThrow("This day is already closed");
});

test("a payment of the evening after a first close at noon stays as it is once the second one has counted it", async () => {
  const [early, late] = [await receive({}), newPaymentId()];
  // The close is dated 14 March, but the payments lie on the 15th, so its span of days doesn't
  // reach them. What holds the early one is that the close counted ahead into the next business
  // day.
  const evening = { id: "DC-2", date: "2025-03-14", leavesDayOpen: true, closedAt: "2025-03-16T06:30:00.000Z" };
  const counted = { nextBusinessDate: "2025-03-15", countedAhead: { cashReceived: 100, expected: 100 } };
  store.changeOutside({ pos_day_closes: [{ ...evening, ...counted }, CLOSED] });
  // The close was at 06:30 UTC. The early payment was entered at 06:00 and the late one now at
  // 07:00, both dated 15 March, so the time of entry is what separates them.
  vi.setSystemTime("2025-03-16T07:00:00Z");
  await receive({ id: late });
  await expect(performEvent(correctPayment, { id: early, amount: 1, method: "cash" })).rejects.toThrow("closed");
  await performEvent(cancelPayment, { id: late });
  expect(cashRows()).toMatchObject([{ id: early, amount: 100 }]);
});

test("an entry by hand is booked once; a receipt is a payment", async () => {
  const entry = { customerId: "5", date: "2025-03-10", refNo: "", description: "Old bill", userName: "Sana" };
  const record = (more: { id: string; type: "sale" | "receipt"; side: "debit" | "credit"; amount: number }) =>
    performEvent(recordCustomerEntry, { ...entry, ...more });
  await record({ id: "form-1", type: "sale", side: "debit", amount: 70 });
  await record({ id: "form-1", type: "sale", side: "debit", amount: 70 });
  await expect(record({ id: "form-1", type: "sale", side: "debit", amount: 7 })).rejects.toThrow("saved as Rs. 70.");
  // The refused entry leaves nothing behind, so "form-2" can be used again below with the right
  // side.
  await expect(record({ id: "form-2", type: "receipt", side: "debit", amount: 5 })).rejects.toThrow(
    "use Credit (Receipt).",
  );
  await record({ id: "form-2", type: "receipt", side: "credit", amount: 5 });
  await record({ id: "form-2", type: "receipt", side: "credit", amount: 5 });
  // Skips the row the store was opened with. The receipt's id carries the payment prefix, without
  // which `correctPayment` and `cancelPayment` would not accept it.
  expect(ledgerRows().slice(1)).toMatchObject([
    { id: "form-1", documentId: "form-1", debit: 70, credit: 0 },
    { id: "RCV-form-2", credit: 5, description: "Old bill" },
  ]);
  // Sent twice, it moved cash once. The entry is dated 10 March, but the money is counted with
  // today.
  expect(cashRows()).toMatchObject([{ id: "RCV-form-2", amount: 5, method: "cash", date: "2025-03-16" }]);
});

// The row keeps its plain id without the payment prefix, so it can't be corrected or cancelled as
// a payment either.
test("a receipt that is only written into the account moves no cash", async () => {
  const entry = { id: "e-1", type: "receipt", side: "credit", amount: 7, date: "2025-03-15" } as const;
  const texts = { refNo: "", description: "Old receipt", userName: "Sana" };
  await performEvent(recordCustomerEntry, { ...entry, ...texts, customerId: "5", isLedgerOnly: true });
  expect([ledgerRows().at(-1), cashRows()]).toMatchObject([{ id: "e-1", credit: 7 }, []]);
});
