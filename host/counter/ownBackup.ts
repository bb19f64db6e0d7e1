import { isLongAgo, localDay } from "../../shared/day/businessDay";
import type { CounterState } from "../../shared/shopServer/operations";
import { backupTimes } from "../backup/backupHistory";
import type { HostContext } from "../context";

/**
 * When this very PC has made the backup that the server's shop has come from: that shop is its own, and it goes on with its own
 * records. Nothing where another PC has made it, or where this one has sold on for more than a month: then the other shop may be
 * a branch that has begun with the backup.
 */
export function ownBackupOfShop(
  context: Pick<HostContext, "database">,
  shop: Pick<CounterState, "fromBackup"> | undefined = context.database.queries.counterWork.note("state"),
): string | undefined {
  const { newestBills } = context.database.queries.counterWork;
  const made = shop?.fromBackup;
  if (made === undefined || !backupTimes(context).includes(made)) return undefined;
  const [newest] = context.database.rows("pos_completed_orders", newestBills(1));
  return newest && isLongAgo(localDay(made), newest.time) ? undefined : made;
}

/**
 * The opening cash that came here with a backup lies in the drawer of the PC which has made it, and which is a counter beside
 * this one now. What was entered here since stays.
 */
export function forgetRestoredOpenings({ database, push }: Pick<HostContext, "database" | "push">): void {
  const { note, dropNote } = database.queries.counterWork;
  const restored = note("restoredOpenings");
  if (!restored) return;
  const openings: Record<string, string> = JSON.parse(database.get("pos_day_openings") ?? "{}");
  const own = Object.entries(openings).filter(([day, amount]) => restored[day] !== amount);
  database.transaction(() => {
    database.set("pos_day_openings", JSON.stringify(Object.fromEntries(own)));
    dropNote("restoredOpenings");
  });
  push("posData.onExternalChange", ["pos_day_openings"]);
}
