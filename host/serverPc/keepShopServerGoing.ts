import type { HostContext } from "../context";
import { counterOf } from "../counter/counter";
import { askPanel, endProgram, serverFolder, startProgram } from "../shopServer/program/askProgram";
import { isService } from "../shopServer/service/windowsService";
import { isServerPc } from "../shopServer/upgradeState";
import { applyDueRates } from "./plannedRates";
import { sendChangedSettings } from "./sendSettings";

/** How often the shop's name, logo and the like are looked at again, and whether planned rates are due. */
const SHARE_PAUSE = 30_000;

/**
 * On the server PC the shop server starts and ends with the shop, unless Windows runs it as a service. `connectedCounters`
 * says how many other PCs would stand still without the shop.
 */
export function keepShopServerGoing(context: HostContext) {
  const { pairing } = counterOf(context);
  if (pairing.kept.wasServer) void counterOf(context).retireServer();
  else if (isServerPc(context)) {
    startProgram(context)
      .then(
        () => applyDueRates(context),
        (error) => context.log.error("The shop server could not be started.", error),
      )
      .catch(() => undefined);
  }
  const share = async () => {
    if (!isServerPc(context)) return;
    await sendChangedSettings(context);
    // What keeps them from being applied, the screens say to an administrator.
    await applyDueRates(context);
  };
  const sharing = setInterval(() => void share().catch(() => undefined), SHARE_PAUSE);
  sharing.unref();

  return {
    async connectedCounters(): Promise<number> {
      if (!isServerPc(context) || isService(serverFolder(context))) return 0;
      return (await askPanel(context, "server", { op: "connected" }).catch(() => ({ connected: 0 }))).connected;
    },
    close(): Promise<void> {
      clearInterval(sharing);
      return endProgram(context);
    },
  };
}
