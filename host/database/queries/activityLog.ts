import type { Database } from "better-sqlite3";
import type { ActivityFilter } from "../../../shared/bridge/activityMethods";
import type { ActivityEntry } from "../../../shared/records/activity";
import type { ListKey } from "../../../shared/records/stored";
import { KEPT_WORKING_DAYS } from "../activity/activityRules";
import { unpack } from "../engine/codec";
import { inTransaction } from "../engine/transaction";

/** Where an entry stands tells when it came: what another counter has done can be from long before. */
const CAME = "source_key = 'pos_activity_log' AND position";

const DAY_MS = 24 * 60 * 60 * 1000;
const SHOWN_MS = 30 * DAY_MS;

const READ_MARK = "SELECT 1 FROM activity_reads WHERE activity_reads.id = activity_log.id";
const STORED_ROLE = "COALESCE(json_extract(payload, '$.userRole'), '')";

interface Choice {
  where: string;
  values: unknown[];
}

/** The entries that are shown, of the last month. Which of them were read is this PC's own: the entries never change. */
export function activityLogQueries(connection: Database) {
  function chosen(now: number, filter: ActivityFilter): Choice {
    const start = now - SHOWN_MS;
    const firstShown = connection
      .prepare(`SELECT rowid FROM activity_log WHERE ${CAME} BETWEEN ? AND ? ORDER BY position LIMIT 1`)
      .pluck()
      .get(start, now);
    // What was written while the clock was behind belongs to the entries around it, and so does what another counter has
    // handed over late; a backup's entries have other ids.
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

  const mark = ({ where, values }: Choice) =>
    void connection
      .prepare(`INSERT OR IGNORE INTO activity_reads SELECT id FROM activity_log WHERE ${where}`)
      .run(...values);

  return {
    /** The newest first. */
    page(now: number, filter: ActivityFilter, { limit, offset }: { limit: number; offset: number }) {
      const { where, values } = chosen(now, filter);
      const rows = connection
        .prepare<unknown[], { payload: string; read: number }>(
          `SELECT payload, EXISTS (${READ_MARK}) AS read FROM activity_log
           WHERE ${where} ORDER BY created_at DESC, rowid DESC LIMIT ? OFFSET ?`,
        )
        .all(...values, limit, offset);
      return rows.map(({ payload, read }) => ({ entry: unpack(payload) as ActivityEntry, isRead: read === 1 }));
    },

    count(now: number, filter: ActivityFilter): number {
      const { where, values } = chosen(now, filter);
      return connection.prepare(`SELECT COUNT(*) FROM activity_log WHERE ${where}`).pluck().get(values) as number;
    },

    markAllRead: (now: number, filter: ActivityFilter) => mark(chosen(now, filter)),
    // Entries that came with a backup are stored under the name of their key.
    markRead: (id: string) => mark({ where: "id IN (?, ?)", values: [`audit:${id}`, `pos_activity_log:${id}`] }),

    /** Lists that may not be seen on this PC any more leave the log as well. */
    forgetLists(keys: readonly ListKey[]): void {
      const ofLists = "entity IN (SELECT value FROM json_each(?))";
      const names = JSON.stringify(keys);
      connection
        .prepare(`DELETE FROM activity_reads WHERE id IN (SELECT id FROM activity_log WHERE ${ofLists})`)
        .run(names);
      connection.prepare(`DELETE FROM activity_log WHERE ${ofLists}`).run(names);
    },

    /** The newest entry of everybody who has one. */
    newestOfEach(): ActivityEntry[] {
      const newest = "SELECT rowid AS newest, MAX(created_at) FROM activity_log GROUP BY user_id";
      return connection
        .prepare<[], string>(`SELECT payload FROM activity_log WHERE rowid IN (SELECT newest FROM (${newest}))`)
        .pluck()
        .all()
        .map((payload) => unpack(payload) as ActivityEntry);
    },

    /**
     * Ends the life of entries that nobody is shown any more. What counts is on how many days people have worked since,
     * and not the clock: one that is a month ahead for a morning would empty the log.
     */
    removeOld(): void {
      const lastOfDay = `SELECT MAX(rowid) AS last FROM activity_log GROUP BY position / ${DAY_MS}`;
      const end = connection.prepare(`${lastOfDay} ORDER BY last DESC LIMIT 1 OFFSET ?`).pluck().get(KEPT_WORKING_DAYS);
      if (end === undefined) return;
      inTransaction(connection, () => {
        connection
          .prepare("DELETE FROM activity_reads WHERE id IN (SELECT id FROM activity_log WHERE rowid <= ?)")
          .run(end);
        connection.prepare("DELETE FROM activity_log WHERE rowid <= ?").run(end);
      });
    },
  };
}
