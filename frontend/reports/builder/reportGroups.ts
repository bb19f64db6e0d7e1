/*
 * Sorts the reports into the groups that the builder shows as tabs, and words the period that
 * stands over a report on screen and on paper. Everything is derived from `REPORT_OPTIONS`, so a
 * report added there turns up here by itself.
 */
import { localDay } from "../../../shared/day/businessDay";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { PRESENT_REPORTS, REPORT_OPTIONS, type ReportOption } from "../../../shared/reports/reportOptions";

export type ReportGroup = ReportOption["group"];

/**
 * A set keeps the order of first appearance, so the tabs follow the order of the options.
 */
export const REPORT_GROUPS: readonly ReportGroup[] = [...new Set(REPORT_OPTIONS.map(({ group }) => group))];

export const reportsOf = (group: ReportGroup): readonly ReportOption[] =>
  REPORT_OPTIONS.filter((option) => option.group === group);

/** What there is to know before these reports are read. */
export const GROUP_NOTES: Partial<Record<ReportGroup, string>> = {
  Products:
    "Rankings use net quantity (sold minus returns) in the selected period. Least selling includes products with sales; unsold lists current products with no sales in that period. Cashier filters also apply to unsold items. Gross profit excludes tax, overheads and installment markup. Last sale refers to this period; stock is current. Check the unit when comparing quantities.",
  "Rate List":
    "Search below by product name, such as ghee, then Print / PDF to print matching products and current retail rates. Rates include item discounts; availability is shown without purchase costs.",
};

/**
 * Reports on the present state name today instead of the chosen period. For others an open end
 * gets a word: from "" to "2024-03-31" reads "Beginning to 2024-03-31".
 */
export function periodText(name: ReportOption["name"], { from, to }: ReportPeriod): string {
  return PRESENT_REPORTS.has(name)
    ? `Current records of ${localDay(new Date())}`
    : `${from || "Beginning"} to ${to || "Latest"}`;
}
