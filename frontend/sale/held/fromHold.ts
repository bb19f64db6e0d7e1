import { isStillLent, type SaleFromHold } from "../../../shared/events/heldOrders";
import { readList } from "../../core/settings";
import { showToast } from "../../core/showToast";
import type { SaleDraft, SaleNow } from "../draft/saleDraft";

/** The cart lives as long as its window does. */
export const THIS_WINDOW = crypto.randomUUID();

/** Whether the held order that was taken up last is still in the cart. */
export const isBorrowed = ({ get }: Pick<SaleNow, "get">): boolean => get("borrowed")?.id === get("heldId");

/** As what a sale is on hold, or was on its way there. */
export const fromHold = ({ get }: Pick<SaleNow, "get">): SaleFromHold => ({
  id: get("heldId"),
  lastIn: THIS_WINDOW,
  isBorrowed: isBorrowed({ get }),
});

/**
 * Whether a sale that was taken off the screen can come back. A held order went back to the others with it; somebody can
 * have taken it up or cancelled it since, and then reads so.
 */
export function mayComeBack({ heldId }: Partial<SaleDraft>, borrowed: SaleDraft["borrowed"]): boolean {
  if (!heldId || borrowed?.id !== heldId) return true;
  const from = { id: heldId, lastIn: THIS_WINDOW, isBorrowed: true };
  if (isStillLent(readList("pos_held_orders"), from)) return true;
  showToast.error(`${borrowed.label} is no longer held.`);
  return false;
}
