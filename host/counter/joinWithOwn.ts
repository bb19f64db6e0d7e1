import { LEAVES_RECORDS } from "../../shared/bridge/pairingOperations";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { enterShop, isOriginNoted, type Standing, standing } from "../database/place";
import { billsWithTakenNumbers, NUMBER_TAKEN } from "./compareBills";
import { compareWithShop, hasRecords } from "./compareWithShop";
import type { ServerLink } from "./serverLink";

/**
 * Makes this PC a counter of the server's shop, with whatever it has. Records of that very shop are handed over as after a
 * restored copy. Any others would stay behind: somebody says first whether that is meant.
 */
export async function joinWithOwn(context: HostContext, link: ServerLink, confirmed?: true): Promise<void> {
  const { database } = context;
  const { newestBills, queue, refuse } = database.queries.counterWork;
  const enter = (as: Exclude<Standing, "own">) => {
    if (!link.registrationId) throw new Refusal("The saved pairing was discarded.");
    enterShop(context, as);
  };
  const stands = standing(database.queries.counterWork, link);
  if (stands !== "own" && (stands === "same" || isOriginNoted(database.queries.counterWork))) return enter(stands);
  if (!hasRecords(database)) return enter("same");

  const { isSameShop, question } = await compareWithShop(context, link);
  if (question && !confirmed) throw new Refusal(question, LEAVES_RECORDS);
  if (!isSameShop) return enter("other shop");
  // A server of an older version doesn't know the question, and says so: as its counter, this PC could sell for cash alone.
  await link.ask("lacking", { list: "pos_completed_orders", ids: [] });
  const [newest] = newestBills(1);
  const others = await billsWithTakenNumbers(database, link);
  // Somebody has sold meanwhile.
  if (newestBills(1)[0] !== newest) return joinWithOwn(context, link, confirmed);
  database.transaction(() => {
    enter("behind");
    for (const { order, error } of others) {
      queue(order.id, { kind: "sale", order });
      refuse(order.id, error, NUMBER_TAKEN);
    }
  });
}
