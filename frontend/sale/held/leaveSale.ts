import { holdOrder } from "../../../shared/events/heldOrders";
import type { SessionUser } from "../../../shared/records/account";
import type { DraftStore } from "../../core/posDrafts";
import { performEvent } from "../../core/store/performEvent";
import { saleIn } from "../draft/saleDraft";
import { whenFree } from "../screen/saveAlone";
import { fromHold } from "./fromHold";
import { heldOrderOf } from "./heldOrders";

const NEXT_TRY_MS = 5_000;

/**
 * Somebody is signed out over an open sale. It goes on hold in her name: she finds it in the cart when she signs in again,
 * anybody else among the held orders.
 */
export function leaveSale(drafts: DraftStore, { id, name }: SessionUser): void {
  const sale = saleIn(drafts);
  const leave = async () => {
    // A saved bill that was open for editing stays as it was saved.
    if (sale.get("cart").length === 0 || sale.get("billEditing")) return;
    const inputs = { customer: sale.get("account"), exchanging: { used: sale.get("usedExchange") } };
    const bill = { ...heldOrderOf(sale, inputs, new Date()), leftBy: { id: String(id), name } };
    await performEvent(holdOrder, { bill, from: fromHold(sale) }).catch(() => setTimeout(leave, NEXT_TRY_MS));
  };
  // What is being saved is no open sale in a moment.
  whenFree(() => void leave(), true);
}
