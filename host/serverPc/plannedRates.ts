import { localDay } from "../../shared/day/businessDay";
import { endRateOrder, noteRateChanges } from "../../shared/events/rateOrder";
import { dueRateOrders } from "../../shared/events/rateOrderChanges";
import type { RateChange, RateOrder } from "../../shared/records/rateOrder";
import { mayChangeRights } from "../access/rights";
import type { HostContext } from "../context";
import { askPanel } from "../shopServer/program/askProgram";

/**
 * Has the shop server change the prices that an administrator has planned on its PC for a day that has come, also where only
 * cashiers are there. An administrator's own screen does it at once, and says what keeps it from that.
 */
export async function applyDueRates(context: HostContext): Promise<void> {
  const { database, clock, push } = context;
  const read = () => ({
    schedule: JSON.parse(database.get("pos_price_schedule") ?? "[]") as RateOrder[],
    history: JSON.parse(database.get("pos_price_history") ?? "[]") as RateChange[],
  });
  if (database.get("biz_type") !== "agri" || mayChangeRights(context)) return;
  const { schedule, history } = read();
  for (const order of dueRateOrders(schedule, localDay(clock()))) {
    const done = history.filter(({ at }) => at === order.at);
    const { changes } = await askPanel(context, "server", { op: "applyRates", order, done });
    const now = new Date(clock());
    const sets = {
      ...noteRateChanges.plan(changes, read(), now).sets,
      ...endRateOrder.plan(order, read(), now).sets,
    };
    database.setMany(Object.fromEntries(Object.entries(sets).map(([key, value]) => [key, JSON.stringify(value)])));
    push("posData.onExternalChange", Object.keys(sets));
  }
}
