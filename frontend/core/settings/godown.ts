import { setItemAsync } from "../storeClient";
import { readJson } from "./values";

/** The shop's second store room, under the name that its people use. */
export interface GodownConfig {
  enabled: boolean;
  name: string;
}

export const GODOWN_DEFAULTS: Readonly<GodownConfig> = { enabled: false, name: "Godown" };

export function getGodownSettings(): GodownConfig {
  const stored = readJson<{ enabled?: unknown; name?: unknown }>("godown_settings", {});
  const name = typeof stored.name === "string" ? stored.name.trim().slice(0, 40) : "";
  return { enabled: stored.enabled === true, name: name || GODOWN_DEFAULTS.name };
}

export function saveGodownSettings(config: GodownConfig): Promise<void> {
  return setItemAsync("godown_settings", JSON.stringify(config));
}
