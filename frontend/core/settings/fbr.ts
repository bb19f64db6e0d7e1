import type { FbrQueueEntry } from "../../../shared/bridge/fbrChannel";
import { Refusal } from "../../../shared/refusal";
import type { FbrConfig } from "../../../shared/sale/fbrSettings";
import { hasHost } from "../bridge";
import { getItem, setItemAsync } from "../store/storeClient";
import { askStoreAsync } from "../store/storeRequests";
import { getSetting } from "./values";

/** The registration with the tax authority, always without its token: that never reaches a screen. */
export const getFbrSettings = () => getSetting("pos_fbr_settings");

export const getSellerTaxNumber = (): string => getFbrSettings().sellerNTN;

export async function saveFbrSettings(config: FbrConfig): Promise<void> {
  if (!window.posFbr && (config.enabled || config.token)) {
    throw new Refusal("Save FBR credentials in the desktop POS on the shop PC. Browser preview cannot store tokens.");
  }
  await setItemAsync("pos_fbr_settings", config);
}

export function isFbrEnabled(): boolean {
  return getFbrSettings().enabled;
}

/** The fiscal documents as they stand now: the host changes them on its own, so that it is always asked. */
export async function readFbrQueue(): Promise<FbrQueueEntry[]> {
  const stored = hasHost() ? await askStoreAsync("get", { key: "pos_fbr_queue" }) : getItem("pos_fbr_queue");
  return JSON.parse(stored || "[]");
}

/** The host makes a fiscal document of every sale and return as it stores them. Fails where there is no host to do so. */
export async function requireFbrService(): Promise<void> {
  if (isFbrEnabled() && !window.posFbr) throw new Refusal("FBR invoicing requires the desktop POS.");
}
