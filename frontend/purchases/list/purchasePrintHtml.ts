/*
 * Builds one purchase as a complete HTML document in a string: shop, facts, a table of the lines
 * and the total, with its style and a script that calls for printing. Names and other free text go
 * through escapeHtml on their way into the markup, mostly by way of the small helpers inside the
 * function.
 */
import { escapeHtml } from "../../../shared/escapeHtml";
import { lineCost, unitCost } from "../../../shared/events/purchaseCost";
import { purchaseNumber } from "../../../shared/events/purchaseNumber";
import { grouped } from "../../../shared/money/grouped";
import type { Purchase } from "../../../shared/records/purchase";
import { APP_NAME } from "../../core/look/appName";
import type { ShopProfile } from "../../core/settings";
import { formatDate } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";

/**
 * The header group repeats the column titles on each printed page, and `break-inside` keeps a row
 * from being split between two. `nth-child(n + 4)` aligns the fourth column and those after it to
 * the right: quantity, unit cost and amount. Moving a column means changing this too.
 */
const STYLE = `
  @page { size: A4; margin: 12mm }
  body { max-width: 900px; margin: 0 auto; font: 12px 'Segoe UI', Arial, sans-serif; color: #000 }
  h1 { margin: 0; font-size: 20px }
  h2 { margin: 14px 0 6px; font-size: 15px }
  p { margin: 2px 0 }
  .facts { display: flex; flex-wrap: wrap; gap: 4px 24px; margin-bottom: 12px }
  table { width: 100%; table-layout: fixed; border-collapse: collapse }
  thead { display: table-header-group }
  tr { break-inside: avoid }
  th, td { padding: 5px 6px; border: 1px solid #b6c2d1; text-align: left; vertical-align: top; overflow-wrap: anywhere }
  th { background: #e2e8f0 }
  :is(th, td):nth-child(n + 4) { text-align: right; font-variant-numeric: tabular-nums }
  .total { width: max-content; margin: 12px 0 0 auto; padding-top: 6px; border-top: 2px solid #000; font-weight: 700 }
`;

/**
 * Titles with their widths in percent, which add up to 100. The cells in `row` have to follow the
 * same order.
 */
const COLUMNS = [
  ["#", 6],
  ["Item", 36],
  ["Barcode", 19],
  ["Quantity", 11],
  ["Unit Cost", 14],
  ["Amount", 14],
] as const;

/** A purchase as a page that prints itself. */
export function purchasePrintHtml(purchase: Purchase, shop: Pick<ShopProfile, "name" | "address" | "phone">): string {
  const number = escapeHtml(purchaseNumber(purchase.invoice));
  // An empty address or phone gives no paragraph at all instead of a blank one.
  const line = (text: string) => (text ? `<p>${escapeHtml(text)}</p>` : "");
  const fact = (label: string, text: string) => `<span>${label} ${escapeHtml(text)}</span>`;
  // `map` passes the index as the second argument, so the first line, at place 0, is numbered 1.
  // Cells are escaped after formatting, so a name such as "A<B" is printed as it is written.
  const row = (line: Purchase["items"][number], place: number) =>
    `<tr>${[place + 1, line.name, line.sku, grouped(line.qty), rupees(unitCost(line), 4), rupees(lineCost(line))]
      .map((cell) => `<td>${escapeHtml(cell)}</td>`)
      .join("")}</tr>`;
  // Printing waits for the load event, when the page is complete. A shop without a name is headed
  // by the app's name.
  return `<!doctype html>
<html lang="en">
<head><meta charset="utf-8"><title>Purchase ${number}</title><style>${STYLE}</style></head>
<body>
<h1>${escapeHtml(shop.name || APP_NAME)}</h1>
${line(shop.address)}${line(shop.phone)}
<h2>Purchase # ${number}</h2>
<div class="facts">
${fact("Supplier:", purchase.supplier)}
${fact("Date:", formatDate(purchase.date))}
${purchase.supplierInvoice ? fact("Supplier Invoice:", purchase.supplierInvoice) : ""}
${fact("Payment Mode:", purchase.paymentMode)}
<b>Status: ${escapeHtml(purchase.status)}</b>
</div>
<table>
<colgroup>${COLUMNS.map(([, width]) => `<col style="width:${width}%">`).join("")}</colgroup>
<thead><tr>${COLUMNS.map(([title]) => `<th>${title}</th>`).join("")}</tr></thead>
<tbody>${purchase.items.map(row).join("\n")}</tbody>
</table>
<p class="total">Total Cost ${rupees(purchase.totalCost)}</p>
<script>addEventListener("load", () => print())</script>
</body>
</html>`;
}
