/*
 * Sends commands to a test server from an administrator's counter, a cashier's till, a counter
 * whose cashier is disabled and a connection that was never paired. CASES holds each command with
 * what it has to store, and NEEDED the rights that it takes. Two tests run through them: one
 * checks refusals, repeated requests and stored results, the other withholds the rights one by
 * one. Before each test the shop is emptied and filled with the same records and one sale, so
 * expected numbers start from there. The remaining tests play through sequences, often across two
 * counters.
 */
import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import type { PurchaseOperation } from "../../../shared/bridge/purchaseCommands";
import { localDay } from "../../../shared/day/businessDay";
import {
  BILL_EDIT_RIGHTS,
  FEATURE_DEFAULTS,
  type FeatureAction,
  type FeaturePage,
  PERMISSION_LABELS,
  type PosRight,
  SIDEBAR_PAGES,
} from "../../../shared/people/roles";
import type { Variant } from "../../../shared/records/product";
import type { Purchase } from "../../../shared/records/purchase";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import { editSnapshot } from "../../../shared/sale/billEdits";
import type {
  OfficeEntity,
  SentCommand,
  ShopAction,
  ShopStockCommand,
  ShopStockLine,
  ShopSupplierAction,
} from "../../../shared/shopServer/commandSchema";
import { newSecret } from "../people/secrets";
import { openTestServer, TEST_PASSWORD, type TestCounter, type TestServer } from "../testServer";
import { ShopTurn } from "./shopTurn";

/**
 * Taken once while loading, so that the records, the commands and the expected results name the
 * same day.
 */
const TODAY = localDay(new Date());
const TIME = new Date().toISOString();
/**
 * `stock` includes what lies in the godown: moving 3 of pack 1 there leaves its stock alone and
 * raises godownStock from 4 to 7. Pack 2 has no stock and is the only pack of its product, so it
 * can be archived and takes the product with it. The cash entry of 8 and the expense of 50 are
 * filled in without a counter and don't enter the till's day close.
 */
const THERE: Record<string, unknown> = {
  pos_customers: [
    { id: 4, name: "Sana", phone: "", customerCode: "C000" },
    { id: 5, name: "Aslam", phone: "", customerCode: "C001" },
  ],
  pos_suppliers: [{ id: 7, name: "Engro", phone: "" }],
  pos_products: [
    {
      ...{ id: 1001, name: "Urea", category: "", brand: "", description: "", image: "", status: "Active" },
      ...{ supplierId: null, taxRate: null, attributes: {} },
    },
    { id: 1002, name: "Old Spray", status: "Active" },
  ],
  pos_variants: [
    {
      ...{ id: 1, productId: 1001, sku: "U", barcode: "U", price: 12, cost: 9, discount: 0 },
      ...{ stock: 20, godownStock: 4, lowStockLimit: 0, status: "Active", attributes: {} },
    },
    { id: 2, productId: 1002, sku: "S", barcode: "S", price: 90, stock: 0, status: "Active" },
  ],
  pos_purchases: [{ ...purchase("old"), invoice: "1" }],
  pos_cash_txns: [{ id: "cash-0", date: TODAY, direction: "out", head: "Bank", amount: 8, method: "cash" }],
  pos_expenses: [{ id: "exp-0", date: TODAY, category: "Food", description: "Tea", amount: 50, paymentMethod: "cash" }],
  pos_employees: [{ id: "e-1", name: "Omar", employeeId: "EMP-001" }],
  godown_settings: { enabled: true, name: "Godown" },
  pos_purchase_invoice_counter: 1,
};
/** Rs. 10 on Aslam's account, with the name of its id. */
const payment = (id: string) => ({
  pos_ledger_txns: [
    { id, party: "customer", partyId: "5", type: "receipt", date: TODAY, refNo: "", debit: 0, credit: 10 },
  ],
  pos_cash_txns: [{ id, date: TODAY, direction: "in", head: "", amount: 10, method: "cash", documentId: id }],
});
/**
 * The lists that contents() reads, and so what "nothing has changed" means in these tests. The tax
 * and the cashiers' permissions are stored elsewhere, which is why the cases that change only
 * those expect no records.
 */
const EVERYTHING = [
  ...["pos_cash_txns", "pos_completed_orders", "pos_customers", "pos_day_closes", "pos_employees", "pos_expenses"],
  ...["pos_godown_moves", "pos_ledger_txns", "pos_products", "pos_purchases", "pos_returns", "pos_stock_audits"],
  ...["pos_stock_moves", "pos_suppliers", "pos_variants", "pos_attendance_records", "pos_salary_records"],
  "pos_advance_records",
];

/**
 * `productId` is the id of a pack, here pack 1, and not of product 1001. Five at 10 make the total
 * of 50. With 18 in stock, a new purchase of these leads to 23, and cancelling or returning the
 * old one leads to 13.
 */
function purchase(id: string): Purchase {
  return {
    ...{ id, supplierId: 7, supplier: "Engro", invoice: "2", supplierInvoice: "", date: TODAY },
    ...{ paymentMode: "Cash", status: "Received", totalCost: 50 },
    items: [{ productId: 1, name: "Urea", sku: "U", qty: 5, cost: 10 }],
  };
}

/**
 * Two pieces of pack 1 at 12 each, paid in cash. `changes` are laid over the bill as they are: a
 * test that gives other items has to give the totals too.
 */
function bill(id: string, changes: Partial<SaleOrder> = {}): SaleOrder {
  // The cartId is the key by which a return names the line in its `quantities`, as in { "1-": 2 }.
  const line: CartLine = { cartId: "1-", productId: 1, name: "Urea", sku: "U", quantity: 2, price: 12 };
  return {
    ...{ id, cashier: "Ali", items: [line], subtotal: 24, discount: 0, tax: 0, total: 24 },
    ...{ paymentMethod: "Cash", status: "completed", time: TIME, businessDate: TODAY, checkoutFingerprint: id },
    ...changes,
  };
}

/**
 * The cast takes any object as an action, so a misspelt field isn't reported by the compiler but
 * shows only when the server handles the command.
 */
const shop = (action: ShopAction | object) =>
  ({ to: "customer", request: { op: "submit", action } }) as unknown as SentCommand;
const supplier = (action: object) =>
  ({ to: "purchase", request: { op: "supplier", action } }) as unknown as SentCommand;
/**
 * The whole purchase is sent for each operation, also to cancel it. A case makes it outdated by
 * adding a serverRevision that the stored one doesn't have.
 */
const buy = (operation: string, bought: Purchase) =>
  ({ to: "purchase", request: { op: "submit", purchase: bought, operation } }) as SentCommand;
/**
 * Quantities are in thousandths. The expected stock of 20 is from before the first sale, and the
 * server applies differences to the 18 that are there now: 5 found make 23, and a count of 19
 * against the expected 20 takes one away and leaves 17.
 */
const line: ShopStockLine = {
  ...{ variantId: "1", expectedStockMilli: 20_000, quantityMilli: 5_000, costPaisa: null, reason: "Found", note: "" },
};
const claimEntry = { supplierId: 7, date: TODAY, description: "Returned 5 × Urea" };
/**
 * `claim` goes inside the stock command, while `more` lands beside it, as the audit does. In the
 * case with a claim, the amount of 1 that is sent has no effect: five pieces at their stored cost
 * of 9 put 45 on the supplier's account.
 */
const stock = (type: string, changes: Partial<ShopStockLine> = {}, more: object = {}, claim?: object) =>
  ({
    to: "stock",
    request: {
      op: "submit",
      command: {
        requestId: "s-1",
        type,
        reference: type === "audit" ? "SA-1" : "",
        lines: [{ ...line, ...changes }],
        claim,
      },
      ...more,
    },
  }) as unknown as SentCommand;
