// @vitest-environment jsdom
import { expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop, type RealShop } from "../../frontend/core/testing/realShop";
import { LOST_ANSWER } from "../bridge/greeting";
import { localDay, startOfDay } from "../day/businessDay";
import type { CountedReturn, CountedSale } from "../day/dayCloseTotals";
import { periodTotals } from "../day/openPeriod";
import type { CashEntry } from "../records/cash";
import type { DayCloseRecord } from "../records/dayClose";
import type { ProductHeader } from "../records/product";
import type { Purchase } from "../records/purchase";
import type { RecordKey, StorageKey } from "../records/stored";
import type { SupplierScheme } from "../records/supplierScheme";
import { AGRI_DEFAULTS } from "../settings/agriSetting";
import { recordCashEntry } from "./cashEntry";
import { closeBusinessDay } from "./closeBusinessDay";
import { noteReminderSent, removeCustomer, saveCustomer } from "./customer";
import { cancelPayment, correctPayment, receivePayment } from "./customerPayment";
import type { Questions, ShopEvent } from "./event";
import { cancelExchange } from "./exchange";
import { recordExpense } from "./expenses";
import { closeGodown, transferGoods } from "./godownTransfer";
import { chargeLatePayment } from "./lateCharge";
import { recordCustomerEntry } from "./ledgerEntry";
import { changeOptionLists, renameDepartment } from "./optionLists";
import { saveProduct } from "./product";
import { importProductRows } from "./productImport";
import { removeVariants } from "./productRemoval";
import { switchVariants } from "./productStatus";
import { addVariants } from "./productVariants";
import { deletePurchase, savePurchase } from "./purchase";
import { returnWithoutReceipt } from "./receiptlessReturn";
import { returnSoldGoods } from "./saleReturn";
import { markAttendance, recordAdvance, recordEmployee, recordSalary } from "./staff";
import { completeAudit, createAudit, deleteAudit, type NewAudit, saveCounts } from "./stockAudit";
import { changeStock } from "./stockChange";
import { archiveSupplier, saveSupplier } from "./supplier";
import { recordSupplierEntry } from "./supplierAccount";
import { returnToSupplier } from "./supplierReturn";
import { addSupplierScheme, claimSupplierScheme, removeSupplierScheme } from "./supplierScheme";
import { setTax } from "./taxSetting";
import { logWarrantyClaim } from "./warrantyClaim";

/**
 * The id is a number here and the text "7" in the schemes and entries below, so the events must
 * match the two forms.
 */
const engro = { id: 7, name: "Engro", phone: "" };
const scheme: SupplierScheme = {
  id: "ab12cd34",
  supplierId: "7",
  season: "rabi-2025",
  name: "Urea",
  type: "perBag",
  rate: 5,
  basis: "purchases",
  categories: "",
  createdAt: "2025-10-01",
};
/**
 * A received cash purchase whose figures agree: 5 x 10 = 50. `changes` are spread last, so a
 * caller can replace any field, such as the status or the way it was paid.
 */
const bought = (id: string, changes: Partial<Purchase> = {}): Purchase => ({
  id,
  supplierId: 7,
  supplier: "Engro",
  invoice: id,
  supplierInvoice: "",
  date: "2025-03-10",
  paymentMode: "Cash",
  status: "Received",
  totalCost: 50,
  items: [{ productId: 1, name: "Urea", sku: "A", qty: 5, cost: 10 }],
  ...changes,
});
/**
 * The system count of 20 equals the stock of variant 1 in `STORED`, and the physical count is one
 * short, so completing the audit has a difference to deal with.
 */
const counted = { productId: 1, systemStock: 20, physicalCount: 19 };
const audit = (id: string): NewAudit & { user: string } => ({
  id,
  name: "June",
  notes: "",
  store: "",
  user: "Ali",
  scope: undefined,
  auditType: "standard",
  countMethod: "manual",
});
/**
 * Taken once when the file loads, so that both sends of a request carry the same time. It also
 * puts the stored sale and return into today, the day that is closed below.
 */
const TIME = new Date().toISOString();
const aslam = { id: 5, name: "Aslam", phone: "", customerCode: "C001" };
/**
 * The return picks this line by its `cartId`, "1-", and takes back one of the two. The order's
 * total is 2 x 12 = 24.
 */
