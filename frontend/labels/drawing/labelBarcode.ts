import { type DrawnBarcode, drawBarcode } from "../../core/barcodes/drawBarcode";
import { CANVAS_DPI } from "../designs/measures";

/** The barcode of a label that is drawn at `scale`; height and width in that drawing's pixels. */
export function cssBarcodeHTML(value: string, height: number, width: number, type: string, scale: number): string {
  const pixelsPerMm = CANVAS_DPI * scale;
  // What the division loses must not cost the barcode a dot.
  const inMm = (pixels: number) => Number((pixels / pixelsPerMm).toFixed(6));
  return barcodeInPixels(drawBarcode(value, type, inMm(width), inMm(height)), scale);
}

/** A drawn barcode as part of a label that is drawn at `scale`. */
export function barcodeInPixels({ html }: DrawnBarcode, scale: number): string {
  const inPixels = (mm: string) => `${(Number(mm) * CANVAS_DPI * scale).toFixed(2)}px`;
  return html.replace(
    /width:([\d.]+)mm;height:([\d.]+)mm/,
    (_, widthMm, heightMm) => `width:${inPixels(widthMm)};height:${inPixels(heightMm)}`,
  );
}
