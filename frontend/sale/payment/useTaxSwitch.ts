import { setTax } from "../../../shared/events/taxSetting";
import { useAuth } from "../../core/auth";
import { getTaxRateText, isFbrEnabled, isTaxChosen } from "../../core/settings";
import type { Shop } from "../../core/shopServer/useShop";
import { showFailure } from "../../core/showFailure";
import { READ_MS, showToast } from "../../core/showToast";
import type { SaleNow } from "../draft/saleDraft";

/**
 * Switches the tax of this sale. A new shop charges it until somebody chooses, and whoever owes none would switch it off
 * bill by bill: the first time, it can be turned off for good.
 */
export function useTaxSwitch(sale: SaleNow, { perform }: Pick<Shop, "perform">): (isTaxed: boolean) => void {
  const { user, isShared, canAccessPage, canFeature } = useAuth();
  const mayChoose =
    canAccessPage("Settings: Tax") && canFeature("Settings", "edit") && (!isShared || user?.role === "admin");

  const chargeNone = () =>
    perform(setTax, { isCharged: false, rate: getTaxRateText(), revision: null }).then(
      () => showToast.success("No bill is taxed any more. Settings → Tax Settings turns it on again.", READ_MS),
      (error) => showFailure(error, "Could not save tax settings."),
    );

  return (isTaxed) => {
    sale.set("cartTaxEnabled", isTaxed);
    if (isTaxed || !mayChoose || isTaxChosen() || isFbrEnabled()) return;
    showToast.todo("This bill has no tax.", { label: "Charge no tax from now on", onClick: () => void chargeNone() });
  };
}
