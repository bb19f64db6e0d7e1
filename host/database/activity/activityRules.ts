import { USERS_KEY } from "../../../shared/people/accounts";
import type { SessionUser } from "../../../shared/records/account";
import type { ActivityEntry } from "../../../shared/records/activity";
import type { StoredRecord } from "../../../shared/records/common";
import { keyRule } from "../../../shared/records/storageKeys";
import type { ValueKey } from "../../../shared/records/stored";
import { listRules } from "../engine/collections";
import type { Actor, RecordDifference } from "../engine/core";
import { isRecord, recordsOf } from "../engine/jsonValues";
import type { LogRule } from "../families/family";
import { pick } from "../families/summaries";

/** What one entry of the activity log says, before it has an actor and a time. */
export interface Activity {
  action: string;
  entity: string;
  entityId: string;
  oldValue: unknown;
  newValue: unknown;
}

/** Twice as many as are shown, for a clock that is wrong makes up days on which nobody worked. */
export const KEPT_WORKING_DAYS = 60;

export const SYSTEM: Actor = { userId: "system", userName: "System", userRole: "unknown" };

/** Whoever signs in is told to the log; a store that a job opens beside the shop's own is told at once. */
export type SignedIn = Pick<SessionUser, "id" | "name" | "role">;

export const actorOf = ({ id, name, role }: SignedIn): Actor => ({
  userId: String(id),
  userName: String(name),
  userRole: String(role || "unknown"),
});

interface Circumstances extends Pick<ActivityEntry, "id" | "counter"> {
  actor: Actor;
  at: Date;
  /** The record that the entry's context is taken from. */
  source: unknown;
  productName: (named: NonNullable<LogRule["productId"]>, record: StoredRecord) => string | undefined;
}

/** The entry as it is kept for good, without any secret. */
export function entryOf(
  { action, entity, entityId, oldValue, newValue }: Activity,
  { id, counter, actor, at, source, productName }: Circumstances,
): ActivityEntry {
  const named = logRule(entity)?.productId;
  const context =
    named && isRecord(source)
      ? { productName: productName(named, source), sku: source.sku, attributes: source.attributes }
      : {};
  return {
    id,
    ...actor,
    ...(counter !== undefined && { counter }),
    action,
    entity,
    entityId,
    context,
    metadata: { oldValue: redact(oldValue ?? null), newValue: redact(newValue ?? null) },
    createdAt: at.toISOString(),
  };
}

/** The opening cash of each day is recorded like a list, as one record. */
const OPENINGS_KEY: ValueKey = "pos_day_openings";

/** How changes of a key are recorded one by one; undefined when they aren't. */
export const logRule = (key: string): LogRule | undefined => (key === OPENINGS_KEY ? {} : listRules.get(key)?.log);

/** Keys whose changes are recorded as one settings change. */
export const tracksSettings = (key: string): boolean => keyRule(key).logged === true;

const SECRET_NAME = /password|token|secret|credential|hash|pem|private.?key|^pin$/i;

/** A copy that can be kept for good: whatever stands under the name of a secret is taken out. */
function redact(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(redact);
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, held]) => [name, SECRET_NAME.test(name) ? "[redacted]" : redact(held)]),
  );
}

const sameJson = (a: unknown, b: unknown) => a === b || JSON.stringify(a) === JSON.stringify(b);

/** Kept in every entry, so that it can be read without its record. */
const TITLE_FIELDS = ["id", "name", "invoiceNumber", "orderNumber", "invoice", "date", "sku"];

function changedFields(before: StoredRecord, after: StoredRecord): string[] {
  const fields = new Set([...Object.keys(before), ...Object.keys(after)]);
  return [...fields].filter((field) => field !== "updatedAt" && !sameJson(before[field], after[field]));
}

type Sides = [before: StoredRecord | undefined, after: StoredRecord | undefined];

/** A plain text counts as a record of that name, as it does in its row. */
function asRecord(value: unknown): StoredRecord | undefined {
  if (value == null) return undefined;
  return isRecord(value) ? value : { name: value };
}

function valuesToKeep({ summary }: LogRule, [before, after]: Sides): Pick<Activity, "oldValue" | "newValue"> {
  if (summary) return { oldValue: before ? summary(before) : null, newValue: after ? summary(after) : null };
  if (!before || !after) return { oldValue: before ?? null, newValue: after ?? null };
  const fields = [...new Set([...changedFields(before, after), ...TITLE_FIELDS])];
  return { oldValue: pick(before, fields), newValue: pick(after, fields) };
}

