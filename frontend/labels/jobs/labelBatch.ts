import type { LabelTemplate } from "../../../shared/records/label";
import { Refusal } from "../../../shared/refusal";
import { PRINT_SCALE } from "../designs/measures";
import { buildLabelHTML } from "../drawing/buildLabelHTML";
import type { LabelProduct } from "../drawing/labelFields";

const MOST_LABELS = 10_000;
/** More markup than this is too much for one page. */
const MOST_CHARACTERS = 20 * 1024 * 1024;

/** Labels of one product, and how many of them. */
export interface LabelPrintItem {
  product: LabelProduct;
  qty: number;
}

/** The markup of every label, in the order of the items; refused whole when one of them can't be printed. */
export function labelBatch(template: LabelTemplate, items: readonly LabelPrintItem[], shopName: string): string[] {
  const count = items.reduce((sum, { qty }) => sum + qty, 0);
  if (count === 0 || count > MOST_LABELS || items.some(({ qty }) => !Number.isSafeInteger(qty) || qty < 1)) {
    throw new Refusal("Choose whole label quantities from 1 to 10,000 per print job.");
  }
  const drawn = items.map(({ product, qty }) => ({ html: drawLabel(template, product, shopName), qty }));
  if (drawn.reduce((sum, { html, qty }) => sum + html.length * qty, 0) > MOST_CHARACTERS) {
    throw new Refusal("This label job is too large. Print in smaller batches.");
  }
  return drawn.flatMap(({ html, qty }) => Array<string>(qty).fill(html));
}

function drawLabel(template: LabelTemplate, product: LabelProduct, shopName: string): string {
  const html = buildLabelHTML(template, { ...product, brand: shopName }, PRINT_SCALE);
  const barcode = `Barcode for ${product.name}`;
  if (html.includes('data-barcode-error="unsupported"')) {
    throw new Refusal(`${barcode} must use printable ASCII characters.`);
  }
  if (html.includes('data-barcode-error="too-narrow"')) {
    throw new Refusal(`${barcode} does not fit safely. Choose a wider label or a shorter barcode.`);
  }
  return html;
}
