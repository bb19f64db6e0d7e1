/*
 * Shows the controls for one element of a label and reports each change as a partial element
 * through `onChange`. Alignment, position and reset are there for each element, font size and
 * weight for all but the barcode image. `TextSettings` and `LookSettings` add what depends on the
 * element and on the design's engine. Choosing an alignment also sets the sideways offset to 0, so
 * a shift made for the old alignment is not carried into the new one.
 */
import { AlignCenter, AlignLeft, AlignRight, RotateCcw } from "lucide-react";
import type { LabelElement, LabelElementKey, LabelTemplate } from "../../../shared/records/label";
import { Button, Checkbox, MeasureRow, Segments, SettingRow, TextField } from "../../kit";
import { LABEL_ELEMENTS } from "./elementLooks";
import { PositionRows } from "./PositionRows";

interface Props {
  design: LabelTemplate;
  element: LabelElementKey;
  /**
   * Gets only the fields that change, so a caller has to merge them into the element and not
   * replace it.
   */
  onChange(fields: Partial<LabelElement>): void;
}

const ALIGNMENTS = [
  { value: "left", text: "Left", icon: AlignLeft },
  { value: "center", text: "Center", icon: AlignCenter },
  { value: "right", text: "Right", icon: AlignRight },
] as const;
const WEIGHTS = [
  { value: "400", text: "Normal" },
  { value: "600", text: "Semi" },
  { value: "800", text: "Bold" },
] as const;

/** How one element of the label looks. */
export function ElementSettings({ design, element: key, onChange }: Props) {
  const element = design.elements[key];
  // `sizes` limits the font size, and its minimum steps in when the box holds no number. `look` is
  // what the reset button puts back, together with both offsets at 0.
  const { name, sizes, look } = LABEL_ELEMENTS[key];
  const isText = key !== "barcodeImage";
  return (
    <>
      <SettingRow label="Align">
        <Segments
          label="Align"
          choices={ALIGNMENTS}
          value={element.hAlign}
          onChange={(hAlign) => onChange({ hAlign, xOffsetPx: 0 })}
        />
      </SettingRow>
      {isText && (
        <>
          <MeasureRow
            label={`Font Size (${sizes.min}–${sizes.max} px)`}
            name={`${name} font size in pixels`}
            {...sizes}
            value={Math.round(element.fontSizePx * 10) / 10}
            onValueChange={(fontSizePx = sizes.min) => onChange({ fontSizePx })}
          />
          <SettingRow label="Weight">
            <Segments
              label="Weight"
              choices={WEIGHTS}
              value={element.fontWeight}
              onChange={(fontWeight) => onChange({ fontWeight })}
            />
          </SettingRow>
        </>
      )}
      <PositionRows design={design} element={key} onChange={onChange} />
      <TextSettings element={key} {...{ design, onChange }} />
      {design.engine === 2 && <LookSettings element={key} {...{ design, onChange }} />}
      <Button
        size="sm"
        icon={RotateCcw}
        className="justify-self-start"
        onClick={() => onChange({ ...look, xOffsetPx: 0, yOffsetPx: 0 })}
      >
        Reset element to default
      </Button>
    </>
  );
}

const LONGEST_TEXT = 60;
const LONGEST_PREFIX = 12;

/**
 * Does two jobs: an element listed here gets the field for a prefix, and its text is the
 * placeholder. Taking a key out takes the field away as well.
 */
const PREFIXES: Partial<Record<LabelElementKey, string>> = {
  price: "Rs. (default)",
  size: "e.g. Size: ",
  color: "e.g. Color: ",
  brand: "e.g. Brand: ",
};

/** What the element says beside, or in place of, the product's own value. */
function TextSettings({ design, element: key, onChange }: Props) {
  // Text that was never set is undefined; the empty string keeps the input controlled from the
  // first render.
  const { text = "", prefix = "" } = design.elements[key];
  // These two carry a text of their own under any engine, so they are handled before the engine is
  // checked.
  if (key === "shopName" || key === "customText") {
    const isShop = key === "shopName";
    return (
      <TextField
        label={isShop ? "Shop name text" : "Text"}
        placeholder={isShop ? "Empty = your shop's name" : "e.g. Made in Pakistan"}
        maxLength={LONGEST_TEXT}
        value={text}
        onChange={(typed) => onChange({ text: typed })}
      />
    );
  }
  if (design.engine !== 2 || !PREFIXES[key]) return null;
  return (
    <TextField
      label="Text before value"
      placeholder={PREFIXES[key]}
      maxLength={LONGEST_PREFIX}
      value={prefix}
      onChange={(typed) => onChange({ prefix: typed })}
    />
  );
}

const LOOKS = [
  { value: "plain", text: "Plain" },
  { value: "chip", text: "Chip" },
  { value: "band", text: "Band" },
  { value: "box", text: "Box" },
] as const;
/**
 * The choices are strings while the design stores a number, so `lines` is converted with `String`
 * for display and with `Number` on the way back.
 */
const LINES = ["1", "2", "3"].map((value) => ({ value, text: value }));

/** What only labels with places and rows have. */
function LookSettings({ design, element: key, onChange }: Props) {
  // The defaults stand for fields that are not stored. Going back to plain, or unticking a box,
  // stores undefined again, so the element ends up as if that had never been set.
  const { style, lines = 1, uppercase = false, rule = false, spacing = 0, grow = 1 } = design.elements[key];
  // The barcode has no letters to style, so growth is its only setting here. It is stored as a
  // factor and shown in percent: 1.5 appears as 150, and typing 250 stores 2.5. An empty box
  // counts as 100, which is a factor of 1.
  if (key === "barcodeImage") {
    return (
      <MeasureRow
        label="Taller barcode when there is room (%)"
        name="Taller barcode when there is room, in percent"
        isPercent
        min={100}
        max={250}
        value={Math.round(grow * 100)}
        onValueChange={(percent = 100) => onChange({ grow: percent / 100 })}
      />
    );
  }
  return (
    <>
      <SettingRow label="Look">
        <Segments
          label="Look"
          choices={LOOKS}
          value={style ?? "plain"}
          onChange={(chosen) => onChange({ style: chosen === "plain" ? undefined : chosen })}
        />
      </SettingRow>
      {key === "productName" && (
        <SettingRow label="Name lines">
          <Segments
            label="Name lines"
            choices={LINES}
            value={String(lines)}
            onChange={(chosen) => onChange({ lines: Number(chosen) })}
          />
        </SettingRow>
      )}
      <Checkbox
        label="ABC Uppercase"
        checked={uppercase}
        onChange={(isOn) => onChange({ uppercase: isOn || undefined })}
      />
      <Checkbox label="Line below" checked={rule} onChange={(isOn) => onChange({ rule: isOn || undefined })} />
      <MeasureRow
        label="Letter spacing"
        name="Letter spacing in hundredths of an em"
        min={0}
        max={40}
        step={0.5}
        value={spacing}
        onValueChange={(typed = 0) => onChange({ spacing: typed })}
      />
    </>
  );
}
