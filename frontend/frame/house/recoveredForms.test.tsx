// @vitest-environment jsdom
import type { ReactNode } from "react";
import { Route, Routes } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import { CashBook } from "../../cash/cashBook/CashBook";
import { ShopExpenses } from "../../cash/expenses/ShopExpenses";
import { stockOf } from "../../catalogue/testing/goods";
import { openScreen } from "../../core/testing/openScreen";
import { CustomerLedger } from "../../customers/ledger/CustomerLedger";
import { Customers } from "../../customers/list/Customers";
import { NewPurchase } from "../../purchases/form/NewPurchase";
import { SupplierLedger } from "../../purchases/suppliers/SupplierLedger";
import { Suppliers } from "../../purchases/suppliers/Suppliers";
import { TaxSettings } from "../../settings/tax/TaxSettings";
import { Employees } from "../../staff/Employees";

/** A shop server that has lost the answer to a change, which this PC recovers when it is asked to. */
function openServer() {
  // The change whose outcome is open, as "status" reports it; null when there is none.
  let pending: { requestId: string } | null = null;
  let losesAnswers = false;
  // Holds the changes that reached the server, also those whose answer was lost.
  const sent: unknown[] = [];
  const answer = async ({ op, ...request }: { op: string }) => {
    if (op === "status") return { ok: true, data: { pending } };
    // A retry settles the open change, then falls through to the plain success below. It isn't
    // added to sent.
    if (op === "retry") pending = null;
    // Only these two operations count as changes; any other is answered with empty data.
    if (op !== "submit" && op !== "supplier") return { ok: true, data: {} };
    sent.push(request);
    // The request is noted before this point, so a lost answer still means that the change arrived
    // once.
    if (!losesAnswers) return { ok: true, data: {} };
    pending = { requestId: "own" };
    return { ok: false, error: "No answer.", code: "OUTCOME_UNKNOWN" };
  };
  vi.stubGlobal("posCounter", { customer: answer, purchase: answer });
  // Registers with the running test, so openServer has to be called from within one.
  onTestFinished(() => void vi.stubGlobal("posCounter", undefined));
  return {
    sent,
    loseAnswers: () => {
      losesAnswers = true;
    },
    // Leaves a change open that the form under test didn't send.
    leaveOther: () => {
      pending = { requestId: "another" };
    },
  };
}

interface Form {
  screen: ReactNode;
  address?: string;
  /** The buttons that lead to it. */
  open?: readonly string[];
  /** What it can't be saved without. */
  typed: Readonly<Record<string, string>>;
  save: string;
}

/**
 * The ledgers read their id from the route, so "/1" opens customer 1 and "/7" supplier 7, both in
 * STORED.
 */
const ledger = (screen: ReactNode) => (
  <Routes>
    <Route path="/:id" element={screen} />
  </Routes>
);
const COST = { "Description *": "Tea for the tailor", "Amount (Rs) *": "120" };
const ENTRY = {
  open: ["Add Transaction"],
  typed: { Description: "Old bill", "Amount (Rs.)": "120" },
  save: "Save Transaction",
};

/**
 * The key completes the test's name. The first field in typed is the one the test watches, so it
 * must be a text field whose label goes away or whose text is cleared after saving.
 */
const FORMS: Record<string, Form> = {
  "an expense": { screen: <ShopExpenses />, open: ["Add Expense"], typed: COST, save: "Add Expense" },
  "a cash entry": { screen: <CashBook />, open: ["New Entry", "Cash Out"], typed: COST, save: "Add Entry" },
  "a customer": {
    screen: <Customers />,
    open: ["Add Customer"],
    typed: { "Name *": "Ayesha", "Phone *": "03001234567" },
    save: "Save Customer",
  },
  "a payment": {
    screen: ledger(<CustomerLedger />),
    address: "/1",
    open: ["Receive Payment"],
    typed: { "Amount received (Rs.)": "500" },
    save: "Save Payment",
  },
  "an entry on a customer's account": { screen: ledger(<CustomerLedger />), address: "/1", ...ENTRY },
  "a supplier": {
    screen: <Suppliers />,
    open: ["Add Supplier"],
    typed: { "Name *": "Gul Ahmed" },
    save: "Add Supplier",
  },
  "an entry on a supplier's account": { screen: ledger(<SupplierLedger />), address: "/7", ...ENTRY },
  "a purchase": {
    screen: <NewPurchase />,
    typed: {
      "Supplier Invoice # (optional)": "B-77",
      "Supplier *": "GSK",
      "Item name": "Lawn",
      "Qty, row 1": "2",
      "Price, row 1": "90",
    },
    save: "Save Purchase",
  },
  "the tax": { screen: <TaxSettings />, typed: { "Tax rate (%) *": "17" }, save: "Save Changes" },
  "an advance": {
    screen: <Employees />,
    open: ["Advance Salary", "Give Advance"],
    typed: { "Reason *": "Wedding", "Advance Amount (Rs) *": "5000" },
    save: "Record Advance",
  },
};
/**
 * The forms lean on these names and ids: the purchase types "GSK" and "Lawn", which have to exist
 * here.
 */
const STORED = {
  ...stockOf({ name: "Lawn" }).stored,
  pos_customers: [{ id: 1, name: "Bilal", phone: "0300", status: "Active" }],
  pos_suppliers: [{ id: 7, name: "GSK" }],
  pos_employees: [{ id: "emp-1", name: "Sana", employeeId: "EMP-001", status: "active", serverOfficeRevision: 1 }],
};

// Each form goes through two recoveries. The first settles a change from elsewhere, and the typed
// text must still be there. The second settles the form's own save, whose answer was lost, and the
// text must be gone.
test.each(Object.entries(FORMS))(
  "%s that is typed outlives the recovery of any other change, and is done with by its own",
  async (_name, { screen, address, open = [], typed, save }) => {
    // Comes before the screen opens, so that the screen finds posCounter in place.
    const server = openServer();
    const options = { stored: STORED, user: { multiCounter: true }, address };
    const { type, press, field, texts, until } = await openScreen(screen, options);
    const pressPanel = async (begins: "Refresh" | "Recover") => {
      // Looks for the start of the text, since the button may say more after it. The wait below
      // makes sure that it exists before it is pressed.
      const find = () => texts("button").find((text) => text.startsWith(begins));
      await until(() => expect(find()).toBeDefined());
      await press(find() ?? "");
    };
    const [[label, text]] = Object.entries(typed) as [[string, string]];
    // The label is looked for first: once a form has closed, its field can't be asked for a value.
    const isTyped = () => texts("label").includes(label) && field(label).value === text;

    await pressPanel("Refresh");
    for (const name of open) await press(name);
    for (const [each, value] of Object.entries(typed)) await type(each, value);
    // The form is already filled in when the other change turns up, and a refresh makes the panel
    // notice it.
    server.leaveOther();
    await pressPanel("Refresh");
    await pressPanel("Recover");
    await until(() => expect(isTyped()).toBe(true));

    // From here a save arrives but is answered with OUTCOME_UNKNOWN, which leaves it open under
    // "own".
    server.loseAnswers();
    await press(save);
    await pressPanel("Recover");
    await until(() => expect(isTyped()).toBe(false));
    // Two entries would mean that the recovery had sent the form a second time instead of settling
    // the first.
    expect(server.sent).toHaveLength(1);
  },
);
