import { momentText } from "../../shared/day/dateText";
import type { ReportBlock } from "./reportBlocks";
import type { ReportedDay } from "./reportedDay";

const dayFormat = new Intl.DateTimeFormat("en-GB", {
  weekday: "short",
  day: "numeric",
  month: "short",
  year: "numeric",
});

const dayText = (date: string) => dayFormat.format(new Date(`${date}T00:00:00`));

/** "Sat, 14 Mar 2026", or the first and the last day. */
export function daysText({ from, to }: Pick<ReportedDay, "from" | "to">): string {
  return from < to ? `${dayText(from)} to ${dayText(to)}` : dayText(to);
}

/** Who has closed the day, and when; empty when it is not known here. */
export function closedText({ close }: Pick<ReportedDay, "close">): string {
  const closedAt = close?.closedAt ?? "";
  if (Number.isNaN(Date.parse(closedAt))) return "";
  // "9:07 PM", as the bills below have it.
  const moment = momentText(closedAt).replace(/[ap]m$/, (half) => half.toUpperCase());
  return `Closed by ${close?.user || "Unknown"}, ${moment}`;
}

/** What stands above a report besides the shop and the days. */
export function headingLines(day: ReportedDay): string[] {
  const reason = day.isStillToCome ? `Sold after the day was counted, so it counts for ${dayText(day.to)}.` : "";
  return [reason, closedText(day)].filter(Boolean);
}

/** The report as the plain text of an e-mail, which reads well on any phone. */
export function reportText(day: ReportedDay, blocks: readonly ReportBlock[]): string {
  const heading = [`${day.shop || "Day Close"}: ${daysText(day)}`, ...headingLines(day)].join("\n");
  return `${[heading, ...blocks.map(blockText)].join("\n\n")}\n`;
}

function blockText({ title, lines, table, note }: ReportBlock): string {
  const rows = table?.rows.map((row) => rowText(row, table.titles)) ?? [];
  const facts = lines.map(([label, value]) => `${label}: ${value}`);
  return [title.toUpperCase(), ...facts, ...rows, ...(note ? [note] : [])].join("\n");
}

/** Several figures say what they are. */
function rowText([first, ...figures]: readonly string[], [, ...titles]: readonly string[]): string {
  const named = figures.map((figure, place) => `${titles[place]} ${figure}`);
  return `- ${first}: ${(figures.length > 1 ? named : figures).join(", ")}`;
}
