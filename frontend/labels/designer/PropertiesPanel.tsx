/*
 * Lays out the settings of a design in sections: size, barcode, margins, elements and border.
 * Values are read from the designer's current design and changes go back through its update or
 * resize, so the panel holds no state of its own. The design stores lengths in canvas pixels,
 * while the size rows speak millimetres and the margin rows points; each row converts on the way
 * in and on the way out. Size goes through resize and not update, because the rest of the design
 * has to scale with it.
 */
import { Undo2 } from "lucide-react";
import { Button, Card, DesignerSection, MeasureRow, Switch } from "../../kit";
import { CANVAS_DPI, ptToPx, pxToMm, pxToPt } from "../designs/measures";
import type { LabelProduct } from "../drawing/labelFields";
import { BarcodeSection } from "./BarcodeSection";
import { ElementList, type ElementListProps } from "./ElementList";
import { LABEL_SIZES } from "./labelChoices";
import type { Designer } from "./useBarcodeDesigner";

/**
 * The open section and its toggle are passed straight on to the element list.
 */
interface Props extends Pick<ElementListProps, "open" | "onToggle"> {
  designer: Designer;
  sample: LabelProduct;
}

/**
 * The literal keys kept by "as const" let one row read and write any of these margins with type
 * checks.
 */
const SIDES = [
  { side: "marginTop", name: "Top" },
  { side: "marginRight", name: "Right" },
  { side: "marginBottom", name: "Bottom" },
  { side: "marginLeft", name: "Left" },
] as const;
/**
 * In canvas pixels, as the design stores them, although the rows show points. Resetting restores
 * all of them in one update.
 */
const MARGINS = { marginTop: 6, marginBottom: 6, marginLeft: 8, marginRight: 8 };
/**
 * The limit is 80 canvas pixels, turned into points because the margin rows compare in points.
 */
const WIDEST_MARGIN = pxToPt(80);

/**
 * A row hands resize only the side that was typed, multiplied by CANVAS_DPI, which here means
 * canvas pixels for each millimetre. A missing number counts as 0.
 */
const LENGTHS = [
  { side: "canvasW", label: "Width (mm)", name: "Label width in millimetres" },
  { side: "canvasH", label: "Height (mm)", name: "Label height in millimetres" },
] as const;

/** Everything about the design on show that can be changed. */
export function PropertiesPanel({ designer, sample, ...elements }: Props) {
  // Undo comes from the designer, so it covers changes made in any section here.
  const { design, update, resize, canUndo, undo } = designer;
  return (
    <Card
      title="Properties"
      className="flex min-h-0 min-w-0 flex-col"
      actions={
        <Button size="sm" icon={Undo2} title="Undo (Ctrl+Z)" disabled={!canUndo} onClick={undo}>
          Undo
        </Button>
      }
    >
      <div className="-mx-3.5 -mb-3.5 min-h-0 flex-1 overflow-y-auto border-t border-line px-3.5">
        <DesignerSection title="Label Size" onReset={() => resize({ canvasW: 400, canvasH: 200 })}>
          <fieldset aria-label="Quick Sizes" className="flex flex-wrap gap-1.5">
            {LABEL_SIZES.map(({ name, ...size }) => {
              // Compares sizes and not names, so a size typed by hand in the rows below also
              // lights up its button when both sides match exactly.
              const isChosen = size.canvasW === design.canvasW && size.canvasH === design.canvasH;
              return (
                <Button
                  key={name}
                  size="sm"
                  variant={isChosen ? "main" : "secondary"}
                  aria-pressed={isChosen}
                  onClick={() => resize(size)}
                >
                  {name}
                </Button>
              );
            })}
          </fieldset>
          {LENGTHS.map(({ side, ...texts }) => (
            <MeasureRow
              key={side}
              {...texts}
              min={10}
              max={200}
              step={0.5}
              value={pxToMm(design[side])}
              onValueChange={(mm = 0) => resize({ [side]: mm * CANVAS_DPI })}
            />
          ))}
        </DesignerSection>
        <BarcodeSection design={design} sample={sample} onChange={update} />
        <DesignerSection title="Label Margins" onReset={() => update(MARGINS)}>
          {SIDES.map(({ side, name }) => (
            <MeasureRow
              key={side}
              label={`${name} Margin (pt)`}
              name={`${name} margin in points`}
              min={0}
              max={WIDEST_MARGIN}
              step={0.5}
              value={pxToPt(design[side])}
              onValueChange={(points = 0) => update({ [side]: ptToPx(points) })}
            />
          ))}
        </DesignerSection>
        <DesignerSection title="Elements">
          <ElementList designer={designer} {...elements} />
        </DesignerSection>
        <DesignerSection title="Label Border" onReset={() => update({ showBorder: false, borderRadiusPx: 0 })}>
          <Switch
            label="Print border on label"
            hint="Stroke around all edges when printing"
            checked={design.showBorder === true}
            onChange={(showBorder) => update({ showBorder })}
          />
          {design.showBorder && (
            <>
              <MeasureRow
                label="Corner Radius (px)"
                name="Corner radius, 0–40 px"
                min={0}
                max={40}
                value={design.borderRadiusPx ?? 0}
                onValueChange={(borderRadiusPx = 0) => update({ borderRadiusPx })}
              />
              <p className="text-sm text-muted">0 = sharp, higher = rounded</p>
            </>
          )}
        </DesignerSection>
      </div>
    </Card>
  );
}
