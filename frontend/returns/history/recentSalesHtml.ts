/*
 * Builds one complete HTML page that lists a day's sales in a table and opens the print dialog as
 * soon as it has loaded. The rows and their total come ready made, so nothing is filtered, sorted
 * or summed here. Texts pass through escapeHtml on their way into the markup, since customer and
 * shop names are free text.
 */
import { escapeHtml } from "../../../shared/escapeHtml";
import { saleStatus } from "../../../shared/sale/saleStatus";
import { formatTime } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { customerText, type RecentSaleRow } from "./recentSaleRows";

const STYLE = `
  @page { size: A4 portrait; margin: 12mm; }
  body { margin: 0; color: #1e293b; font: 12px Arial, sans-serif; }
  h1 { margin: 0; font-size: 20px; }
  table { width: 100%; border-collapse: collapse; }
  th, td { padding: 6px; border: 1px solid #cbd5e1; text-align: left; overflow-wrap: anywhere; }
  thead { display: table-header-group; }
  tr { break-inside: avoid; }
  .total { margin-top: 16px; font-size: 16px; font-weight: 700; text-align: right; }`;

/**
 * `total` is printed as given and not checked against the rows, so the caller must work out both
 * from the same sales.
 */
interface Contents {
  shopName: string;
  day: string;
  rows: readonly RecentSaleRow[];
  total: number;
}

/** The day's sales as A4 sheets that print themselves; the table's head stands on each. */
export function recentSalesHtml({ shopName, day, rows, total }: Contents): string {
  // Escapes each text itself, so callers hand over plain text. Text that was escaped before would
  // show its entities on paper.
  const cells = (tag: "th" | "td", texts: readonly string[]) =>
    `<tr>${texts.map((text) => `<${tag}>${escapeHtml(text)}</${tag}>`).join("")}</tr>`;
  // The amount is what is left after returns, not the billed total.
  const lines = rows.map((row) => {
    const { id, time, paymentMethod } = row.sale;
    return cells("td", [
      id,
      customerText(row),
      formatTime(time),
      rupees(row.netTotal),
      paymentMethod || "Cash",
      saleStatus(row.sale).label,
    ]);
  });
  return `<!doctype html><html><head><meta charset="utf-8"><title>Recent Sales</title><style>${STYLE}</style></head><body>
<h1>${escapeHtml(shopName)} - Recent Sales</h1>
<p>${escapeHtml(day)}</p>
<table><thead>${cells("th", ["Invoice", "Customer", "Time", "Amount", "Payment", "Status"])}</thead>
<tbody>${lines.join("\n")}</tbody></table>
<p class="total">Net total: ${rupees(total)}</p>
<script>addEventListener("load", () => print())</script>
</body></html>`;
}
