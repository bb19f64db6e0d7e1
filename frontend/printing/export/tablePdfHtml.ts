import { escapeHtml } from "../../../shared/escapeHtml";
import { receiptUrduFontCss } from "../urduFont";

const STYLE = `
  @page { size: A4 landscape; margin: 12mm }
  body { margin: 0; font: 11px Arial, 'Receipt Urdu', sans-serif }
  h1 { margin: 0; font-size: 20px }
  p { margin: 4px 0 12px }
  table { width: 100%; table-layout: fixed; border-collapse: collapse }
  th, td { padding: 6px; border: 1px solid #b6c2d1; text-align: start; vertical-align: top;
    overflow-wrap: anywhere; white-space: pre-wrap; line-height: 1.8 }
  th { background: #e2e8f0 }
  thead { display: table-header-group }
  tr { break-inside: avoid }
  tbody tr:nth-child(even) { background: #f8fafc }
`;

/** A table on sheets of A4. Its first row has the headings. Each cell runs in the direction of its own text. */
export function tablePdfHtml(
  title: string,
  [headings = [], ...rows]: readonly (readonly string[])[],
  shop: string,
): string {
  const cells = (row: readonly string[], tag: "th" | "td") =>
    `<tr>${row.map((cell) => `<${tag} dir="auto">${escapeHtml(cell)}</${tag}>`).join("")}</tr>`;
  return `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'; font-src data:">
<title>${escapeHtml(title)}</title>
<style>${receiptUrduFontCss}${STYLE}</style>
</head>
<body>
<h1 dir="auto">${escapeHtml(shop)}</h1>
<p dir="auto">${escapeHtml(title)} | ${rows.length} records</p>
<table>
<thead>${cells(headings, "th")}</thead>
<tbody>${rows.map((row) => cells(row, "td")).join("\n")}</tbody>
</table>
</body>
</html>`;
}
