import type { ReceiptData } from "../../receipt/receiptData";
import { num } from "../texts";

/** How much the customer carries out. Kilos and pieces don't add up, so that weighed goods leave the lines alone. */
export function countText({ lines }: ReceiptData, label: "Items" | "Qty"): string {
  if (lines.some(({ unit }) => unit)) return `Items: ${lines.length}`;
  const quantity = num(lines.reduce((sum, { qty }) => sum + qty, 0));
  return label === "Items" ? `Items: ${lines.length} &middot; Qty: ${quantity}` : `${label}: ${quantity}`;
}
