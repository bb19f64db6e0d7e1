import { DEFAULT_TAX_RATE } from "../../../shared/sale/defaultTaxRate";
import { flag, text } from "./values";

export function getTaxEnabled(): boolean {
  return flag("pos_tax_enabled", true);
}

export function getTaxRateText(): string {
  return text("pos_tax_rate", DEFAULT_TAX_RATE);
}

export function getTaxRatePercent(): number {
  return Number.parseFloat(getTaxRateText());
}
