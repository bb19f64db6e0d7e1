import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { setItemAsync } from "../store/storeClient";
import { readJson } from "./values";

export const SCALE_BARCODE_DEFAULTS: Readonly<ScaleBarcodeConfig> = { enabled: false, prefix: "21", value: "weight" };

export function getScaleBarcode(): ScaleBarcodeConfig {
  return { ...SCALE_BARCODE_DEFAULTS, ...readJson("scale_barcode", {}) };
}

export function saveScaleBarcode(config: ScaleBarcodeConfig): Promise<void> {
  return setItemAsync("scale_barcode", config);
}
