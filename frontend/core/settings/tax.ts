/*
 * Reads the shop's tax switch and rate, and tells a switch that was really stored from one that
 * reads as its default.
 */
import type { StorageKey } from "../../../shared/records/stored";
import { readForDrawing } from "../store/storeClient";
import { getSetting } from "./values";

export const getTaxEnabled = () => getSetting("pos_tax_enabled");

/** Until then a shop charges the usual tax. */
export const isTaxChosen = () => Boolean(readForDrawing<StorageKey>("pos_tax_enabled")?.text);

export const getTaxRateText = () => getSetting("pos_tax_rate");

export function getTaxRatePercent(): number {
  return Number.parseFloat(getTaxRateText());
}
