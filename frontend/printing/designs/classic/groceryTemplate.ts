/*
 * Wraps the compact design: its CSS is extended and its whole output printed under a caption that
 * names the kind of bill.
 */
import type { ReceiptData } from "../../receipt/receiptData";
import { isReturn } from "../labels";
import type { ReceiptTemplate } from "../receiptTemplate";
import { compactTemplate } from "./compactTemplate";

export const groceryTemplate: ReceiptTemplate = {
  id: "grocery",
  name: "Grocery Compact",
  description:
    "Dense counter invoice with product, barcode, price, quantity, discount and total in one row. Works on thermal rolls or sheet paper.",
  css: `${compactTemplate.css}
    .caption { border-bottom: 1px solid; font-size: .85em; font-weight: 700; letter-spacing: .05em; text-align: center; margin-bottom: 3px }`,
  render: (data, options, paper) =>
    `<div class="caption">${captionOf(data)}</div>${compactTemplate.render(data, options, paper)}`,
};

function captionOf(data: ReceiptData): string {
  // The return is tested first, so a return that also carries an exchange is captioned "GROCERY
  // RETURN"; only then does `exchange` decide between the other two.
  if (isReturn(data)) return "GROCERY RETURN";
  return data.exchange ? "GROCERY EXCHANGE" : "GROCERY INVOICE";
}
