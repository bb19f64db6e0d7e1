import { deletePurchase, savePurchase } from "../../shared/events/purchase";
import type { CostLeft } from "../../shared/events/purchaseEffects";
import { purchaseNumber } from "../../shared/events/purchaseNumber";
import type { Purchase } from "../../shared/records/purchase";
import { sayOtherDay } from "../core/sayOtherDay";
import { useShop } from "../core/shopServer/useShop";
import { showToast } from "../core/showToast";
import { useAction } from "../kit";
import { costsLeftText } from "./costsLeftText";
import { useDrawerNotice } from "./useDrawerNotice";

/**
 * Changing purchases, one thing at a time. Each change answers whether it worked, and says itself why not. One that was
 * interrupted calls `whenRecovered` once it is finished.
 */
export function usePurchaseWork() {
  const { perform, panel, blocked, counterId } = useShop("purchases", { recovered: ({ costs }) => tellCosts(costs) });
  const { busy, run } = useAction("The purchase could not be saved.", showToast.error);

  const change = async (purchase: Purchase, operation: "save" | "cancel" | "return", whenRecovered: () => void) =>
    !blocked && run(async () => tellCosts(await perform(savePurchase, { purchase, operation }, whenRecovered)));
  return {
    panel,
    blocked,
    busy,
    drawerNotice: useDrawerNotice(counterId),
    async save(purchase: Purchase, whenRecovered: () => void) {
      const isSaved = await change(purchase, "save", whenRecovered);
      if (isSaved) sayOtherDay(`Purchase # ${purchaseNumber(purchase.invoice)}`, purchase.date);
      return isSaved;
    },
    giveBack: (purchase: Purchase, whenRecovered: () => void) => change(purchase, "return", whenRecovered),
    /** What has changed stock or money stays in the list as cancelled, and so does everything that counters share. */
    remove: async (purchase: Purchase, whenRecovered: () => void) =>
      purchase.status === "Received"
        ? change(purchase, "cancel", whenRecovered)
        : !blocked && run(() => perform(deletePurchase, purchase, whenRecovered)),
  };
}

const tellCosts = (costs: readonly CostLeft[] = []) => costs.length > 0 && showToast.todo(costsLeftText(costs));

export type PurchaseWork = ReturnType<typeof usePurchaseWork>;
