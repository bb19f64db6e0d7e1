import { phoneKey } from "../phoneKey";
import { normalizeSearch } from "../searchText";

/** By what a backup is told from another shop's, of all that it says of its own. */
export const SHOP_SIGNS = ["biz_name", "biz_address", "biz_phone"] as const;
export type ShopSigns = { readonly [Sign in (typeof SHOP_SIGNS)[number]]?: string };

export const isSameName = (one: ShopSigns, other: ShopSigns): boolean =>
  normalizeSearch(one.biz_name) === normalizeSearch(other.biz_name);

/** Two branches can share a name. What only one of them says of itself tells nothing. */
export function isSameShop(one: ShopSigns, other: ShopSigns): boolean {
  const differ = (sign: keyof ShopSigns, plain: (text: unknown) => string) => {
    const [here, there] = [plain(one[sign]), plain(other[sign])];
    return here !== "" && there !== "" && here !== there;
  };
  return isSameName(one, other) && !differ("biz_address", normalizeSearch) && !differ("biz_phone", phoneKey);
}
