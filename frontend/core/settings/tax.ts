import { Refusal } from "../../../shared/refusal";
import { setManyItemsAsync } from "../store/storeClient";
import { flag, text } from "./values";

const DEFAULT_TAX_RATE = "5";

export function getTaxEnabled(): boolean {
  return flag("pos_tax_enabled", true);
}

export function getTaxRateText(): string {
  return text("pos_tax_rate", DEFAULT_TAX_RATE);
}

export function getTaxRatePercent(): number {
  return Number.parseFloat(getTaxRateText());
}

const isTaxRate = (typed: string) => typed.trim() !== "" && Number(typed) >= 0 && Number(typed) <= 100;

/** Refuses a tax that can't be charged. While tax is off, any rate will do. */
export function checkTax(enabled: boolean, rate: string): void {
  if (enabled && !isTaxRate(rate)) throw new Refusal("Enter a tax rate between 0 and 100.");
}

/** Saves the rate as typed. Switching tax off keeps the stored rate when the typed one is none. */
export async function saveTax(enabled: boolean, rate: string): Promise<void> {
  checkTax(enabled, rate);
  await setManyItemsAsync({ pos_tax_enabled: enabled, pos_tax_rate: isTaxRate(rate) ? rate : undefined });
}
