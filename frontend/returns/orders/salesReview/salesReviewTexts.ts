import type { SaleAnomaly, SalesConflict } from "../../../../shared/bridge/salesReview";
import { rupees } from "../../../core/text/rupees";

export const paisaText = (paisa = 0): string => rupees(paisa / 100);

/** What the shop server noticed, in words. */
export function anomalyText({ type, line, name, stockMilli = 0, variantId, soldPaisa, serverPaisa }: SaleAnomaly) {
  const place = line ? `Line ${line}: ` : "";
  switch (type) {
    case "negative_stock":
      return `Stock below zero: ${stockMilli / 1000} (${name || variantId})`;
    case "price_differs":
      return `${place}Sold at ${paisaText(soldPaisa)}; current price ${paisaText(serverPaisa)}`;
    case "cashier_blocked":
      return "Cashier is now blocked";
    case "counter_blocked":
      return "Counter is now blocked";
    case "counter_replaced":
      return "Came late from the PC that this counter had before it was replaced";
    case "unknown_item":
      return `${place}Item absent from shared catalogue${name ? `: ${name}` : ""}`;
    case "item_stopped":
      return `${place}Item is now stopped`;
    case "counted_since":
      return "Stock was counted after this sale and before it arrived here, so its goods may have been taken off twice";
    case "exchange_used":
      return "Paid with an exchange credit that was missing or already used";
    case "return_lost":
      return "Paid with goods that came back, but their return is lost with the copy of the shop. Their value counts as cash here: enter the return again and pay it back in cash, then the drawer agrees";
    case "entered_again":
      return "Was missing after the shop came back from a copy, and was acknowledged before its PC brought it. If somebody has entered it again, it counts twice: give the other one back with Process Return";
    case "withdrawn":
      return "Withdrawn by the cashier, but it still counts: its day is closed, or goods of it came back. If it was sold again, give it back with Process Return";
    default:
      // A newer server may know more.
      return type satisfies never;
  }
}

/** A counter has the name that it was given, which mostly says what it is. */
export const counterText = (counterId: string): string =>
  /^counter\b/i.test(counterId) ? counterId : `Counter ${counterId}`;

/** What was refused, by the name that people know. */
export function conflictTitle({ id, cashier, totalPaisa, paidBackFor }: SalesConflict): string {
  const name = paidBackFor === undefined ? id : `Exchange credit of ${paidBackFor || "a return without a receipt"}`;
  return [name, cashier, totalPaisa === null ? "" : paisaText(totalPaisa)].filter(Boolean).join(" · ");
}

export function conflictText({ code, paidBackFor }: Pick<SalesConflict, "code" | "paidBackFor">): string {
  if (code === "FAILED") {
    return "The shop server failed at this, though it takes others. The money counts in this counter's day close. Keep the receipt and contact support if retry fails again.";
  }
  if (paidBackFor !== undefined) {
    return "It was paid back here, but the shop server has no such credit, or it was used for a sale. The money counts in this counter's day close. Keep the receipt and contact support if retry is refused again.";
  }
  if (code === "OTHER_ARTICLE") {
    return "The shop was brought back from a copy that lacks this bill, and an item of it, or what was given back for it, is not there or another one now. Retry takes the bill with its money, but such an item from no stock.";
  }
  if (code === "OTHER_SHOP") {
    return "This was sold while this PC belonged to another shop. Retry brings it into this one.";
  }
  return code === "REQUEST_CONFLICT"
    ? "This invoice already exists with different contents. Keep the receipt and contact support to reconcile it; retry cannot overwrite the server sale."
    : "The server refused this sale. Keep the receipt and contact support if retry is refused again.";
}
