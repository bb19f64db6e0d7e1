/*
 * Scales a design to a new canvas, giving a new object and leaving the source untouched.
 * Horizontal measures follow the width, vertical ones the height, and text and corner radius the
 * smaller of the two factors.
 */
import type { LabelElement, LabelElementKey, LabelTemplate } from "../../../shared/records/label";

/**
 * Text stops at these limits, so shrinking and growing back may not restore it.
 */
const SMALLEST_TEXT = 6;
const LARGEST_TEXT = 120;

/** The design on a label of another size: everything grows and shrinks with it, texts by the side that changes less. */
export function resizeLabelTemplate(source: LabelTemplate, canvasW: number, canvasH: number): LabelTemplate {
  const isSize = (value: number) => Number.isFinite(value) && value > 0;
  // Checking the source too prevents a division by zero below.
  if (![canvasW, canvasH, source.canvasW, source.canvasH].every(isSize)) return source;
  const x = canvasW / source.canvasW;
  const y = canvasH / source.canvasH;
  const text = Math.min(x, y);
  const resized = (element: LabelElement): LabelElement => ({
    ...element,
    fontSizePx: Math.min(LARGEST_TEXT, Math.max(SMALLEST_TEXT, element.fontSizePx * text)),
    xOffsetPx: element.xOffsetPx * x,
    yOffsetPx: element.yOffsetPx * y,
  });
  // Hidden elements are scaled as well, so they fit when shown later.
  const elements = Object.entries(source.elements).map(([key, element]) => [key, resized(element)]);
  return {
    ...source,
    canvasW,
    canvasH,
    marginTop: source.marginTop * y,
    marginBottom: source.marginBottom * y,
    marginLeft: source.marginLeft * x,
    marginRight: source.marginRight * x,
    barcodeHeightPx: source.barcodeHeightPx * y,
    quietZonePx: source.quietZonePx * x,
    borderRadiusPx: (source.borderRadiusPx ?? 0) * text,
    elements: Object.fromEntries(elements) as Record<LabelElementKey, LabelElement>,
  };
}
