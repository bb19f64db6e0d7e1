import { keepBackupsGoing } from "./backup/keepBackupsGoing";
import { readShopAhead } from "./bridge/store/shopLoad";
import type { HostContext, MainWindow, PushToScreens } from "./context";
import { keepCounterGoing } from "./counter/keepCounterGoing";
import { openShopDatabase } from "./database/open";
import { createDesktop } from "./desktop";
import { keepImportsGoing } from "./import/keepImportsGoing";
import type { Log } from "./log";
import { prepareFirstPage } from "./printing/prepareFirstPage";
import { isToChange } from "./putAside";
import { endFigures } from "./reports/figureThread";
import { keepReportsGoing } from "./reports/sendReports";
import { keepShopServerGoing } from "./serverPc/keepShopServerGoing";
import { resumeSending } from "./signIn/supportRequests";
import { installAtEnd } from "./updates/updateMethods";

export type Shop = ReturnType<typeof openShop>;

/** Opens everything that the host's methods work with. What an area must start or end with the host stands here. */
export function openShop(dataFolder: string, log: Log, mainWindow: MainWindow, push: PushToScreens) {
  const clock = Date.now;
  const desktop = createDesktop();
  const database = openShopDatabase(dataFolder, { clock, secrets: desktop.secrets });
  const context: HostContext = {
    database,
    session: { user: null, pendingAccountId: null },
    clock,
    desktop,
    mainWindow,
    dataFolder,
    log,
    push,
  };
  // First of all, so that nobody sees half of an import.
  const endImports = keepImportsGoing(database, context);
  resumeSending(context).catch((error) => log.error("The request to the support team could not be sent.", error));
  const callOffFirstPage = prepareFirstPage(context);
  const finishReports = keepReportsGoing(context);
  const endBackups = keepBackupsGoing(context);
  const shopServer = keepShopServerGoing(context);
  const endCounter = keepCounterGoing(context);
  readShopAhead(context);
  return {
    context,
    connectedCounters: shopServer.connectedCounters,
    async close(): Promise<void> {
      callOffFirstPage();
      await endImports();
      endBackups();
      await finishReports();
      await endCounter();
      await shopServer.close();
      await desktop.pages.close();
      // The shop goes on at once then, and may not be closed before the evening.
      if (!isToChange(dataFolder)) await installAtEnd();
      await endFigures(database);
      database.close();
    },
  };
}
