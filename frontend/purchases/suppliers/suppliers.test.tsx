// @vitest-environment jsdom
import { act } from "react";
import { Route, Routes } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import { LOST_ANSWER } from "../../../shared/bridge/greeting";
import type { PurchaseOperation, ShopPurchaseRequest } from "../../../shared/bridge/purchaseCommands";
import { savePurchase } from "../../../shared/events/purchase";
import type { Purchase } from "../../../shared/records/purchase";
import { performEvent } from "../../core/store/performEvent";
import { openScreen } from "../../core/testing/openScreen";
import type { StoredForTest } from "../../core/testing/realShop";
import { SupplierLedger } from "./SupplierLedger";
import { Suppliers } from "./Suppliers";

/**
 * The edit form has no field for externalId, so its survival shows that saving a profile keeps
 * what the form doesn't know.
 */
const madina = { id: 1, name: "Madina Traders", phone: "03001234567", status: "Active", externalId: "kept" };
/**
 * As deleted it stays out of the list, yet its id counts: the next supplier that is added gets 6.
 */
const gone = { id: 5, name: "Gone", phone: "", deletedAt: "2025-01-01" };

async function openSuppliers({ stored = {}, isShared = false }: { stored?: StoredForTest; isShared?: boolean } = {}) {
  const screens = (
    <Routes>
      <Route path="/suppliers" element={<Suppliers />} />
      <Route path="/suppliers/:id/ledger" element={<SupplierLedger />} />
    </Routes>
  );
  // Whatever a test stores comes last in the spread, so its own pos_suppliers would replace these
  // two instead of joining them.
  const screen = await openScreen(screens, {
    stored: { pos_suppliers: [madina, gone], ...stored },
    user: { name: "Sana", multiCounter: isShared },
    address: "/suppliers",
  });
  return {
    ...screen,
    /** In the open form. */
    enterTwice: () =>
      act(async () => {
        // Both submits go out in one synchronous stretch, before any awaited work of the first can
        // finish. That is a double press of Enter, and the tests then expect a single result.
        // Without an open form nothing is submitted and nothing fails here.
        screen.page.querySelector("form")?.requestSubmit();
        screen.page.querySelector("form")?.requestSubmit();
      }),
    formIsClosed: () => screen.until(() => expect(screen.page.querySelector("form")).toBeNull()),
  };
}

// Nothing was bought, so a debit of 1,000 leaves a balance of -1,000. It has to show as an
// advance, not as a negative debt. Texts of neighbouring elements run together in textContent,
// hence no space before "Advance".
test("the list tells what was paid ahead", async () => {
  const paid = {
    id: "1",
    date: "2025-03-10",
    party: "supplier",
    partyId: "1",
    type: "payment",
    debit: 1000,
    credit: 0,
  };
  const { page } = await openSuppliers({ stored: { pos_ledger_txns: [paid] } });
  expect(page.querySelector("tbody")?.textContent).toContain("Rs. 0Advance Rs. 1,000");
});

/**
 * One piece at the full cost keeps the line and totalCost equal. The changes are spread last, so
 * they win over the received credit purchase that stands here by default.
 */
const purchase = (id: string, cost: number, changes: Partial<Purchase> = {}): Purchase => ({
  id,
  supplierId: 1,
  supplier: madina.name,
  invoice: id,
  supplierInvoice: "",
  date: "2025-03-10",
  paymentMode: "Credit",
  status: "Received",
  items: [{ productId: 1, name: "Soap", sku: "A", qty: 1, cost }],
  totalCost: cost,
  ...changes,
});

/**
 * Goes straight to the event, past the purchase screen, while the open supplier list has to follow
 * the store.
 */
const save = (purchase: Purchase, operation: PurchaseOperation = "save") =>
  act(() => performEvent(savePurchase, { purchase, operation }));

