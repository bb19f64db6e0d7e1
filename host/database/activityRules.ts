/*
 * Turns the before and after of a stored change into entries for the activity log; it writes
 * nothing itself. Records of a watched list arrive as differences, for instance from rowsOfLists,
 * which pairs two whole lists by id. rowActivities then drops unchanged rows and rows that a
 * document's own entry covers, names the action and trims the values. A key stored as one value
 * goes through valueActivity instead. The entries carry values as they were stored: redact is a
 * separate step that neither of the two takes.
 */
import type { StoredRecord } from "../../shared/records/common";
import type { RecordDifference } from "./core";
import { isRecord, recordsOf } from "./jsonValues";

/** What one entry of the activity log says, before it has an actor and a time. */
export interface Activity {
  action: string;
  /**
   * The storage key for a record, otherwise the fixed word "settings" or "backup".
   */
  entity: string;
  entityId: string;
  oldValue: unknown;
  newValue: unknown;
}

const WATCHED_KEYS = new Set([
  "pos_products",
  "pos_variants",
  "pos_completed_orders",
  "pos_stock_moves",
  "pos_purchases",
  "pos_stock_entries",
  "pos_ledger_txns",
  "pos_cash_txns",
  "pos_day_closes",
  "pos_customers",
  "pos_suppliers",
  "pos_employees",
  "pos_expenses",
  "pos_returns",
  "pos_stock_audits",
  "pos_advance_records",
  "pos_day_openings",
]);

/**
 * Matches by prefix, so a longer key such as "pos_tax_x" counts too. None of the watched keys
 * matches, which keeps a change from being described both ways.
 */
const SETTINGS_KEY = /^(?:biz_|pos_tax|printer_|pos_fbr|users_list|pos_invoice|pos_daily_email)/;

/** Keys whose records are recorded one by one. */
export const watches = (key: string): boolean => WATCHED_KEYS.has(key);

/** Keys whose changes are recorded as one settings change. */
export const tracksSettings = (key: string): boolean => SETTINGS_KEY.test(key);

/**
 * Matches anywhere in a name and in either case, so "passwordHash" is covered. "pin" has to be the
 * whole name, otherwise "shipping" would lose its value.
 */
const SECRET_NAME = /password|token|secret|credential|hash|pem|private.?key|^pin$/i;

/** A copy that can be kept for good: whatever stands under the name of a secret is taken out. */
export function redact(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(redact);
  if (!isRecord(value)) return value;
  // The name alone decides: a matching one has its whole value replaced, even an object or a list,
  // while other values are walked to any depth. New objects are built, so the stored record stays
  // as it was.
  return Object.fromEntries(
    Object.entries(value).map(([name, held]) => [name, SECRET_NAME.test(name) ? "[redacted]" : redact(held)]),
  );
}

/**
 * Compares texts, so the order of keys counts: {a, b} and {b, a} differ. A field that is undefined
 * equals one that is absent.
 */
const sameJson = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** Kept in every entry, so that it can be read without its record. */
const TITLE_FIELDS = ["id", "name", "invoiceNumber", "orderNumber", "invoice", "date", "sku"];

/**
 * A sale is logged by this list, not by what changed. A new sale field stays out of the log until
 * it is named here.
 */
const SALE_FIELDS = [
  "id",
  "orderNumber",
  "invoiceNumber",
  "time",
  "status",
  "total",
  "subtotal",
  "discount",
  "tax",
  "paymentMethod",
  "payments",
  "customerId",
  "customerName",
  "cashier",
];
const SALE_ITEM_FIELDS = ["name", "sku", "quantity", "unit", "price", "discount", "returnQty"];

const RETURN_FIELDS = [
  "id",
  "originalOrderId",
  "type",
  "time",
  "refundTotal",
  "cashRefund",
  "cashCorrection",
  "uncollectedCancellation",
  "orderCancellation",
  "khataRefund",
  "returnedSubtotal",
  "returnedDiscount",
  "returnedTax",
  "reason",
  "reasonCategory",
  "returnedBy",
  "exchangeCredit",
  "exchangeSettled",
];
const RETURN_ITEM_FIELDS = ["name", "sku", "quantity", "returnQty", "unit", "price"];

/**
 * Absent fields are left out rather than stored as undefined; a null is kept.
 */
function pick(record: StoredRecord, fields: readonly string[]): StoredRecord {
  return Object.fromEntries(
    fields.filter((field) => record[field] !== undefined).map((field) => [field, record[field]]),
  );
}

const summaryOf = (fields: readonly string[], itemFields: readonly string[]) => (record: unknown) => {
  // A missing side becomes null, which survives in JSON where undefined would vanish.
  if (!isRecord(record)) return record ?? null;
  const summary = pick(record, fields);
  if (!Array.isArray(record.items)) return summary;
  return { ...summary, items: recordsOf(record.items).map((item) => pick(item, itemFields)) };
};

const saleSummary = summaryOf(SALE_FIELDS, SALE_ITEM_FIELDS);
const returnSummary = summaryOf(RETURN_FIELDS, RETURN_ITEM_FIELDS);

function changedFields(before: StoredRecord, after: StoredRecord): string[] {
  // Names from both sides, so that a field that was added or dropped counts as changed.
  const fields = new Set([...Object.keys(before), ...Object.keys(after)]);
  return [...fields].filter((field) => field !== "updatedAt" && !sameJson(before[field], after[field]));
}

