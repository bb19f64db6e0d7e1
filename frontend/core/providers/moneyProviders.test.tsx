// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { SessionUser } from "../../../shared/records/account";
import type { CashEntry } from "../../../shared/records/cash";
import type { LedgerEntry } from "../../../shared/records/ledger";
import { type Auth, AuthContext } from "../auth";
import { showToast } from "../showToast";
import { openRealShop, type RealShop } from "../testing/realShop";
import { renderHook } from "../testing/renderHook";
import { CashBookProvider, SEED_HEADS, useCashBook } from "./cashBook";
import { cancelCustomerPayment, editCustomerPayment, receiveCustomerPayment } from "./customerPayments";
import { LedgerProvider, useLedger } from "./ledger";

const notices = {
  error: vi.spyOn(showToast, "error").mockImplementation(() => undefined),
  warning: vi.spyOn(showToast, "warning").mockImplementation(() => undefined),
};
let store: RealShop;

// Clearing forgets the calls but leaves the silent replacements in place. Each test then starts
// from a store of its own.
beforeEach(async () => {
  vi.clearAllMocks();
  // Later checks count on these rows: three in the ledger and none in the cash book mean that
  // nothing was stored. Customer 6 is marked as deleted, and 12 to 14 March are closed while the
  // business day is the 10th.
  store = await openRealShop({
    pos_customers: [
      { id: 5, name: "Ali Raza" },
      { id: 6, name: "Gone", deletedAt: "2025-01-01" },
    ],
    pos_suppliers: [{ id: 1, name: "Madina Traders" }],
    pos_business_day: "2025-03-10",
    pos_day_closes: [{ id: "DC-1", firstDate: "2025-03-12", date: "2025-03-14" }],
    pos_ledger_txns: [
      { id: "b", party: "supplier", partyId: "1", type: "purchase", date: "2025-03-02", debit: 0, credit: 2399.2 },
      { id: "a", party: "supplier", partyId: "1", type: "purchase", date: "2025-03-01", debit: 0, credit: 1250.1 },
      { id: "INV-1:khata:paid", party: "customer", partyId: "5", type: "receipt", date: "2025-03-01", credit: 10 },
    ],
    pos_cash_txns: [],
  });
});
// Both bridges sit on the window, which the tests share, so they are removed before the next store
// is opened.
afterEach(() => {
  delete window.posData;
  delete window.posCounter;
});

/**
 * These read the store itself, so the checks see what was written and not what a provider has
 * rendered.
 */
const ledgerRows = () => store.value("pos_ledger_txns") as LedgerEntry[];
const cashRows = () => store.value("pos_cash_txns") as CashEntry[];
/**
 * A payment that is valid as it stands. A test overrides the one field it is about, so a refusal
 * can be put down to that field.
 */
const receive = (payment: Partial<Parameters<typeof receiveCustomerPayment>[0]>) =>
  receiveCustomerPayment({ customerId: "5", amount: 100, date: "2025-03-10", userName: "Sana", ...payment });

test("a customer's payment stands on the account and in the cash book", async () => {
  // The amount has half a paisa too much and is stored as 1500.26; the spaces around the reference
  // are trimmed to "77".
  const receipt = await receive({ amount: 1500.255, method: "bank", refNo: " 77 " });
  expect(receipt.id).toMatch(/^RCV-[0-9a-f-]{36}$/);
  // Both books carry the same id and document id, which is how one receipt id can later change or
  // cancel the two rows together.
  const shared = { id: receipt.id, documentId: receipt.id, refNo: "77", date: "2025-03-10" };
  expect(ledgerRows().at(-1)).toMatchObject({ ...shared, credit: 1500.26, description: "Payment received (Sana)" });
  const cash = { ...shared, amount: 1500.26, method: "bank", party: "Ali Raza", head: "Customer Receipt" };
  expect(cashRows()).toMatchObject([{ ...cash, direction: "in", description: "Account payment from Ali Raza" }]);

  // A blank reference falls back to the receipt's own id. The date isn't part of the change and
  // stays as it was.
  await editCustomerPayment(receipt.id, { amount: 200, method: "cheque", refNo: " " });
  expect(ledgerRows().at(-1)).toMatchObject({ credit: 200, refNo: receipt.id, date: "2025-03-10" });
  expect(cashRows()).toMatchObject([{ amount: 200, method: "cheque", refNo: receipt.id, party: "Ali Raza" }]);

  // Cancelling takes away both rows, which leaves the three ledger rows of the setup and an empty
  // cash book.
  await cancelCustomerPayment(receipt.id);
  expect([ledgerRows().length, cashRows().length]).toEqual([3, 0]);
});

