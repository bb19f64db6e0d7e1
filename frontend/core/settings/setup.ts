/*
 * Stores what the first-run setup gathered, as one write of many keys, and reads back the
 * administrator stored with it. The business type is checked before that write.
 */
import type { SetupAdmin } from "../../../shared/records/account";
import { setManyItemsAsync } from "../store/storeClient";
import { checkBusinessType } from "./businessType";
import type { ShopProfile } from "./shopProfile";
import { readJson } from "./values";

export function getSetupAdmin(): SetupAdmin | null {
  return readJson("pos_setup_admin", null);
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
  // This has to come first: it throws for an unknown type, or one other than the type already
  // stored, and then nothing is written.
  checkBusinessType(setup.businessType);
  const { profile } = setup;
  // An empty logo or backup path is passed as undefined, not as an empty text to be stored.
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
    pos_setup_logo: profile.logo || undefined,
    backup_path: setup.backupPath || undefined,
    backup_folder_confirmed: true,
    pos_setup_admin: setup.admin,
  });
}
