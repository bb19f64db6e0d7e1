import { memo, useMemo } from "react";
import type { LabelTemplate } from "../../../shared/records/label";
import { buildLabelHTML } from "../drawing/buildLabelHTML";
import type { LabelProduct } from "../drawing/labelFields";

interface Props {
  tmpl: LabelTemplate;
  /** At 100 one canvas pixel is one pixel of the screen. */
  zoom: number;
  product: LabelProduct;
}

/** A label on the screen, with a dashed line where its margins end. */
export const LabelPreview = memo(function LabelPreview({ tmpl, zoom, product }: Props) {
  const scale = zoom / 100;
  const html = useMemo(() => buildLabelHTML(tmpl, product, scale), [tmpl, product, scale]);
  const { marginLeft, marginTop, marginRight, marginBottom } = tmpl;
  const width = (tmpl.canvasW - marginLeft - marginRight) * scale;
  const height = (tmpl.canvasH - marginTop - marginBottom) * scale;
  return (
    <div
      className="relative"
      style={{
        width: tmpl.canvasW * scale,
        height: tmpl.canvasH * scale,
        boxShadow: `${2 * scale}px ${4 * scale}px ${12 * scale}px rgb(0 0 0 / 0.18)`,
      }}
    >
      {/* biome-ignore lint/security/noDangerouslySetInnerHtml: its texts are escaped and its measures are numbers */}
      <div dangerouslySetInnerHTML={{ __html: html }} />
      <svg aria-hidden className="pointer-events-none absolute inset-0 size-full print:hidden">
        <rect
          x={marginLeft * scale + 0.5}
          y={marginTop * scale + 0.5}
          width={Math.max(0, width - 1)}
          height={Math.max(0, height - 1)}
          fill="none"
          stroke="rgb(239 68 68 / 0.8)"
          strokeWidth={Math.max(0.7, 0.8 * scale)}
          strokeDasharray={`${3 * scale} ${5 * scale}`}
        />
      </svg>
    </div>
  );
});