test("a payment is booked once, and the balance agrees everywhere to the paisa", async () => {
  const { shop, page, texts, until, press, type, field, enterTwice, formIsClosed, notices } = await openSuppliers({
    stored: {
      pos_products: [{ id: 1001, name: "Soap" }],
      pos_variants: [{ id: 1, productId: 1001, stock: 0 }],
    },
  });
  // Owed are 1,250.1 + 2,399.2 = 3,649.3. The third purchase is returned, the fourth hasn't
  // arrived, and the fifth was paid in cash, so it adds 0.35 to what was supplied but nothing to
  // the debt.
  await save(purchase("1", 1250.1));
  await save(purchase("2", 2399.2));
  await save(purchase("3", 77.77));
  await save(purchase("3", 77.77), "return");
  await save(purchase("4", 9_999, { status: "Pending" }));
  await save(purchase("5", 0.35, { paymentMode: "Cash" }));
  const balance = () => (shop.value("pos_suppliers") as { balance: number }[])[0]?.balance;
  // First the balance, then what was supplied: 3,649.3 + 0.35 = 3,649.65.
  await until(() => expect(page.querySelector("tbody")?.textContent).toContain("Rs. 3,649.3Rs. 3,649.65"));
  expect(page.textContent).toContain("Rs. 3,649.3Total Payables");
  expect(balance()).toBe(3649.3);

  await press("Ledger");
  // The returned purchase stands on both sides: 3,649.3 + 77.77 = 3,727.07 in credit, against
  // 77.77 in debit. The cash purchase is in neither figure.
  const figures = ["Rs. 77.77Total Debit (Payments)", "Rs. 3,727.07Total Credit (Purchases)"];
  expect(texts("[aria-label=Totals] .stat-card")).toEqual([...figures, "Rs. 3,649.3 DRClosing Balance"]);
  await press("Add Transaction");
  await type("Description", "Cheque 17");
  await type("Amount", "3649.3");
  // Kept to put the date back after the notice for an earlier day was seen, so that the payment is
  // booked under today.
  const today = field("Date").value;
  const notice = "Today's drawer will expect Rs. 3,649.3 less. If an earlier drawer has paid, enter that as Cash In";
  expect(document.body.textContent).not.toContain(notice);
  await type("Date", "02/01/2025");
  expect(document.body.textContent).toContain(notice);
  await type("Date", today);

  // The host stores the payment, and its answer is lost.
  const channel = window.posData as NonNullable<typeof window.posData>;
  const { requestAsync } = channel;
  // The real request is awaited first, so the patch is stored before the failure is reported.
  // Requests other than a patch pass unchanged.
  channel.requestAsync = async (request) => {
    const answer = await requestAsync(request);
    if (request.op !== "patch") return answer;
    // Put back after the first patch, so that whatever is sent to recover gets true answers.
    // Otherwise every later patch would seem lost too.
    channel.requestAsync = requestAsync;
    return { ok: false, error: "The connection was lost.", code: LOST_ANSWER };
  };
  await enterTwice();
  await formIsClosed();
  // 3,649.3 owed less 3,649.3 paid. A payment that was booked again after the lost answer would
  // leave an advance here.
  await until(() => expect(page.textContent).toContain("Rs. 0Closing Balance"));
  expect(notices).toEqual([]);
  expect(balance()).toBe(0);
  const cash = shop.value("pos_cash_txns") as { description: string; amount: number }[];
  // Matching against an array checks its length too, so a second cash row for the same cheque
  // fails the test.
  expect(cash.filter(({ description }) => description === "Cheque 17")).toMatchObject([{ amount: 3649.3 }]);
});

test("suppliers are added, changed and archived, and nothing of them is lost", async () => {
  const bill = { id: "P", party: "supplier", partyId: "1", date: "2026-01-02", type: "purchase", credit: 132_460 };
  const { shop, page, press, type, enterTwice, formIsClosed, until } = await openSuppliers({
    stored: { pos_ledger_txns: [{ ...bill, debit: 0 }] },
  });
  await press("Add Supplier");
  // Nine digits are too few for a phone number, and the email has no dot after its @. With the
  // empty name, all three problems must show at once.
  await type("Phone", "0300-12345");
  await type("Email", "ali@traders");
  await enterTwice();
  for (const problem of ["Name is required", "Enter a valid 10 or 11 digit number", "Enter a valid email address"]) {
    expect(page.textContent).toContain(problem);
  }
  await type("Name", "Ali Traders");
  // Two digits too many: the stored number expected below is 03001234567, the first eleven.
  await type("Phone", "0300-123456789");
  // An empty email is no problem, since supplierProblems checks the pattern only on one that was
  // filled in.
  await type("Email", "");
  await enterTwice();
  await formIsClosed();

  const pressFirst = (selector: string) => act(async () => document.querySelector<HTMLElement>(selector)?.click());
  await pressFirst('[aria-label^="Edit"]');
  await type("City", "Lahore");
  await enterTwice();
  await formIsClosed();
  await pressFirst('[aria-label^="Delete"]');
  expect(document.body.textContent).toContain("The shop still owes Madina Traders Rs. 132,460.");
  await press("Confirm deletion");
  await until(() => expect(page.querySelector("tbody")?.textContent).not.toContain("Madina"));
  // Deleting sets deletedAt and keeps the record with its other fields and the new city. Three
  // records in all also prove that the double submit added Ali Traders once.
  expect(shop.value("pos_suppliers")).toMatchObject([
    { ...madina, city: "Lahore", deletedAt: expect.any(String) },
    gone,
    { id: 6, name: "Ali Traders", phone: "03001234567", status: "Active" },
  ]);

  await press("Add Supplier");
  // Names are compared in normalized form, so the other case still finds the deleted namesake,
  // which the form then offers to put back.
  await type("Name", "madina traders");
  await press("Put back in the list");
  await formIsClosed();
  await until(() => expect(page.querySelector("tbody")?.textContent).toContain("Madina Traders"));
  // Still three: the old record came back, with no second one beside it.
  expect(shop.value("pos_suppliers")).toHaveLength(3);
});

