import { BRINGS_RECORDS, LEAVES_RECORDS } from "../../shared/bridge/pairingOperations";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { enterShop, isOriginNoted, type Standing, standing } from "../database/place";
import { compareWithShop, hasRecords } from "./compareWithShop";
import type { ServerLink } from "./serverLink";

/**
 * Makes this PC a counter of the server's shop, with whatever it has. Records of that very shop are handed over as after a
 * restored copy. Any others would stay behind: somebody says first whether that is meant.
 */
export async function joinWithOwn(context: HostContext, link: ServerLink, confirmed?: true): Promise<void> {
  const { database } = context;
  const enter = (as: Exclude<Standing, "own">) => {
    if (!link.registrationId) throw new Refusal("The saved pairing was discarded.");
    enterShop(context, as);
  };
  const stands = standing(database.queries.counterWork, link);
  if (stands !== "own" && (stands === "same" || isOriginNoted(database.queries.counterWork))) return enter(stands);
  if (!hasRecords(database)) return enter("same");

  const { isSameShop, question } = await compareWithShop(context, link);
  if (question && !confirmed) throw new Refusal(question, isSameShop ? BRINGS_RECORDS : LEAVES_RECORDS);
  enter(isSameShop ? "behind" : "other shop");
}
