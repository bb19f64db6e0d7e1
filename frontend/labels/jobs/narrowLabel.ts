import type { LabelTemplate } from "../../../shared/records/label";
import { Refusal } from "../../../shared/refusal";
import { leastBarcodeMm } from "../../core/barcodes/drawBarcode";
import { getBusinessTypeId } from "../../core/settings";
import { pxToMm } from "../designs/measures";
import { READY_MADE_LABEL_BUSINESSES, READY_MADE_LABELS } from "../designs/readyMadeLabels";
import { barcodeRoomMm } from "../drawing/innerWidth";
import { type LabelProduct, labelFields } from "../drawing/labelFields";
import { soundTemplate } from "../drawing/soundTemplate";

/** Labels that are too narrow for one of their barcodes, and a design that is wide enough for all of them. */
export class NarrowLabel extends Refusal {
  constructor(
    sentence: string,
    readonly fitting?: LabelTemplate,
  ) {
    super(sentence);
  }
}

export function narrowLabel(template: LabelTemplate, products: readonly LabelProduct[]): NarrowLabel {
  const missing = products.map((product) => missingMm(template, product));
  const most = Math.max(...missing);
  const fitting = designsOfTrade().find((design) => products.every((product) => missingMm(design, product) <= 0));
  // Another design may leave more of its width to the barcode.
  const width = Math.min(Math.ceil(pxToMm(template.canvasW) + most), pxToMm(fitting?.canvasW ?? Number.MAX_VALUE));
  const advice = fitting
    ? `Choose a label at least ${width} mm wide, such as ${fitting.name}, or a shorter barcode.`
    : "Choose a shorter barcode.";
  return new NarrowLabel(
    `Barcode for ${products[missing.indexOf(most)]?.name} does not fit safely. ${advice}`,
    fitting,
  );
}

/** What to say of a design that can't hold the product's barcode. */
export function narrowDesign(template: LabelTemplate, product: LabelProduct): NarrowLabel | undefined {
  const isNarrow = template.elements.barcodeImage?.visible && missingMm(template, product) > 0;
  return isNarrow ? narrowLabel(template, [product]) : undefined;
}

/** How much wider a label would have to be for the product's barcode. */
function missingMm(template: LabelTemplate, product: LabelProduct): number {
  const { code } = labelFields(product, "");
  return leastBarcodeMm(code, template.barcodeType) - barcodeRoomMm(soundTemplate(template));
}

/** The ready-made designs, smallest first, those for the shop's own trade before the others. */
function designsOfTrade(): LabelTemplate[] {
  const trade = getBusinessTypeId();
  const suits = ({ id }: LabelTemplate) => READY_MADE_LABEL_BUSINESSES[id]?.some((business) => business === trade);
  return [...READY_MADE_LABELS].sort((a, b) => Number(suits(b) ?? false) - Number(suits(a) ?? false));
}
