import { escapeHtml } from "../../../../shared/escapeHtml";
import { baseAt, countAt, placesOf, signed } from "../../../../shared/events/stockAuditEntries";
import type { StockAuditSession } from "../../../../shared/records/stock";
import { formatDate } from "../../../core/text/format";
import { variantHeader, variantText } from "../../rules/variantText";
import { placeName, scopeInfo } from "../auditScopes";
import type { CountedRow } from "../counting/countProgress";
import { resultText } from "../counting/countResult";

const STYLE = `
  body { margin: 0; padding: 16px; font: 12px Arial, sans-serif }
  h1 { font-size: 16px }
  p { color: #64748b }
  table { width: 100%; border-collapse: collapse }
  thead { display: table-header-group }
  tr { break-inside: avoid }
  th, td { padding: 6px 8px; border: 1px solid #e2e8f0; text-align: left }
  th { background: #f8fafc; font-size: 11px; font-weight: 600; text-transform: uppercase }
`;

type Cell = string | number;

interface Column {
  title: string;
  cell(row: CountedRow): Cell;
}

interface Shown {
  /** The name of the godown. */
  godown: string;
  /** Nobody is to see what should be there. */
  isBlind: boolean;
}

/** An audit as a page that prints itself, with every item of the catalogue. */
export function auditReportHtml(audit: StockAuditSession, rows: readonly CountedRow[], shown: Shown): string {
  const { scope, name, ref, createdAt, createdBy } = audit;
  const { title, keeping, counting } = scopeInfo(scope, shown.godown);
  const columns = reportColumns(audit, shown);
  const heads = [...columns.map(({ title }) => title), "Difference", "Status"];
  const line = (row: CountedRow) =>
    `<tr>${columns.map(({ cell }) => `<td>${escapeHtml(cell(row))}</td>`).join("")}${resultCells(row)}</tr>`;
  return `<!doctype html>
<html lang="en">
<head><meta charset="utf-8"><title>Audit Report — ${escapeHtml(name)}</title><style>${STYLE}</style></head>
<body>
<h1>Stock Audit Report — ${escapeHtml(name)}</h1>
<p>Ref: ${escapeHtml(ref)} | Date: ${formatDate(createdAt)} | Created by: ${escapeHtml(createdBy)}</p>
<p>Counted: <b>${escapeHtml(title)}.</b> ${escapeHtml(scope ? keeping : counting)}</p>
<table>
<thead><tr>${heads.map((head) => `<th>${escapeHtml(head)}</th>`).join("")}</tr></thead>
<tbody>${rows.map(line).join("\n")}</tbody>
</table>
<script>addEventListener("load", () => print())</script>
</body>
</html>`;
}

function reportColumns({ scope }: StockAuditSession, { godown, isBlind }: Shown): Column[] {
  const total: Column[] = [
    { title: "System Stock (total)", cell: ({ entry }) => (isBlind ? "—" : entry.systemStock) },
    { title: "Physical Count (total)", cell: ({ entry }) => entry.physicalCount ?? "—" },
  ];
  const places = placesOf(scope).flatMap((place): Column[] => {
    const name = placeName(place, godown);
    const count = { title: `${name} count`, cell: ({ entry }: CountedRow) => countAt(entry, place) ?? "—" };
    return isBlind ? [count] : [{ title: `${name} system`, cell: ({ shown }) => baseAt(shown, place) ?? "—" }, count];
  });
  return [
    { title: "Barcode", cell: ({ item }) => item.sku },
    { title: "Product", cell: ({ item }) => item.name },
    { title: variantHeader(), cell: ({ item }) => variantText(item) },
    { title: "Category", cell: ({ item }) => item.category },
    ...(scope ? places : total),
  ];
}

function resultCells(row: CountedRow): string {
  const { difference } = row;
  const text = difference === null ? "N/A" : signed(difference);
  return `<td style="color:${colour(difference)}">${text}</td><td>${resultText(row)}</td>`;
}

function colour(difference: number | null): string {
  if (difference === null) return "#d97706";
  if (difference === 0) return "#059669";
  return difference < 0 ? "#dc2626" : "#2563eb";
}