test("an advance lowers what is owed in all, and is named there", async () => {
  const entry = { party: "supplier", date: "2026-01-02", debit: 0, credit: 0 };
  const { page } = await openSuppliers({
    stored: {
      pos_suppliers: [madina, { ...madina, id: 2, name: "Ali Traders" }],
      pos_ledger_txns: [
        { ...entry, id: "A", partyId: "1", type: "purchase", credit: 3_150 },
        { ...entry, id: "B", partyId: "2", type: "payment", debit: 775 },
      ],
    },
  });
  // 3,150 owed to one supplier less 775 held by the other makes 2,375. The advance is summed
  // separately from the negative balances.
  expect(page.textContent).toContain("Rs. 2,375Total PayablesLess Rs. 775 paid in advance");
});

test("where a shop server keeps the suppliers, it is asked for every change, and nothing is written here", async () => {
  const asked: ShopPurchaseRequest[] = [];
  // Stands in for the server: it records each request and answers a supplier action with a balance
  // of -12,050 paisa, whatever the action was.
  const purchase = async (request: ShopPurchaseRequest) => {
    asked.push(request);
    return { ok: true, data: request.op === "supplier" ? { balancePaisa: -12_050 } : {} };
  };
  vi.stubGlobal("posCounter", { purchase, customer: async () => ({ ok: true }) });
  // The stub is global, so it is taken away even when the test fails; otherwise it would leak into
  // tests that run later.
  onTestFinished(() => void vi.stubGlobal("posCounter", undefined));
  const screen = await openSuppliers({ isShared: true });
  const { shop, page, press, type, enterTwice, formIsClosed, until, notices } = screen;
  // Parts of the screen are inert while it is blocked, so the test waits before it presses
  // anything there.
  const isFree = () => until(() => expect(page.querySelector("[inert]")).toBeNull());
  // Requests of other kinds arrive through the same function and are left out, so the check below
  // sees the supplier actions alone.
  const actions = () => asked.flatMap((request) => (request.op === "supplier" ? [request.action] : []));

  await isFree();
  await press("Edit");
  await type("Name", " Madina ");
  await enterTwice();
  await formIsClosed();
  await isFree();
  await press("Ledger");
  await until(() => expect(page.textContent).not.toContain("Please wait…"));
  await press("Add Transaction");
  expect(page.textContent).toContain("Refund received");
  expect(page.textContent).not.toContain("Debit (Payment)Credit");
  await type("Description", "Paid");
  await type("Amount", "500.5");
  await enterTwice();
  await formIsClosed();

  // Exactly two actions, though both forms were submitted twice. The name goes out trimmed, and
  // the amount in rupees, unlike the balance in the answer.
  expect(actions()).toMatchObject([
    { kind: "profile", localId: 1, expectedRevision: null, profile: { name: "Madina", phone: madina.phone } },
    { kind: "payment", localId: 1, direction: "pay", amount: 500.5, refNo: "", description: "Paid" },
  ]);
  // A payment that leaves the balance below 0 is announced: 12,050 / 100 = 120.5.
  expect(notices).toEqual(["Payment recorded. Supplier credit is Rs. 120.5."]);
  // The old name still stands and no ledger was ever stored, so neither change was written to the
  // local store.
  expect(shop.value("pos_suppliers")).toMatchObject([madina, gone]);
  expect(shop.value("pos_ledger_txns")).toBeNull();
});
