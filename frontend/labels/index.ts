/** Barcodes for everything that prints or shows one. */
export type { BarcodeType } from "./barcodes/barcodeTypes";
export { barcodeSvg, type DrawnBarcode, drawBarcode } from "./barcodes/drawBarcode";
export { ean13CheckDigit } from "./barcodes/ean13";
