import { useState } from "react";
import { useAuth } from "../../core/auth";
import { checkTax, getTaxEnabled, getTaxRateText, saveTax } from "../../core/settings";
import { useShopCustomers } from "../../core/shopServer/counterQueue";
import { showToast } from "../../core/showToast";
import { useStored } from "../../core/store/useStored";
import { useAction, useDirtyGuard, useFeatureGuard } from "../../kit";

interface Tax {
  isCharged: boolean;
  /** The percentage as typed. */
  rate: string;
  /** Which state of the shop server's tax this is; null when the server has none, or there is no server. */
  revision: number | null;
}

/** The form of the shop's tax. In a shop with several counters the server keeps it, and its administrator alone changes it. */
export function useTaxSettings() {
  const { user } = useAuth();
  const isShared = user?.multiCounter === true;
  const mayDo = useFeatureGuard("Settings");
  const [edited, setEdited] = useState<Tax>();
  const [isSaved, setSaved] = useState(false);
  const saving = useAction("Could not save tax settings.", showToast.error);
  useDirtyGuard(edited !== undefined);

  const finish = () => {
    setEdited(undefined);
    setSaved(true);
  };
  const shop = useShopCustomers(isShared, finish, false, true);
  const isCharged = useStored(["pos_tax_enabled"], getTaxEnabled);
  const rate = useStored(["pos_tax_rate"], getTaxRateText);
  const policy = isShared ? shop.taxPolicy : null;
  const stored: Tax = policy
    ? { isCharged: policy.taxEnabled, rate: String(policy.taxRateBasisPoints / 100), revision: policy.revision }
    : { isCharged, rate, revision: null };
  const tax = edited ?? stored;

  const store = async () => {
    if (!isShared) return saveTax(tax.isCharged, tax.rate);
    checkTax(tax.isCharged, tax.rate);
    await shop.submit({
      kind: "taxPolicy",
      expectedRevision: tax.revision,
      taxEnabled: tax.isCharged,
      taxRate: tax.rate,
    });
  };
  return {
    tax,
    change(changes: Partial<Tax>) {
      setEdited({ ...tax, ...changes });
      setSaved(false);
    },
    async save() {
      if (mayDo("edit") && (await saving.run(store))) finish();
    },
    isSaving: saving.busy,
    isSaved,
    isShared,
    panel: shop.panel,
    isBlocked: shop.blocked,
    isForAdministrator: isShared && user.role !== "admin",
    /** Gives the edits up for what the server has now. */
    reload:
      isShared && edited
        ? () => {
            setEdited(undefined);
            void shop.refresh();
          }
        : undefined,
  };
}
