/*
 * Turns a sale into the plain text of a receipt, line by line from the shop's name to the footer.
 * Lines that don't apply are left as false or undefined and dropped at the end, while empty texts
 * stay as blank lines. Items and payment have helpers of their own, and the balance due follows
 * whichever payment lines were chosen.
 */
import { money } from "../../../shared/money/money";
import { saleUnit } from "../../../shared/money/quantities";
import { formatMoney } from "../../core/text/rupees";
import { billAdjustment, type PrintableOrder } from "../../printing";

/**
 * Names no time zone, so a sale's time is shown by the clock of the device that writes the
 * message.
 */
const saleTime = new Intl.DateTimeFormat("en-PK", {
  day: "2-digit",
  month: "short",
  year: "numeric",
  hour: "numeric",
  minute: "2-digit",
});

/** A sale's receipt as a text; stars make its lines bold in WhatsApp. */
export function receiptMessage(order: PrintableOrder, shopName: string, footer = ""): string {
  const { discount, tax, khata } = order;
  const adjustment = billAdjustment(order);
  // The filter goes by type and not by truthiness, since the empty texts are the blank lines
  // between the sections.
  return [
    `*${shopName || "Receipt"}*`,
    `Invoice: ${order.id}`,
    `Date: ${saleTime.format(new Date(order.time))}`,
    !!order.customerName && `Customer: ${order.customerName}`,
    "",
    ...order.items.map(itemLine),
    "",
    `Subtotal: ${formatMoney(order.subtotal)}`,
    !!discount && `Discount: -${formatMoney(discount)}`,
    !!tax && `Tax: ${formatMoney(tax)}`,
    adjustment !== 0 && `Adjustment: ${adjustment > 0 ? "+" : "-"}${formatMoney(Math.abs(adjustment))}`,
    `*Total: ${formatMoney(order.total)}*`,
    ...paymentLines(order),
    khata && `*Balance due: ${formatMoney(khata.balance)}*`,
    ...(footer.trim() ? ["", footer.trim()] : []),
  ]
    .filter((line) => typeof line === "string")
    .join("\n");
}

/**
 * 1.5 Kg at 200 reads "1.5 Kg x Rice = Rs. 300". Pieces show the bare number, and a size of "—"
 * counts as none.
 */
function itemLine(line: PrintableOrder["items"][number]): string {
  const unit = saleUnit(line);
  const quantity = unit && unit !== "pcs" ? `${line.quantity} ${unit}` : line.quantity;
  const size = line.size && line.size !== "—" ? ` (${line.size})` : "";
  return `${quantity} x ${line.name}${size} = ${formatMoney(money(line.price * line.quantity))}`;
}

/**
 * An instalment plan wins over an account sale when the order has both, so paid and on-account
 * amounts are then left out. A markup of zero gets no line.
 */
function paymentLines({ installment: plan, khata, paymentMethod }: PrintableOrder): (string | false)[] {
  if (plan) {
    return [
      `Advance paid: ${formatMoney(plan.advance)}`,
      plan.markup !== 0 && `Markup (${plan.markupPercent}%): ${formatMoney(plan.markup)}`,
      `Installments: ${plan.months} x ${formatMoney(plan.monthly)}`,
      `First installment due: ${plan.schedule[0]?.due}`,
    ];
  }
  if (khata) return [`Paid: ${formatMoney(khata.paid)}`, `On account: ${formatMoney(khata.onKhata)}`];
  // Reached only without a plan or an account; a sale that names no method counts as cash.
  return [`Payment: ${paymentMethod || "Cash"}`];
}
