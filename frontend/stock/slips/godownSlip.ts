import { escapeHtml } from "../../../shared/escapeHtml";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import { detailsTable, namedMarkup, quantityText, slipPage, slipTime, urdu } from "./slipPage";

/** What a slip says of a sale, as it is stored or as the screens hold it. */
export type SlipSale = Pick<
  SaleOrder,
  "id" | "kissanCard" | "customerName" | "customerCnic" | "customerVillage" | "cashier"
> & { time: string | Date; items: readonly CartLine[] };

/** The lines of a sale that the buyer fetches from the godown. */
export function godownLines({ items }: Pick<SlipSale, "items">): CartLine[] {
  return items.filter(({ fromGodown, quantity }) => fromGodown && quantity > 0);
}

/** The slip against which the godown's keeper hands out the goods of a sale. */
export function godownSlipHtml(
  order: SlipSale,
  shop: { name: string; phone?: string },
  godownName: string,
  fontCss = "",
): string {
  const { id, time, kissanCard, customerName, customerCnic, customerVillage, cashier } = order;
  const details = detailsTable([
    { label: ["Bill no", "بل نمبر"], value: escapeHtml(id), always: true },
    { label: ["Date", "تاریخ"], value: slipTime(time), always: true },
    { label: ["Buyer", "خریدار"], value: escapeHtml(kissanCard?.name || customerName || "Walk-in") },
    { label: ["CNIC", "شناختی کارڈ"], value: escapeHtml(customerCnic || kissanCard?.cnic) },
    { label: ["Village", "گاؤں / موضع"], value: escapeHtml(customerVillage) },
    { label: ["Issued by", "جاری کنندہ"], value: escapeHtml(cashier) },
  ]);
  const rows = godownLines(order).map(
    ({ name, size, quantity, unit }, index) =>
      `<tr><td>${index + 1}</td><td>${namedMarkup(name, size)}</td><td>${quantityText(quantity, unit)}</td></tr>`,
  );
  return slipPage({
    title: `Godown slip ${id}`,
    shop,
    heading: [`${escapeHtml(godownName)} Delivery Slip`, "گودام ڈیلیوری سلپ"],
    body: `${details}
<table class="items"><thead><tr><th>#</th><th>Item ${urdu("آئٹم")}</th><th>Qty ${urdu("تعداد")}</th></tr></thead>
<tbody>${rows.join("")}</tbody></table>`,
    signatures: [
      ["Godown keeper", "گودام کیپر"],
      ["Received by", "وصول کنندہ"],
    ],
    note: ["Hand over only the items above against this slip.", "صرف اوپر درج سامان اس سلپ کے بدلے دیں۔"],
    fontCss,
  });
}
