import { wholeRupees } from "../../../shared/money/money";
import { formatQty, isLoose } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { netItems } from "../../../shared/returns/netSale";
import type { GivenBack } from "../../../shared/returns/returnsOfBills";
import type { TimedReturn, TimedSale } from "../../core/providers/orders";
import { howMany } from "../../core/text/format";
import { tightRupees } from "../../core/text/rupees";
import { returnReasonText } from "../../printing";

/** An amount as the orders' rows and dialogs write it: "Rs.1,250". */
export const rowAmount = (rupees: number): string => tightRupees(wholeRupees(rupees));

/** What the customer has kept: "3 items (2 products)". */
export function itemsText(sale: Pick<TimedSale, "items">, givenBack: GivenBack): string {
  const products = sale.items.length > 1 ? ` (${sale.items.length} products)` : "";
  return howMany(netItems(sale, givenBack), "item") + products;
}

export const editsText = (edits: number): string => `Edited ${howMany(edits, "time")}`;

/** A quantity of a line, with its unit where it is weighed or poured out. */
export const lineQuantity = (line: CartLine, quantity: number): string => formatQty(quantity, line.unit, isLoose(line));

/** What stands at the end of a return's lines. */
export const refundLabel = ({ uncollectedCancellation }: Pick<TimedReturn, "uncollectedCancellation">): string =>
  uncollectedCancellation ? "Cancelled value — no cash refund" : "Refund Total";

/** What was noted besides the reason that was chosen. */
export function reasonNote({ reason, reasonCategory }: Pick<TimedReturn, "reason" | "reasonCategory">): string {
  return reason && reason !== reasonCategory ? returnReasonText(reason) : "";
}

/** How a cancelled bill was settled. */
export function settlementText(record: Pick<TimedReturn, "uncollectedCancellation" | "khataRefund">): string {
  if (record.uncollectedCancellation) return "Payment not received";
  return record.khataRefund ? "Customer account adjusted" : "Payment refunded";
}
