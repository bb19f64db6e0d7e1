/*
 * Maps stored records to table rows: which storage key belongs to which entity and table, what a
 * row's id is, and which fields get columns of their own. A caller finds the entity of a key in
 * collections and passes it with the record to fields, which picks the matching function from
 * lifts. Those functions build on text, amount, instant, reference and paisa, so that one kind of
 * value is written alike in each table. Several keys can share a table, which is why the key is
 * part of the row id and is handed to each lift.
 */
import { localDay, validBusinessDate } from "../../shared/businessDay";
import type { StoredRecord } from "../../shared/records/common";
import { paisa } from "./codec";
import { isRecord } from "./jsonValues";

export type Entity =
  | "products"
  | "variants"
  | "categories"
  | "suppliers"
  | "customers"
  | "purchases"
  | "sales"
  | "ledger"
  | "cashTxns"
  | "stockMoves"
  | "employees"
  | "expenses"
  | "users"
  | "activityLog"
  | "saleReturns";

export type ColumnValue = string | number | null;
/**
 * There is no boolean, so a yes or no is written as 1 or 0, as in has_installment.
 */
export type Columns = Record<string, ColumnValue>;

/** The storage keys whose records are table rows; every other key is one row of `settings`. */
export const collections: ReadonlyMap<string, Entity> = new Map<string, Entity>([
  ["pos_products", "products"],
  ["pos_variants", "variants"],
  ["pos_purchases", "purchases"],
  ["pos_stock_entries", "purchases"],
  ["pos_suppliers", "suppliers"],
  ["pos_customers", "customers"],
  ["pos_completed_orders", "sales"],
  ["pos_ledger_txns", "ledger"],
  ["pos_cash_txns", "cashTxns"],
  ["pos_stock_moves", "stockMoves"],
  ["pos_employees", "employees"],
  ["pos_expenses", "expenses"],
  ["users_list", "users"],
  ["pos_categories", "categories"],
  ["pos_brands", "categories"],
  ["pos_sizes", "categories"],
  ["pos_colors", "categories"],
  ["pos_activity_log", "activityLog"],
  ["pos_returns", "saleReturns"],
]);

/**
 * Typed over all entities, so a new one doesn't compile until it has a table name here.
 */
export const tables: Readonly<Record<Entity, string>> = {
  products: "products",
  variants: "variants",
  categories: "categories",
  suppliers: "suppliers",
  customers: "customers",
  purchases: "purchases",
  sales: "sales",
  ledger: "ledger",
  cashTxns: "cash_txns",
  stockMoves: "stock_moves",
  employees: "employees",
  expenses: "expenses",
  users: "users",
  activityLog: "activity_log",
  saleReturns: "sale_returns",
};

/** The row of a record: its key, a colon and its id, which a plain text is itself. */
export function rowId(key: string, id: unknown): string {
  // The key keeps apart records that share a table: purchase 7 is "pos_purchases:7" and stock
  // entry 7 is "pos_stock_entries:7".
  return `${key}:${id}`;
}

/** A record's own id, or undefined when it has none. */
export function recordId(record: unknown): unknown {
  if (typeof record === "string") return record;
  // A null id counts as none, while 0 and an empty text are returned as they are.
  return isRecord(record) ? (record.id ?? undefined) : undefined;
}

/** A field that points to a record of another key. */
export function reference(key: string, id: unknown): string | null {
  // Gives the same form as the row id, so customer 12 becomes "pos_customers:12" and can be joined
  // to it. An id of 0 is still a reference.
  return id == null || id === "" ? null : rowId(key, id);
}

/** SQLite writes a number into a text column with a decimal point (`5.0`), so texts are made here. */
export function text(value: unknown): string | null {
  if (value == null) return null;
  // Objects and lists are stored as JSON, since String would give "[object Object]".
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}

/** A number column's value: quantities keep their fraction. */
export function amount(value: unknown): ColumnValue {
  // A number typed as text, such as "12", is passed on as text and not converted here.
  return typeof value === "number" ? value : text(value);
}

/** The instant of a date text or of milliseconds; null when it reads as none. */
export function instant(value: unknown): number | null {
  if (value == null || value === "") return null;
  // A number is taken as milliseconds already; anything else is parsed as a date, and an
  // unreadable one gives NaN, which the next line turns into null.
  const time = typeof value === "number" ? value : Date.parse(String(value));
  return Number.isFinite(time) ? time : null;
}

/** The business day on which a sale counts: its own, else the local day of its time. */
function postingDay(sale: StoredRecord): string | null {
  // The sale's own day goes first, as it can differ from the calendar day of its time.
  if (validBusinessDate(sale.businessDate)) return sale.businessDate as string;
  const time = instant(sale.time);
  return time === null ? null : localDay(time);
}

/**
 * The key is passed along for entities that several keys share; so far the categories use it.
 */
type Lift = (record: StoredRecord, key: string) => Columns;

const party: Lift = (record) => ({
  name: text(record.name),
  phone: text(record.phone),
  address: text(record.address),
  email: text(record.email),
});

/**
 * In these functions ?? replaces just null and undefined, while || replaces an empty text as well.
 * Swapping one for the other changes what is stored for a field that was left blank.
 */
