import type { LabelElementKey, LabelTemplate } from "../../../shared/records/label";

/** How far an element may be moved from its place, in canvas pixels. */
export interface Travel {
  min: number;
  max: number;
}

/** A line of bold text is about this much wider. */
const WIDTH_OF_WEIGHT = { "400": 1, "600": 1.07, "800": 1.15 };
/** Of an average text: so many letters are allowed for. */
const LETTERS = 8;

/** The range that keeps an element within the margins, whatever it says. */
export function elementTravel(template: LabelTemplate, key: LabelElementKey): { x: Travel; y: Travel } {
  const { canvasW, canvasH, marginLeft, marginRight, marginTop, marginBottom } = template;
  const { hAlign, fontSizePx, fontWeight } = template.elements[key];
  const width = canvasW - marginLeft - marginRight;
  const textWidth = Math.min(width, Math.round(fontSizePx * LETTERS * WIDTH_OF_WEIGHT[fontWeight]));
  const across = Math.max(0, width - textWidth);
  const down = Math.max(0, canvasH - marginTop - marginBottom - Math.round(fontSizePx * 1.4));
  const half = Math.round(across / 2);
  const x = { left: { min: 0, max: across }, center: { min: -half, max: half }, right: { min: -across, max: 0 } };
  return { x: x[hAlign], y: { min: -down, max: down } };
}

export const within = ({ min, max }: Travel, offset: number): number => Math.max(min, Math.min(max, offset));
