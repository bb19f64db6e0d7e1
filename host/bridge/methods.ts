import type { ChannelName, Pushes } from "../../shared/bridge";
import { activityMethods } from "../access/activityMethods";
import { backupMethods, compactionMethods } from "../backup/backupMethods";
import { driveMethods } from "../backup/drive/driveMethods";
import { counterMethods } from "../counter/counterMethods";
import { importerMethods } from "../import/importerMethods";
import { printMethods } from "../printing/printMethods";
import { figureMethods } from "../reports/figureMethods";
import { reportMethods } from "../reports/reportMethods";
import { shopServerMethods } from "../serverPc/shopServerMethods";
import { recoveryMethods } from "../signIn/recovery";
import { sessionMethods } from "../signIn/session";
import { updateMethods } from "../updates/updateMethods";
import { whatsAppMethods } from "../whatsapp/whatsAppMethods";
import { joinMethods, type Methods } from "./joinMethods";
import { shopPcMethods } from "./shopPcMethods";
import { fbrMethods, storeMethods } from "./store/storeChannel";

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
    figureMethods,
    whatsAppMethods,
    backupMethods,
    driveMethods,
    compactionMethods,
  ),
  posCounter: joinMethods(counterMethods, shopServerMethods),
  posImporter: joinMethods(importerMethods),
  posFbr: joinMethods(fbrMethods),
};

/** What the host says without being asked. */
export const pushes: (keyof Pushes)[] = [
  "posData.onExternalChange",
  "posData.onRowsFromElsewhere",
  "posDesktop.onUpdateState",
  "posDesktop.onPosBannerChanged",
  "posDesktop.onBackupProgress",
  "posDesktop.onCompactProgress",
  "posImporter.subscribe",
  "posCounter.onSessionChanged",
];
