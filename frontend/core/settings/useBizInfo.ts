import { useStored } from "../store/useStored";
import { getShopProfile, type ShopProfile } from "./shopProfile";

/** The shop's own details, kept up to date. */
export function useBizInfo(): ShopProfile {
  return useStored(getShopProfile);
}