/**
 * Pack 1 as it is stored, except for its price: 1,500 paisa are 15, where the shop has 12. Ids are
 * text in a command and numbers in the records, so editProduct compares them as text.
 */
const pack = {
  record: {
    ...{
      id: "1",
      productId: "1001",
      expectedRevision: 1,
      name: "Urea",
      barcode: "U",
      pricePaisa: 1_500,
      costPaisa: 900,
    },
    ...{ discountPaisa: 0, lowStockMilli: 0, quantityStepMilli: 1_000, attributes: {}, active: true },
  },
  ...{ openingStockMilli: 0, archived: false },
};
/**
 * By default this edits the stored product: the revisions are those of a freshly filled shop, the
 * brand is new, and the supplier's name is looked up and becomes supplierId 7. `changes` come last
 * and can replace any part of the request, its id and its product included.
 */
const product = (variants: object[], changes: object = {}) =>
  ({
    to: "catalogue",
    request: {
      ...{ requestId: "p-1", sourceProduct: { id: "1001", expectedRevision: 1 }, imageData: "", supplierName: "Engro" },
      product: {
        ...{ id: "1001", expectedRevision: 1, name: "Urea", category: "", brand: "Sona", description: "" },
        ...{ taxRateBasisPoints: null, attributes: {}, active: true },
      },
      variants,
      ...changes,
    },
  }) as unknown as SentCommand;

const profile = { name: "Bilal", phone: "0300" };
const supplierProfile = { ...profile, email: "", address: "", city: "", company: "", status: "Active" };
const money = { amount: 30, date: TODAY, refNo: "", description: "Cash" };
const expense = {
  ...{ date: TODAY, category: "Food", description: "Tea", amount: 50, paymentMethod: "cash" },
  ...{ paidTo: "", receipt: "", notes: "" },
};
/**
 * Without `changes` this asks for a new record: no id and no expected revision. A case that voids
 * one gives both, and may leave `data` empty.
 */
const office = (entity: string, data: object, changes: object = {}) =>
  shop({ kind: "office", entity, id: null, expectedRevision: null, voided: false, data, ...changes });
/**
 * The order says that 4 are paid, 20 go on account and the balance is then 20. It leaves out the
 * 10 that the customer has paid in advance, so the server has to arrive at -10 + 20 = 10. A
 * policyRevision of 0 fits the freshly filled shop, and 3 is refused as outdated.
 */
const credit = (policyRevision: number) =>
  shop({
    kind: "credit",
    order: bill("INV-7", { paymentMethod: "Credit", customerId: "5", khata: { paid: 4, onKhata: 20, balance: 20 } }),
    pricing: { policyRevision, taxEnabled: false, wholesale: false },
  });
const noOpening = { amount: 0, side: "due", date: "" };
/**
 * The totals as a till would send them that has not heard of the payment of 10. The server reckons
 * for itself: 24 from the sale and 10 from the payment make 34 expected, and with 20 counted the
 * difference is -14.
 */
const NO_MONEY = {
  ...{ opening: 0, cashSales: 24, cardSales: 0, bankSales: 0, easypaisaSales: 0, kissanSales: 0, cashReceived: 0 },
  ...{ cashExpenses: 0, supplierPayments: 0, cashOut: 0, refunds: 0, expected: 24, unresolvedSplit: 0 },
};

/**
 * The flags choose the sender and the refusals that are tried first. With `admin` the command goes
 * out from the main counter and the till has to be refused; without it the till sends, and is
 * refused while its rights are taken away.
 */
interface Case {
  command: SentCommand;
  /** What is then stored, by list. */
  stored: Record<string, unknown>;
  /** Only the administrator may, or a cashier without rights may not. */
  admin?: true;
  /** The same form from another time: outdated. */
  outdated?: SentCommand;
}

/**
 * `satisfies` checks each case but keeps the names as literal keys, which NEEDED uses as a type.
 * The cases don't build on one another. Stock starts at 18, after the sale of two: a further sale
 * of two leaves 16, a return of one gives 19 and a return of both 20. `stored` names only the
 * fields that matter, in records of any order, and undefined says that the list has to be empty.
 */