/** What a document changes of the goods on it. */
const STOCK_FIELDS = ["stock", "godownStock"];

/** Records whose entries speak for the stock, ledger and cash rows written with them. */
export const DOCUMENT_LISTS = ["pos_completed_orders", "pos_returns", "pos_purchases", "pos_stock_audits"] as const;

/** Of the sales only a new one does. */
export const isDocument = (key: (typeof DOCUMENT_LISTS)[number], isNew: () => boolean): boolean =>
  key !== "pos_completed_orders" || isNew();

function belongsToDocument(rule: LogRule, [before, after]: Sides, documents: ReadonlySet<string>): boolean {
  if (documents.size === 0 || !after || !rule.writtenWithDocument) return false;
  if (rule.writtenWithDocument === "stock") {
    return before !== undefined && changedFields(before, after).every((field) => STOCK_FIELDS.includes(field));
  }
  if (before) return false;
  return [after.externalId, after.documentId, after.reason].some((id) => id != null && documents.has(String(id)));
}

function actionOf(rule: LogRule, [before, after]: Sides): string {
  const own = rule.action?.(before, after);
  if (own) return own;
  if (!before) return "created";
  return !after || (after.deletedAt && !before.deletedAt) ? "deleted" : "edited";
}

/** What the log says about one changed record: nothing, an entry, or two for a sale with a discount given by hand. */
export function rowActivities(key: string, row: RecordDifference, documents: ReadonlySet<string>): Activity[] {
  const rule = logRule(key) ?? {};
  const sides: Sides = [asRecord(row.before), asRecord(row.after)];
  const [before, after] = sides;
  const isSame = before ? sameJson(before, after) : !after;
  if (isSame || belongsToDocument(rule, sides, documents)) return [];
  const entity = { entity: key, entityId: String(row.id) };
  const entry = { action: actionOf(rule, sides), ...entity, ...valuesToKeep(rule, sides) };
  const second = !before && after && rule.alsoNew?.(after);
  return second ? [entry, { ...entity, oldValue: null, ...second }] : [entry];
}

/** The records of two lists, matched by id. */
export function rowsOfLists(before: unknown, after: unknown): RecordDifference[] {
  const byId = (list: unknown) => new Map(recordsOf(list).map((record) => [String(record.id), record]));
  const old = byId(before);
  const now = byId(after);
  return [...new Set([...old.keys(), ...now.keys()])].map((id) => ({ id, before: old.get(id), after: now.get(id) }));
}

/** Settings whose keys don't read as their names. */
const SETTING_NAMES = new Map<string, string>([
  ["biz_name", "Shop name"],
  ["biz_type", "Business type"],
  ["pos_fbr_settings", "FBR"],
] satisfies [ValueKey, string][]);

/** A setting's value under its name, so that an entry says "Currency: PKR". */
function named(key: string, value: unknown): StoredRecord | null {
  return value == null ? null : { [SETTING_NAMES.get(key) ?? key.replace(/^(?:biz|pos)_/, "")]: value };
}

/** What the log says about a key whose changes are settings. Each changed account has an entry of its own, by its name. */
function settingsActivities(key: string, before: unknown, after: unknown): Activity[] {
  const entry = { action: "settings-changed", entity: "settings", entityId: key };
  if (key !== USERS_KEY) return [{ ...entry, oldValue: named(key, before), newValue: named(key, after) }];
  return rowsOfLists(before, after)
    .map((row): Sides => [asRecord(row.before), asRecord(row.after)])
    .filter(([old, now]) => !sameJson(old, now))
    .map((sides) => ({ ...entry, ...valuesToKeep({}, sides) }));
}

/** What the log says about a key that is stored as one value. */
export function valueActivities(key: string, before: unknown, after: unknown): Activity[] {
  if (sameJson(before, after)) return [];
  if (tracksSettings(key)) return settingsActivities(key, before, after);
  if (key !== "backup_history") return [];
  // What becomes of a backup later, as its copy, is none of anybody's doing.
  const [newest] = recordsOf(after);
  if (!newest || recordsOf(before).some(({ id }) => id === newest.id)) return [];
  return [{ action: "backup", entity: "backup", entityId: "", oldValue: null, newValue: newest }];
}
