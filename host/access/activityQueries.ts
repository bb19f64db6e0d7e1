import type { Database } from "better-sqlite3";
import type { ActivityFilter, ActivityMethods, ShownActivity } from "../../shared/bridge/activityMethods";
import type { HostSide } from "../../shared/bridge/channel";
import type { ActivityEntry } from "../../shared/records/activity";
import type { HostContext } from "../context";
import { unpack } from "../database/engine/codec";
import { storedAccounts } from "./accounts";
import { requirePage } from "./rights";

const DAY_MS = 24 * 60 * 60 * 1000;
const SHOWN_MS = 30 * DAY_MS;
/** Twice as many as are shown, for a clock that is wrong makes up days on which nobody worked. */
const KEPT_WORKING_DAYS = 60;

/** The activity log as its screen reads it, for the roles that may open it. */
export const activityMethods: HostSide<ActivityMethods, HostContext> = {
  activityQuery(context, input) {
    requirePage(context, "Activity Log");
    const log = openLog(context);
    const { where, values } = matching(log, context.clock(), input);
    const rows = log
      .prepare(
        `SELECT payload, EXISTS (${READ_MARK}) AS read FROM activity_log
         WHERE ${where} ORDER BY created_at DESC, rowid DESC LIMIT ? OFFSET ?`,
      )
      .all(...values, input.limit, input.offset) as { payload: string; read: number }[];
    const roles = currentRoles(context);
    return {
      rows: rows.map((row) => shown(unpack(row.payload) as ActivityEntry, row.read === 1, roles)),
      total: count(log, where, values),
      users: knownUsers(log),
    };
  },

  activitySummary(context) {
    requirePage(context, "Activity Log");
    const log = openLog(context);
    const { where, values } = matching(log, context.clock(), { unreadOnly: true });
    return { unread: count(log, where, values) };
  },

  activityMarkRead(context, input) {
    requirePage(context, "Activity Log");
    const log = openLog(context);
    const mark = (where: string, values: unknown[]) =>
      log.prepare(`INSERT OR IGNORE INTO activity_reads SELECT id FROM activity_log WHERE ${where}`).run(...values);
    if ("ids" in input) {
      // Entries that came with a backup are stored under the name of their key.
      for (const id of input.ids) mark("id IN (?, ?)", [`audit:${id}`, `pos_activity_log:${id}`]);
      return;
    }
    const { where, values } = matching(log, context.clock(), input);
    mark(where, values);
  },
};

/**
 * Ends the life of entries that nobody is shown any more. What counts is on how many days people have worked since, and
 * not the clock: one that is a month ahead for a morning would empty the log.
 */
export function removeOldActivity(context: HostContext): void {
  const log = openLog(context);
  const lastOfDay = `SELECT MAX(rowid) AS last FROM activity_log GROUP BY created_at / ${DAY_MS}`;
  const end = log.prepare(`${lastOfDay} ORDER BY last DESC LIMIT 1 OFFSET ?`).pluck().get(KEPT_WORKING_DAYS);
  if (end === undefined) return;
  log.transaction(() => {
    log.prepare("DELETE FROM activity_reads WHERE id IN (SELECT id FROM activity_log WHERE rowid <= ?)").run(end);
    log.prepare("DELETE FROM activity_log WHERE rowid <= ?").run(end);
  })();
}

/** Read marks have a table of their own: they are this PC's, and the entries themselves never change. */
function openLog({ database }: HostContext): Database {
  const connection = database.importConnection;
  connection.exec(`
    CREATE TABLE IF NOT EXISTS activity_reads (id TEXT PRIMARY KEY) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS activity_log_time_idx ON activity_log (created_at, user_id, id);
  `);
  return connection;
}

const READ_MARK = "SELECT 1 FROM activity_reads WHERE activity_reads.id = activity_log.id";
const STORED_ROLE = "COALESCE(json_extract(payload, '$.userRole'), '')";

function matching(log: Database, now: number, filter: ActivityFilter): { where: string; values: unknown[] } {
  const start = now - SHOWN_MS;
  const firstShown = log
    .prepare("SELECT rowid FROM activity_log WHERE created_at BETWEEN ? AND ? ORDER BY created_at LIMIT 1")
    .pluck()
    .get(start, now);
  // What was written while the clock was behind belongs to the entries around it; a backup's entries have other ids.
  const conditions = ["(created_at >= ? OR (rowid > ? AND id GLOB 'audit:*'))"];
  const values: unknown[] = [start, firstShown];
  const narrow = (condition: string, value: unknown) => {
    conditions.push(condition);
    values.push(value);
  };
  if (filter.from !== undefined) narrow("created_at >= ?", filter.from);
  if (filter.to !== undefined) narrow("created_at < ?", filter.to);
  if (filter.userId) narrow("user_id = ?", filter.userId);
  if (filter.action) narrow("action = ?", filter.action);
  if (filter.role === "unknown") conditions.push(`${STORED_ROLE} IN ('', 'unknown')`);
  else if (filter.role) narrow(`lower(${STORED_ROLE}) = ?`, filter.role);
  if (filter.unreadOnly) conditions.push(`NOT EXISTS (${READ_MARK})`);
  return { where: conditions.join(" AND "), values };
}

function count(log: Database, where: string, values: unknown[]): number {
  return log.prepare(`SELECT COUNT(*) FROM activity_log WHERE ${where}`).pluck().get(values) as number;
}

/** Everybody who has an entry, under the name of the newest one. */
function knownUsers(log: Database): { id: string; name: string }[] {
  const newest = "SELECT rowid AS newest, MAX(created_at) FROM activity_log GROUP BY user_id";
  const payloads = log
    .prepare(`SELECT payload FROM activity_log WHERE rowid IN (SELECT newest FROM (${newest}))`)
    .pluck()
    .all() as string[];
  return payloads
    .map((payload) => unpack(payload) as ActivityEntry)
    .map(({ userId, userName }) => ({ id: userId, name: userName || userId }))
    .sort((a, b) => a.name.localeCompare(b.name));
}

function currentRoles({ database }: HostContext): ReadonlyMap<string, string> {
  const { admin, staff } = storedAccounts(database);
  return new Map([admin, ...staff].flatMap((account) => (account ? [[account.id, account.role.toLowerCase()]] : [])));
}

function shown(entry: ActivityEntry, read: boolean, roles: ReadonlyMap<string, string>): ShownActivity {
  const role = roles.get(entry.userId);
  if (!role || (entry.userRole && entry.userRole !== "unknown")) return { ...entry, read };
  return { ...entry, userRole: role, read, roleInferred: true };
}