const CASES = {
  "a credit sale": {
    command: credit(0),
    outdated: credit(3),
    stored: {
      pos_completed_orders: [{ id: "INV-7", khata: { previous: -10, paid: 4, onKhata: 20, balance: 10 } }],
      pos_variants: [{ stock: 16 }],
      pos_ledger_txns: [
        { id: "INV-7:khata:sale", debit: 24 },
        { id: "INV-7:khata:paid", credit: 4 },
      ],
    },
  },
  "a cancelled bill": {
    command: shop({
      ...{ kind: "return", orderId: "INV-1", quantities: { "1-": 2 }, reason: "Wrong customer", exchanging: false },
      orderCancellation: true,
    }),
    stored: { pos_returns: [{ refundTotal: 24 }], pos_variants: [{ stock: 20 }] },
  },
  "a bill that nobody has paid": {
    command: shop({
      ...{ kind: "return", orderId: "INV-1", quantities: { "1-": 2 }, reason: "Left", exchanging: false },
      uncollected: true,
    }),
    stored: { pos_returns: [{ cashCorrection: 24 }], pos_variants: [{ stock: 20 }] },
  },
  "a return": {
    command: shop({ kind: "return", orderId: "INV-1", quantities: { "1-": 1 }, reason: "Torn", exchanging: false }),
    stored: { pos_returns: [{ refundTotal: 12 }], pos_variants: [{ stock: 19 }] },
  },
  "a new customer": {
    command: shop({
      ...{ kind: "profile", localId: null, expectedRevision: null, profile },
      opening: { amount: 50, side: "due", date: TODAY },
    }),
    stored: { pos_customers: [{ id: 5 }, { id: 6, customerCode: "C002" }], pos_ledger_txns: [{ debit: 50 }] },
  },
  "a new customer who has paid in advance": {
    admin: true,
    command: shop({
      ...{ kind: "profile", localId: null, expectedRevision: null, profile },
      opening: { amount: 50, side: "advance", date: TODAY },
    }),
    stored: { pos_ledger_txns: [{ credit: 50 }] },
  },
  "a corrected customer": {
    command: shop({ kind: "profile", localId: 5, expectedRevision: 1, profile, opening: noOpening }),
    outdated: shop({ kind: "profile", localId: 5, expectedRevision: 9, profile, opening: noOpening }),
    stored: { pos_customers: [{ id: 5, name: "Bilal", customerCode: "C001" }] },
  },
  "an archived customer": {
    command: shop({ kind: "archive", localId: 4, expectedRevision: 1 }),
    outdated: shop({ kind: "archive", localId: 4, expectedRevision: 9 }),
    stored: { pos_customers: [{ deletedAt: expect.any(String) }] },
  },
  "an entry": {
    command: shop({ kind: "entry", localId: 5, type: "adjustment", side: "debit", ...money }),
    admin: true,
    stored: { pos_ledger_txns: [{ debit: 30, partyId: "5" }] },
  },
  "a payment": {
    command: shop({ kind: "receive", localId: 5, method: "cash", ...money }),
    stored: { pos_ledger_txns: [{ credit: 30 }], pos_cash_txns: [{ direction: "in", amount: 30 }] },
  },
  "a corrected payment": {
    command: shop({
      kind: "editReceipt",
      receiptId: "RCV-0",
      expectedRevision: 1,
      amount: 7,
      method: "bank",
      refNo: "",
    }),
    outdated: shop({ kind: "cancelReceipt", receiptId: "RCV-0", expectedRevision: 4 }),
    stored: { pos_ledger_txns: [{ credit: 7 }], pos_cash_txns: [{ amount: 7, method: "bank" }] },
  },
  "a cancelled payment": {
    command: shop({ kind: "cancelReceipt", receiptId: "RCV-0", expectedRevision: 1 }),
    stored: { pos_ledger_txns: undefined },
  },
  "an edited bill": {
    command: shop({
      ...{ kind: "billEdit", orderId: "INV-1" },
      request: {
        ...{ id: "edit-01", reason: "One less", user: "", time: TIME, expected: editSnapshot(bill("INV-1"), []) },
        items: [{ ...bill("INV-1").items[0], quantity: 1 }],
      },
    }),
    stored: {
      pos_completed_orders: [{ total: 12, billEdits: [expect.objectContaining({ user: "cashier till" })] }],
      pos_variants: [{ stock: 19 }],
    },
  },
  "a closed day": {
    command: shop({ kind: "dayClose", date: TODAY, opening: 0, counted: 20, totals: NO_MONEY, closedAt: TIME }),
    stored: { pos_day_closes: [{ date: TODAY, difference: -14, totals: expect.objectContaining({ expected: 34 }) }] },
  },
  "an expense": {
    command: shop({ kind: "expense", id: null, expectedRevision: null, voided: false, expense }),
    admin: true,
    stored: { pos_expenses: [{ amount: 50, recordedBy: "owner" }] },
  },
  "a corrected expense": {
    command: shop({
      kind: "expense",
      id: "exp-0",
      expectedRevision: 1,
      voided: false,
      expense: { ...expense, amount: 9 },
    }),
    outdated: shop({ kind: "expense", id: "exp-0", expectedRevision: 4, voided: true, expense }),
    admin: true,
    stored: { pos_expenses: [{ id: "exp-0", amount: 9 }] },
  },
  "a cash entry": {
    command: office("cash", { date: TODAY, direction: "in", head: "Bank", amount: 5, method: "cash" }),
    admin: true,
    stored: { pos_cash_txns: [{ head: "Bank", amount: 5 }] },
  },
  "a cash entry taken out": {
    command: office("cash", {}, { id: "cash-0", expectedRevision: 1, voided: true }),
    outdated: office("cash", {}, { id: "cash-0", expectedRevision: 2, voided: true }),
    admin: true,
    stored: { pos_cash_txns: [{ id: "RCV-0" }] },
  },
  "an employee": {
    command: office("employee", { name: "Sana" }),
    admin: true,
    stored: { pos_employees: [{ name: "Omar" }, { name: "Sana", employeeId: "EMP-002" }] },
  },
  "an employee who leaves": {
    command: office("employee", {}, { id: "e-1", expectedRevision: 1, voided: true }),
    outdated: office("employee", { name: "Omer" }, { id: "e-1", expectedRevision: 2 }),
    admin: true,
    stored: { pos_employees: [{ name: "Omar", serverOfficeArchived: true }] },
  },
  "an advance": {
    command: office("advance", { employeeId: "e-1", amount: 9 }),
    admin: true,
    stored: { pos_advance_records: [{ amount: 9 }] },
  },
  "a salary": {
    command: office("salary", { employeeId: "e-1", paidAmount: 9 }),
    admin: true,
    stored: { pos_salary_records: [{ paidAmount: 9 }] },
  },
  "a mark": {
    command: office("attendance", { employeeId: "e-1", date: TODAY, status: "late" }),
    admin: true,
    stored: { pos_attendance_records: [{ status: "late" }] },
  },
  "a purchase": {
    command: buy("save", purchase("new")),
    stored: { pos_purchases: [{ id: "new", invoice: "2" }, { id: "old" }], pos_variants: [{ stock: 23, cost: 10 }] },
  },
  "a corrected purchase": {
    command: buy("save", { ...purchase("old"), supplierInvoice: "E-7" }),
    stored: { pos_purchases: [{ id: "old", supplierInvoice: "E-7" }] },
  },
  "a cancelled purchase": {
    command: buy("cancel", purchase("old")),
    outdated: buy("cancel", { ...purchase("old"), serverRevision: 9 }),
    stored: { pos_purchases: [{ status: "Cancelled" }], pos_variants: [{ stock: 13 }] },
  },
  "a returned purchase": {
    command: buy("return", purchase("old")),
    outdated: buy("return", { ...purchase("old"), serverRevision: 9 }),
    stored: { pos_purchases: [{ status: "Cancelled" }], pos_variants: [{ stock: 13 }] },
  },
  "a supplier": {
    command: supplier({ kind: "profile", localId: null, expectedRevision: null, profile: supplierProfile }),
    stored: { pos_suppliers: [{ id: 7 }, { id: 8, name: "Bilal" }] },
  },
  "a corrected supplier": {
    command: supplier({ kind: "profile", localId: 7, expectedRevision: 1, profile: supplierProfile }),
    outdated: supplier({ kind: "profile", localId: 7, expectedRevision: 2, profile: supplierProfile }),
    stored: { pos_suppliers: [{ id: 7, name: "Bilal" }] },
  },
  "an entry for a supplier": {
    command: supplier({ kind: "entry", type: "adjustment", side: "credit", localId: 7, ...money }),
    stored: { pos_ledger_txns: [{ credit: 30, party: "supplier", partyId: "7" }] },
  },
  "an archived supplier": {
    command: supplier({ kind: "archive", localId: 7, expectedRevision: 1 }),
    outdated: supplier({ kind: "archive", localId: 7, expectedRevision: 2 }),
    stored: { pos_suppliers: [{ deletedAt: expect.any(String) }] },
  },
  "a payment to a supplier": {
    command: supplier({ kind: "payment", direction: "pay", localId: 7, ...money }),
    stored: { pos_ledger_txns: [{ debit: 30 }], pos_cash_txns: [{ direction: "out", amount: 30 }] },
  },
  "a supplier's refund": {
    command: supplier({ kind: "payment", direction: "refund", localId: 7, ...money }),
    stored: { pos_ledger_txns: [{ credit: 30 }], pos_cash_txns: [{ direction: "in", amount: 30 }] },
  },
  "stock that was found": {
    command: stock("adjustment", { costPaisa: 0 }),
    stored: { pos_variants: [{ stock: 23, cost: 0 }], pos_stock_moves: [{}, { qty: 5, type: "adjustment" }] },
  },
  "goods that go back to their supplier": {
    command: stock("adjustment", { quantityMilli: -5_000 }, {}, { supplier: "Engro", amount: 1, entry: claimEntry }),
    stored: {
      pos_variants: [{ stock: 13 }],
      // By what they have cost here, whatever the counter says.
      pos_ledger_txns: [{ id: "s-1", party: "supplier", partyId: "7", type: "return", debit: 45, credit: 0 }],
    },
  },
  "goods for the godown": {
    command: stock("transfer", { quantityMilli: 3_000, to: "godown" }),
    stored: { pos_variants: [{ stock: 18, godownStock: 7 }], pos_godown_moves: [{ externalId: "s-1", qty: 3 }] },
  },
  "goods from the godown": {
    command: stock("transfer", { quantityMilli: 1_000, to: "dukaan" }),
    stored: { pos_variants: [{ stock: 18, godownStock: 3 }], pos_godown_moves: [{ externalId: "s-1", qty: 1 }] },
  },
  "a count": {
    command: stock("audit", { quantityMilli: 19_000 }, { audit: { id: "a-1", ref: "SA-1", entries: {}, log: [] } }),
    stored: { pos_variants: [{ stock: 17 }], pos_stock_audits: [{ id: "a-1", status: "completed" }] },
  },
  "another price": {
    command: product([pack]),
    admin: true,
    outdated: product([{ ...pack, record: { ...pack.record, expectedRevision: 7 } }]),
    stored: { pos_variants: [{ price: 15, stock: 18 }], pos_products: [{ brand: "Sona", supplierId: 7 }] },
  },
  "another pack": {
    command: product([
      {
        record: { ...pack.record, id: "new", expectedRevision: null, barcode: null },
        ...{ openingStockMilli: 3_000, archived: false },
      },
    ]),
    admin: true,
    stored: { pos_variants: [{ id: 1 }, { id: 3, stock: 3, barcode: expect.stringMatching(/^\d+$/) }] },
  },
  "an archived product": {
    command: product([{ ...pack, archived: true, record: { ...pack.record, id: "2", expectedRevision: 1 } }]),
    outdated: product([{ ...pack, archived: true, record: { ...pack.record, id: "2", expectedRevision: 7 } }]),
    admin: true,
    stored: { pos_variants: [{ deletedAt: expect.any(String) }], pos_products: [{ deletedAt: expect.any(String) }] },
  },
  "another tax": {
    command: shop({ kind: "taxPolicy", expectedRevision: null, taxEnabled: true, taxRate: "17" }),
    outdated: shop({ kind: "taxPolicy", expectedRevision: 3, taxEnabled: true, taxRate: "17" }),
    admin: true,
    stored: {},
  },
  "another discount": {
    command: shop({
      ...{ kind: "shopSettings", expectedRevision: null },
      settings: { tradeDiscount: { enabled: false, mode: "percent" }, godown: { enabled: false, name: "Godown" } },
    }),
    admin: true,
    stored: { pos_variants: [{ stock: 18 }], pos_godown_moves: [{ to: "dukaan", qty: 4 }] },
  },
  "other permissions": {
    command: shop({ kind: "cashierPolicy", expectedRevision: null, permissions: { canEditCart: true } }),
    admin: true,
    stored: {},
  },
} satisfies Record<string, Case>;

