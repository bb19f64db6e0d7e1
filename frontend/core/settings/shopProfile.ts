import { formatPhone } from "../phones";
import { setManyItemsAsync } from "../storeClient";
import { getShopLogo, getShopName } from "./shopSign";
import { text } from "./values";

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
    owner: text("biz_owner"),
    phone: formatPhone(text("biz_phone")),
    address: text("biz_address"),
    currency: text("biz_currency", "PKR"),
    adminEmail: text("pos_admin_email"),
    businessType: text("biz_type"),
  };
}

const PROFILE_KEYS = {
  logo: "pos_setup_logo",
  name: "biz_name",
  owner: "biz_owner",
  phone: "biz_phone",
  address: "biz_address",
} as const;

/** Saves the given details and leaves the others as they are. */
export async function saveShopProfile(profile: Partial<Pick<ShopProfile, keyof typeof PROFILE_KEYS>>): Promise<void> {
  const fields = Object.keys(PROFILE_KEYS) as (keyof typeof PROFILE_KEYS)[];
  const given = fields.filter((field) => profile[field] !== undefined);
  await setManyItemsAsync(Object.fromEntries(given.map((field) => [PROFILE_KEYS[field], profile[field]])));
  window.dispatchEvent(new Event(BIZ_INFO_UPDATED_EVENT));
}

export function hasShopName(): boolean {
  return text("biz_name") !== "";
}