const sold = { cartId: "1-", productId: 1, name: "Urea", sku: "A", quantity: 2, price: 12 };
/**
 * One small shop with something for every event to work on, opened afresh for each run. Its rows
 * depend on each other: variant 1 belongs to product 1001, RCV-0 is both a ledger receipt and its
 * cash row, and 100 taken less 10 paid leaves the 90 that the reminder and the late charge name.
 * Changing a row can leave an event with nothing to do or make it refuse.
 */
const STORED = {
  godown_settings: { enabled: true, name: "Godown" },
  pos_products: [{ id: 1001, name: "Urea", attributes: { department: "Khaad" } }],
  pos_departments: ["Khaad"],
  pos_tax_rate: "5",
  pos_employees: [{ id: "emp-0", employeeId: "EMP-001", name: "Ali" }],
  pos_advance_records: [{ id: "adv-0", employeeId: "emp-0", amount: 500 }],
  pos_variants: [{ id: 1, productId: 1001, sku: "A", stock: 20, godownStock: 4, cost: 9 }],
  pos_suppliers: [engro],
  pos_purchases: [bought("1"), bought("2", { status: "Pending" })],
  pos_purchase_invoice_counter: 2,
  pos_agri_schemes: [{ ...scheme, id: "old" }],
  pos_customers: [aslam],
  pos_completed_orders: [
    { id: "INV-1", items: [sold], subtotal: 24, total: 24, paymentMethod: "Cash", status: "completed", time: TIME },
  ],
  pos_returns: [{ id: "RTN-0", originalOrderId: "", items: [], refundTotal: 9, exchangeCredit: 9, time: TIME }],
  pos_ledger_txns: [
    { id: "old", party: "customer", partyId: "5", type: "sale", date: "2024-06-01", debit: 100, credit: 0 },
    { id: "RCV-0", party: "customer", partyId: "5", type: "receipt", date: "2025-03-10", debit: 0, credit: 10 },
  ],
  pos_cash_txns: [{ id: "RCV-0", date: "2025-03-10", direction: "in", head: "", amount: 10, method: "cash" }],
  pos_stock_audits: [
    { ...audit("open"), ref: "SA-1", status: "draft", createdBy: "Ali", entries: { 1: counted }, log: [] },
  ],
};

/**
 * Has the id, name and department of the stored product, so that the corrected product differs
 * from it only in its brand.
 */
const urea: ProductHeader = {
  id: 1001,
  name: "Urea",
  category: "",
  brand: "",
  description: "",
  image: "",
  status: "Active",
  supplierId: null,
  taxRate: null,
  attributes: { department: "Khaad" },
};
/**
 * The id is still 1001. What sets the new product's request apart from the corrected one's is that
 * it passes no `product`.
 */
const potash = { ...urea, name: "Potash" };
const pack = {
  sku: "B",
  barcode: "B",
  price: 12,
  cost: 9,
  discount: 0,
  lowStockLimit: 0,
  attributes: {},
  status: "Active" as const,
};
/**
 * The local calendar day, not the UTC date in `TIME`: near midnight the two can differ.
 */
const DAY = localDay(new Date());
const period = { openDate: DAY, today: DAY, from: startOfDay(DAY) };
/**
 * The totals come from the very orders, returns and cash rows in `STORED`, so the record agrees
 * with the shop it is closed in. Should those rows change, the totals follow. The expenses are
 * empty because the shop has none stored.
 */
const close: DayCloseRecord = {
  id: "dc-1",
  date: DAY,
  periodFrom: new Date(period.from).toISOString(),
  closedAt: TIME,
  counted: 0,
  totals: periodTotals(period, 0, {
    sales: STORED.pos_completed_orders as unknown as CountedSale[],
    returns: STORED.pos_returns as unknown as CountedReturn[],
    cash: STORED.pos_cash_txns as unknown as CashEntry[],
    expenses: [],
  }),
};

/**
 * Ties each request to the type its event takes, then hides the types behind a function without
 * arguments, so that events of all kinds fit in one table. Each call sends the same request object
 * with the same ids, which is what makes the second call a repeat and not a new event. `as const`
 * keeps the pair a tuple of name and function.
 */
