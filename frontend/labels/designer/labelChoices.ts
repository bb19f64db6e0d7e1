/*
 * Holds the choices for label size and barcode type; the sizes are written in millimetres and
 * turned into canvas pixels, so the first is 50 × CANVAS_DPI wide.
 */
import type { BarcodeType } from "../../core/barcodes/barcodeTypes";
import { CANVAS_DPI } from "../designs/measures";

/** The labels that most shops buy. */
export const LABEL_SIZES = [
  [50, 25],
  [50, 38],
  [60, 40],
  [75, 50],
  [100, 50],
].map(([width = 0, height = 0]) => ({
  name: `${width}×${height}`,
  canvasW: width * CANVAS_DPI,
  canvasH: height * CANVAS_DPI,
}));

interface BarcodeChoice {
  value: BarcodeType;
  text: string;
  description: string;
  /** What it takes, where it doesn't take everything. */
  takes?: string;
}

/**
 * EAN-13 and Code 39 state what they accept; Code 128 has no such note.
 */
export const BARCODE_TYPES: readonly BarcodeChoice[] = [
  { value: "code128", text: "Code 128", description: "Best for POS & inventory" },
  { value: "ean13", text: "EAN-13", description: "Retail standard, 13-digit", takes: "only 12–13 digit numbers" },
  { value: "code39", text: "Code 39", description: "Asset tracking", takes: "only A–Z, 0–9 and - . space $ / + %" },
];
