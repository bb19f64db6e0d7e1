import { setItemAsync } from "../storeClient";
import { readJson } from "./values";

/** How the labels of a weighing scale are read. */
export interface ScaleBarcodeConfig {
  enabled: boolean;
  prefix: string;
  /** Whether the barcode carries grams or rupees. */
  value: "weight" | "price";
}

export const SCALE_BARCODE_DEFAULTS: Readonly<ScaleBarcodeConfig> = { enabled: false, prefix: "21", value: "weight" };

export function getScaleBarcode(): ScaleBarcodeConfig {
  return { ...SCALE_BARCODE_DEFAULTS, ...readJson<Partial<ScaleBarcodeConfig>>("scale_barcode", {}) };
}

export function saveScaleBarcode(config: ScaleBarcodeConfig): Promise<void> {
  return setItemAsync("scale_barcode", JSON.stringify(config));
}