const happens = <Request, Answer, Asked extends Questions>(
  what: string,
  event: ShopEvent<Request, Answer, Asked>,
  request: Request,
) => [what, () => performEvent(event, request)] as const;

/**
 * These three hold fields that several requests share. The requests spread them and add their own
 * id, which is what a repeat is known by.
 */
const entry = { supplierId: "7", date: "2025-03-10", refNo: "", description: "Cheque", amount: 30 };
const taken = { reason: "Other", user: "Ali" };
const paid = { customerId: "5", amount: 30, date: "2025-03-10", userName: "Ali" };
/**
 * The season as a screen would show it. `plan` takes only the key from it and works out the charge
 * from the stored account, so the key must be that of the stored sale of 2024-06-01.
 */
const late = { key: "kharif-2024", label: "Kharif 2024", due: "2024-12-15", taken: 100, late: 0, paid: 10 };
/**
 * Nothing happens while this table is built; each event runs only when its test calls it. A new
 * event needs a request that the rows in `STORED` allow and that changes something stored, since
 * the test fails when the first run leaves everything as it was. Ids are fixed texts and not made
 * at each call, or a repeat would count as another event.
 */
const EVENTS = [
  happens("a return", returnSoldGoods, { id: "RTN-1", orderId: "INV-1", quantities: { "1-": 1 }, ...taken }),
  happens("a return without a receipt", returnWithoutReceipt, {
    id: "RTN-1",
    lines: [{ variantId: 1, qty: 1, name: "Urea" }],
    ...taken,
  }),
  happens("a dropped exchange", cancelExchange, { returnId: "RTN-0", orderId: "" }),
  happens("a new customer", saveCustomer, {
    formId: "form-1",
    details: { name: "Bilal", phone: "" },
    opening: { amount: 50, side: "due", date: "2025-03-10" },
  }),
  happens("a corrected customer", saveCustomer, {
    customer: aslam,
    formId: "form-1",
    details: { ...aslam, name: "A" },
  }),
  happens("a removed customer", removeCustomer, aslam),
  happens("a reminder", noteReminderSent, { customerId: "5", at: TIME, balance: 90, phone: "" }),
  happens("a customer's payment", receivePayment, { id: "RCV-1", ...paid }),
  happens("a corrected payment", correctPayment, { id: "RCV-0", amount: 7, method: "bank" }),
  happens("a cancelled payment", cancelPayment, { id: "RCV-0" }),
  happens("an entry by hand", recordCustomerEntry, {
    id: "form-1",
    type: "adjustment",
    side: "debit",
    refNo: "",
    description: "Old bill",
    ...paid,
  }),
  happens("a late charge", chargeLatePayment, {
    customerId: "5",
    userName: "Ali",
    at: TIME,
    today: "2025-03-20",
    season: { ...late, balance: 90, overdueDays: 95, months: 3, lateDue: 5 },
    rules: { ...AGRI_DEFAULTS, lateChargePercent: 2 },
  }),
  happens("a new purchase", savePurchase, { purchase: bought("p-3", { invoice: "3" }) }),
  happens("a corrected purchase", savePurchase, { purchase: bought("1", { paymentMode: "Credit" }) }),
  happens("a cancelled purchase", savePurchase, { purchase: bought("1"), operation: "cancel" }),
  happens("a returned purchase", savePurchase, { purchase: bought("1"), operation: "return" }),
  happens("a deleted order", deletePurchase, bought("2", { status: "Pending" })),
  happens("a new supplier", saveSupplier, {
    formId: "form-1",
    fields: { name: "Fatima", phone: "", email: "", address: "", city: "", company: "", status: "Active" },
  }),
  happens("an archived supplier", archiveSupplier, engro),
  happens("a payment to a supplier", recordSupplierEntry, { ...entry, id: "e-1", type: "payment", side: "debit" }),
  happens("an opening balance", recordSupplierEntry, { ...entry, id: "e-1", type: "opening", side: "credit" }),
  happens("a batch that goes back", returnToSupplier, {
    id: "SRT-1",
    supplier: { id: "7", name: "Engro" },
    productId: 1,
    quantity: 20,
    goods: "Urea",
    value: 180,
    date: "2025-03-10",
    user: "Ali",
  }),
  happens("a new scheme", addSupplierScheme, scheme),
  happens("a removed scheme", removeSupplierScheme, { ...scheme, id: "old" }),
  happens("a claim", claimSupplierScheme, { scheme, earned: 25, amount: 25, date: "2025-03-10", description: "" }),
  happens("+5", changeStock, {
    id: "form-1",
    user: "Ali",
    adjustments: [{ productId: 1, expectedStock: 20, delta: 5, reason: "Stock added" }],
  }),
  happens("a transfer", transferGoods, {
    id: "form-1",
    shown: { id: 1, stock: 20, godownStock: 4 },
    qty: 3,
    to: "godown",
    user: "Ali",
  }),
  happens("a godown that is closed", closeGodown, { user: "Ali", settings: { enabled: false, name: "Godown" } }),
  happens("a new audit", createAudit, audit("a-1")),
  happens("saved counts", saveCounts, { auditId: "open", entries: [{ ...counted, physicalCount: 18 }] }),
  happens("a completed audit", completeAudit, { auditId: "open", user: "Ali" }),
  happens("a deleted audit", deleteAudit, "open"),
  happens("a warranty claim", logWarrantyClaim, {
    id: "WC-1",
    serial: "S1",
    issue: "Screen",
    action: "Repair",
    user: "Ali",
    invoice: "INV-1",
  }),
  happens("a new product", saveProduct, {
    formId: "form-1",
    variantOnly: false,
    before: potash,
    header: potash,
    saved: [],
    removedIds: [],
    added: [{ shopId: "v-1", stock: 3, fields: { ...pack, sku: "P", barcode: "P" } }],
    userName: "Ali",
  }),
  happens("a corrected product", saveProduct, {
    formId: "form-1",
    variantOnly: false,
    before: urea,
    header: { ...urea, brand: "Sona" },
    product: urea,
    saved: [],
    added: [],
    removedIds: [],
    userName: "Ali",
  }),
  happens("another batch", addVariants, { formId: "form-1", productId: 1001, variants: [{ ...pack, stock: 0 }] }),
  happens("goods off sale", switchVariants, { id: "s-1", variantIds: [1], status: "Inactive" }),
  happens("a removed product", removeVariants, { id: "r-1", at: TIME, variantIds: [1], userName: "Ali" }),
  happens("a spreadsheet", importProductRows, {
    rows: [{ Name: "Potash", Stock: "3" }],
    mapping: { Name: "name", Stock: "stock" },
    businessTypeId: "grocery",
    userName: "Ali",
    replaces: new Set(["stock"]),
    now: new Date(TIME),
  }),
  happens("a renamed department", renameDepartment, { from: "Khaad", to: "Fertilizer", defaults: [] }),
  happens("another category", changeOptionLists, {
    defaults: { departments: [], units: [], categories: [], brands: [], sizes: [], colors: [] },
    // This request carries a function and no id. Run again on lists that have "Seeds" already, the
    // Set keeps a single one, so a repeat changes nothing.
    next: ({ categories }) => ({ categories: [...new Set([...categories, "Seeds"])] }),
  }),
  happens("an expense", recordExpense, {
    id: "exp-1",
    entry: { date: "2025-03-10", category: "Food", description: "Tea", amount: 50, paymentMethod: "cash" },
  }),
  happens("a cash entry", recordCashEntry, {
    id: "ctxn-1",
    entry: { date: "2025-03-10", direction: "in", head: "Bank", amount: 5, method: "cash" },
  }),
  happens("a new employee", recordEmployee, { id: "emp-1", fields: { name: "Sana" } }),
  happens("a salary", recordSalary, { id: "sal-1", fields: { employeeId: "emp-0", paidAmount: 9 } }),
  happens("an advance that is taken back", recordAdvance, { id: "adv-0", fields: null }),
  happens("a day's attendance", markAttendance, {
    id: "att-1",
    employeeId: "emp-0",
    date: "2025-03-10",
    status: "late",
    isShown: false,
  }),
  happens("another tax", setTax, { isCharged: true, rate: "17", revision: null }),
  happens("a closed day", closeBusinessDay, { openDate: DAY, close }),
] as const;

