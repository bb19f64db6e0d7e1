import type { GodownConfig } from "../../../shared/records/settings";
import { changeStored } from "../store/changeStored";
import { useStored } from "../store/useStored";
import { readJson, type Unchecked } from "./values";

const GODOWN_DEFAULTS: Readonly<GodownConfig> = { enabled: false, name: "Godown" };

export function getGodownSettings(): GodownConfig {
  const stored: Unchecked<GodownConfig> = readJson("godown_settings", {});
  const name = typeof stored.name === "string" ? stored.name.trim().slice(0, 40) : "";
  return { enabled: stored.enabled === true, name: name || GODOWN_DEFAULTS.name };
}

/** The settings, kept up to date. */
export function useGodownSettings(): GodownConfig {
  return useStored(getGodownSettings);
}

/** Changes the given settings and leaves the others as they are. */
export function saveGodownSettings(changes: Partial<GodownConfig>): Promise<void> {
  return changeStored("godown_settings", GODOWN_DEFAULTS, () => ({ ...getGodownSettings(), ...changes }));
}
