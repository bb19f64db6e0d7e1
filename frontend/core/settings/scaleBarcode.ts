import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { changeStored } from "../store/changeStored";
import { getSetting } from "./values";

export const getScaleBarcode = () => getSetting("scale_barcode");

/** Changes the given settings and leaves the others as they are. */
export function saveScaleBarcode(changes: Partial<ScaleBarcodeConfig>): Promise<void> {
  return changeStored("scale_barcode", getScaleBarcode(), (scale) => ({ ...scale, ...changes }));
}
