import { reportBlocks } from "../../../host/reports/reportBlocks";
import { readReportedDay } from "../../../host/reports/reportedDay";
import { reportText } from "../../../host/reports/reportText";
import { sectionsWhere } from "../../../shared/reports/reportSections";
import type { RealShop } from "../../core/testing/realShop";

/** What the owner reads of a day in her mail, with every section. */
export function mailedDay({ database }: RealShop, date: string): string {
  const day = readReportedDay({ database, clock: Date.now }, { date });
  const everything = sectionsWhere(() => true);
  return reportText(day, reportBlocks(day, everything));
}
