import type { GodownConfig } from "../../../shared/records/settings";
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
