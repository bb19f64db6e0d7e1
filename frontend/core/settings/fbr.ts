import type { FbrQueueEntry } from "../../../shared/bridge/fbrChannel";
import { FBR_DEFAULTS, type FbrConfig } from "../../../shared/fbrSettings";
import { Refusal } from "../../../shared/refusal";
import { hasHost } from "../bridge";
import { dataStore, setItemAsync } from "../storeClient";
import { askStore } from "../storeRequests";
import { readJson } from "./values";

const SETTINGS_KEY = "pos_fbr_settings";
const QUEUE_KEY = "pos_fbr_queue";

/** The registration with the tax authority, always without its token: that never reaches a screen. */
export function getFbrSettings(): FbrConfig {
  return { ...FBR_DEFAULTS, ...readJson<Partial<FbrConfig>>(SETTINGS_KEY, {}), token: "" };
}

export async function saveFbrSettings(config: FbrConfig): Promise<void> {
  if (!window.posFbr && (config.enabled || config.token)) {
    throw new Refusal("Save FBR credentials in the desktop POS on the shop PC. Browser preview cannot store tokens.");
  }
  await setItemAsync(SETTINGS_KEY, JSON.stringify(config));
}

export function isFbrEnabled(): boolean {
  return getFbrSettings().enabled;
}

/** The fiscal documents as they stand now: the host changes them on its own, so that it is always asked. */
export function getQueue(): FbrQueueEntry[] {
  const stored = hasHost() ? askStore("get", { key: QUEUE_KEY }) : dataStore.getItem(QUEUE_KEY);
  return JSON.parse(stored || "[]");
}

/** The host makes a fiscal document of every sale and return as it stores them. Fails where there is no host to do so. */
export async function queueInvoice(): Promise<void> {
  if (isFbrEnabled() && !window.posFbr) throw new Refusal("FBR invoicing requires the desktop POS.");
}
