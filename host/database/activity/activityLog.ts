/*
 * Turns changes of stored data into rows of `activity_log` and remembers whom they name. `changed`
 * sorts a key's old and new value into sign-ins, single records and whole values, lets the rules
 * decide what deserves an entry, and sends the result through `append` to `write`. Entries made
 * elsewhere enter by `addShared` and go to `write` directly, with their own author and time. The
 * current `actor` is kept between calls, so a sign-in has to be reported before the work that it
 * should name.
 */
import { randomUUID } from "node:crypto";
import type { ActivityEntry } from "../../../shared/records/activity";
import type { StoredRecord } from "../../../shared/records/common";
import type { ValueKey } from "../../../shared/records/stored";
import { pack } from "../engine/codec";
import { reference, rowId } from "../engine/columns";
import type { ActivityLog, RepositoryCore } from "../engine/core";
import { isRecord } from "../engine/jsonValues";
import { LOG_KEY } from "../families/activity";
import {
  type Activity,
  actorOf,
  entryOf,
  logRule,
  rowActivities,
  rowsOfLists,
  type SignedIn,
  SYSTEM,
  tracksSettings,
  valueActivities,
} from "./activityRules";

const ACTOR_KEY: ValueKey = "pos_audit_actor";

/** Writes the audit trail, always in the transaction of the change that it records. */
export function createActivityLog(core: RepositoryCore, signedIn?: SignedIn): ActivityLog {
  // A log opened for a known person starts with that name and writes no login for it.
  let actor = signedIn ? actorOf(signedIn) : SYSTEM;

  // `productId` is a product's id in some lists and a variant's in others. In the first case a
  // record without one is looked up by its own id. Where no row matches, the name is undefined.
  function productName(named: "of product" | "of variant", { productId, id }: StoredRecord): string | undefined {
    const nameOf = (sql: string, row: string | null) =>
      (core.statement(sql).get(row) as { name: string } | undefined)?.name;
    if (named === "of product") {
      return nameOf("SELECT name FROM products WHERE id = ?", reference("pos_products", productId ?? id));
    }
    return nameOf(
      "SELECT products.name FROM variants JOIN products ON products.id = variants.product_id WHERE variants.id = ?",
      reference("pos_variants", productId),
    );
  }

  function append(activity: Activity, source: unknown): void {
    const now = core.clock();
    write(entryOf(activity, { id: randomUUID(), actor, at: new Date(now), source, productName }), now);
  }

  /** Its place is among what was written at the same time: an entry from another counter can tell of an earlier one. */
  function write(entry: ActivityEntry, now: number): void {
    const { id, userId, action, entity, entityId, createdAt } = entry;
    // An entry made elsewhere at 9:00 and added here at 10:00 has 9:00 in `created_at`, but 10:00
    // in `updated_at` and `position`.
    core
      .statement(
        `INSERT INTO activity_log
           (id, created_at, updated_at, source_key, position, payload, user_id, action, entity, entity_id)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      )
      .run(`audit:${id}`, Date.parse(createdAt), now, LOG_KEY, now, pack(entry), userId, action, entity, entityId);
    core.register(LOG_KEY);
  }

  function changeActor(next: unknown): void {
    if (isRecord(next)) {
      actor = actorOf(next as unknown as SignedIn);
      append(sessionEntry("login", null, { name: actor.userName }), null);
      return;
    }
    // Anything but a record, null or undefined is ignored, and so is signing out when nobody is
    // signed in. `SYSTEM` is recognised by identity, so the reset must assign this very object.
    if (next != null || actor === SYSTEM) return;
    // Comes before the reset, since the entry takes both its author and its `entityId` from
    // `actor`.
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

  // A deleted row has no `after`, so its product is found through `before`.
  const changedRows: ActivityLog["changedRows"] = (key, changes, documents = new Set()) => {
    for (const change of changes) {
      for (const activity of rowActivities(key, change, documents)) append(activity, change.after ?? change.before);
    }
  };

  /** Whether an entry stands here already; one that came with a backup has another row. */
  const isKnown = ({ id }: ActivityEntry) =>
    core.statement("SELECT 1 FROM activity_log WHERE id IN (?, ?)").get(`audit:${id}`, rowId(LOG_KEY, id)) !==
    undefined;

  /** What this PC has done without the shop server it has logged itself, under an id of its own. */
  const isLoggedHere = ({ entity, entityId, action }: ActivityEntry) =>
    core
      .statement("SELECT 1 FROM activity_log WHERE entity_id = ? AND entity = ? AND action = ?")
      .get(entityId, entity, action) !== undefined;

  return {
    addShared(entries) {
      const now = core.clock();
      // Each entry is checked just before its own write, so one that comes twice in a call is
      // stored once.
      for (const { entry, isOwn } of entries) if (!isKnown(entry) && !(isOwn && isLoggedHere(entry))) write(entry, now);
    },
    record(action, entity, entityId, oldValue, newValue, source = newValue ?? oldValue) {
      append({ action, entity, entityId, oldValue, newValue }, source);
    },
    changedRows,
    changed(key, before, after) {
      if (key === ACTOR_KEY) return changeActor(after);
      if (logRule(key)) return changedRows(key, rowsOfValues(before, after));
      for (const activity of valueActivities(key, before, after)) append(activity, null);
    },
    actor: () => actor,
    // Lends the log another name for one piece of work, without a login entry. The former name
    // returns even when the work throws. The work must be synchronous: what a promise does later
    // would run under the former name again.
    inNameOf(other, write) {
      const now = actor;
      actor = other;
      try {
        return write();
      } finally {
        actor = now;
      }
    },
    watches: (key) => logRule(key) !== undefined,
    tracksSettings,
  };
}

/** A watched key that holds no list, such as the opening cash of each day, counts as one record. */
function rowsOfValues(before: unknown, after: unknown) {
  // One list is enough: going from nothing to a list of two records gives two rows with only an
  // `after`.
  if (Array.isArray(before) || Array.isArray(after)) return rowsOfLists(before, after);
  return [{ id: "", before: before ?? undefined, after: after ?? undefined }];
}
