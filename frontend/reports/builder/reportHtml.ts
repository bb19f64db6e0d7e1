import { escapeHtml } from "../../../shared/escapeHtml";
import type { ReportCell } from "../../../shared/reports/reportFile";

const STYLE = `
  @page { size: A4 landscape; margin: 12mm; }
  body { margin: 0; color: #1e293b; font: 12px Arial, sans-serif; }
  h1 { margin: 0; font-size: 18px; }
  table { width: 100%; border-collapse: collapse; }
  th, td { padding: 5px; border: 1px solid #cbd5e1; text-align: left; overflow-wrap: anywhere; }
  th { background: #e2e8f0; }
  thead { display: table-header-group; }
  tr { break-inside: avoid; }`;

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
  const cells = (tag: "th" | "td", row: readonly ReportCell[]) =>
    `<tr>${row.map((cell) => `<${tag}>${escapeHtml(cell)}</${tag}>`).join("")}</tr>`;
  const about = `${period} · ${rows.length} records${search && ` · Search: ${search}`}`;
  return `<!doctype html><html><head><meta charset="utf-8"><title>${escapeHtml(name)}</title><style>${STYLE}</style></head><body>
<h1>${escapeHtml(shopName)} — ${escapeHtml(name)}</h1>
<p>${escapeHtml(about)}</p>
<table><thead>${cells("th", titles)}</thead>
<tbody>${rows.map((row) => cells("td", row)).join("\n")}</tbody></table>
<script>addEventListener("load", () => print())</script>
</body></html>`;
}
