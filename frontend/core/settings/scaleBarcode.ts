import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { changeStored } from "../store/changeStored";
import { readJson } from "./values";

const SCALE_BARCODE_DEFAULTS: Readonly<ScaleBarcodeConfig> = { enabled: false, prefix: "21", value: "weight" };

export function getScaleBarcode(): ScaleBarcodeConfig {
  return { ...SCALE_BARCODE_DEFAULTS, ...readJson("scale_barcode", {}) };
}

/** Changes the given settings and leaves the others as they are. */
export function saveScaleBarcode(changes: Partial<ScaleBarcodeConfig>): Promise<void> {
  return changeStored("scale_barcode", SCALE_BARCODE_DEFAULTS, () => ({ ...getScaleBarcode(), ...changes }));
}
