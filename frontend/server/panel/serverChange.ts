import { useEffect, useState } from "react";
import { SHOP_SERVER_CHANGED, type ShopServerChange } from "../../../shared/bridge/counterChannel";

type ServerChange = CustomEvent<ShopServerChange | undefined>;

/** Tells the other panels of the server PC that something has changed. */
export function announceServerChange(detail?: ShopServerChange): void {
  window.dispatchEvent(new CustomEvent(SHOP_SERVER_CHANGED, { detail }));
}

/** Nobody can be asked whether the server has its administrator: the panel that creates the account tells. */
export function useOwnerReady(): boolean {
  const [isReady, setReady] = useState(false);
  useEffect(() => {
    const hear = (event: Event) => (event as ServerChange).detail?.ownerReady && setReady(true);
    window.addEventListener(SHOP_SERVER_CHANGED, hear);
    return () => window.removeEventListener(SHOP_SERVER_CHANGED, hear);
  }, []);
  return isReady;
}