test("a payment that can't be right is refused and nothing stored", async () => {
  // 0.004 is above zero but comes to 0.00 in paisa, so a check of the raw amount would let an
  // empty payment through.
  await expect(receive({ amount: 0.004 })).rejects.toThrow("Enter a valid positive payment amount.");
  await expect(receive({ amount: Number.NaN })).rejects.toThrow("Enter a valid positive payment amount.");
  // This customer is still in the list, yet the deletion date makes them count as not found.
  await expect(receive({ customerId: "6" })).rejects.toThrow("Customer not found.");
  // The date has the right shape but names a day that February doesn't have, so checking the
  // pattern alone would not be enough.
  await expect(receive({ date: "2025-02-30" })).rejects.toThrow("Enter a valid payment date.");
  // The cast gets a wrong method past the type checker, which leaves the refusal to the check at
  // run time.
  await expect(receive({ method: "card" as "cash" })).rejects.toThrow("Select a valid payment method.");
  // This row is a customer's receipt too, but one that belongs to an invoice. It can't be
  // cancelled as if it had been received by itself.
  await expect(cancelCustomerPayment("INV-1:khata:paid")).rejects.toThrow("Payment not found.");
  // One count at the end covers the refusals above: a single stray row in either book would show.
  expect([ledgerRows().length, cashRows().length]).toEqual([3, 0]);
});

// The close runs from 12 to 14 March. Its first, middle and last day are tried, so both ends count
// as closed.
test.each(["2025-03-12", "2025-03-13", "2025-03-14"])("a payment of the closed day %s stays as it is", async (date) => {
  // Receiving with such a date succeeds; it is the later cancelling or changing that is refused.
  const { id } = await receive({ date });
  await expect(cancelCustomerPayment(id)).rejects.toThrow("already closed; the payment cannot be cancelled.");
  await expect(editCustomerPayment(id, { amount: 1, method: "cash" })).rejects.toThrow("cannot be changed.");
  // 100 is the default amount of `receive`, so neither the attempt to cancel nor the change to 1
  // has left a trace.
  expect(cashRows()).toMatchObject([{ amount: 100 }]);
});

test("a supplier's payment stands in the ledger and in the cash book", async () => {
  const { current } = await renderHook(useLedger, (screen) => <LedgerProvider>{screen}</LedgerProvider>);
  expect(current.txnsFor("supplier", "1").map(({ id }) => id)).toEqual(["a", "b"]);
  expect([current.balanceFor("supplier", "1"), current.balanceFor("customer", "9")]).toEqual([3649.3, 0]);

  const payment = { party: "supplier", type: "payment", date: "2025-03-10", refNo: "", description: "Paid" } as const;
  await act(() => current.addTxn({ ...payment, partyId: "1", debit: 0, credit: 5 }));
  await act(() => current.addTxn({ ...payment, partyId: "9", debit: 5, credit: 0 }));
  expect(notices.error.mock.calls).toEqual([["Supplier payment must be a positive debit."], ["Supplier not found."]]);
  expect([ledgerRows().length, cashRows().length]).toEqual([3, 0]);

  notices.warning.mockClear();
  await act(() => current.addTxn({ ...payment, partyId: "1", debit: 3649.3, credit: 0 }));
  expect(notices.warning).not.toHaveBeenCalled();
  await act(() => current.addTxn({ ...payment, partyId: "1", debit: 1, credit: 0 }));
  expect(notices.warning).toHaveBeenCalledOnce();
  const [, , , row] = ledgerRows();
  expect(row?.documentId).toBe(row?.id);
  expect(cashRows()[0]).toMatchObject({ id: row?.id, amount: 3649.3, direction: "out", party: "Madina Traders" });

  await current.removeTxn(row?.id ?? "");
  await current.updateTxn(row?.id ?? "", { debit: 0 });
  expect(ledgerRows()).toHaveLength(5);
  expect(notices.error).toHaveBeenCalledTimes(4);
});

test("a customer's receipt in the ledger is a payment", async () => {
  const { current } = await renderHook(useLedger, (screen) => <LedgerProvider>{screen}</LedgerProvider>);
  const receipt = { party: "customer", partyId: "5", type: "receipt", date: "2025-03-10", refNo: "" } as const;
  await expect(current.addTxn({ ...receipt, description: "", debit: 5, credit: 0 })).rejects.toThrow(
    "use Credit (Receipt).",
  );
  // Sent again, as after an answer that was lost, it is the same payment.
  const sent = { ...receipt, id: "form-1", description: "", debit: 0, credit: 5 };
  await act(() => current.addTxn(sent));
  await act(() => current.addTxn(sent));
  expect(cashRows()).toMatchObject([{ id: "RCV-form-1", amount: 5, method: "cash" }]);
});

/**
 * The cast allows an auth value that holds just the user. With no argument that user is empty,
 * with neither a role nor a shared shop.
 */