/**
 * Only what is listed here and in `VALUES` is compared. An event that writes under another key
 * needs that key added, or a row stored twice there would go unnoticed.
 */
const LISTS: readonly RecordKey[] = [
  "pos_purchases",
  "pos_variants",
  "pos_suppliers",
  "pos_stock_moves",
  "pos_ledger_txns",
  "pos_cash_txns",
  "pos_godown_moves",
  "pos_stock_audits",
  "pos_unsaved_counts",
  "pos_warranty_claims",
  "pos_completed_orders",
  "pos_returns",
  "pos_customers",
  "pos_products",
  "pos_expenses",
  "pos_employees",
  "pos_salary_records",
  "pos_advance_records",
  "pos_attendance_records",
];
/**
 * Settings, counters and lists that are read under one key. The invoice counter is among them
 * because a purchase that is sent twice could use up two numbers without leaving a second row.
 */
const VALUES: readonly StorageKey[] = [
  "pos_agri_schemes",
  "godown_settings",
  "pos_purchase_invoice_counter",
  "pos_departments",
  "pos_categories",
  "pos_tax_enabled",
  "pos_tax_rate",
  "pos_day_closes",
  "pos_business_day",
];

/** Everything that is stored, but for the ids and times that are new each time. */
function contents(shop: RealShop): string {
  // The keys come in a fixed order, so two shops with equal contents give equal texts. The first
  // pattern is a UUID: 8 hex digits, a dash and 27 more characters. The second takes ISO times and
  // any run of 13 digits, such as milliseconds. Plain dates like 2025-03-10 stay, so a wrong day
  // still shows. A doubled row shows too: its id becomes "an id", but the row is there twice.
  return JSON.stringify([...LISTS, ...VALUES].map((key) => [key, shop.value(key)]))
    .replaceAll(/[0-9a-f]{8}-[0-9a-f-]{27}/g, "an id")
    .replaceAll(/\d{4}-\d\d-\d\dT[\d:.]+Z|\d{13}/g, "a time");
}

