import type { BarRun } from "./barRuns";
import { code39Bars, isCode39Value } from "./code39";
import { code128Bars } from "./code128";
import { ean13Bars, isEan13Value } from "./ean13";

export type BarcodeType = "code128" | "ean13" | "code39";

/** The type that a value is drawn in: Code 128 takes what the wanted one can't hold. */
export function resolveBarcodeType(value: string, wanted: string): BarcodeType {
  if (wanted === "ean13" && isEan13Value(value)) return "ean13";
  return wanted === "code39" && isCode39Value(value) ? "code39" : "code128";
}

export function barcodeBars(value: string, type: BarcodeType = "code128"): BarRun[] {
  if (type === "ean13") return ean13Bars(value);
  return type === "code39" ? code39Bars(value) : code128Bars(value);
}

/** The empty modules that a scanner needs on each side. */
export function quietZoneModules(type: BarcodeType): number {
  return type === "ean13" ? 11 : 10;
}
