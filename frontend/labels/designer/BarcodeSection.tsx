/*
 * Lets the user pick the barcode type, its height and its quiet zone, and says whether the
 * sample's code can be drawn that way. Each control hands its changed fields to `onChange` and
 * keeps nothing itself. The design stores whole pixels while the rows show millimetres, so values
 * are converted both ways and rounded.
 */
import type { LabelTemplate } from "../../../shared/records/label";
import { resolveBarcodeType } from "../../core/barcodes/barcodeTypes";
import { classes, DesignerSection, MeasureRow, Segments } from "../../kit";
import { CANVAS_DPI, pxToMm, round1 } from "../designs/measures";
import { type LabelProduct, labelFields } from "../drawing/labelFields";
import { narrowDesign } from "../jobs/narrowLabel";
import { BARCODE_TYPES } from "./labelChoices";

interface Props {
  design: LabelTemplate;
  /** Whose code the preview draws. */
  sample: LabelProduct;
  onChange(fields: Partial<LabelTemplate>): void;
}

/**
 * Reset passes on just these three fields, with the sizes in pixels as the design stores them.
 */
const AT_FIRST = { barcodeType: "code128", barcodeHeightPx: 55, quietZonePx: 12 } as const;

/** Which barcode the label wants, and how much room it gets. */
export function BarcodeSection({ design, sample, onChange }: Props) {
  const { barcodeType, barcodeHeightPx, quietZonePx } = design;
  const chosen = BARCODE_TYPES.find(({ value }) => value === barcodeType);
  const { code } = labelFields(sample, "");
  // The code itself can rule out the chosen type. The type that comes back then differs from the
  // chosen one, and the note turns into a warning.
  const isDrawn = resolveBarcodeType(code, barcodeType) === barcodeType;
  // `narrowDesign` answers undefined when the design needs no change for this sample; anything
  // else counts as too narrow.
  const isNarrow = narrowDesign(design, sample) !== undefined;
  // Ends the warning's sentence, so it is read only when `isDrawn` is false.
  const asCode128 = isNarrow
    ? "and this label is too narrow for it as Code 128."
    : "so it is drawn as Code 128. That is why nothing changes.";
  return (
    <DesignerSection title="Barcode" onReset={() => onChange(AT_FIRST)}>
      <div>
        <Segments
          label="Barcode type"
          choices={BARCODE_TYPES}
          value={barcodeType}
          onChange={(type) => onChange({ barcodeType: type })}
        />
        <p className="mt-1 text-sm text-muted">{chosen?.description}</p>
      </div>
      {code && (
        <p
          role="status"
          className={classes("text-sm", isDrawn ? "text-muted" : "rounded-lg bg-warn-soft p-2 text-warn")}
        >
          {isDrawn
            ? `Preview code ${code} ${isNarrow ? "needs a wider label" : "is drawn"} as ${chosen?.text}.`
            : `Preview code ${code} can not be drawn as ${chosen?.text} (${chosen?.takes}), ${asCode128}`}
        </p>
      )}
      <MeasureRow
        label="Height (mm)"
        name="Barcode height, 4–20 mm"
        min={3.8}
        max={20}
        step={0.5}
        value={round1(pxToMm(barcodeHeightPx))}
        onValueChange={(mm = 0) => onChange({ barcodeHeightPx: Math.round(mm * CANVAS_DPI) })}
      />
      <MeasureRow
        label="Quiet Zone (mm)"
        name="Quiet zone, 1.5–6 mm"
        min={1.5}
        max={6}
        step={0.5}
        value={round1(pxToMm(quietZonePx))}
        onValueChange={(mm = 0) => onChange({ quietZonePx: Math.round(mm * CANVAS_DPI) })}
      />
    </DesignerSection>
  );
}
