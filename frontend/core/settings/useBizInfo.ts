import type { StorageKey } from "../../../shared/records/stored";
import { useStored } from "../store/useStored";
import { getShopProfile, type ShopProfile } from "./shopProfile";

const SHOP_KEYS: readonly StorageKey[] = [
  "pos_setup_logo",
  "biz_name",
  "biz_owner",
  "biz_phone",
  "biz_address",
  "biz_currency",
  "biz_type",
  "pos_admin_email",
];

/** The shop's own details, kept up to date. */
export function useBizInfo(): ShopProfile {
  return useStored(SHOP_KEYS, getShopProfile);
}
