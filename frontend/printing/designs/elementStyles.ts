import type { Alignment, ElementStyle, ElementVariant, TextSize } from "../../../shared/records/receipt";
import { ELEMENT_STYLE_DEFAULT } from "../../core/settings/receiptOptions";

/** The shop's text sizes, as parts of the size that a design gives a piece. */
const SIZE_FACTOR: Readonly<Record<TextSize, number>> = { small: 0.88, normal: 1, large: 1.15 };

const FONT_SIZES = { smallest: 6, largest: 48 };
const FARTHEST_NUDGE = 30;

const VARIANTS: Readonly<Record<ElementVariant, string>> = {
  plain: "",
  chip: "border:1px solid currentColor;border-radius:999px;padding:1px 9px",
  band: "background:rgba(0,0,0,.06);padding:3px 6px",
  box: "border:1.5px solid currentColor;padding:2px 7px",
};

/** One line under the whole element, however many lines of text it has. */
const LINE_BELOW =
  "background-image:linear-gradient(currentColor,currentColor);background-position:bottom;background-repeat:no-repeat;background-size:100% 1.5px;padding-bottom:3.5px";

/** How a block as wide as its content comes to stand at the left, in the middle or at the right. */
export const MARGINS: Readonly<Record<Alignment, string>> = {
  left: "margin-left:0;margin-right:auto",
  center: "margin-left:auto;margin-right:auto",
  right: "margin-left:auto;margin-right:0",
};

/** Stored measures come from anywhere, and what is no number must not reach the page's markup. */
export function pixels(value: unknown): number {
  return typeof value === "number" && Number.isFinite(value) ? value : 0;
}

export function alignmentOf(value: unknown): Alignment {
  return value === "left" || value === "right" ? value : "center";
}

const ems = (size: unknown, base: number) =>
  `${((SIZE_FACTOR[size as TextSize] ?? SIZE_FACTOR.normal) * base).toFixed(2)}em`;

/** The attribute that gives a piece the shop's text size on top of the design's own. */
export function sizeStyle(size: TextSize, baseEm = 1): string {
  return ` style="font-size:${ems(size, baseEm)}"`;
}

/** The attribute that gives a header or footer element the look that the shop chose for it. */
export function elementAttrs(chosen: Partial<ElementStyle> | undefined, baseEm = 1): string {
  const style = { ...ELEMENT_STYLE_DEFAULT, ...chosen };
  const fontSize = pixels(style.fontSize);
  const hasFontSize = fontSize >= FONT_SIZES.smallest && fontSize <= FONT_SIZES.largest;
  const down = Math.max(-FARTHEST_NUDGE, Math.min(FARTHEST_NUDGE, pixels(style.verticalOffset)));
  const right = pixels(style.offset);
  const align = alignmentOf(style.align);
  const isFitted = style.variant === "chip" || style.variant === "box";
  const rules = [
    `font-size:${hasFontSize ? `${fontSize}px` : ems(style.size, baseEm)}`,
    typeof style.bold === "boolean" && `font-weight:${style.bold ? 700 : 400}`,
    typeof style.italic === "boolean" && `font-style:${style.italic ? "italic" : "normal"}`,
    (down !== 0 || right !== 0) && "position:relative",
    down !== 0 && `top:${down}px`,
    `text-align:${align}`,
    right !== 0 && `left:${right}px`,
    `text-transform:${style.uppercase === true ? "uppercase" : "none"}`,
    VARIANTS[style.variant],
    style.underline === true && LINE_BELOW,
    isFitted && `width:fit-content;max-width:100%;${MARGINS[align]}`,
  ];
  return ` style="${rules.filter(Boolean).join(";")}"`;
}
