import { useSyncExternalStore } from "react";
import { APP_NAME } from "../appName";
import { subscribeDataKeys } from "../storeClient";
import { text } from "./values";

export const getShopName = (): string => text("biz_name", APP_NAME);
export const getShopLogo = (): string => text("pos_setup_logo");

const followSign = (changed: () => void) => subscribeDataKeys(["biz_name", "pos_setup_logo"], changed);

/** What stands over the shop's door, for the frame: it needs no more of the shop's details to start. */
export function useShopSign(): { name: string; logo: string } {
  return { name: useSyncExternalStore(followSign, getShopName), logo: useSyncExternalStore(followSign, getShopLogo) };
}