function valuesToKeep(key: string, before: unknown, after: unknown): Pick<Activity, "oldValue" | "newValue"> {
  if (key === "pos_completed_orders") return { oldValue: saleSummary(before), newValue: saleSummary(after) };
  if (key === "pos_returns") return { oldValue: returnSummary(before), newValue: returnSummary(after) };
  // A created or deleted record is kept whole, with null for the side that is missing.
  if (!isRecord(before) || !isRecord(after)) return { oldValue: before ?? null, newValue: after ?? null };
  // An edit keeps the changed fields plus the titles: a price going from 100 to 120 leaves {price,
  // id, name, sku} on both sides, as far as the record has them.
  const fields = [...new Set([...changedFields(before, after), ...TITLE_FIELDS])];
  return { oldValue: pick(before, fields), newValue: pick(after, fields) };
}

const DOCUMENT_ROWS = new Set(["pos_stock_moves", "pos_ledger_txns", "pos_cash_txns"]);

/** The entry of a sale, return or purchase speaks for the stock, ledger and cash rows written with it. */
function belongsToDocument(key: string, before: unknown, after: unknown, documents: ReadonlySet<string>): boolean {
  // A removed record is never covered by a document and gets its own entry.
  if (documents.size === 0 || !isRecord(after)) return false;
  if ((key === "pos_variants" || key === "pos_products") && isRecord(before)) {
    // A change of stock alone is silent, but one that also touches the price is logged. An empty
    // list passes as well, so a new updatedAt by itself is silent here.
    return changedFields(before, after).every((field) => field === "stock");
  }
  // Just newly written rows are covered; a later edit of one gets its own entry.
  if (before !== undefined || !DOCUMENT_ROWS.has(key)) return false;
  // Ids are compared as texts, so a number 17 finds the document "17".
  return [after.externalId, after.documentId, after.reason].some((id) => id != null && documents.has(String(id)));
}

/**
 * The first match wins, so the order ranks the names. A variant whose stock and price both change
 * is "quantity-changed", though its entry still holds both fields.
 */
function actionOf(key: string, before: unknown, after: unknown): string {
  const old = isRecord(before) ? before : {};
  const now = isRecord(after) ? after : {};
  const both = before !== undefined && after !== undefined;
  if (key === "pos_stock_moves") return "stock-adjusted";
  // Removing a completed sale lands here too, because its status goes from "completed" to
  // undefined.
  if (key === "pos_completed_orders" && now.status !== "completed" && now.status !== old.status) {
    return "sale-voided-or-returned";
  }
  if (both && (key === "pos_products" || key === "pos_variants") && old.stock !== now.stock) return "quantity-changed";
  if (both && key === "pos_variants" && old.price !== now.price) return "price-changed";
  if (before === undefined) return "created";
  // Setting deletedAt counts as a deletion even though the record is still stored.
  if (after === undefined || (now.deletedAt && !old.deletedAt)) return "deleted";
  return "edited";
}

function givesDiscount(sale: StoredRecord): boolean {
  // The sale and its lines are tested alike. A missing discount becomes NaN, which is not above 0.
  return [sale, ...recordsOf(sale.items)].some((priced) => Number(priced.discount) > 0);
}

/** What the log says about one changed record: nothing, an entry, or two for a sale with a discount given by hand. */
export function rowActivities(key: string, row: RecordDifference, documents: ReadonlySet<string>): Activity[] {
  const { before, after } = row;
  const isSame = before !== undefined && sameJson(before, after);
  if (isSame || belongsToDocument(key, before, after, documents)) return [];
  const entity = { entity: key, entityId: String(row.id) };
  const entry = { action: actionOf(key, before, after), ...entity, ...valuesToKeep(key, before, after) };
  // The second entry belongs to the first writing of a sale, so later edits don't repeat it.
  if (key !== "pos_completed_orders" || before !== undefined || !isRecord(after) || !givesDiscount(after)) {
    return [entry];
  }
  const { items } = saleSummary(after) as StoredRecord;
  return [
    entry,
    { action: "manual-discount", ...entity, oldValue: null, newValue: { discount: after.discount, items } },
  ];
}

/** The records of two lists, matched by id. */
export function rowsOfLists(before: unknown, after: unknown): RecordDifference[] {
  // Ids become texts, so 5 and "5" are one record. Of two records with the same id the last one
  // counts.
  const byId = (list: unknown) => new Map(recordsOf(list).map((record) => [String(record.id), record]));
  const old = byId(before);
  const now = byId(after);
  // An id found on one side leaves the other undefined, which actionOf reads as created or
  // deleted.
  return [...new Set([...old.keys(), ...now.keys()])].map((id) => ({ id, before: old.get(id), after: now.get(id) }));
}

/** What the log says about a key that is stored as one value. */
export function valueActivity(key: string, before: unknown, after: unknown): Activity | null {
  if (sameJson(before, after)) return null;
  if (tracksSettings(key)) {
    return { action: "settings-changed", entity: "settings", entityId: key, oldValue: before, newValue: after };
  }
  if (key !== "backup_history") return null;
  // The history is taken to have its newest backup first; the older ones are not repeated in the
  // entry.
  const newest = Array.isArray(after) ? after[0] : after;
  return { action: "backup", entity: "backup", entityId: "", oldValue: null, newValue: newest };
}
