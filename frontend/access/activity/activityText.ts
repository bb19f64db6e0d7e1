/*
 * Puts stored activity entries into words for the table, the details and the export. Old and new
 * values are flattened into maps from a readable label to a text, and the two maps are compared
 * label by label. The summary then picks at most two of the differences. Because the filters for
 * the summary match the finished labels and not the stored names, renaming a label can change what
 * the summary shows.
 */
import type { ShownActivity } from "../../../shared/bridge/activityMethods";
import { grouped } from "../../../shared/money/grouped";
import { formatDateTime } from "../../core/text/format";

/**
 * A Map has no inherited names, so a stored field called "constructor" is not mistaken for a known
 * one. Keys must match the stored name exactly, including case.
 */
const LABELS = new Map([
  ["stock", "Stock quantity"],
  ["qty", "Quantity"],
  ["productId", "Product reference"],
  ["variantId", "Variant reference"],
  ["sku", "SKU"],
  ["opening", "Opening cash"],
  ["cashSales", "Cash sales"],
  ["cardSales", "Card sales"],
  ["cashReceived", "Cash received"],
  ["cashExpenses", "Cash expenses"],
  ["supplierPayments", "Supplier payments"],
  ["cashOut", "Cash paid out"],
  ["expected", "Expected cash"],
  ["counted", "Counted cash"],
  ["difference", "Cash difference"],
  ["unresolvedSplit", "Unresolved split payments"],
  ["closedAt", "Closed at"],
  ["id", "Reference"],
  ["user", "Closed by"],
]);

/** What stands for a missing or empty value. */
const NONE = "—";

/** A stored name as people read it: `lowStockLimit` as "Low Stock Limit". */
export function humanLabel(name: string): string {
  const known = LABELS.get(name);
  if (known) return known;
  // "pos_completed_orders" loses its prefix, becomes "completed orders" and gets a capital:
  // "Completed orders". Words split from camel case keep their capitals.
  const words = name
    .replace(/^pos_/, "")
    .replace(/[_-]/g, " ")
    .replace(/([a-z])([A-Z])/g, "$1 $2");
  return words.charAt(0).toUpperCase() + words.slice(1);
}

type Values = Record<string, unknown>;

/**
 * Also true for arrays, so code that treats lists differently has to test for them as well.
 */
const isRecord = (value: unknown): value is Values => typeof value === "object" && value !== null;

/** The host keeps no secrets in the log. Entries that came with an old backup may still hold some. */
const SECRET = /password|token|secret|credential|hash|pem|private.?key|(^|\.)pin$/i;

/** Every plain value within a value, by a label that says where it stands. */
export function flatten(value: unknown): Map<string, string> {
  return new Map(labelledTexts(value, ""));
}

/**
 * Walks depth first and yields one pair per plain value. An empty object or list yields nothing,
 * and where two values end up with the same label, the map built from the pairs keeps the later
 * one.
 */
function* labelledTexts(value: unknown, path: string): Generator<[string, string]> {
  // Checks the label path, which covers list elements, whose labels never pass the name check
  // further down.
  if (SECRET.test(path)) return;
  if (!isRecord(value)) {
    yield [path || "Value", plainText(value)];
    return;
  }
  const below = (label: string) => (path ? `${path} / ${label}` : label);
  if (Array.isArray(value)) {
    for (const [index, element] of value.entries()) yield* labelledTexts(element, below(elementLabel(element, index)));
    return;
  }
  for (const [name, held] of Object.entries(value)) {
    // The stored name needs its own check: "pin" inside "login" is caught here, while the path
    // "Login / Pin" would not match the pattern.
    if (!SECRET.test(name)) yield* labelledTexts(held, below(humanLabel(name)));
  }
}

function elementLabel(element: unknown, index: number): string {
  const { cartId, id, sku, name } = isRecord(element) ? element : ({} as Values);
  // The first filled value wins, so 0 and "" count as missing. `{ id: 5, name: "Tea" }` gives
  // "Item 5 (Tea)", a name alone gives "Item Tea" without brackets, and with nothing to go by the
  // position counts from 1.
  const identity = String(cartId || id || sku || name || index + 1);
  return name && name !== identity ? `Item ${identity} (${name})` : `Item ${identity}`;
}

