import type { ShownActivity } from "../../../shared/bridge/activityMethods";
import { formatDateTime } from "../../core/text/format";
import { serializeCSV } from "../../printing";
import { activityDetails, entityLabel, humanLabel } from "./activityText";

const HEADER = ["Time", "User", "Role", "Action", "Record", "Changes"];
const COUNTER = "Counter";

/** The activity log as a spreadsheet file. Only a shop of several PCs has counters to name. */
export function activityCsv(entries: readonly ShownActivity[]): string {
  const hasCounters = entries.some(({ counter }) => counter);
  const rows = [HEADER, ...entries.map((entry) => cells(entry).map(unlikeFormula))];
  const counters = [COUNTER, ...entries.map(({ counter }) => unlikeFormula(counter))];
  return serializeCSV(hasCounters ? rows.map((row, place) => [...row, counters[place] ?? ""]) : rows);
}

function cells(entry: ShownActivity): string[] {
  const changes = activityDetails(entry).map(({ field, before, after }) => `${field}: ${before} -> ${after}`);
  return [
    formatDateTime(entry.createdAt),
    entry.userName,
    entry.userRole,
    humanLabel(entry.action),
    entityLabel(entry),
    changes.join("; "),
  ];
}

/** A spreadsheet would run a text that begins like a formula. */
function unlikeFormula(text: string | null | undefined): string {
  return (text ?? "").replace(/^(?=[=+@-])/, "'");
}