type SentAction = Extract<SentCommand, { to: "customer" }>["request"]["action"];
/**
 * Built from the types of the commands, so a new kind of action keeps NEEDED from compiling until
 * its rights are written down there.
 */
type CommandName =
  | Exclude<SentAction["kind"], "office">
  | `office ${OfficeEntity}`
  | `purchase ${PurchaseOperation}`
  | `supplier ${ShopSupplierAction["kind"]}`
  | `stock ${ShopStockCommand["type"]}`
  | "catalogue";
/** `Customers:edit` is an action on a page, all others are rights of the sale screen. */
type Right = PosRight | `${FeaturePage}:${FeatureAction}`;

const CREDIT_SALE: Right[] = ["canCompleteSale", "canCreditSale"];
const RETURN: Right[] = ["canProcessReturn"];
/**
 * One right belongs to the customers' page and one to the sale screen. A payment takes both, and
 * the same holds for correcting or cancelling it.
 */
const PAYMENT: Right[] = ["Customers:account", "canReceivePayment"];

/** What a cashier needs for each command, by the cases above: all of it, and nothing else. */
const NEEDED: { [Name in CommandName]: { [Case in keyof typeof CASES]?: Right[] } | "administrator" } = {
  credit: { "a credit sale": CREDIT_SALE },
  billEdit: { "an edited bill": ["Orders:edit", ...BILL_EDIT_RIGHTS] },
  return: {
    "a return": RETURN,
    "a cancelled bill": [...RETURN, "canCancelOrders"],
    "a bill that nobody has paid": [...RETURN, "canCancelOrders"],
  },
  profile: {
    "a new customer": ["Customers:create", "Customers:account"],
    "a corrected customer": ["Customers:edit"],
  },
  archive: { "an archived customer": ["Customers:delete"] },
  entry: "administrator",
  receive: { "a payment": PAYMENT },
  editReceipt: { "a corrected payment": PAYMENT },
  cancelReceipt: { "a cancelled payment": PAYMENT },
  dayClose: { "a closed day": ["Day Close:create"] },
  expense: "administrator",
  "office cash": "administrator",
  "office employee": "administrator",
  "office salary": "administrator",
  "office advance": "administrator",
  "office attendance": "administrator",
  taxPolicy: "administrator",
  shopSettings: "administrator",
  cashierPolicy: "administrator",
  "purchase save": { "a purchase": ["Purchases:create"], "a corrected purchase": ["Purchases:edit"] },
  "purchase cancel": { "a cancelled purchase": ["Purchases:delete"] },
  "purchase return": { "a returned purchase": ["Purchases:edit"] },
  "supplier profile": { "a supplier": ["Suppliers:create"], "a corrected supplier": ["Suppliers:edit"] },
  "supplier archive": { "an archived supplier": ["Suppliers:delete"] },
  "supplier entry": { "an entry for a supplier": ["Suppliers:account"] },
  "supplier payment": {
    "a payment to a supplier": ["Suppliers:account"],
    "a supplier's refund": ["Suppliers:account"],
  },
  "stock adjustment": {
    "stock that was found": ["Inventory:edit"],
    "goods that go back to their supplier": ["Inventory:edit"],
  },
  "stock transfer": { "goods for the godown": ["Inventory:edit"], "goods from the godown": ["Inventory:edit"] },
  "stock audit": { "a count": ["Stock Audit:edit"] },
  catalogue: "administrator",
};

/**
 * Has to give the names that CommandName spells. A catalogue command has one name whatever it
 * does, since its request carries no kind.
 */
function nameOf({ to, request }: SentCommand): CommandName {
  if (to === "catalogue") return to;
  if (to === "stock") return `stock ${request.command.type}`;
  if (to === "purchase") {
    return request.op === "submit" ? `purchase ${request.operation}` : `supplier ${request.action.kind}`;
  }
  // Only commands about customers and the shop are left here, so the request surely has an action.
  const { action } = request;
  return action.kind === "office" ? `office ${action.entity}` : action.kind;
}

/**
 * One server serves the whole file. Its accounts and paired counters outlast the emptying between
 * tests, so a test that blocks or removes somebody uses a counter or a cashier of its own.
 */
let server: TestServer;
let main: TestCounter;
let till: TestCounter;
/** Its cashier may not sign in any more. */
let blocked: TestCounter;
/** A PC that was never paired. */
let stranger: Pick<TestCounter, "send">;

beforeAll(async () => {
  server = await openTestServer();
  main = await server.pair("Main PC");
  till = await server.pair("Till");
  blocked = await server.pair("Side");
  const { people } = server.shop;
  // Pairing a counter also makes a cashier who is named after it, here `cashier side`.
  const { id: userId = "" } = (await people.list()).find(({ username }) => username === "cashier side") ?? {};
  // Done after the pairing, so that the counter stays known and the refusal is about the account:
  // SIGNED_OUT, not UNKNOWN_COUNTER.
  await people.update({ userId, enabled: false, password: null, counterId: null });
  // The registration is the till's own and only the secret differs, so a server that looked at the
  // id alone would let this one in.
  stranger = server.connect({ registrationId: till.known.registrationId, secret: newSecret() });
});
// `server` is still undefined when opening it has failed, and closing must not hide that error
// behind another.
afterAll(() => server?.close());

/** Every shop begins with one sale at each counter. */
beforeEach(async () => {
  // Only the content of the shop goes. The connections from beforeAll are used again in the next
  // test.
  await server.empty();
  await server.fill(THERE);
  // A payment belongs to the counter that has taken it. Filled in without a name it would be Main
  // PC's, and the till's cashier could neither correct nor cancel it.
  await server.fill(payment("RCV-0"), "Till");
  await allowCashiers(true);
  // Takes two of pack 1, so its stock goes from 20 to 18 before a test begins.
  await till.ask("done", { items: [{ kind: "sale", order: bill("INV-1") }] });
});

