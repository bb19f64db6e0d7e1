import { APP_NAME } from "../look/appName";
import { useStored } from "../store/useStored";
import { text } from "./values";

export const getShopName = (): string => text("biz_name", APP_NAME);
export const getShopLogo = (): string => text("pos_setup_logo");

const getShopSign = () => ({ name: getShopName(), logo: getShopLogo() });

/** What stands over the shop's door, for the frame: it needs no more of the shop's details to start. */
export function useShopSign(): { name: string; logo: string } {
  return useStored(getShopSign);
}
