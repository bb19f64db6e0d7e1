import { APP_NAME } from "../look/appName";
import { useStored } from "../store/useStored";
import { getSetting } from "./values";

export const getShopName = (): string => getSetting("biz_name") || APP_NAME;
export const getShopLogo = (): string => getSetting("pos_setup_logo");

const getShopSign = () => ({ name: getShopName(), logo: getShopLogo() });

/** What stands over the shop's door, for the frame: it needs no more of the shop's details to start. */
export function useShopSign(): { name: string; logo: string } {
  return useStored(getShopSign);
}
