/*
 * Gives a component the shop's profile and reads it again whenever the subscription reports one of
 * the listed keys.
 */
import { useEffect, useReducer } from "react";
import { getShopProfile, type ShopProfile } from "./settings";
import { subscribeDataKeys } from "./storeClient";

const SHOP_KEYS = [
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
  // The same function is initialiser and reducer, so a dispatch simply rereads the profile.
  const [shop, readAgain] = useReducer(getShopProfile, undefined, getShopProfile);
  useEffect(() => subscribeDataKeys(SHOP_KEYS, readAgain), []);
  return shop;
}
