import { ean13CheckDigit } from "../../../shared/catalogue/ean13CheckDigit";
import type { ScaleBarcodeConfig } from "../../../shared/records/settings";

/** A label as the scale would print it, and what the sale screen makes of it. */
export function scaleExample({ prefix, value }: Pick<ScaleBarcodeConfig, "prefix" | "value">): string {
  const isWeight = value === "weight";
  const digits = `${prefix}00123${isWeight ? "01250" : "00200"}`;
  return `Example: ${digits}${ean13CheckDigit(digits)} = item 00123, ${isWeight ? "1.250 kg" : "Rs. 200"}.`;
}
