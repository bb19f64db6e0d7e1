import type { LabelTemplate } from "../../../shared/records/label";
import { CANVAS_DPI, PRINT_SCALE } from "../designs/measures";

const BORDER_MM = 0.4;

/** The border of a label in canvas pixels. In the older layout it takes no room. */
export const borderOf = ({ showBorder, engine }: LabelTemplate, scale: number): number =>
  showBorder && engine === 2 ? Math.max(1 / scale, BORDER_MM * CANVAS_DPI) : 0;

/** What the margins leave, in canvas pixels. */
export const innerWidth = (template: LabelTemplate, scale: number): number =>
  template.canvasW - 2 * borderOf(template, scale) - template.marginLeft - template.marginRight;

/** How wide the barcode may be on a label, at its true size unless it is drawn at another scale. */
export const barcodeRoomMm = (template: LabelTemplate, scale = PRINT_SCALE): number =>
  Math.max(0, innerWidth(template, scale) - 2 * template.quietZonePx) / CANVAS_DPI;
