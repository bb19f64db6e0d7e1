/**
 * Wraps the markup of a staff paper into a complete HTML page with its own styles, so that it
 * needs no other file to be shown or printed. The ledger's rules go by the place of a column: only
 * the second one, the description, may wrap, and from the third on the text is right-aligned, so
 * moving columns means changing these rules too. On paper the button disappears, a table's head
 * repeats on each page and rows aren't split.
 */
const STYLE = `
  body { margin: 30px; color: #000; font-family: Arial, sans-serif }
  h1 { margin: 0; font-size: 20px; text-align: center; overflow-wrap: anywhere }
  table { width: 100%; margin-top: 16px; border-collapse: collapse; font-size: 13px; font-variant-numeric: tabular-nums }
  th, td { padding: 6px 8px; border: 1px solid #ccc; text-align: left; overflow-wrap: anywhere }
  th { background: #f3f4f6; font-weight: 600; print-color-adjust: exact }
  thead { display: table-header-group }
  tr { break-inside: avoid }
  .month { margin: 4px 0 0; color: #666; font-size: 13px; text-align: center }
  .facts, .earnings { table-layout: fixed }
  .net td { background: #dbeafe; font-weight: 700; print-color-adjust: exact }
  .signatures { display: flex; justify-content: space-between; gap: 24px; margin: 56px 0 0; font-size: 13px }
  .ledger td:not(:nth-child(2)) { white-space: nowrap }
  .ledger :is(th, td):nth-child(n + 3) { text-align: right }
  .credit { color: #15803d }
  .debit { color: #b91c1c }
  .balance { font-weight: 600 }
  .print { text-align: center; margin: 24px 0 0 }
  .print button { padding: 8px 20px; font: inherit; cursor: pointer }
  @media print { .print { display: none } }
`;

/** A page of the staff papers, with the button that prints it. `content` is markup: its texts are escaped. */
export function staffDocument(title: string, content: string): string {
  // The title goes in unescaped as well, so it has to be fixed text or escaped by the caller.
  return `<!doctype html>
<html lang="en">
<head><meta charset="utf-8"><title>${title}</title><style>${STYLE}</style></head>
<body>
${content}
<p class="print"><button type="button" onclick="print()">\u{1F5A8}\u{FE0F} Print</button></p>
</body>
</html>`;
}
