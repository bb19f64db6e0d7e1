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
