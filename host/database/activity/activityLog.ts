import { randomUUID } from "node:crypto";
import type { SessionUser } from "../../../shared/records/account";
import type { ActivityEntry } from "../../../shared/records/activity";
import type { StoredRecord } from "../../../shared/records/common";
import type { ValueKey } from "../../../shared/records/stored";
import { pack } from "../engine/codec";
import { reference } from "../engine/columns";
import type { ActivityLog, Actor, RepositoryCore } from "../engine/core";
import { isRecord } from "../engine/jsonValues";
import { LOG_KEY } from "../families/activity";
import {
  type Activity,
  logRule,
  redact,
  rowActivities,
  rowsOfLists,
  tracksSettings,
  valueActivities,
} from "./activityRules";

const ACTOR_KEY: ValueKey = "pos_audit_actor";

const SYSTEM: Actor = { userId: "system", userName: "System", userRole: "unknown" };

/** Whoever signs in is told to the log; a store that a job opens beside the shop's own is told at once. */
export type SignedIn = Pick<SessionUser, "id" | "name" | "role">;

const actorOf = ({ id, name, role }: SignedIn): Actor => ({
  userId: String(id),
  userName: String(name),
  userRole: String(role || "unknown"),
});

/** Writes the audit trail, always in the transaction of the change that it records. */
export function createActivityLog(core: RepositoryCore, signedIn?: SignedIn): ActivityLog {
  let actor = signedIn ? actorOf(signedIn) : SYSTEM;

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

  function contextOf(key: string, record: unknown): ActivityEntry["context"] {
    const named = logRule(key)?.productId;
    if (!named || !isRecord(record)) return {};
    return { productName: productName(named, record), sku: record.sku, attributes: record.attributes };
  }

  function append({ action, entity, entityId, oldValue, newValue }: Activity, source: unknown): void {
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
    if (isRecord(next)) {
      actor = actorOf(next as unknown as SignedIn);
      append(sessionEntry("login", null, { name: actor.userName }), null);
      return;
    }
    if (next != null || actor === SYSTEM) return;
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

  const changedRows: ActivityLog["changedRows"] = (key, changes, documents = new Set()) => {
    for (const change of changes) {
      for (const activity of rowActivities(key, change, documents)) append(activity, change.after ?? change.before);
    }
  };

  return {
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
  if (Array.isArray(before) || Array.isArray(after)) return rowsOfLists(before, after);
  return [{ id: "", before: before ?? undefined, after: after ?? undefined }];
}
