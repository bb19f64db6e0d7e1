/*
 * Shows the design on show as it will print, with a choice of zoom above and a choice of sample
 * product below. The zoom is the canvas's own state and reaches both the rulers and the preview,
 * so the two stay in step. The design and the sample belong to the parent, which hears of a new
 * sample or a test print through the callbacks.
 */
import { Printer } from "lucide-react";
import { useState } from "react";
import type { LabelTemplate } from "../../../shared/records/label";
import { BetweenRulers, Button, PHYSICAL_ZOOM, Segments, SelectField, ZOOM_OPTIONS } from "../../kit";
import { sizeText } from "../designs/designTexts";
import { pxToMm } from "../designs/measures";
import type { LabelProduct } from "../drawing/labelFields";
import { LabelPreview } from "../preview/LabelPreview";

interface Props {
  design: LabelTemplate;
  /**
   * Must hold the very object passed as sample: the select finds its value by identity, and a copy
   * would give -1, which matches no option.
   */
  samples: readonly LabelProduct[];
  /** The one on show. */
  sample: LabelProduct;
  /**
   * Takes a position in samples, turned back from the text value of the select.
   */
  onSample(index: number): void;
  onPrint(): void;
}

/**
 * The label doubles as the value of a choice, so no two zooms may share one. The star marks the
 * physical size.
 */
const ZOOMS = ZOOM_OPTIONS.map(({ zoom, label }) => ({
  value: label,
  text: zoom === PHYSICAL_ZOOM ? `${label} ★` : label,
  name: zoom === PHYSICAL_ZOOM ? `Actual size ${label}` : `Zoom ${label}`,
  zoom,
}));
/**
 * The first entry is the zoom that the canvas opens with, so the order of ZOOM_OPTIONS matters.
 */
const [ACTUAL_SIZE] = ZOOMS;

/** The label as it will print, between rulers. */
export function LabelDesignerCanvas({ design, samples, sample, onSample, onPrint }: Props) {
  const [chosen, choose] = useState(ACTUAL_SIZE?.value);
  // The state holds a label and no number, so the percentage is looked up on each render.
  const zoom = ZOOMS.find(({ value }) => value === chosen)?.zoom ?? PHYSICAL_ZOOM;
  // Only the pixels follow the zoom: a side of 400 at zoom 150 is drawn 600 px long, while its
  // millimetres stay those of the printed label.
  const side = (pixels: number) => ({ px: (pixels * zoom) / 100, mm: Math.round(pxToMm(pixels)) });
  return (
    <section aria-label="Label design canvas" className="card flex min-w-0 flex-col overflow-hidden">
      <header className="tinted-row flex flex-wrap items-center gap-x-3 gap-y-1 px-3 py-1.5">
        <p className="min-w-0 flex-1 font-strong">{`${sizeText(design)} · 203 DPI`}</p>
        <span className="text-sm text-muted">Zoom</span>
        <Segments label="Label zoom" choices={ZOOMS} value={chosen} onChange={choose} />
      </header>
      <div className="design-ground flex min-h-64 flex-1 overflow-auto p-4">
        <div className="m-auto">
          <BetweenRulers width={side(design.canvasW)} height={side(design.canvasH)}>
            <LabelPreview tmpl={design} zoom={zoom} product={sample} />
          </BetweenRulers>
        </div>
      </div>
      <footer className="flex flex-wrap items-end gap-2 border-t border-line px-3 py-2">
        <div className="min-w-48 flex-1">
          <SelectField
            label="Sample product"
            value={String(samples.indexOf(sample))}
            onChange={(index) => onSample(Number(index))}
          >
            {samples.map(({ name, sku }, index) => (
              <option key={sku} value={index}>
                {`${name} (${sku})`}
              </option>
            ))}
          </SelectField>
        </div>
        <Button icon={Printer} onClick={onPrint}>
          Test Print
        </Button>
      </footer>
    </section>
  );
}
