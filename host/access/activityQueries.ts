import type { Database } from "better-sqlite3";
import type { ActivityFilter, ActivityMethods, ShownActivity } from "../../shared/bridge/activityMethods";
import type { HostSide } from "../../shared/bridge/channel";
import type { ActivityEntry } from "../../shared/records/activity";
import type { HostContext } from "../context";
import { unpack } from "../database/engine/codec";
import { storedAccounts } from "./accounts";
import { requirePage } from "./rights";

const KEPT_MS = 30 * 24 * 60 * 60 * 1000;

/** The activity log as its screen reads it, for the roles that may open it. */
export const activityMethods: HostSide<ActivityMethods, HostContext> = {
  activityQuery(context, input) {
    requirePage(context, "Activity Log");
    const log = openLog(context);
    const { where, values } = matching(context, input);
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
    const { where, values } = matching(context, { unreadOnly: true });
    return { unread: count(openLog(context), where, values) };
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
    const { where, values } = matching(context, input);
    mark(where, values);
  },
};

/** Ends the life of entries that nobody is shown any more. */
export function removeOldActivity(context: HostContext): void {
  const log = openLog(context);
  const old = "SELECT id FROM activity_log WHERE created_at < ?";
  log.transaction((oldest: number) => {
    log.prepare(`DELETE FROM activity_reads WHERE id IN (${old})`).run(oldest);
    log.prepare("DELETE FROM activity_log WHERE created_at < ?").run(oldest);
  })(context.clock() - KEPT_MS);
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

function matching({ clock }: HostContext, filter: ActivityFilter): { where: string; values: unknown[] } {
  const conditions = ["created_at >= ?"];
  const values: unknown[] = [Math.max(filter.from ?? 0, clock() - KEPT_MS)];
  const narrow = (condition: string, value: unknown) => {
    conditions.push(condition);
    values.push(value);
  };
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
