/** Barcodes for everything that prints or shows one. */
export { barcodeSvg, drawBarcode } from "./barcodes/drawBarcode";
export { ean13CheckDigit } from "./barcodes/ean13";

// The designs of labels: the ready-made ones and the shop's own.

export { CANVAS_DPI, PRINT_SCALE } from "./designs/measures";
export { LABEL_BUSINESS_NAMES, READY_MADE_LABEL_BUSINESSES, READY_MADE_LABELS } from "./designs/readyMadeLabels";
export { getAllTemplates, getDefaultTemplate } from "./designs/storedLabels";

// Labels as they are printed.

export { labelPreviewHtml } from "./drawing/buildLabelHTML";
export type { LabelProduct } from "./drawing/labelFields";
export { labelProduct } from "./drawing/labelProduct";
export { printProductLabels } from "./jobs/printProductLabels";
export { TemplateThumbnail } from "./preview/TemplateThumbnail";
