import { useState } from "react";
import { setTax } from "../../../shared/events/taxSetting";
import { useAuth } from "../../core/auth";
import { getTaxEnabled, getTaxRateText } from "../../core/settings";
import { useShop } from "../../core/shopServer/useShop";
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
  const { user, isShared } = useAuth();
  const mayDo = useFeatureGuard("Settings");
  const [edited, setEdited] = useState<Tax>();
  const [isSaved, setSaved] = useState(false);
  const saving = useAction("Could not save tax settings.", showToast.error);
  useDirtyGuard(edited !== undefined);

  const finish = () => {
    setEdited(undefined);
    setSaved(true);
  };
  const shop = useShop("taxes");
  const isCharged = useStored(getTaxEnabled);
  const rate = useStored(getTaxRateText);
  const policy = isShared ? shop.taxPolicy : null;
  const stored: Tax = policy
    ? { isCharged: policy.taxEnabled, rate: String(policy.taxRateBasisPoints / 100), revision: policy.revision }
    : { isCharged, rate, revision: null };
  const tax = edited ?? stored;

  return {
    tax,
    change(changes: Partial<Tax>) {
      setEdited({ ...tax, ...changes });
      setSaved(false);
    },
    async save() {
      if (mayDo("edit") && (await saving.run(() => shop.perform(setTax, tax, finish)))) finish();
    },
    isSaving: saving.busy,
    isSaved,
    isShared,
    panel: shop.panel,
    isBlocked: shop.blocked,
    isForAdministrator: isShared && user?.role !== "admin",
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
