import type { ReportPeriod } from "../../shared/reports/reportFile";

/** Why nothing can be said of a period; empty where something can. */
export const periodProblem = ({ from, to }: ReportPeriod): string =>
  from && to && from > to ? "Start date must be on or before end date." : "";
