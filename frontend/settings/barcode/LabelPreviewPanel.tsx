/*
 * Draws one label as an HTML document inside an iframe, with a heading that gives its size in
 * millimetres and the product it shows. The frame and FittedPreview get the same width, worked out
 * from the canvas size. The empty sandbox attribute keeps scripts in that document from running.
 */
import type { LabelTemplate } from "../../../shared/records/label";
import { CANVAS_DPI, type LabelProduct, labelPreviewHtml, PRINT_SCALE } from "../../labels";
import { FittedPreview } from "../FittedPreview";

interface Props {
  design: LabelTemplate;
  product: LabelProduct;
  shopName: string;
}

/** The page around the label. */
const MARGINS = 20;

/** One label of a design at its true size. */
export function LabelPreviewPanel({ design, product, shopName }: Props) {
  // Rounded up before the margin is added, so a fraction of a pixel is not cut off: 188.4 becomes
  // 189, and the frame 209 wide.
  const width = Math.ceil(design.canvasW * PRINT_SCALE) + MARGINS;
  const height = Math.ceil(design.canvasH * PRINT_SCALE) + MARGINS;
  return (
    <section className="grid gap-2">
      <h3 className="flex gap-1 text-sm text-muted">
        <span className="flex-none">{`Preview · ${design.canvasW / CANVAS_DPI}×${design.canvasH / CANVAS_DPI} mm ·`}</span>
        <span className="min-w-0 truncate">{product.name}</span>
      </h3>
      <FittedPreview width={width}>
        <iframe
          title="Label preview"
          sandbox=""
          srcDoc={labelPreviewHtml(design, product, shopName)}
          className="rounded-lg border-0"
          style={{ width, height }}
        />
      </FittedPreview>
    </section>
  );
}
