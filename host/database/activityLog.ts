/*
 * Records who changed what by adding rows to `activity_log` through the repository core. `changed`
 * takes a key's old and new value and splits them into sign-ins, watched keys and the rest, while
 * `record` takes an entry whose action and values the caller has chosen. These paths and
 * `changedRows` meet in `append`, which adds actor, time and product context and redacts the
 * values. The actor is held between calls and starts as the system, so work done before a sign-in
 * names no person.
 */
import { randomUUID } from "node:crypto";
import type { ActivityEntry } from "../../shared/records/activity";
import {
  type Activity,
  redact,
  rowActivities,
  rowsOfLists,
  tracksSettings,
  valueActivity,
  watches,
} from "./activityRules";
import { pack } from "./codec";
import { LOG_KEY } from "./collectionWrites";
import type { ActivityLog, RepositoryCore } from "./core";
import { isRecord } from "./jsonValues";

const ACTOR_KEY = "pos_audit_actor";

/** Who the log names: the signed-in person, else the system itself. */
type Actor = Pick<ActivityEntry, "userId" | "userName" | "userRole">;
/**
 * Doubles as the mark for nobody being signed in: `changeActor` compares with this very object, so
 * an equal copy wouldn't do.
 */
const SYSTEM: Actor = { userId: "system", userName: "System", userRole: "unknown" };

/** Records that are read better with the name of their product beside them. */
const PRODUCT_ROWS = new Set(["pos_variants", "pos_stock_moves", "pos_stock_entries"]);

/** Writes the audit trail, always in the transaction of the change that it records. */
export function createActivityLog(core: RepositoryCore): ActivityLog {
  let actor = SYSTEM;

  function productName(key: string, record: Record<string, unknown>): string | undefined {
    const nameOf = (sql: string, id: string) => (core.statement(sql).get(id) as { name: string } | undefined)?.name;
    // A row's id is made of its key and the record's id: a variant with `productId` 1001 asks for
    // `pos_products:1001`. Without a `productId`, its own id is used.
    if (key === "pos_variants") {
      return nameOf("SELECT name FROM products WHERE id = ?", `pos_products:${record.productId ?? record.id}`);
    }
    // Everywhere else `productId` is a variant's id.
    return nameOf(
      "SELECT products.name FROM variants JOIN products ON products.id = variants.product_id WHERE variants.id = ?",
      `pos_variants:${record.productId}`,
    );
  }

  // The entry's entity serves as the key, so a `session` entry gets an empty context.
  function contextOf(key: string, record: unknown): ActivityEntry["context"] {
    if (!PRODUCT_ROWS.has(key) || !isRecord(record)) return {};
    return { productName: productName(key, record), sku: record.sku, attributes: record.attributes };
  }

  function append({ action, entity, entityId, oldValue, newValue }: Activity, source: unknown): void {
    // Read once, so that the time inside the entry and the row's three time and position columns
    // agree to the millisecond.
    const now = core.clock();
    const entry: ActivityEntry = {
      id: randomUUID(),
      ...actor,
      action,
      entity,
      entityId,
      context: contextOf(entity, source),
      metadata: { oldValue: redact(oldValue ?? null), newValue: redact(newValue ?? null) },
      createdAt: new Date(now).toISOString(),
    };
    core
      .statement(
        `INSERT INTO activity_log
           (id, created_at, updated_at, source_key, position, payload, user_id, action, entity, entity_id)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      )
      .run(`audit:${entry.id}`, now, now, LOG_KEY, now, pack(entry), actor.userId, action, entity, entityId);
    core.register(LOG_KEY);
  }

  function changeActor(next: unknown): void {
    // The actor changes first, so the login is already written in the new person's name. Signing
    // in over somebody else writes no logout for that person.
    if (isRecord(next)) {
      actor = { userId: String(next.id), userName: String(next.name), userRole: String(next.role || "unknown") };
      append(sessionEntry("login", null, { name: actor.userName }), null);
      return;
    }
    if (next != null || actor === SYSTEM) return;
    // Must precede the reset, or the logout would name the system instead of the person leaving.
    append(sessionEntry("logout", { name: actor.userName }, null), null);
    actor = SYSTEM;
  }

  const sessionEntry = (action: string, oldValue: unknown, newValue: unknown): Activity => ({
    action,
    entity: "session",
    entityId: actor.userId,
    oldValue,
    newValue,
  });

  // Without `documents` an empty set is passed on. The product context comes from the new state,
  // or from the old one when the row was deleted.
  const changedRows: ActivityLog["changedRows"] = (key, changes, documents = new Set()) => {
    for (const change of changes) {
      for (const activity of rowActivities(key, change, documents)) append(activity, change.after ?? change.before);
    }
  };

  return {
    // Unless the caller names a `source`, the context is taken from the new value, or from the old
    // one when there is no new value.
    record(action, entity, entityId, oldValue, newValue, source = newValue ?? oldValue) {
      append({ action, entity, entityId, oldValue, newValue }, source);
    },
    changedRows,
    changed(key, before, after) {
      // Answered before the other cases, so this key ends as a login or logout and never as a
      // changed value.
      if (key === ACTOR_KEY) return changeActor(after);
      if (watches(key)) return changedRows(key, rowsOfValues(before, after));
      const activity = valueActivity(key, before, after);
      if (activity) append(activity, null);
    },
    watches,
    tracksSettings,
  };
}

/** A watched key that holds no list, such as the opening cash of each day, counts as one record. */
function rowsOfValues(before: unknown, after: unknown) {
  if (Array.isArray(before) || Array.isArray(after)) return rowsOfLists(before, after);
  // Null becomes undefined, which is how a row says that it has no such side. The empty id stands
  // for the value as a whole.
  return [{ id: "", before: before ?? undefined, after: after ?? undefined }];
}
