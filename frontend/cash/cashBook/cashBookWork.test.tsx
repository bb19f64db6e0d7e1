// @vitest-environment jsdom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import { localDay, nextBusinessDate } from "../../../shared/day/businessDay";
import { recordCashEntry } from "../../../shared/events/cashEntry";
import type { CashEntry } from "../../../shared/records/cash";
import { SEED_HEADS } from "../../core/providers/cashBook";
import { performEvent } from "../../core/store/performEvent";
import { openScreen } from "../../core/testing/openScreen";
import { openRealShop } from "../../core/testing/realShop";
import { CashBook } from "./CashBook";

/**
 * Read once, so that the stored days, the typed dates and the expected ones agree.
 */
const today = localDay(Date.now());
/**
 * Has no id: each test that stores it adds its own.
 */
const rent = {
  date: today,
  direction: "out",
  head: "Rent",
  amount: 50,
  method: "cash",
  description: "March",
} as const;

test("an entry is added, changed and, once that is said, deleted", async () => {
  const { shop, page, press, type, find, until, notices } = await openScreen(<CashBook />, {
    stored: { pos_cash_txns: [], pos_business_day: today },
  });
  // Reads the store anew on each call, since a list kept from before would miss the later changes.
  const entries = () => shop.value("pos_cash_txns") as CashEntry[];
  await press("New Entry");
  // The options of both selects in page order, first the heads and then the methods. The
  // preselected head is one of the seed heads and adds no option.
  expect([...document.querySelectorAll("[role=dialog] option")].map(({ textContent }) => textContent)).toEqual([
    ...SEED_HEADS,
    "Cash",
    "Bank Transfer",
    "Cheque",
  ]);
  await type("Amount (Rs)", "120.5");
  await type("Description", "Tea for the week");
  // The element itself is kept so that it can be clicked twice in a row further down.
  const add = find("button", "Add Entry");
  // By keyboard, the direction lies behind the first field: nobody's guess decides it.
  await act(async () => add.click());
  expect(document.querySelector("[role=dialog] [role=alert]")?.textContent).toContain("comes in or goes out");
  await press("Cash In");
  // Both clicks fall into one act, before the screen has settled. The match below demands a list
  // of exactly one entry, so the second click must not store another.
  await act(async () => {
    add.click();
    add.click();
  });
  // Nobody chose this head: it is the first one, which the form preselects.
  await until(() => expect(entries()).toMatchObject([{ amount: 120.5, head: "Cash in Hand", date: today }]));
  await until(() => expect(page.textContent).toContain("Tea for the week"));

  await press("Edit entry");
  await type("Amount (Rs)", "99");
  await press("Save Changes");
  await until(() => expect(entries()).toMatchObject([{ amount: 99, description: "Tea for the week" }]));

  await press("Delete entry");
  // The first press only asks. The entry must still be there until the question is answered.
  expect(entries()).toHaveLength(1);
  await press("Delete");
  await until(() => expect(entries()).toEqual([]));
  // An unshared shop says nothing about a successful save, and both saves kept the day that was
  // typed.
  expect(notices).toEqual([]);
});

test("cash that is taken after the evening's count stands under today, and nobody hears of another day", async () => {
  // The business day is already tomorrow while the clock still says today, as it is after the
  // evening's count.
  const tomorrow = nextBusinessDate(today);
  const { shop, press, type, choose, until, notices } = await openScreen(<CashBook />, {
    stored: { pos_business_day: tomorrow },
  });
  const add = async (amount: string, method: string) => {
    await press("New Entry");
    await press("Cash Out");
    await type("Date", today);
    await type("Amount (Rs)", amount);
    await choose("Method", method);
    await type("Description", `Taken home by ${method}`);
    await press("Add Entry");
  };
  await add("10", "cash");
  // The cash was typed under today but is stored under the open business day.
  await until(() => expect(shop.value("pos_cash_txns")).toMatchObject([{ date: tomorrow }]));
  await add("20", "cheque");
  // The list holds exactly one notice, the one for the cheque, so the cash before it was moved
  // without a word.
  await until(() => expect(notices).toEqual([expect.stringContaining("Taken home by cheque is saved for")]));
});

test("what came in and went out is summed up apart", async () => {
  const received = { ...rent, direction: "in", head: "Cash in Hand", amount: 80 };
  const { texts, until } = await openScreen(<CashBook />, {
    stored: {
      pos_business_day: today,
      pos_cash_txns: [
        { ...rent, id: "1" },
        { ...received, id: "2" },
      ],
    },
  });
  // Value and label run together because they are the text of a whole card. Nothing is older than
  // today, so the opening is 0 and the closing 0 + 80 - 50 = 30.
  const sums = ["Rs. 0Opening Balance", "Rs. 80Total In", "Rs. 50Total Out", "Rs. 30Closing Balance"];
  await until(() => expect(texts(".stat-card")).toEqual(sums));
});

test("who enters rent here is told that it belongs to the expenses", async () => {
  const { press, choose, page } = await openScreen(<CashBook />, { stored: { pos_business_day: today } });
  await press("New Entry");
  await choose("Account Head", "Rent");
  // The head alone doesn't bring the hint, since no direction is chosen yet and rent could still
  // be money that comes in.
  expect(page.textContent).not.toContain("Shop Expenses");
  await press("Cash Out");
  expect(page.textContent).toContain("Enter it under Shop Expenses instead.");
});

