import { wholeRupees } from "../../../shared/money/money";
import { formatQty, isLoose } from "../../../shared/money/quantities";
import type { CartLine, SaleStatus } from "../../../shared/records/sale";
import type { TimedReturn, TimedSale } from "../../core/providers/orders";
import { returnReasonText } from "../../printing";
import { netItems } from "../history/netSale";
import type { GivenBack } from "../rules/returnsOfBills";

type Shown = { label: string; tone: "good" | "warn" | "bad" };

const STATUSES: Partial<Record<string, Shown>> = {
  completed: { label: "Completed", tone: "good" },
  partially_returned: { label: "Partially Returned", tone: "warn" },
  fully_returned: { label: "Fully Returned", tone: "bad" },
  returned: { label: "Returned", tone: "bad" },
} satisfies Record<SaleStatus, Shown>;

export const statusLabel = (status: string): string => STATUSES[status]?.label ?? "";
export const statusBadge = (status: string) => STATUSES[status]?.tone ?? "neutral";

/** An amount as the orders' rows and dialogs write it: "Rs.1,250". */
export const rowAmount = (rupees: number): string => `Rs.${wholeRupees(rupees).toLocaleString()}`;

const counted = (count: number, one: string, many: string) => `${count} ${count === 1 ? one : many}`;

/** What the customer has kept: "3 items (2 products)". */
export function itemsText(sale: Pick<TimedSale, "items">, givenBack: GivenBack): string {
  const products = sale.items.length > 1 ? ` (${sale.items.length} products)` : "";
  return counted(netItems(sale, givenBack), "item", "items") + products;
}

export const editsText = (edits: number): string => `Edited ${counted(edits, "time", "times")}`;

export const lineName = ({ name, size }: Pick<CartLine, "name" | "size">): string =>
  size ? `${name} (${size})` : name;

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
