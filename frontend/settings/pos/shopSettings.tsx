import { createContext, type ReactNode, useContext } from "react";
import { changeShopSettings, type ShopSettingsChange } from "../../../shared/events/shopSettings";
import { useAuth } from "../../core/auth";
import { useShop } from "../../core/shopServer/useShop";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { PausedFields, useFeatureGuard } from "../../kit";

/** Saves settings of the whole shop and says so with the given sentence; fails with the reason. */
type SaveSettings = (changes: ShopSettingsChange, said: string) => Promise<void>;

const SaveContext = createContext<SaveSettings | undefined>(undefined);

/**
 * The cards of the settings that hold on every counter. They share one link to the shop server: with one each, a change
 * in one card would make what the others have seen outdated.
 */
export function ShopSettingsCards({ children }: { children: ReactNode }) {
  const { user, isShared } = useAuth();
  const shop = useShop("settings");
  const isForAdministrator = isShared && user?.role !== "admin";

  const save: SaveSettings = async (changes, said) => {
    const revision = shop.shopSettings?.revision ?? null;
    await shop.perform(changeShopSettings, { changes, user: user?.name || "Unknown", revision });
    showToast.success(isShared ? said.replace(/\.?$/, " for every counter$&") : said);
  };
  return (
    <SaveContext value={save}>
      {isShared && (
        <div className="mb-3 grid gap-2">
          {shop.panel}
          <p className="text-muted">
            Shop-wide: saved online on the server PC and applied on every counter.
            {isForAdministrator && " Only the server administrator can change them."}
          </p>
        </div>
      )}
      <PausedFields disabled={shop.blocked || isForAdministrator} className="grid items-start gap-3 xl:grid-cols-2">
        {children}
      </PausedFields>
    </SaveContext>
  );
}

export function useSaveSettings(): SaveSettings {
  const save = useContext(SaveContext);
  if (!save) throw new Error("Settings of the whole shop stand within ShopSettingsCards.");
  return save;
}

/** For a switch: changes a setting for whoever may, and shows why it could not be changed. */
export function useSettingSwitch() {
  const save = useSaveSettings();
  const mayDo = useFeatureGuard("Settings");
  return (changes: ShopSettingsChange, said: string) => {
    if (!mayDo("edit")) return;
    save(changes, said).catch((failure) => showFailure(failure, "Shop settings could not save."));
  };
}
