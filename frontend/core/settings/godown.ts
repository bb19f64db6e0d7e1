import type { GodownConfig } from "../../../shared/records/settings";
import { setItemAsync } from "../store/storeClient";
import { readJson, type Unchecked } from "./values";

export const GODOWN_DEFAULTS: Readonly<GodownConfig> = { enabled: false, name: "Godown" };

export function getGodownSettings(): GodownConfig {
  const stored: Unchecked<GodownConfig> = readJson("godown_settings", {});
  const name = typeof stored.name === "string" ? stored.name.trim().slice(0, 40) : "";
  return { enabled: stored.enabled === true, name: name || GODOWN_DEFAULTS.name };
}

export function saveGodownSettings(config: GodownConfig): Promise<void> {
  return setItemAsync("godown_settings", config);
}
