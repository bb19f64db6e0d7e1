import { escapeHtml } from "../../../shared/escapeHtml";
import { receiptUrduFontCss } from "../urduFont";
import { SHEET_STYLE, sheetTables } from "./sheetTables";

const STYLE = `${SHEET_STYLE}
  body { margin: 0; font: 11px Arial, 'Receipt Urdu', sans-serif }
  h1 { margin: 0; font-size: 20px }
  p { margin: 4px 0 12px }
  th, td { line-height: 1.8 }
  td:not(.whole) { white-space: pre-wrap }
  tbody tr:nth-child(even) { background: #f8fafc }
`;

/** A table on sheets of A4. Its first row has the headings. Each cell runs in the direction of its own text. */
export function tablePdfHtml(
  title: string,
  [headings = [], ...rows]: readonly (readonly string[])[],
  shop: string,
): string {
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
${sheetTables(headings, rows, 11)}
</body>
</html>`;
}