const lifts: Record<Entity, Lift> = {
  // A product may name its category by plain text, which is that category's id: "Shoes" becomes
  // "pos_categories:Shoes".
  products: (record) => ({
    name: text(record.name),
    category_id: reference("pos_categories", record.categoryId ?? record.category),
    brand: text(record.brand),
    status: text(record.status || "Active"),
    pct_code: text(record.pctCode),
  }),
  // A record without a productId points to the product with its own id. Expiry, batch, serial and
  // warranty are taken from the record first and then from its attributes, so either place fills
  // the column. A blank serial becomes null, unlike a blank batch number.
  variants: (record) => {
    const attributes = isRecord(record.attributes) ? record.attributes : {};
    return {
      product_id: reference("pos_products", record.productId ?? record.id),
      sku: text(record.sku || ""),
      barcode: text(record.barcode),
      attributes: JSON.stringify(record.attributes ?? {}),
      expiry_date: text(record.expiryDate ?? attributes.expiryDate),
      batch_no: text(record.batchNo ?? attributes.batchNo),
      serial: text((record.serial ?? attributes.serial) || null),
      warranty_months: amount(record.warrantyMonths ?? attributes.warrantyMonths),
    };
  },
  // Categories, brands, sizes and colors share one table, and the kind tells them apart:
  // "pos_sizes" gives "sizes".
  categories: (record, key) => ({ name: text(record.name), kind: key.replace(/^pos_/, "") }),
  suppliers: party,
  customers: party,
  // Purchases and stock entries name their total differently, so the first one present is taken:
  // totalCost, total, then price times quantity, where 250 and 4 give 1000 before paisa. Payment
  // mode and status are lowercased, so queries can compare them with one spelling.
  purchases: (record) => ({
    supplier_id: reference("pos_suppliers", record.supplierId),
    total_paisa: paisa(record.totalCost ?? record.total ?? Number(record.purchasePrice ?? 0) * Number(record.qty ?? 0)),
    date: text(record.date),
    notes: text(record.invoice),
    invoice_no: text(record.invoiceNo ?? record.invoice),
    payment_mode: String(record.paymentMode ?? "credit").toLowerCase(),
    status: String(record.status ?? "pending").toLowerCase(),
    subtotal_paisa: paisa(record.subtotal ?? record.totalCost ?? record.total),
    discount_paisa: paisa(record.discount),
    tax_paisa: paisa(record.tax),
    other_charges_paisa: paisa(record.otherCharges),
  }),
  // A sale without a status counts as completed. An installment plan stays in the record, and the
  // column tells just whether there is one.
  sales: (record) => ({
    business_date: postingDay(record),
    customer_id: reference("pos_customers", record.customerId),
    total_paisa: paisa(record.total),
    subtotal_paisa: paisa(record.subtotal),
    discount_paisa: paisa(record.discount),
    tax_paisa: paisa(record.tax),
    payment_method: text(record.paymentMethod),
    status: text(record.status || "completed"),
    time: instant(record.time),
    fbr_status: text(record.fbrStatus ?? "disabled"),
    fbr_invoice_number: text(record.fbrInvoiceNumber),
    fbr_posted_at: text(record.fbrPostedAt),
    fbr_last_error: text(record.fbrLastError),
    invoice_type: text(record.invoiceType ?? "sale"),
    has_installment: isRecord(record.installment) ? 1 : 0,
  }),
  // An entry without an amount gets debit minus credit, so 500 and 800 give paisa(500) -
  // paisa(800). An amount of 0 is used as it stands. Any party other than "supplier" is looked up
  // among the customers.
  ledger: (record) => ({
    party_id: reference(record.party === "supplier" ? "pos_suppliers" : "pos_customers", record.partyId),
    party_type: text(record.party),
    type: text(record.type),
    amount_paisa: record.amount == null ? paisa(record.debit) - paisa(record.credit) : paisa(record.amount),
    description: text(record.description),
    date: text(record.date),
  }),
  cashTxns: (record) => ({
    direction: text(record.direction),
    method: text(record.method),
    amount_paisa: paisa(record.amount),
    description: text(record.description),
    date: text(record.date),
    account_head: text(record.head),
  }),
  // Lines from before a variant was named fall back on the product id, the same way a variant
  // without a productId shares its product's id.
  stockMoves: (record) => ({
    variant_id: reference("pos_variants", record.variantId ?? record.productId),
    type: text(record.type),
    quantity: amount(record.qty ?? 0),
    reason: text(record.reason),
    date: text(record.date),
    user: text(record.user),
  }),
  employees: (record) => ({
    name: text(record.name),
    phone: text(record.phone),
    role: text(record.designation),
    status: text(record.status),
  }),
  expenses: (record) => ({
    category: text(record.category || ""),
    description: text(record.description),
    amount_paisa: paisa(record.amount),
    date: text(record.date),
  }),
  users: (record) => ({
    username: text(record.username || ""),
    name: text(record.name),
    role: text(record.role),
    password_hash: text(record.passwordHash),
    status: text(record.status),
  }),
  // Absent metadata is a null column, whereas a stored null becomes the JSON text "null".
  activityLog: (record) => ({
    user_id: text(record.userId),
    action: text(record.action || ""),
    entity: text(record.entity),
    entity_id: text(record.entityId),
    metadata: record.metadata === undefined ? null : JSON.stringify(record.metadata),
  }),
  // A blank order id becomes null, so it can't pass for a link to a sale.
  saleReturns: (record) => ({ original_order_id: text(record.originalOrderId) || null }),
};

/** The fields of a record that stand in columns of their own, so that reads and guards need not parse it. */
export function fields(entity: Entity, record: unknown, key: string): Columns {
  const lift = lifts[entity];
  // The type rules this out when compiling; the check is for an entity that arrives at run time
  // unchecked.
  if (!lift) throw new Error(`Unknown entity: ${entity}`);
  // A plain text, as a list of categories may hold, is treated as a record with just a name.
  return lift(typeof record === "string" ? { name: record } : (record as StoredRecord), key);
}
