import type { ChannelName, Pushes } from "../../shared/bridge";
import { activityMethods } from "../access/activityQueries";
import { recoveryMethods } from "../access/recovery";
import { sessionMethods } from "../access/session";
import { fbrMethods, storeMethods } from "../database/storeChannel";
import { shopPcMethods } from "../desktop/shopPcMethods";
import { printMethods } from "../printing/printMethods";
import { reportMethods } from "../reports/reportMethods";
import { counterMethods } from "../server/counterChannel";
import { updateMethods } from "../updates/updateMethods";
import { whatsAppMethods } from "../whatsapp/whatsAppMethods";
import { joinMethods, type Methods } from "./joinMethods";

/** Everything the host serves: each area's methods, joined by channel. */
export const channels: Record<ChannelName, Methods> = {
  posData: joinMethods(storeMethods),
  posDesktop: joinMethods(
    sessionMethods,
    recoveryMethods,
    activityMethods,
    updateMethods,
    shopPcMethods,
    printMethods,
    reportMethods,
    whatsAppMethods,
  ),
  posCounter: joinMethods(counterMethods),
  posImporter: joinMethods(),
  posFbr: joinMethods(fbrMethods),
};

/** What the host says without being asked. */
export const pushes: (keyof Pushes)[] = [
  "posData.onExternalChange",
  "posDesktop.onUpdateState",
  "posDesktop.onPosBannerChanged",
];
