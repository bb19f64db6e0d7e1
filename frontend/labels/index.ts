/** The designs of labels: the ready-made ones and the shop's own. */

export { businessesOf, businessText, isReadyMade, shortName, sizeText } from "./designs/designTexts";
export { CANVAS_DPI, PRINT_SCALE } from "./designs/measures";
export { LABEL_BUSINESS_NAMES, type LabelBusiness, READY_MADE_LABELS } from "./designs/readyMadeLabels";
export { getAllTemplates, getDefaultTemplate } from "./designs/storedLabels";

// Labels as they are printed.

export { labelPreviewHtml } from "./drawing/buildLabelHTML";
export type { LabelProduct } from "./drawing/labelFields";
export { labelProduct } from "./drawing/labelProduct";
export { narrowDesign } from "./jobs/narrowLabel";
export { printProductLabels } from "./jobs/printLabels";
export { TemplateThumbnail } from "./preview/TemplateThumbnail";
