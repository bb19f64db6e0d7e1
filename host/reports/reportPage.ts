/*
 * Turns a report's blocks into one complete HTML page with its styles inside. Paper and picture
 * share the markup and the basic style, and differ only in the rules that `reportPage` appends
 * last. Text from the report is escaped where it enters the markup: headings and notes directly,
 * table cells in `rowHtml`.
 */
import { escapeHtml } from "../../shared/escapeHtml";
import { NEW_PART, type ReportBlock } from "./reportBlocks";
import type { ReportedDay } from "./reportedDay";
import { daysText, headingLines } from "./reportText";

/** How wide the picture for a phone is, in its own pixels. */
export const PICTURE_WIDTH = 400;

/**
 * Cells after the first are figures: right-aligned and unbroken. In a wide block the second column
 * holds words instead, so the more specific `.wide` rule lets it wrap and aligns it left again.
 */
const STYLE = `
  * { box-sizing: border-box; margin: 0 }
  body { font: 12px/1.45 "Segoe UI", Inter, Roboto, sans-serif, "Noto Nastaliq Urdu"; color: #172033; background: #fff }
  header { padding-bottom: 10px; border-bottom: 2px solid #172033 }
  h1 { font-size: 20px; line-height: 1.25; text-align: left; overflow-wrap: anywhere }
  h2 { font-size: 12px; margin-bottom: 4px; padding-bottom: 3px; border-bottom: 1px solid #d5dae3 }
  section { padding-top: 14px; break-inside: avoid }
  section.wide { break-inside: auto }
  p { color: #5b6578 }
  table { width: 100%; border-collapse: collapse; font-variant-numeric: tabular-nums }
  th { font-weight: 500; color: #5b6578 }
  th, td { padding: 2px 0; text-align: left; vertical-align: top }
  td:first-child { overflow-wrap: anywhere }
  tr { break-inside: avoid }
  tr > * + * { padding-left: 10px; text-align: right; white-space: nowrap }
  .wide tr > :first-child { width: 24% }
  .wide tr > :nth-child(2) { text-align: left; white-space: normal }
  table + table { margin-top: 6px }
  td:last-child { font-weight: 600 }
  .part td { color: #5b6578 }
  .part td:first-child { padding-left: 12px }
`;
/**
 * Blocks flow in two columns, and a wide one spans both.
 */
const ON_PAPER = `@page { size: A4; margin: 14mm } .blocks { columns: 2; column-gap: 10mm } .wide { column-span: all }`;
/**
 * This wins over the 12px of the basic style only because it comes later in the page; the
 * selectors weigh the same.
 */
const AS_PICTURE = `body { padding: 16px; font-size: 14px }`;

/** The report on paper. */
export const reportPaper = (day: ReportedDay, blocks: readonly ReportBlock[]) => reportPage(day, blocks, ON_PAPER);

/** The report as a small picture for a phone. */
export const reportPicture = (day: ReportedDay, blocks: readonly ReportBlock[]) => reportPage(day, blocks, AS_PICTURE);

function reportPage(day: ReportedDay, blocks: readonly ReportBlock[], style: string): string {
  const title = `Day Close ${day.to}`;
  const heading = [daysText(day), ...headingLines(day)].map((line) => `<p>${escapeHtml(line)}</p>`).join("");
  // `dir="auto"` takes the direction of writing from the shop's own name, so one in Urdu reads
  // from right to left.
  return `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>${escapeHtml(title)}</title>
<style>${STYLE}${style}</style></head><body>
<header><h1 dir="auto">${escapeHtml(day.shop || "Day Close")}</h1>${heading}</header>
<main class="blocks">${blocks.map(blockHtml).join("")}</main></body></html>`;
}

function blockHtml({ title, lines, table, note, isWide }: ReportBlock): string {
  // A row whose label is exactly `NEW_PART` is set in and greyed, as a part of the figure above
  // it.
  const factHtml = (line: readonly string[]) => rowHtml(line, "td", line[0] === NEW_PART ? ' class="part"' : "");
  const facts = lines.length > 0 ? `<table>${lines.map(factHtml).join("")}</table>` : "";
  // Without rows the column titles are dropped, too. The arrow around `rowHtml` matters: passed to
  // `map` directly, it would get the row's position as its `tag`.
  const list = table?.rows.length
    ? `<table><thead>${rowHtml(table.titles, "th")}</thead><tbody>${table.rows.map((row) => rowHtml(row)).join("")}</tbody></table>`
    : "";
  const words = note ? `<p>${escapeHtml(note)}</p>` : "";
  return `<section${isWide ? ' class="wide"' : ""}><h2>${escapeHtml(title)}</h2>${facts}${list}${words}</section>`;
}

/**
 * `tag` and `attributes` go into the markup unescaped, so they must stay fixed words of this
 * module and never hold text from a report.
 */
const rowHtml = (cells: readonly string[], tag = "td", attributes = "") =>
  `<tr${attributes}>${cells.map((cell) => `<${tag}>${escapeHtml(onOneLine(cell))}</${tag}>`).join("")}</tr>`;

/** Breaks a narrow column between two moments, and not within "6 Jan, 2:08 pm". */
const onOneLine = (text: string) =>
  text.replace(/\d+ \w+, \d+:\d+ [ap]m/g, (moment) => moment.replaceAll(" ", "\u00a0"));
