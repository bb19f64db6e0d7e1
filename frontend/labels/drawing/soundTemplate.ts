/*
 * Turns a stored design into one the drawing code can work with, replacing values of the wrong
 * kind instead of rejecting the design. Small helpers check one value each, soundElement applies
 * them to an element, and soundTemplate to the measures, the layout and the elements. The given
 * template is not changed.
 */
import type { LabelElement, LabelTemplate } from "../../../shared/records/label";
import { ELEMENT_KEYS, hiddenElement } from "../designs/arrangement";

const ALIGNMENTS = ["left", "center", "right"] as const;
const WEIGHTS = ["400", "600", "800"] as const;
const PLACES = ["top", "middle", "bottom"] as const;
const STYLES = ["chip", "box", "band"] as const;

/**
 * Nothing is converted: the string "12" is not a finite number and gives the fallback, as do NaN,
 * Infinity and a missing value.
 */
const number = (value: unknown, otherwise = 0) => (Number.isFinite(value) ? Number(value) : otherwise);

const text = (value: unknown) => (typeof value === "string" ? value : undefined);

const oneOf = <Word extends string>(words: readonly Word[], value: unknown) => words.find((word) => word === value);

/**
 * A design whose measures and words are what they should be: it comes out of the store, and so perhaps out of somebody's
 * backup, and what it holds becomes styles of the page.
 */
export function soundTemplate(template: LabelTemplate): LabelTemplate {
  // Built from the known keys, so each of them has an element afterwards and unknown ones
  // disappear. Drawing code can then look up any key of the layout.
  const elements = Object.fromEntries(ELEMENT_KEYS.map((key) => [key, soundElement(template.elements?.[key])]));
  return {
    ...template,
    canvasW: number(template.canvasW),
    canvasH: number(template.canvasH),
    marginTop: number(template.marginTop),
    marginBottom: number(template.marginBottom),
    marginLeft: number(template.marginLeft),
    marginRight: number(template.marginRight),
    barcodeHeightPx: number(template.barcodeHeightPx),
    quietZonePx: number(template.quietZonePx),
    borderRadiusPx: number(template.borderRadiusPx),
    layout: Array.isArray(template.layout) ? template.layout.filter((key) => ELEMENT_KEYS.includes(key)) : [],
    elements: elements as LabelTemplate["elements"],
  };
}

/**
 * A missing element gives the shared hiddenElement itself, not a copy, so the result must not be
 * modified in place. An unknown place, style or lone alignment becomes undefined, which the
 * drawing code reads as not set.
 */
function soundElement(element: LabelElement | undefined): LabelElement {
  if (!element) return hiddenElement;
  return {
    ...element,
    hAlign: oneOf(ALIGNMENTS, element.hAlign) ?? hiddenElement.hAlign,
    alone: oneOf(ALIGNMENTS, element.alone),
    fontSizePx: number(element.fontSizePx, hiddenElement.fontSizePx),
    fontWeight: oneOf(WEIGHTS, element.fontWeight) ?? hiddenElement.fontWeight,
    place: oneOf(PLACES, element.place),
    style: oneOf(STYLES, element.style),
    xOffsetPx: number(element.xOffsetPx),
    yOffsetPx: number(element.yOffsetPx),
    spacing: number(element.spacing),
    lines: number(element.lines),
    grow: number(element.grow),
    text: text(element.text),
    prefix: text(element.prefix),
  };
}
