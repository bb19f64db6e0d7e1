import { NO_FRACTION, whyUnread } from "../../kit";
import type { SaleNow } from "../draft/saleDraft";
import { noteRefused } from "../scan/refusedGoods";
import { refuseAt } from "./question";

/** What was typed for the lines of the sale and is no number. */
const unreadOf = ({ get }: SaleNow) =>
  get("unread").flatMap((unread) => {
    const line = get("cart").find(({ cartId }) => cartId === unread.cartId);
    return line ? [{ ...unread, name: line.name }] : [];
  });

/** Refuses a sale with such a line: neither 25 nor the quantity from before may be sold or held for 2,5. */
export function checkUnread(sale: SaleNow): void {
  for (const { name, text, ...place } of unreadOf(sale)) {
    refuseAt(place, `${name}: ${text} is no number. ${whyUnread(text) ?? NO_FRACTION}`);
  }
}

/** The sale goes on hold all the same, since the next customer is there: whoever takes it up is told. */
export function noteUnread(sale: SaleNow): void {
  for (const { cartId, box, text, name } of unreadOf(sale)) {
    noteRefused(sale, { name, lines: [`${cartId} ${box}`], quantity: 1, why: `“${text}” is no number` });
  }
}
