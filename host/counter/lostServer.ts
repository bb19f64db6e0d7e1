import { statSync } from "node:fs";
import {
  type FormerCounter,
  isLongAway,
  type LostServerOperations,
  PROFILE_KEYS,
  SHOP_ELSEWHERE,
  SOLD_SINCE,
} from "../../shared/bridge/lostServerOperations";
import { Refusal } from "../../shared/refusal";
import { isSetUp, requireAdministrator } from "../access/rights";
import type { OperationWork } from "../answerOperations";
import { closeShop } from "../closeShop";
import type { HostContext } from "../context";
import { isCounter } from "../database/place";
import { beginAnew, comeBack, formerPc } from "../putAside";
import { requireSpace } from "../requireSpace";
import { serverFolder } from "../shopServer/program/askProgram";
import { removeService } from "../shopServer/service/serviceWork";
import { isService } from "../shopServer/service/windowsService";
import { counterOf } from "./counter";
import { serversToGoOnWith, shopHere } from "./goingOn";
import { momentInName, saveSafetyBackup } from "./saveSafetyBackup";

/** The screen hears the answer first. */
const CLOSES_AFTER = 500;

/** What a shop takes as a server's database, with its log and what comes in. */
const GROWTH = 3;

const REASON = "before bringing the shop back";

/** What becomes of a counter whose server PC is lost: it has the whole shop, and can take that one's place. */
export const lostServerWork: OperationWork<LostServerOperations> = {
  async save(context) {
    checkLost(context);
    return { path: await saveSafetyBackup(context, REASON) };
  },

  async takePlace(context, { confirmed }) {
    checkLost(context);
    const { database, dataFolder } = context;
    const { note } = database.queries.counterWork;
    const { counterId = "" } = note("state") ?? {};
    if (!confirmed) await checkNowhereElse(context);
    // Beside what is here now comes a shop database, with all that it needs to grow.
    requireSpace(dataFolder, statSync(database.file).size * GROWTH, "The shop");
    const backup = await saveSafetyBackup(context, REASON);
    await endService(context);
    // The server may have answered meanwhile.
    checkLost(context);
    const former: FormerCounter = {
      counterId,
      shop: shopHere(context),
      backup,
      savedAt: new Date(context.clock()).toISOString(),
      profile: Object.fromEntries(PROFILE_KEYS.map((key) => [key, database.get(key) ?? ""])),
    };
    beginAnew(dataFolder, { aside: `Counter until ${momentInName(context)}`, about: former });
    setTimeout(closeShop, CLOSES_AFTER);
    return {};
  },

  async comeBack(context, { confirmed }) {
    // At another shop's counter no administrator signs in.
    if (isSetUp(context) && (hasShopOfItsOwn(context) || context.session.user)) requireAdministrator(context);
    const former = formerCounter(context);
    if (!former) throw new Refusal("The shop is on this PC now, so it can't be a counter again.");
    if (!confirmed && hasBillsAlone(context)) {
      const backup = await saveSafetyBackup(context, "before this PC is a counter again");
      throw new Refusal(
        `“${former.counterId}” doesn't have the bills that were made on this PC since: enter them again there. They are saved in ${backup}.`,
        SOLD_SINCE,
      );
    }
    await endService(context);
    comeBack(context.dataFolder);
    setTimeout(closeShop, CLOSES_AFTER);
    return {};
  },
};

/** The counter that this PC was, until its shop has come in here. */
export function formerCounter(context: HostContext): FormerCounter | undefined {
  const former = formerPc(context.dataFolder)?.about as FormerCounter | undefined;
  const { state } = counterOf(context);
  const isHere = state?.isServer && state.shop === (former?.shop ?? state.shop);
  return isHere ? undefined : former;
}

function hasShopOfItsOwn(context: HostContext): boolean {
  const { isPaired, link } = counterOf(context);
  return !isPaired || link.isOwnServer;
}

/** Whether this PC has bills that are nowhere else: of a shop of its own, or not sent yet. */
function hasBillsAlone(context: HostContext): boolean {
  const { counts, someIds } = context.database.queries.counterWork;
  return counts().waiting > 0 || (hasShopOfItsOwn(context) && someIds("pos_completed_orders", 1).length > 0);
}

/** Everybody at the counter may do this, but only once its server has been away for long. */
function checkLost(context: HostContext): void {
  if (!isCounter(context)) throw new Refusal("This PC is not connected to a shop server.", "NOT_A_COUNTER");
  if (!isLongAway(counterOf(context), context.clock())) {
    throw new Refusal("The shop server answers, or did a short while ago. This counter goes on with it.");
  }
  if (context.session.user) throw new Refusal("Log out first.");
}

/** Somebody at another counter may have brought the shop back already: it would be there twice. */
async function checkNowhereElse(context: HostContext): Promise<void> {
  const [found] = await serversToGoOnWith(context);
  if (!found) return;
  throw new Refusal(
    `The shop is on another PC already (${found.url}). Press “Connect again” to work with it there.`,
    SHOP_ELSEWHERE,
  );
}

/** Windows keeps the files of a running service where they are. A counter that was the server once can still have one. */
async function endService(context: HostContext): Promise<void> {
  const folder = serverFolder(context);
  if (!isService(folder) || (await removeService(folder))) return;
  throw new Refusal(
    "The shop server of this PC still runs in the background. Try again, and say yes when Windows asks.",
  );
}