async function openCashBook(user: Partial<SessionUser> = {}) {
  const cashBook = await renderHook(useCashBook, (screen: ReactNode) => (
    <AuthContext value={{ user } as Auth}>
      <CashBookProvider>{screen}</CashBookProvider>
    </AuthContext>
  ));
  // Lets the asynchronous load of the cash book finish, so that a test doesn't act on lists that
  // are still empty.
  await act(async () => void (await new Promise((resolve) => setTimeout(resolve, 10))));
  return cashBook;
}
const rent = {
  date: "2025-03-10",
  direction: "out",
  head: "Rent",
  amount: 50,
  method: "cash",
  description: "March",
} as const;

test("the cash book changes its own entries, not those of documents", async () => {
  // This puts a row into the cash book that belongs to a payment, the kind that the cash book must
  // not change by itself.
  const receipt = await receive({});
  const screen = await openCashBook();
  // Both entries are sent from the same render, so the second must not overwrite the first.
  await act(() => Promise.all([screen.current.addTxn(rent), screen.current.addTxn({ ...rent, amount: 60 })]));
  // Position 0 is the customer's payment, which makes position 1 the first entry of the cash
  // book's own.
  const [, first] = screen.current.txns;
  expect(screen.current.txns.map(({ amount }) => amount)).toEqual([100, 50, 60]);

  // The head of supplier payments can't be chosen by hand, neither for a new entry nor by moving
  // the rent entry to it.
  expect(await screen.current.addTxn({ ...rent, head: "Supplier Payment" })).toBe(false);
  expect(await screen.current.updateTxn(first?.id ?? "", { head: "Supplier Payment" })).toBe(false);
  expect(await screen.current.updateTxn(receipt.id, { amount: 1 })).toBe(false);
  expect(await screen.current.removeTxn(receipt.id)).toBe(false);
  // Four refusals, four messages: each false above comes with its reason.
  expect(notices.error).toHaveBeenCalledTimes(4);
  // An id that isn't there rejects, unlike the refusals above, which answer false.
  await expect(screen.current.updateTxn("ctxn-0", { amount: 1 })).rejects.toThrow("no longer available");

  // The change names the amount alone, and the description is still there afterwards: fields are
  // merged, not replaced.
  await act(() => screen.current.updateTxn(first?.id ?? "", { amount: 55 }));
  expect(screen.current.txns[1]).toMatchObject({ amount: 55, description: "March" });
  // A store that can't write makes the promise reject, so a caller can tell this failure from a
  // refusal.
  store.stopWrites();
  await expect(screen.current.removeTxn(first?.id ?? "")).rejects.toThrow("can't be written");
});

test("a shop's heads begin with the usual ones", async () => {
  const screen = await openCashBook();
  // Rent is among the usual heads already, so adding it succeeds without storing anything, and the
  // key stays null.
  expect(await act(() => screen.current.addHead("Rent"))).toBe(true);
  expect(store.value("pos_account_heads")).toBeNull();
  // Both changes start from heads that were never stored. The result must hold the usual ones with
  // both changes applied, so neither may overwrite the other.
  await act(() => Promise.all([screen.current.addHead("Zakat"), screen.current.removeHead("Bank")]));
  expect(screen.current.heads).toEqual([...SEED_HEADS.filter((head) => head !== "Bank"), "Zakat"]);
});

test("the shop server's cash book shows its own entries and takes the changes", async () => {
  // Two entries alike but for the revision: just the one that carries it belongs to the shop
  // server and is shown.
  store.changeOutside({
    pos_cash_txns: [
      { ...rent, id: "ctxn-1" },
      { ...rent, id: "s-1", head: "Tea", serverOfficeRevision: 4, counterId: "C1" },
    ],
  });
  const sent: unknown[] = [];
  // Accepts whatever it is asked and keeps the submissions, so the test can compare exactly what
  // would reach the server.
  const customer = async (input: { op: string }): Promise<CounterAnswer> => {
    if (input.op === "submit") sent.push(input);
    return { ok: true, data: {} };
  };
  window.posCounter = { customer } as typeof window.posCounter;
  const screen = await openCashBook({ role: "admin", multiCounter: true });
  expect(screen.current.txns.map(({ id }) => id)).toEqual(["s-1"]);
  // No heads were stored here; the head of the server's entry is expected last among them.
  expect(screen.current.heads.at(-1)).toBe("Tea");
  expect(await act(() => screen.current.updateTxn("s-1", { amount: 9 }))).toBe(true);
  // Revision 4 comes from the shown entry and moves into `expectedRevision`. The data sent is the
  // full entry with the amount of 9, without its id, revision or counter.
  const change = { kind: "office", entity: "cash", id: "s-1", expectedRevision: 4, voided: false };
  expect(sent).toEqual([{ op: "submit", action: { ...change, data: { ...rent, head: "Tea", amount: 9 } } }]);
  // The new amount went to the server alone: both rows on this PC still say 50.
  expect(cashRows().map(({ amount }) => amount)).toEqual([50, 50]);
});
