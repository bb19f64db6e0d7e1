import type { ReportAsked } from "../../../shared/bridge/figureMethods";
import { getShopProfile } from "../../core/settings";
import { openHtmlWindow } from "../../printing";
import { reportOnPaper } from "../figures/exportReport";
import { reportHtml } from "./reportHtml";

/** Opens a report for printing, with all rows that its search leaves. */
export async function printReport(asked: ReportAsked, period: string): Promise<void> {
  const { name, search = "" } = asked;
  const { rows } = await reportOnPaper(asked);
  await openHtmlWindow(reportHtml({ shopName: getShopProfile().name, name, period, search, rows }), name);
}
