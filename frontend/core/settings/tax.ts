import { getSetting } from "./values";

export const getTaxEnabled = () => getSetting("pos_tax_enabled");

export const getTaxRateText = () => getSetting("pos_tax_rate");

export function getTaxRatePercent(): number {
  return Number.parseFloat(getTaxRateText());
}
