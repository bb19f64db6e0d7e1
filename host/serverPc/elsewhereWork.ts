import type { ServerOperations } from "../../shared/bridge/serverOperations";
import { canBeMark, isLater } from "../../shared/shopServer/restoredShop";
import { requireAdministrator } from "../access/rights";
import type { OperationWork } from "../answerOperations";
import type { HostContext } from "../context";
import { counterOf } from "../counter/counter";
import { announcedAddresses } from "../counter/findServers";
import { serverOfShop } from "../counter/provenAuthority";
import { askPanel } from "../shopServer/program/askProgram";

/**
 * For a server PC that was away, and whose shop has come back on another one meanwhile: it still takes itself for the server.
 * Whether that is so, only its administrator knows, for anybody on the network can say it.
 */
export const elsewhereWork: Pick<OperationWork<ServerOperations>, "elsewhere" | "stayHere"> = {
  async elsewhere(context) {
    requireAdministrator(context);
    return { isElsewhere: (await laterMark(context)) !== undefined };
  },

  async stayHere(context) {
    requireAdministrator(context);
    return askPanel(context, "server", { op: "stayHere", mark: await laterMark(context) });
  },
};

/** The newest mark that this PC's shop has elsewhere, as counters have told or as another server shows it. */
async function laterMark(context: HostContext): Promise<string | undefined> {
  const { isPaired, link, state } = counterOf(context);
  if (!isPaired || !link.isOwnServer) return undefined;
  const { mark, here } = await askPanel(context, "server", { op: "elsewhere" });
  const servers = await Promise.all(
    (await announcedAddresses()).map((url) => serverOfShop(url, state?.shop).catch(() => undefined)),
  );
  return [mark, ...servers.map((server) => server?.restored)]
    .filter((each = "") => canBeMark(each, context.clock()) && isLater(each, here))
    .reduce((one, other) => (isLater(other, one) ? other : one), undefined);
}