/** What the commands below need, or nothing of it. */
function allowCashiers(isGranted: boolean): Promise<void> {
  const pages = ["Orders", "Customers", "Day Close", "Purchases", "Suppliers", "Inventory", "Stock Audit"];
  const rights = [
    ...["canProcessReturn", "canReceivePayment", "canCompleteSale", "canCreditSale", "canCancelOrders", "canEditCart"],
    "canDeleteCartItem",
  ];
  // The names are written with false rather than left out, so that withdrawing the rights doesn't
  // depend on what a missing name means.
  const all = (names: string[]) => Object.fromEntries(names.map((name) => [name, isGranted]));
  return server.fill({ pos_cashier_sidebar: all(pages), pos_cashier_perms: all(rights) });
}

/** Cashiers have these rights, and no others. */
function grantOnly(rights: readonly Right[]): Promise<void> {
  // An action on a page is granted together with the page: `Customers:edit` also opens
  // `Customers`. Rights of the sale screen have no colon and add no page.
  const pages = rights.flatMap((right) => (right.includes(":") ? [right.split(":")[0] ?? ""] : []));
  // Each known name gets true or false, so no default can grant a right that the test means to
  // withhold.
  const only = (names: readonly string[], granted: readonly string[]) =>
    Object.fromEntries(names.map((name) => [name, granted.includes(name)]));
  return server.fill({
    pos_cashier_sidebar: only(SIDEBAR_PAGES, pages),
    pos_cashier_features: only(Object.keys(FEATURE_DEFAULTS), rights),
    pos_cashier_perms: only(
      PERMISSION_LABELS.map(({ name }) => name),
      rights,
    ),
  });
}

/**
 * Rows without data are skipped, and a list without rows gets no key at all. That is why a list
 * whose only record was cancelled is undefined. The query sorts, so that two readings can be
 * compared as they are.
 */
async function contents(): Promise<Record<string, unknown[]>> {
  const rows = await server.store.query<{ list: string; data: string }>(
    "SELECT list, data FROM records WHERE data IS NOT NULL AND list = ANY($1) ORDER BY list, id",
    [EVERYTHING],
  );
  const lists: Record<string, unknown[]> = {};
  for (const { list, data } of rows) lists[list] = [...(lists[list] ?? []), JSON.parse(data)];
  return lists;
}

test.each(Object.entries<Case>(CASES))(
  "%s is carried out once, by those who may",
  async (_what, { command, ...each }) => {
    const before = await contents();
    // The sender who may give the command. The till stands for any cashier.
    const asked = each.admin ? main : till;
    await expect(stranger.send(command)).rejects.toMatchObject({ code: "UNKNOWN_COUNTER" });
    await expect(blocked.send(command)).rejects.toMatchObject({ code: "SIGNED_OUT" });
    if (each.admin) await expect(till.send(command)).rejects.toMatchObject({ code: "NOT_ALLOWED" });
    // Tried while the sender still has the rights, so that the refusal can only come from the
    // revision.
    if (each.outdated) await expect(asked.send(each.outdated)).rejects.toMatchObject({ code: "REVISION_CONFLICT" });
    if (!each.admin) {
      // Takes away everything that allowCashiers had granted. Which single right is missing is
      // left to the next test.
      await allowCashiers(false);
      await expect(till.send(command)).rejects.toMatchObject({ code: "NOT_ALLOWED" });
      await allowCashiers(true);
    }
    // None of the refused attempts may have left a trace, not even one that failed after it had
    // begun to write.
    expect(await contents()).toEqual(before);

    // At the same moment, and again after the answer was lost.
    const id = randomUUID();
    // Whichever of the two comes second finds the id in the requests table and gets the stored
    // answer. Were the command carried out twice, the stored numbers checked below would be off.
    const [answer, same] = await Promise.all([asked.send(command, id), asked.send(command, id)]);
    const after = await contents();
    // The third attempt stands for a counter that never received the answer. It gets the same one,
    // and the records stay as they were.
    expect([same, await asked.send(command, id)]).toEqual([answer, answer]);
    expect(await contents()).toEqual(after);
    for (const [list, records] of Object.entries(each.stored)) {
      // An empty list of expected records would be satisfied by any content, so that a list is
      // gone has to be checked by itself.
      if (!records) expect(after[list]).toBeUndefined();
      const some = ((records ?? []) as object[]).map((record) => expect.objectContaining(record));
      expect(after[list] ?? []).toEqual(expect.arrayContaining(some));
    }
    // Another command under an id that is taken. The fingerprint settles it before the command is
    // looked at, so its revision of 0 plays no part.
    const other = shop({ kind: "archive", localId: 5, expectedRevision: 0 });
    await expect(asked.send(other, id)).rejects.toMatchObject({ code: "REQUEST_CONFLICT" });
  },
);

// A command that needs two rights is sent three times: without the first, without the second, and
// at last with just these two. A right missing from NEEDED makes the last attempt fail, and one
// too many makes an attempt succeed that should be refused.
test.each(Object.entries(CASES))("%s takes every right that it asks for, and no other", async (what, { command }) => {
  const needed = NEEDED[nameOf(command)];
  const rights = needed === "administrator" ? undefined : needed[what as keyof typeof CASES];
  const every = [...Object.keys(FEATURE_DEFAULTS), ...PERMISSION_LABELS.map(({ name }) => name)] as Right[];
  const before = await contents();
  // For the administrator's commands the loop runs once with nothing withheld: a cashier with
  // every right there is has to be refused all the same.
  for (const withheld of rights ?? [undefined]) {
    await grantOnly(every.filter((right) => right !== withheld));
    // The withheld right is passed as the message, so a failure names it.
    await expect(till.send(command), withheld).rejects.toMatchObject({ code: "NOT_ALLOWED" });
  }
  expect(await contents()).toEqual(before);
  if (!rights) return;
  await grantOnly(rights);
  await till.send(command);
});

// The sale has two pieces. Making it three puts more on the customer's account and takes the right
// to sell on credit; making it one takes something off and needs only the rights to edit a bill.
test("goods are added to a customer's account by those who may sell on credit", async () => {
  await till.send(credit(0));
  const before = await contents();
  // The stored order is used because the server has changed the one that was sent, by the
  // customer's true balance. The edit has to state the bill as the shop has it.
  const sold = before.pos_completed_orders?.find((each) => (each as SaleOrder).id === "INV-7") as SaleOrder;
  const edit = (quantity: number) =>
    shop({
      ...{ kind: "billEdit", orderId: "INV-7" },
      request: {
        ...{ id: `edit-0${quantity}`, reason: "Miscounted", user: "", time: TIME, expected: editSnapshot(sold, []) },
        items: [{ ...sold.items[0], quantity }],
      },
    });
  await grantOnly(["Orders:edit", ...BILL_EDIT_RIGHTS]);
  await expect(till.send(edit(3))).rejects.toMatchObject({ code: "NOT_ALLOWED" });
  expect(await contents()).toEqual(before);
  await till.send(edit(1));
});

