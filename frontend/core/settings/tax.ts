import { Refusal } from "../../../shared/refusal";
import { setManyItemsAsync } from "../store/storeClient";
import { flag, text } from "./values";

export const DEFAULT_TAX_RATE = "5";

export function getTaxEnabled(): boolean {
  return flag("pos_tax_enabled", true);
}

export function getTaxRateText(): string {
  return text("pos_tax_rate", DEFAULT_TAX_RATE);
}

export function getTaxRatePercent(): number {
  return Number.parseFloat(getTaxRateText());
}

/** Saves the rate as typed. Switching tax off keeps the stored rate when the typed one is none. */
export async function saveTax(enabled: boolean, rate: string): Promise<void> {
  const percent = rate.trim() === "" ? Number.NaN : Number(rate);
  const valid = percent >= 0 && percent <= 100;
  if (enabled && !valid) throw new Refusal("Enter a tax rate between 0 and 100.");
  await setManyItemsAsync({ pos_tax_enabled: enabled, pos_tax_rate: valid ? rate : undefined });
}
