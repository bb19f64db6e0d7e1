import { resumeSending } from "./access/supportRequests";
import type { HostContext, MainWindow, PushToScreens } from "./context";
import { openShopDatabase } from "./database/open";
import { createDesktop } from "./desktop";
import type { Log } from "./log";
import { prepareFirstPage } from "./printing/prepareFirstPage";
import { keepReportsGoing } from "./reports/sendReports";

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
  resumeSending(context).catch((error) => log.error("The request to the support team could not be sent.", error));
  const callOffFirstPage = prepareFirstPage(context);
  const finishReports = keepReportsGoing(context);
  return {
    context,
    async close(): Promise<void> {
      callOffFirstPage();
      await finishReports();
      await desktop.pages.close();
      database.close();
    },
  };
}
