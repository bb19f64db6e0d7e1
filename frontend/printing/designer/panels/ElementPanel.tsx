/*
 * Offers the controls for the style of one receipt element. It holds no state: a control sends
 * just the fields it changes through onChange, and the new style comes back as a prop. The typed
 * vertical offset and the two arrow buttons share one function, which keeps them within the same
 * limits. A named size and a font size in pixels are alternatives, so choosing a named size clears
 * the pixels.
 */
import { ArrowDown, ArrowUp, RotateCcw } from "lucide-react";
import type { ElementStyle } from "../../../../shared/records/receipt";
import { ELEMENT_STYLE_DEFAULT } from "../../../core/settings";
import { Button, Checkbox, IconButton, MeasureRow, Segments, SettingRow } from "../../../kit";
import { NudgeRow } from "./NudgeRow";
import { alignments, SIZES, VARIANTS } from "./words";

interface Props {
  style: ElementStyle;
  /** Lays the fields over the style; the others stay as they are. */
  onChange(fields: Partial<ElementStyle>): void;
  /** The design prints it bold until that is turned off. */
  isBoldByDesign?: boolean;
  /** The size that an automatic font size comes to. */
  drawnFontSize?(): number | undefined;
}

const ALIGNMENTS = [{ value: "default", text: "Use template alignment", icon: RotateCcw } as const, ...alignments()];
/**
 * The limit of the vertical offset in pixels, upwards and downwards alike.
 */
const FARTHEST = 30;
/**
 * Names the optional fields too, because onChange lays these over the style and a field left out
 * would keep its value. The explicit undefined for bold clears an earlier choice, so that the
 * design decides again.
 */
const ORIGINAL: ElementStyle = {
  ...ELEMENT_STYLE_DEFAULT,
  fontSize: 0,
  verticalOffset: 0,
  bold: undefined,
  italic: false,
};

/** The look of one element of the receipt. */
export function ElementPanel({ style, onChange, isBoldByDesign = false, drawnFontSize }: Props) {
  // A font size of 0 or none means automatic. The field below then shows empty, and emptying it
  // sends 0 again.
  const { size, align, offset, variant, fontSize, verticalOffset = 0, italic = false, uppercase, underline } = style;
  // Bold has three states: true, false and undecided. Only the undecided one follows the design;
  // with || in place of ?? an element that is bold by design could not be turned off.
  const bold = style.bold ?? isBoldByDesign;
  // Positive values go down. At 30, "Move down" asks for 31 and gets 30; at -30, "Move up" stays
  // at -30.
  const moveTo = (down: number) => onChange({ verticalOffset: Math.max(-FARTHEST, Math.min(FARTHEST, down)) });
  return (
    <>
      <SettingRow label="Size">
        <Segments
          label="Size"
          choices={SIZES}
          value={size}
          onChange={(chosen) => onChange({ size: chosen, fontSize: 0 })}
        />
      </SettingRow>
      <SettingRow label="Align">
        <Segments label="Align" choices={ALIGNMENTS} value={align} onChange={(chosen) => onChange({ align: chosen })} />
      </SettingRow>
      <NudgeRow offset={offset} step={1} onChange={(moved) => onChange({ offset: moved })} />
      <SettingRow label="Style">
        <Segments
          label="Style"
          choices={VARIANTS}
          value={variant}
          onChange={(chosen) => onChange({ variant: chosen })}
        />
      </SettingRow>
      <MeasureRow
        label="Font size (px)"
        name="Font size in pixels"
        min={6}
        max={48}
        step={0.5}
        allowEmpty
        value={fontSize || undefined}
        onValueChange={(typed = 0) => onChange({ fontSize: typed })}
        resolveEmptyOnFocus={drawnFontSize}
      />
      <MeasureRow
        label="Vertical offset (px)"
        name="Vertical offset in pixels"
        min={-FARTHEST}
        max={FARTHEST}
        value={verticalOffset}
        onValueChange={(typed = 0) => moveTo(typed)}
      />
      <div className="flex flex-wrap items-center gap-1.5">
        <IconButton icon={ArrowUp} label="Move up" onClick={() => moveTo(verticalOffset - 1)} />
        <IconButton icon={ArrowDown} label="Move down" onClick={() => moveTo(verticalOffset + 1)} />
        <PressButton isPressed={bold} onClick={() => onChange({ bold: !bold })}>
          Bold
        </PressButton>
        <PressButton isPressed={italic} onClick={() => onChange({ italic: !italic })}>
          Italic
        </PressButton>
      </div>
      <Checkbox label="ABC Uppercase" checked={uppercase} onChange={(on) => onChange({ uppercase: on })} />
      <Checkbox label="Line Below" checked={underline} onChange={(on) => onChange({ underline: on })} />
      <Button size="sm" icon={RotateCcw} className="justify-self-start" onClick={() => onChange(ORIGINAL)}>
        Reset element style
      </Button>
    </>
  );
}

/**
 * Shows the state it is given and does not flip by itself: its look changes once the new style
 * arrives. The state is given by colour and by aria-pressed, so screen readers learn it too.
 */
function PressButton({ isPressed, onClick, children }: { isPressed: boolean; onClick(): void; children: string }) {
  return (
    <Button size="sm" variant={isPressed ? "main" : "secondary"} aria-pressed={isPressed} onClick={onClick}>
      {children}
    </Button>
  );
}
