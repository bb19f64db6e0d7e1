import { flushSync } from "react-dom";
import { showToast } from "../../core/showToast";
import { NO_FRACTION, whyUnread } from "../../kit";
import type { SaleNow } from "../draft/saleDraft";
import { focusLineBox } from "./cartPlaces";

/**
 * Leads to a line in which something is typed that is no number; answers whether there is one. Neither 25 nor the quantity
 * from before may be sold or held for 2,5.
 */
export function goToUnreadLine({ get }: SaleNow, showLine: (cartId: string) => void): boolean {
  for (const { cartId, box, text } of get("unread")) {
    const line = get("cart").find((each) => each.cartId === cartId);
    if (!line) continue;
    showToast.error(`${line.name}: ${text} is no number. ${whyUnread(text) ?? NO_FRACTION}`);
    // It may be out of sight.
    flushSync(() => showLine(cartId));
    focusLineBox(cartId, box);
    return true;
  }
  return false;
}