// The cashier sends a price of 1, a discount and other names, and none of these may reach the
// shop. A delivered pack takes its price from a stored pack that it is like, and only its code,
// its cost and its own attributes from the sender.
test("whoever enters purchases adds the batches and units that come, at the shop's own prices", async () => {
  // Days counted from today keep one batch expired and the other still good whenever the test
  // runs.
  const inDays = (days: number) => localDay(Date.now() + days * 86_400_000);
  const milk = (days: number) => ({ pack_size: "1 litre", wholesale_price: "500", expiry_date: inDays(days) });
  const row = (id: number, price: number, attributes: object, more: object = {}) => ({
    ...{ id, productId: 1003, sku: `M${id}`, barcode: `M${id}`, price, cost: 400, discount: 0, stock: 1 },
    ...{ lowStockLimit: 6, status: "Active", attributes, ...more },
  });
  // A null revision marks the pack as new, which the path for deliveries demands of each one. The
  // cost of 41,050 paisa is stored as 410.5.
  const sent = (code: string, attributes: object, changes: object = {}) => {
    const record = {
      ...pack.record,
      id: code,
      productId: "1003",
      expectedRevision: null,
      barcode: code,
      pricePaisa: 100,
    };
    return { ...pack, record: { ...record, attributes, discountPaisa: 90, costPaisa: 41_050, ...changes } };
  };
  const dairy = { id: 1003, name: "Milk", category: "Dairy", status: "Active", attributes: {} };
  // The two batches of milk would lend different prices: the expired one 450, the good one 520. Of
  // the phones, one costs 52,000 and one 25,000, and the red model has been kept by quantity,
  // without a serial number.
  await server.fill({
    pos_products: [dairy],
    pos_variants: [
      ...[row(3, 450, milk(-300)), row(4, 520, milk(20), { discount: 35 })],
      ...[
        row(5, 52_000, { serial_imei: "S5" }),
        row(6, 25_000, { serial_imei: "S6" }),
        row(7, 4_500, { color: "Red" }),
      ],
    ],
  });
  // The revision of 99 is wrong and the product is renamed and made inactive. Neither matters for
  // a delivery: the stored product is read by its id, and nothing of what was sent about it is
  // used.
  const add = (variants: object[], changes: object = {}) => {
    const known = { id: "1003", expectedRevision: 99 };
    const renamed = {
      ...known,
      name: "Cheap",
      category: "",
      brand: "",
      description: "",
      attributes: {},
      active: false,
    };
    return product(variants, { sourceProduct: known, product: { ...renamed, taxRateBasisPoints: 0 }, ...changes });
  };
  const cheap = { ...milk(300), wholesale_price: "1" };
  const phone = (imei: string, price: number) => sent(imei, { serial_imei: imei }, { pricePaisa: price * 100 });

  const before = await contents();
  // The page is open to this cashier, but printing is neither of the two actions that allow a
  // delivery.
  await grantOnly(["Purchases:print"]);
  await expect(till.send(add([sent("N1", cheap)]))).rejects.toMatchObject({ code: "NOT_ALLOWED" });
  await grantOnly(["Purchases:edit"]);
  // A pack that exists already. One of these among new packs turns the whole command into an
  // ordinary edit, which is the administrator's.
  const stored = sent("M4", milk(20), { id: "4", expectedRevision: 1 });
  // Opening stock, a stored pack or a missing source product make the command an ordinary edit,
  // and a cashier may not do that. The other two are deliveries, but one has a size that the shop
  // doesn't keep and the other neither batch, expiry nor serial, so no stored pack is found to
  // take the price from.
  for (const refused of [
    add([{ ...sent("N1", cheap), openingStockMilli: 1_000 }]),
    add([sent("N1", cheap), stored]),
    add([sent("N1", { ...cheap, pack_size: "2 litre" })]),
    add([sent("N1", { pack_size: "1 litre" })]),
    add([sent("N1", cheap)], { sourceProduct: null }),
  ]) {
    await expect(till.send(refused)).rejects.toMatchObject({ code: "NOT_ALLOWED" });
  }
  // M4 is the code of the batch that is good for 20 more days, so this delivery gets as far as the
  // check of the codes.
  await expect(till.send(add([sent("M4", cheap)]))).rejects.toMatchObject({ code: "BARCODE_IN_USE" });
  expect(await contents()).toEqual(before);

  await till.send(add([sent("N1", cheap)]));
  // Either action is enough: the first delivery went through with editing alone, this one with
  // creating alone.
  await grantOnly(["Purchases:create"]);
  const red = sent("S9", { color: "Red", serial_imei: "S9" });
  // The price of S7 points to the phone at 52,000. S8 has a price that no phone has, so all of
  // them are considered and it gets 25,000. No red phone has a serial number, so S9 is compared
  // without its own and finds the model at 4,500.
  await till.send(add([phone("S7", 52_000), phone("S8", 1), red], { requestId: "p-2" }));
  const after = await contents();
  // The product still has its name and is still active, whatever the deliveries said.
  expect(after.pos_products).toEqual(before.pos_products);
  const added = { stock: 0, cost: 410.5, status: "Active", productId: 1003 };
  // Sorted by number, so that behind the seven packs from before stand just the new ones, in the
  // order in which they were sent.
  const byId = (after.pos_variants as Variant[]).toSorted((a, b) => a.id - b.id);
  // The milk takes over the limit of 6 and the stored wholesale price of 500 instead of the 1 that
  // was sent, but not the discount of 35. The phones get a limit of 0, though those they are like
  // have 6. Stock is 0 until a purchase books it.
  expect(byId.slice(before.pos_variants?.length)).toMatchObject([
    { ...added, sku: "N1", price: 520, discount: 0, lowStockLimit: 6, attributes: milk(300) },
    { ...added, sku: "S7", price: 52_000, lowStockLimit: 0 },
    { ...added, sku: "S8", price: 25_000 },
    // Red ones had no numbers so far.
    { ...added, sku: "S9", price: 4_500, lowStockLimit: 0 },
  ]);
});

test("a phone that is in stock comes into no other product, unless a purchase brings it there", async () => {
  const attributes = { serial_imei: "356938035643809" };
  // The codes P8 and P9 differ, so only the serial number among the attributes can clash.
  const row = { id: 8, productId: 1002, sku: "P8", barcode: "P8", price: 50_000, cost: 45_000, status: "Active" };
  await server.fill({ pos_variants: [{ ...row, stock: 1, attributes }] });
  const other = { ...pack.record, id: "v-9", expectedRevision: null, barcode: "P9", attributes };
  const entered = (openingStockMilli: number) => product([{ ...pack, record: other, openingStockMilli }]);
  await expect(main.send(entered(1_000))).rejects.toMatchObject({
    message: expect.stringContaining('IMEI 356938035643809 is in stock already, as "Old Spray".'),
    code: "BARCODE_IN_USE",
  });
  // Without opening stock the same number is let in, since the pack alone doesn't bring a second
  // phone into the shop.
  await main.send(entered(0));
});

// The types make NEEDED name each command; this finds one that is named there but has no case, and
// would then be tested by nobody.
test("every command is among them", () => {
  const commands = Object.values<Case>(CASES).map(({ command }) => nameOf(command));
  expect(new Set(commands)).toEqual(new Set(Object.keys(NEEDED)));
});

