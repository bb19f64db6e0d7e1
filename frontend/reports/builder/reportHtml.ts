/*
 * Builds the whole print page as one string; its script opens the print dialog once the page has
 * loaded.
 */
import { escapeHtml } from "../../../shared/escapeHtml";
import type { ReportCell } from "../../../shared/reports/reportFile";
import { SHEET_STYLE, sheetTables } from "../../printing";

const STYLE = `${SHEET_STYLE}
  body { margin: 0; color: #1e293b; font: 12px Arial, sans-serif }
  h1 { margin: 0; font-size: 18px }
`;

/**
 * These texts come in unescaped: they are escaped where they enter the page, so escaping them
 * before would show the entities.
 */
interface Contents {
  shopName: string;
  name: string;
  period: string;
  search: string;
  /** The first row holds the titles. */
  rows: readonly (readonly ReportCell[])[];
}

/** A report as A4 sheets that print themselves; the table's head stands on each. */
export function reportHtml({ shopName, name, period, search, rows: [titles = [], ...rows] }: Contents): string {
  // The titles are already split off, so 41 rows passed in read "40 records".
  const about = `${period} · ${rows.length} records${search && ` · Search: ${search}`}`;
  return `<!doctype html><html><head><meta charset="utf-8"><title>${escapeHtml(name)}</title><style>${STYLE}</style></head><body>
<h1>${escapeHtml(shopName)} — ${escapeHtml(name)}</h1>
<p>${escapeHtml(about)}</p>
${sheetTables(titles.map(String), rows, 12)}
<script>addEventListener("load", () => print())</script>
</body></html>`;
}