/** The next write is stored or not, and either way its answer never comes. */
function loseNextAnswer(isStored: boolean): void {
  const channel = window.posData as NonNullable<typeof window.posData>;
  // The channel's own function is kept, both to pass requests on and to put it back after one
  // loss.
  const { requestAsync } = channel;
  channel.requestAsync = async (request) => {
    // Reads go through untouched; only a "patch" counts as the write whose answer is lost.
    if (request.op !== "patch") return requestAsync(request);
    // Put back before the write is awaited, so that exactly one answer is lost and whatever is
    // sent next reaches the shop, even while this write is under way.
    channel.requestAsync = requestAsync;
    // The caller gets the same error in both cases, so the answer alone can't tell it whether the
    // write was stored.
    if (isStored) await requestAsync(request);
    return { ok: false, error: "The shop does not answer.", code: LOST_ANSWER };
  };
}

test.each(EVENTS)("%s is stored once, whether an answer is lost or it is sent again", async (_what, happen) => {
  // An undisturbed run sets the standard: what the shop holds after the event has happened once,
  // with every answer received.
  const calm = await openRealShop(STORED);
  const before = contents(calm);
  await happen();
  const expected = contents(calm);
  // Without this, an event that does nothing would pass, since doing nothing twice also leaves
  // equal contents.
  expect(expected).not.toBe(before);

  for (const isStored of [true, false]) {
    // Each case has a shop of its own, so what the first stored can't help the second. The loss is
    // set up once the shop is open and falls on the first write of the event.
    const shop = await openRealShop(STORED);
    loseNextAnswer(isStored);
    // A write that was stored must end in success although its answer was lost. One that was not
    // stored must fail with the channel's sentence, so that the user knows to send it again.
    if (isStored) await happen();
    else await expect(happen()).rejects.toThrow("The shop does not answer.");
    // The same request once more. After a stored write it must be recognised and add nothing;
    // after a lost one it must do the whole work. Take the payment of 30: either way one receipt
    // RCV-1 is left, not two and not none.
    await happen();
    // Both cases must end like the calm run, which also catches a write that was stored only in
    // part, such as a ledger row without its cash row.
    expect(contents(shop)).toBe(expected);
  }
});
