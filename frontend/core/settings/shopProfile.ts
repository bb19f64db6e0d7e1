import { setManyItemsAsync } from "../store/storeClient";
import { formatPhone } from "../text/phones";
import { getShopLogo, getShopName } from "./shopSign";
import { getSetting } from "./values";

/** Raised on the window when the shop's own details were saved. */
export const BIZ_INFO_UPDATED_EVENT = "biz_info_updated";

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
    adminEmail: getSetting("pos_admin_email"),
    businessType: getSetting("biz_type"),
  };
}

type EditableDetail = "logo" | "name" | "owner" | "phone" | "address";

/** Saves the given details and leaves the others as they are. */
export async function saveShopProfile(profile: Partial<Pick<ShopProfile, EditableDetail>>): Promise<void> {
  await setManyItemsAsync({
    pos_setup_logo: profile.logo,
    biz_name: profile.name,
    biz_owner: profile.owner,
    biz_phone: profile.phone,
    biz_address: profile.address,
  });
  window.dispatchEvent(new Event(BIZ_INFO_UPDATED_EVENT));
}

export function hasShopName(): boolean {
  return getSetting("biz_name") !== "";
}