test("a cashier deletes nobody who has an open account, and changes no payment that another counter has taken", async () => {
  // The second payment of 10 belongs to Main PC. With the one from the till the shop owes the
  // customer 20, as the first refusal says.
  await server.fill(payment("RCV-1"));
  // A credit of 9 on a supplier's account is what the shop still owes.
  await server.fill({
    pos_ledger_txns: [
      { id: "L-1", party: "supplier", partyId: "7", type: "purchase", date: TODAY, debit: 0, credit: 9 },
    ],
  });
  const before = await contents();
  const refused: [SentCommand, string][] = [
    [
      shop({ kind: "archive", localId: 5, expectedRevision: 1 }),
      "The shop still owes Aslam Rs. 20. Only the administrator can delete this customer.",
    ],
    [
      supplier({ kind: "archive", localId: 7, expectedRevision: 1 }),
      "The shop still owes Engro Rs. 9. Only the administrator can delete this supplier.",
    ],
    [shop({ kind: "cancelReceipt", receiptId: "RCV-1", expectedRevision: 1 }), "This payment was taken at Main PC."],
    [
      shop({ kind: "editReceipt", receiptId: "RCV-1", expectedRevision: 1, amount: 7, method: "cash", refNo: "" }),
      "This payment was taken at Main PC.",
    ],
  ];
  for (const [command, sentence] of refused) await expect(till.send(command)).rejects.toThrow(sentence);
  expect(await contents()).toEqual(before);
  // The administrator may do what the cashier could not. The correction is left out, because its
  // payment has just been cancelled by the third command.
  for (const [command] of refused.slice(0, 3)) await main.send(command);
  // This one was taken at the till, so the administrator isn't bound to payments of the own
  // counter.
  await main.send(shop({ kind: "cancelReceipt", receiptId: "RCV-0", expectedRevision: 1 }));
});

test("a command that asks for no right is carried out for nobody", async () => {
  // Only for one call the right is not asked for. The deletion itself then runs through, and the
  // check after dispatch has to stop it.
  vi.spyOn(ShopTurn.prototype, "requireFeature").mockReturnValueOnce();
  // Keeps the expected error out of the output of the tests.
  vi.spyOn(console, "error").mockReturnValueOnce();
  const before = await contents();
  // This customer has no open balance, so the deletion asks for nothing but the page's own right.
  // One with a balance would raise the question of the administrator as well.
  const command = shop({ kind: "archive", localId: 4, expectedRevision: 1 });
  // An ordinary error and no refusal, so the counter hears only that the command failed.
  await expect(till.send(command)).rejects.toMatchObject({ code: "FAILED" });
  expect(await contents()).toEqual(before);
});

test("nobody changes anything from a blocked account, a blocked counter or a PC that was never paired", async () => {
  const command = shop({ kind: "receive", localId: 5, method: "cash", ...money });
  const stranger = server.connect({ registrationId: till.known.registrationId, secret: "x".repeat(64) });
  const asked = { requestId: "r-0", command };
  await expect(stranger.ask("command", asked)).rejects.toMatchObject({ code: "UNKNOWN_COUNTER" });
  await expect(server.connect().ask("feed", { part: "shop", after: 0 })).rejects.toMatchObject({
    code: "UNKNOWN_COUNTER",
  });

  // A counter made for this test, since a block would reach into the tests that follow.
  const other = await server.pair("Blocked");
  const { counters, people } = server.shop;
  await counters.setBlocked("Blocked", true);
  await expect(other.send(command)).rejects.toMatchObject({ code: "COUNTER_BLOCKED" });
  // The goods of a sale are gone already, so a blocked counter may still report it. The sale is
  // accepted and noted for the owner to look at, while a command from the same counter is refused.
  const sold = { items: [{ kind: "sale" as const, order: bill("INV-9") }] };
  expect((await other.ask("done", sold)).results).toEqual([{ id: "INV-9", ok: true }]);
  expect(await main.ask("reviews", {})).toMatchObject({
    sales: [{ invoiceId: "INV-9", counterId: "Blocked", anomalies: [{ type: "counter_blocked" }] }],
  });

  // The counter is freed first; otherwise its own block could answer in place of the disabled
  // account.
  await counters.setBlocked("Blocked", false);
  const cashier = (await people.list()).find(({ username }) => username === "cashier blocked");
  const change = { userId: cashier?.id ?? "", password: null, counterId: null };
  await people.update({ ...change, enabled: false });
  await expect(other.send(command)).rejects.toMatchObject({ code: "SIGNED_OUT" });
  const signIn = { username: "cashier blocked", password: TEST_PASSWORD };
  await expect(other.ask("signIn", signIn)).rejects.toThrow("This account is blocked.");
});

test("what a removed cashier has sold while the server was away is noted, until somebody else has the username", async () => {
  const { people } = server.shop;
  // The till already has a cashier, so this one is added there beside the other as a temporary
  // one.
  const place = { counter: "Till", isTemporary: true };
  await people.add("Sana", TEST_PASSWORD, place);
  // The account is made with a capital letter, but it is listed, and named on the bills, in lower
  // case.
  const sell = (id: string) => till.ask("done", { items: [{ kind: "sale", order: bill(id, { cashier: "sana" }) }] });
  await sell("INV-2");
  await people.archive((await people.list()).find(({ username }) => username === "sana")?.id ?? "");
  expect((await sell("INV-3")).results).toEqual([{ id: "INV-3", ok: true }]);
  // The same username again, for a new account: from now on sales under this name belong to
  // somebody who may sell.
  await people.add("sana", TEST_PASSWORD, place);
  await sell("INV-4");
  // INV-2 was reported while the first account was there and INV-4 after the second was added, so
  // only the one in between is noted.
  expect((await main.ask("reviews", {})).sales).toMatchObject([
    { invoiceId: "INV-3", anomalies: [{ type: "cashier_blocked" }] },
  ]);
});

test("what was given up is refused when it comes, and what was done can't be given up", async () => {
  const command = shop({ kind: "receive", localId: 5, method: "cash", ...money });
  // Nothing is known of r-1 yet, so giving it up stores a row without an answer. The command that
  // comes late finds this row and is refused.
  expect(await till.ask("withdraw", { requestId: "r-1" })).toEqual({ withdrawn: true });
  await expect(till.send(command, "r-1")).rejects.toMatchObject({ code: "WITHDRAWN" });
  const answer = await till.send(command, "r-2");
  // Here the answer is there already, so the payment stands and the counter gets the answer to go
  // on with.
  expect(await till.ask("withdraw", { requestId: "r-2" })).toMatchObject({ withdrawn: false, answer });
});

test("goods that were taken for what nobody had paid for go back to the account, not out of the drawer", async () => {
  const exchanged = { id: "RTN-0", originalOrderId: "INV-0", type: "full", items: [], refundTotal: 24, time: TIME };
  // Of the 24 that came back, nothing was paid in cash: the whole amount is credit on the
  // customer's account.
  const unpaid = { exchangeCredit: 24, cashRefund: 0, khataCredit: { customerId: "5", amount: 24 } };
  await server.fill({ pos_returns: [{ ...exchanged, ...unpaid }] });
  // The new goods are paid with that return, and `khata` says that all 24 of it come from the
  // account.
  const order = bill("INV-8", { exchange: { returnId: "RTN-0", orderId: "INV-0", amount: 24, khata: 24 } });
  await till.ask("done", { items: [{ kind: "sale", order }] });
  await till.send(
    shop({ kind: "return", orderId: "INV-8", quantities: { "1-": 1 }, reason: "Torn", exchanging: false }),
  );
  const { pos_returns: returns, pos_ledger_txns: ledger } = await contents();
  // One of two pieces comes back, half of 24. The 12 go to the account and none of it leaves the
  // drawer as cash.
  expect(returns).toContainEqual(expect.objectContaining({ originalOrderId: "INV-8", khataRefund: 12, cashRefund: 0 }));
  expect(ledger).toContainEqual(expect.objectContaining({ partyId: "5", type: "return", credit: 12 }));
});