test("entries of documents are left to them, and what others have changed stays", async () => {
  // The documentId is what ties this entry to its document. The plain entry c1 beside it shows
  // that the refusals below depend on that.
  const linked: CashEntry = { ...rent, head: "Customer Receipt", id: "RCV-1", documentId: "RCV-1" };
  const shop = await openRealShop({ pos_cash_txns: [linked, { ...rent, id: "c1" }] });
  // A null entry passes through as a deletion, while any other is laid over the rent. `shown` is
  // the entry as the user saw it before the change.
  const record = (id: string, entry: Partial<CashEntry> | null, shown?: CashEntry) =>
    performEvent(recordCashEntry, { id, entry: entry && { ...rent, ...entry }, shown });

  await expect(record("c2", { head: "Supplier Payment" })).rejects.toThrow("Pay suppliers from their Supplier Ledger");
  // The same head is refused in both directions, but with different advice: money out is sent to
  // the supplier's ledger, money in to another head.
  await expect(record("c2", { head: "Supplier Payment", direction: "in" })).rejects.toThrow("under another head");
  const refund = { id: "c2", entry: { ...rent, head: "Supplier Payment", direction: "in" as const } };
  // The command for a shared shop throws at once instead of rejecting, hence the wrapping
  // function. It must refuse before it needs anything of its second argument, which is empty here.
  expect(() => recordCashEntry.inShop?.command(refund, {} as never)).toThrow("from their Supplier Ledger");
  // An ordinary entry that already exists can't be turned into a supplier payment either.
  await expect(record("c1", { head: "Supplier Payment" })).rejects.toThrow("Use the source document");
  await expect(record("RCV-1", { amount: 1 })).rejects.toThrow("in Customers, under Collection");
  await expect(record("RCV-1", null)).rejects.toThrow(
    "Linked payments cannot be deleted separately. A customer's payment is corrected",
  );
  // Passing `shown` makes this a change of an existing entry. As c9 isn't stored, it fails instead
  // of being added as a new one.
  await expect(record("c9", {}, { ...rent, id: "c9" })).rejects.toThrow("no longer available");
  await record("c1", { amount: 55 });
  // Deleting what is already gone is no error.
  await record("c9", null);
  // The list must have exactly these two entries, so none of the refused records left anything
  // behind, and the linked one is as it was.
  expect(shop.value("pos_cash_txns")).toMatchObject([linked, { id: "c1", amount: 55, description: "March" }]);
});

test("the shop server's cash book shows its own entries and takes the changes", async () => {
  // Collects only what is submitted. Other requests get an empty positive answer and aren't
  // recorded.
  const sent: unknown[] = [];
  const customer = async (input: { op: string }): Promise<CounterAnswer> => {
    if (input.op === "submit") sent.push(input);
    return { ok: true, data: {} };
  };
  vi.stubGlobal("posCounter", { customer });
  // Runs even when the test fails, so the stubbed bridge doesn't reach the tests after it.
  onTestFinished(() => void vi.unstubAllGlobals());
  // Only the second entry carries a server revision. The first belongs to this PC and must not
  // show up in the shared book.
  const stored = {
    pos_cash_txns: [
      { ...rent, id: "ctxn-1", description: "Before" },
      { ...rent, id: "s-1", head: "Tea", serverOfficeRevision: 4, counterId: "C1" },
    ],
  };
  const open = (role: "admin" | "cashier") => openScreen(<CashBook />, { stored, user: { role, multiCounter: true } });

  const admin = await open("admin");
  await admin.until(() => expect(admin.page.textContent).toContain("Office records use the shared shop server."));
  expect(admin.page.textContent).not.toContain("Before");
  await admin.press("Edit entry");
  await admin.type("Amount (Rs)", "9");
  await admin.press("Save Changes");
  await admin.until(() => expect(admin.notices).toEqual(["Shared office record saved."]));
  // The revision stored with the entry, 4, goes along as the one that the change is based on.
  const change = { kind: "office", entity: "cash", id: "s-1", expectedRevision: 4, voided: false };
  expect(sent).toMatchObject([{ op: "submit", action: { ...change, data: { ...rent, head: "Tea", amount: 9 } } }]);
  // The change went to the server alone: the list on this PC is still the one that was stored at
  // the start.
  expect(admin.shop.value("pos_cash_txns")).toEqual(stored.pos_cash_txns);
});

test("a cashier of a shared shop learns before typing that only the server PC changes the cash book", async () => {
  const stored = { pos_cash_txns: [{ ...rent, id: "s-1", serverOfficeRevision: 4 }] };
  const screen = await openScreen(<CashBook />, { stored, user: { role: "cashier", multiCounter: true } });
  // The sentence stands on the page before anything is pressed and comes again as a notice when a
  // change is tried. No dialog may open.
  const sentence = "Only the shop administrator changes these records, on the server PC.";
  expect(screen.page.textContent).toContain(sentence);
  for (const button of ["New Entry", "Edit entry", "Delete entry"]) await screen.press(button);
  expect([screen.notices, document.querySelector("[role=dialog]")]).toEqual([[sentence, sentence], null]);
});
