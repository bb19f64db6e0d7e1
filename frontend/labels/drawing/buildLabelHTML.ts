import type { LabelTemplate } from "../../../shared/records/label";
import { PRINT_SCALE } from "../designs/measures";
import { buildFlowingLabel } from "./flowingLabel";
import type { LabelProduct } from "./labelFields";
import { buildAdvancedLabel } from "./placedLabel";
import { soundTemplate } from "./soundTemplate";

/** The markup of one label; `scale` is screen pixels to one canvas pixel. The product's `brand` is the shop's name. */
export function buildLabelHTML(template: LabelTemplate, product: LabelProduct, scale: number): string {
  const build = template.engine === 2 ? buildAdvancedLabel : buildFlowingLabel;
  return build(soundTemplate(template), product, scale);
}

/** A page that shows one label, at its true size unless it is zoomed. */
export function labelPreviewHtml(template: LabelTemplate, product: LabelProduct, shopName: string, zoom = 1): string {
  const label = buildLabelHTML(template, { ...product, brand: shopName }, PRINT_SCALE * zoom);
  return `<!doctype html><html><head><meta charset="utf-8"><style>
*{box-sizing:border-box}
body{margin:0;padding:8px;background:#e5e7eb}
</style></head><body>${label}</body></html>`;
}