function plainText(value: unknown): string {
  if (value === null || value === undefined || value === "") return NONE;
  if (typeof value === "boolean") return value ? "Yes" : "No";
  if (typeof value === "number") return grouped(value, 6);
  const text = String(value);
  // The pattern keeps `Date.parse` from taking loose texts for times. A bare date such as
  // "2026-03-10" lacks the "T" and stays as it is.
  const isTime = /^\d{4}-\d{2}-\d{2}T/.test(text) && !Number.isNaN(Date.parse(text));
  return isTime ? formatDateTime(text) : text;
}

export interface ChangedField {
  field: string;
  before: string;
  after: string;
}

/** What an entry changed, field by field. */
export function activityDetails({ metadata }: ShownActivity): ChangedField[] {
  const textsOf = (value: unknown) => (value == null ? new Map<string, string>() : flatten(value));
  const before = textsOf(metadata?.oldValue);
  const after = textsOf(metadata?.newValue);
  // The set keeps insertion order: fields of the old value first, then those that only the new one
  // has. A change from null to "" drops out, since both read as the same dash.
  return [...new Set([...before.keys(), ...after.keys()])]
    .map((field) => ({ field, before: before.get(field) ?? NONE, after: after.get(field) ?? NONE }))
    .filter((change) => change.before !== change.after);
}

export const isSession = ({ entity }: ShownActivity): boolean => entity === "session";

/** What an entry is about: the kind of record, and which one. */
export function entityLabel(entry: ShownActivity): string {
  if (isSession(entry)) return "Sign-in activity";
  const { entity, context, metadata } = entry;
  // A deletion may have only the old value, so that one names the record then.
  const value = metadata?.newValue ?? metadata?.oldValue;
  const { name, invoiceNumber, orderNumber, date } = isRecord(value) ? value : ({} as Values);
  const title = context?.productName || name || invoiceNumber || orderNumber || date;
  return [humanLabel(entity), title, context?.sku].filter(Boolean).join(" · ");
}

/**
 * Matches the last part of a label, so it also covers nested ones such as "Items / Item 5 (Tea) /
 * Name".
 */
const SAYS_LITTLE = /(^| \/ )(Reference|Date|Name|Closed by)$/;
/**
 * Must ignore case: `createdAt` is not in the label table and becomes "Created At".
 */
const REFERS = / (reference|at)$/i;
const MATTERS_MOST = /quantity|stock|price|counted|difference|total|amount/i;

/** What happened, in one line. */
export function summaryLine(entry: ShownActivity): string {
  const { action, metadata } = entry;
  if (isSession(entry) && action === "login") return "Signed in to POS";
  if (isSession(entry) && action === "logout") return "Signed out of POS";
  if (isSession(entry)) return humanLabel(action);

  const fields = activityDetails(entry).filter(({ field }) => !SAYS_LITTLE.test(field) && !REFERS.test(field));
  const preferred = fields.filter(({ field }) => MATTERS_MOST.test(field));
  // Preferred fields push out the rest instead of being topped up: with unit and stock both
  // changed, only "Stock quantity: 4 → 5" is shown.
  const chosen = (preferred.length > 0 ? preferred : fields).slice(0, 2);
  if (chosen.length === 0) return humanLabel(action);
  return chosen
    .map(({ field, before, after }) => {
      // With one side missing altogether, an arrow to or from a dash would say nothing, so only
      // the known side is written.
      if (metadata?.oldValue == null) return `${field}: ${after}`;
      return metadata.newValue == null ? `${field}: ${before}` : `${field}: ${before} → ${after}`;
    })
    .join(" · ");
}

/** The role under which somebody acted, and the counter where that is known. */
export const actorPlace = (entry: ShownActivity): string[] => [
  actorRole(entry),
  ...(entry.counter ? [entry.counter] : []),
];

function actorRole({ userId, userRole }: ShownActivity): string {
  // Comes before the role check, so automatic entries never read "Role not recorded".
  if (userId === "system") return "Automatic activity";
  return !userRole || userRole === "unknown" ? "Role not recorded" : humanLabel(userRole);
}
