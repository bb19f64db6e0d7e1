/*
 * Answers the activity log's screen with a page of entries, the number of unread ones, and marks
 * for what was read. Each method first requires the right to open that page, then leaves the work
 * to the database's activity queries. Roles that entries lack are filled in from today's accounts,
 * in the answer only.
 */
import type { ActivityMethods, ShownActivity } from "../../shared/bridge/activityMethods";
import type { HostSide } from "../../shared/bridge/channel";
import type { ActivityEntry } from "../../shared/records/activity";
import type { HostContext } from "../context";
import { storedAccounts } from "./accounts";
import { requirePage } from "./rights";

/** The activity log as its screen reads it, for the roles that may open it. */
export const activityMethods: HostSide<ActivityMethods, HostContext> = {
  activityQuery(context, input) {
    requirePage(context, "Activity Log");
    const { activityLog } = context.database.queries;
    // Rows and total are asked for with the same moment, so that they agree on what is still
    // shown.
    const now = context.clock();
    const roles = currentRoles(context);
    const users = activityLog.newestOfEach().map(({ userId, userName }) => ({ id: userId, name: userName || userId }));
    return {
      rows: activityLog.page(now, input, input).map(({ entry, isRead }) => shown(entry, isRead, roles)),
      total: activityLog.count(now, input),
      users: users.sort((a, b) => a.name.localeCompare(b.name)),
    };
  },

  activitySummary(context) {
    requirePage(context, "Activity Log");
    return { unread: context.database.queries.activityLog.count(context.clock(), { unreadOnly: true }) };
  },

  activityMarkRead(context, input) {
    requirePage(context, "Activity Log");
    const { activityLog } = context.database.queries;
    // Passed as a bare function, markRead is called without its object and also gets the index.
    if ("ids" in input) input.ids.forEach(activityLog.markRead);
    else activityLog.markAllRead(context.clock(), input);
  },
};

function currentRoles({ database }: HostContext): ReadonlyMap<string, string> {
  const { admin, staff } = storedAccounts(database);
  return new Map([admin, ...staff].flatMap((account) => (account ? [[account.id, account.role.toLowerCase()]] : [])));
}

/**
 * The role written in an entry wins over the account's present one. Only a missing or "unknown"
 * role is replaced, and marked as inferred; without an account the entry keeps what it has.
 */
function shown(entry: ActivityEntry, read: boolean, roles: ReadonlyMap<string, string>): ShownActivity {
  const role = roles.get(entry.userId);
  if (!role || (entry.userRole && entry.userRole !== "unknown")) return { ...entry, read };
  return { ...entry, userRole: role, read, roleInferred: true };
}
