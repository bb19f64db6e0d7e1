import type { PurchaseOperation } from "../../shared/bridge/purchaseCommands";
import type { Purchase } from "../../shared/records/purchase";
import { useAuth } from "../core/auth";
import { showToast } from "../core/showToast";
import { useAction } from "../kit";
import { deletePurchase } from "./rules/deletePurchase";
import { savePurchase } from "./rules/savePurchase";
import { useShopPurchases } from "./rules/useShopPurchases";

/**
 * Changing purchases, one thing at a time: here, or on the shop server for whoever signed in there. Each change answers
 * whether it worked, and says itself why not. `recovered` is called after an interrupted change was finished.
 */
export function usePurchaseWork(recovered: () => void) {
  const isShared = useAuth().user?.multiCounter === true;
  const { submit, panel, blocked } = useShopPurchases(isShared, recovered);
  const { busy, run } = useAction("The purchase could not be saved.", showToast.error);

  const change = async (purchase: Purchase, operation: PurchaseOperation) =>
    !blocked && run(() => (isShared ? submit(purchase, operation) : savePurchase(purchase, operation)));
  return {
    isShared,
    panel,
    blocked,
    busy,
    save: (purchase: Purchase) => change(purchase, "save"),
    giveBack: (purchase: Purchase) => change(purchase, "return"),
    /** What has changed stock or money stays in the list as cancelled, and so does everything that counters share. */
    remove: async (purchase: Purchase) =>
      isShared || purchase.status === "Received"
        ? change(purchase, "cancel")
        : !blocked && run(() => deletePurchase(purchase.id)),
  };
}

export type PurchaseWork = ReturnType<typeof usePurchaseWork>;
