import { isForAdministrator } from "../records/storageKeys";
import { assertSameBusiness, type BackupData } from "./backupDocument";

/** The shop's own details, its people and what they may do. */
export const isShopDetail = (key: string): boolean => key.startsWith("biz_") || isForAdministrator(key);

/**
 * What a restore writes into a shop that is set up: with `keepShop` this shop's details and people as they are now, with
 * all else from the backup.
 */
export function settingsRestoreEntries(current: BackupData, incoming: BackupData, keepShop: boolean): BackupData {
  assertSameBusiness(current, incoming);
  const restored = { ...incoming, pos_setup_complete: current.pos_setup_complete ?? "true" };
  if (!keepShop) return restored;
  const others = Object.entries(restored).filter(([key]) => !isShopDetail(key));
  const own = Object.entries(current).filter(([key]) => isShopDetail(key));
  return Object.fromEntries([...others, ...own]);
}
