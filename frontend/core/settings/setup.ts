import { useSyncExternalStore } from "react";
import { BUSINESS_TYPES, type BusinessType, getBusinessType } from "../../../shared/businessTypes";
import type { SetupAdmin } from "../../../shared/records/account";
import { Refusal } from "../../../shared/refusal";
import { setItemAsync, setManyItemsAsync, subscribeDataKeys } from "../storeClient";
import { BIZ_INFO_UPDATED_EVENT, type ShopProfile } from "./shopProfile";
import { readJson, text } from "./values";

export function getSetupAdmin(): SetupAdmin | null {
  return readJson<SetupAdmin | null>("pos_setup_admin", null);
}

export function getBusinessTypeId(): string | null {
  return text("biz_type") || null;
}

const followBusinessType = (changed: () => void) => subscribeDataKeys(["biz_type"], changed);

/** The shop's business type; garments until one is chosen. */
export function useBusinessType(): BusinessType {
  return getBusinessType(useSyncExternalStore(followBusinessType, getBusinessTypeId));
}

/** Products and option lists are made for one business type, so that it never changes again. */
function checkBusinessType(id: string): void {
  if (!BUSINESS_TYPES.some((type) => type.id === id)) throw new Refusal("Choose a valid business type.");
  const stored = getBusinessTypeId();
  if (stored && stored !== id) throw new Refusal("Business type is locked after setup and cannot be changed.");
}

export async function saveBusinessType(id: string): Promise<void> {
  checkBusinessType(id);
  await setItemAsync("biz_type", id);
}

/** What the first-run setup has gathered. */
export interface SetupResult {
  businessType: string;
  adminEmail: string;
  profile: Pick<ShopProfile, "name" | "owner" | "phone" | "address" | "currency"> & { logo?: string };
  dbPath: string;
  backupPath?: string;
  admin: SetupAdmin;
}

/** Ends the setup: everything is stored or nothing. */
export async function saveSetupResult(setup: SetupResult): Promise<void> {
  checkBusinessType(setup.businessType);
  const { profile } = setup;
  await setManyItemsAsync({
    pos_setup_complete: true,
    pos_admin_email: setup.adminEmail,
    biz_name: profile.name,
    biz_owner: profile.owner,
    biz_phone: profile.phone,
    biz_address: profile.address,
    biz_currency: profile.currency,
    biz_type: setup.businessType,
    pos_db_path: setup.dbPath,
    ...(profile.logo && { pos_setup_logo: profile.logo }),
    ...(setup.backupPath && { backup_path: setup.backupPath }),
    backup_folder_confirmed: true,
    pos_setup_admin: JSON.stringify(setup.admin),
  });
  window.dispatchEvent(new Event(BIZ_INFO_UPDATED_EVENT));
}