test("a bill can come back for other goods at two counters, and at each for one sale after the other", async () => {
  // `exchanging` leaves the return open until a sale at the same counter uses it. One piece is
  // given back at each counter, which together are the two of the bill.
  const back = { kind: "return", orderId: "INV-1", quantities: { "1-": 1 }, reason: "Torn", exchanging: true };
  const other = { ...back, orderId: "INV-8" };
  for (const counter of ["Till", "Main PC"]) await server.fill({ pos_business_day: TODAY }, counter);
  await till.ask("done", { items: [{ kind: "sale", order: bill("INV-8") }] });
  // An open exchange at Main PC doesn't stand in the way of one at the till.
  await main.send(shop(back));
  await till.send(shop(back));
  // Another bill is used because both pieces of INV-1 are back by now. The refusal is about the
  // till's first exchange, which no sale has used yet.
  await expect(till.send(shop(other))).rejects.toThrow("pending exchange");
});

test("what an audit finds missing is booked once, though two counters have counted it", async () => {
  const { command } = CASES["a count"];
  await till.send(command);
  const after = await contents();
  // Sent under another request id, so the table of requests doesn't stop it. It is the id of the
  // audit itself that is found to be completed.
  await expect(main.send(command)).rejects.toThrow("This audit is already completed.");
  expect(await contents()).toEqual(after);
});

test("a corrected purchase moves the cash of the counter that has paid it, until that was counted", async () => {
  // Reads the cash entries that belong to the purchase `new`, oldest first, each with the counter
  // whose drawer it moves, its direction and its day.
  const drawers = async () => {
    const rows = await server.store.query<{ counter: string; data: string }>(
      `SELECT counter, data FROM records WHERE list = 'pos_cash_txns' AND strpos(data, '"documentId":"new"') > 0
       ORDER BY revision`,
    );
    return rows.map(({ counter, data }) => {
      const { direction, date } = JSON.parse(data);
      return `${counter}: ${direction} ${date}`;
    });
  };
  const yesterday = localDay(Date.now() - 86_400_000);
  // The two counters are at different days, so an entry shows by its date whose day it was booked
  // on.
  await server.store.change(async (turn) => {
    turn.setValue("pos_business_day", JSON.stringify(yesterday), "Till");
    turn.setValue("pos_business_day", JSON.stringify(TODAY), "Main PC");
  });
  const bought = { ...purchase("new"), date: yesterday };
  const paid = `Till: out ${yesterday}`;
  const back = `Till: in ${yesterday}`;
  await till.send(buy("save", bought));
  // Main PC makes the purchase one on credit. The money goes back into the till's drawer and on
  // the till's day, because it was paid from there.
  await main.send(buy("save", { ...bought, paymentMode: "Credit" }));
  await main.send(buy("save", bought));
  expect(await drawers()).toEqual([paid, back, paid]);

  // Closes yesterday for the till. Its drawer is counted, and a later entry on that day would make
  // the count wrong.
  await server.store.change(async (turn) =>
    turn.put("pos_day_closes", { id: "close", date: yesterday }, { counter: "Till" }),
  );
  // With the till's day closed, the money comes back at the counter that cancels, on its current
  // day.
  await main.send(buy("cancel", bought));
  expect(await drawers()).toEqual([paid, back, paid, `Main PC: in ${TODAY}`]);
});

test("a purchase from a time when nobody wrote the number of the supplier's bill on it can be cancelled", async () => {
  // The field is missing altogether, not empty, both in the stored record and in the purchase that
  // is sent. The two still have to count as the same purchase.
  const { supplierInvoice, ...older } = purchase("old");
  await server.fill({ pos_purchases: [older] });
  await till.send(buy("cancel", older as Purchase));
  expect((await contents()).pos_purchases).toMatchObject([{ id: "old", status: "Cancelled" }]);
});

test("a purchase gives its own phone the right model, and takes none that came otherwise", async () => {
  // Each is a single phone with its own serial number. Packs 7 and 9 are under product 1001 and
  // pack 8 under product 1002, at a higher price.
  const row = (id: number, productId: number, price: number) => {
    const sku = `35693803564380${id}`;
    return {
      id,
      productId,
      sku,
      barcode: "",
      price,
      cost: 45_000,
      stock: 1,
      status: "Active",
      attributes: { serial_imei: sku },
    };
  };
  await server.fill({ pos_variants: [row(7, 1001, 50_000), row(8, 1002, 56_000), row(9, 1001, 50_000)] });
  const named = (productId: number) => [{ productId, name: "Phone", sku: "", qty: 1, cost: 45_000 }];
  await server.fill({ pos_purchases: [{ ...purchase("wrong"), items: named(7) }] });
  // `likeId` names the pack whose model and price the phone should have, here pack 8.
  const right = (productId: number) => named(productId).map((line) => ({ ...line, likeId: 8 }));
  // Pack 9 is in stock but did not come with this purchase, so the correction would bring in a
  // phone that is there already.
  await expect(till.send(buy("save", { ...purchase("wrong"), items: right(9) }))).rejects.toThrow("stock of 0 or 1");
  await till.send(buy("save", { ...purchase("wrong"), items: right(7) }));
  const { pos_variants, pos_purchases } = await contents();
  // The phone moves to the other product and takes its price of 56,000. Its cost and its stock of
  // one stay, since it is still the same piece.
  const moved = { id: 7, productId: 1002, price: 56_000, cost: 45_000, stock: 1 };
  expect((pos_variants as Variant[]).find(({ id }) => id === 7)).toMatchObject(moved);
  // The stored line is as it was before: `likeId` only steers the correction and is not kept.
  expect((pos_purchases as Purchase[]).find(({ id }) => id === "wrong")?.items).toEqual(named(7));
});

test("whoever was deleted and has a balance again stands in the list, and the counter hears of it", async () => {
  await till.send(credit(0));
  // Filled in as deleted, since a cashier could not delete a customer who has a balance.
  await server.fill({
    pos_customers: [{ id: 5, name: "Aslam", phone: "", customerCode: "C001", deletedAt: TIME }],
    pos_suppliers: [{ id: 7, name: "Engro", phone: "", deletedAt: TIME }],
  });
  const back = { kind: "return", orderId: "INV-7", quantities: { "1-": 1 }, reason: "Torn", exchanging: false };
  const sent = [shop(back), buy("return", { ...purchase("old"), invoice: "1" })];
  const answers = [];
  // One after the other, so that the answers stand in the order of the commands.
  for (const command of sent) answers.push((await till.send(command)).notices);
  const again = "was deleted and is in the list again, with";
  // The customer had 10 in advance and bought for 20 on account, which left 10 to pay; 12 for the
  // returned piece make that 2 in advance. The returned purchase of 50 becomes credit with the
  // supplier.
  expect(answers).toEqual([[`Aslam ${again} Rs. 2 advance.`], [`Engro ${again} Rs. 50 advance.`]]);
  const { pos_customers: customers, pos_suppliers: suppliers } = await contents();
  for (const party of [...(customers ?? []), ...(suppliers ?? [])]) expect(party).not.toHaveProperty("deletedAt");
});

test("the owner reads what was sold at the price of before, for cash and on account", async () => {
  // Raises the price from 12 to 15 after the filling, while the bills below still carry 12.
  await main.send(product([pack]));
  await till.send(credit(0));
  await till.ask("done", { items: [{ kind: "sale", order: bill("INV-8") }] });
  // In paisa, so 12 is 1,200 and 15 is 1,500. Both sales are accepted at the old price, and the
  // difference is left for the owner to see.
  const anomalies = [{ type: "price_differs", line: 1, name: "Urea", soldPaisa: 1_200, serverPaisa: 1_500 }];
  expect((await main.ask("reviews", {})).sales).toMatchObject([
    { invoiceId: "INV-7", anomalies },
    { invoiceId: "INV-8", anomalies },
  ]);
});
