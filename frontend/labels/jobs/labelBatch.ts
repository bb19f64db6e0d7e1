import type { Piecewise } from "../../../shared/piecewise";
import type { LabelTemplate } from "../../../shared/records/label";
import { Refusal } from "../../../shared/refusal";
import { PRINT_SCALE } from "../designs/measures";
import { buildLabelHTML } from "../drawing/buildLabelHTML";
import type { LabelProduct } from "../drawing/labelFields";
import { narrowLabel } from "./narrowLabel";

const MOST_LABELS = 10_000;
/** More markup than this is too much for one page. */
const MOST_CHARACTERS = 20 * 1024 * 1024;

/** Labels of one product, and how many of them. */
export interface LabelPrintItem {
  product: LabelProduct;
  qty: number;
}

/** The markup of one label, and how often it is printed. */
export interface PreparedLabel {
  html: string;
  qty: number;
}

/** The labels in the order of the items; refused whole when one of them can't be printed. */
export function* prepareLabelBatch(
  template: LabelTemplate,
  items: readonly LabelPrintItem[],
  shopName: string,
): Piecewise<PreparedLabel[]> {
  const count = items.reduce((sum, { qty }) => sum + qty, 0);
  if (count === 0 || count > MOST_LABELS || items.some(({ qty }) => !Number.isSafeInteger(qty) || qty < 1)) {
    throw new Refusal("Choose whole label quantities from 1 to 10,000 per print job.");
  }
  if (!(template.canvasW > 0 && template.canvasH > 0)) {
    throw new Refusal("The size of this label design is unknown. Choose another design in Settings → Barcode.");
  }
  const labels: PreparedLabel[] = [];
  let characters = 0;
  for (const { product, qty } of items) {
    const html = withBarsInOne(buildLabelHTML(template, { ...product, brand: shopName }, PRINT_SCALE));
    if (html.includes('data-barcode-error="unsupported"')) {
      throw new Refusal(`Barcode for ${product.name} must use printable ASCII characters.`);
    }
    if (html.includes('data-barcode-error="too-narrow"')) {
      throw narrowLabel(
        template,
        items.map((item) => item.product),
      );
    }
    characters += html.length * qty;
    if (characters > MOST_CHARACTERS) throw new Refusal("This label job is too large. Print in smaller batches.");
    labels.push({ html, qty });
    yield;
  }
  return labels;
}

const BARS = /(?:<rect x="\d+" y="0" width="\d+" height="1"\/>)+/g;
const BAR = /<rect x="(\d+)" y="0" width="(\d+)" height="1"\/>/g;

/** A browser prints one shape much sooner than the thirty bars of each barcode. */
const withBarsInOne = (page: string): string =>
  page.replace(BARS, (bars) => `<path d="${bars.replace(BAR, "M$1 0h$2v1h-$2z")}"/>`);
