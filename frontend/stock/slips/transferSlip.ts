/*
 * Makes the slip for one stock transfer: the direction of the move decides which place is "From"
 * and which is "To", and slipPage sets the table of details between heading and signatures. The
 * move gives number, time, quantity, note and user; the caller gives the names of product, shop
 * and godown.
 */
import { escapeHtml } from "../../../shared/escapeHtml";
import type { GodownMove } from "../../../shared/records/stock";
import { detailsTable, namedMarkup, quantityText, slipPage, slipTime, urdu } from "./slipPage";

/** The slip that goes with goods carried between the shop and its godown. `label` tells the variant. */
export function transferSlipHtml(
  move: GodownMove,
  product: { name: string; label?: string; unit?: string },
  shop: { name: string },
  godownName: string,
  fontCss = "",
): string {
  const places = [`Shop ${urdu("دکان")}`, `${escapeHtml(godownName)} ${urdu("گودام")}`] as const;
  // `places` is in the order of a move to the godown; any other `to` swaps it, so "dukaan" leads
  // from the godown to the shop.
  const [from, to] = move.to === "godown" ? places : ([places[1], places[0]] as const);
  // Only the name of the shop is passed on, so this slip has no phone line even if the caller's
  // object holds a number.
  return slipPage({
    title: `Transfer slip ${move.id}`,
    shop: { name: shop.name },
    heading: ["Stock Transfer Slip", "اسٹاک منتقلی سلپ"],
    body: detailsTable([
      { label: ["Slip no", "سلپ نمبر"], value: escapeHtml(move.id), always: true },
      { label: ["Date", "تاریخ"], value: slipTime(move.createdAt), always: true },
      { label: ["From", "سے"], value: from },
      { label: ["To", "کو"], value: to },
      { label: ["Item", "آئٹم"], value: namedMarkup(product.name, product.label), always: true },
      { label: ["Quantity", "تعداد"], value: `<b class="large">${quantityText(move.qty, product.unit)}</b>` },
      { label: ["Note", "نوٹ"], value: escapeHtml(move.note) },
      { label: ["By", "کنندہ"], value: escapeHtml(move.user), always: true },
    ]),
    signatures: [
      ["Sent by", "بھیجنے والا"],
      ["Received by", "وصول کنندہ"],
    ],
    fontCss,
  });
}
