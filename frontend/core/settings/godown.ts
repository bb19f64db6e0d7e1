/*
 * Reads the godown settings, through a plain getter or, in components, a hook over it.
 */
import type { GodownConfig } from "../../../shared/records/settings";
import { useStored } from "../store/useStored";
import { getSetting } from "./values";

export const getGodownSettings = () => getSetting("godown_settings");

/** The settings, kept up to date. */
export function useGodownSettings(): GodownConfig {
  return useStored(getGodownSettings);
}
