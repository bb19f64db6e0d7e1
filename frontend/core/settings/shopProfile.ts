import type { WholeValues } from "../../../shared/events/writes";
import { setManyItemsAsync } from "../store/storeClient";
import { formatPhone } from "../text/phones";
import { getShopLogo, getShopName } from "./shopSign";
import { getSetting, text } from "./values";

export interface ShopProfile {
  logo: string;
  name: string;
  owner: string;
  phone: string;
  address: string;
  currency: string;
  adminEmail: string;
  /** Empty until the setup has chosen one. */
  businessType: string;
}

export function getShopProfile(): ShopProfile {
  return {
    logo: getShopLogo(),
    name: getShopName(),
    owner: getSetting("biz_owner"),
    phone: formatPhone(getSetting("biz_phone")),
    address: getSetting("biz_address"),
    currency: getSetting("biz_currency"),
    adminEmail: text("pos_admin_email"),
    businessType: getSetting("biz_type"),
  };
}

type EditableDetail = "logo" | "name" | "owner" | "phone" | "address" | "adminEmail";

/**
 * Saves the given details, with what changes because of them, and leaves the others as they are. Only the administrator changes
 * the registered email.
 */
export function saveShopProfile(
  profile: Partial<Pick<ShopProfile, EditableDetail>>,
  others: WholeValues = {},
): Promise<void> {
  return setManyItemsAsync({
    ...others,
    pos_setup_logo: profile.logo,
    biz_name: profile.name,
    biz_owner: profile.owner,
    biz_phone: profile.phone,
    biz_address: profile.address,
    pos_admin_email: profile.adminEmail,
  });
}

export function hasShopName(): boolean {
  return getSetting("biz_name") !== "";
}
