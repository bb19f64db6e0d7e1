import { type BarcodeType, barcodeBars, quietZoneModules, resolveBarcodeType } from "./barcodeTypes";
import type { BarRun } from "./barRuns";
import { isCode128Value } from "./code128";
import { ean13Digits } from "./ean13";

/** One dot of a label or receipt printer. Modules are whole dots, or scanners misread them. */
const DOT_MM = 0.125;
const FEWEST_DOTS = 2;

const ERRORS = {
  unsupported: "Unsupported barcode characters",
  "too-narrow": "Barcode needs a wider label",
} as const;

export interface DrawnBarcode {
  /** The picture, or a block that says why there is none, marked with `data-barcode-error`. */
  html: string;
  /** The type drawn, which can differ from the wanted one. */
  type: BarcodeType;
  /** 0 when nothing could be drawn, and so is the width. */
  moduleMm: number;
  /** With the quiet zones. */
  widthMm: number;
  /** What people read below it. */
  text: string;
}

/** Draws a code as wide as whole printer dots allow within the given width. */
export function drawBarcode(code: string, wanted: string, maxWidthMm: number, heightMm: number): DrawnBarcode {
  const type = resolveBarcodeType(code, wanted);
  const failed = (reason: keyof typeof ERRORS): DrawnBarcode => ({
    html: errorBlock(reason, heightMm),
    type,
    moduleMm: 0,
    widthMm: 0,
    text: code,
  });
  if (!isCode128Value(code)) return failed("unsupported");

  const bars = barcodeBars(code, type);
  const modules = modulesOf(bars, type);
  const dots = Math.floor(maxWidthMm / modules / DOT_MM);
  if (dots < FEWEST_DOTS) return failed("too-narrow");

  const moduleMm = dots * DOT_MM;
  const widthMm = modules * moduleMm;
  const style = `display:block;margin-left:auto;margin-right:auto;width:${widthMm.toFixed(3)}mm;height:${heightMm}mm`;
  return {
    html: svg(bars, type, "#000", `style="${style}" data-module-mm="${moduleMm.toFixed(3)}"`),
    type,
    moduleMm,
    widthMm,
    text: type === "ean13" ? ean13Digits(code).join("") : code,
  };
}

/** The room that a code needs at least for scanners to read it; none where it can't be drawn at all. */
export function leastBarcodeMm(code: string, wanted: string): number {
  const type = resolveBarcodeType(code, wanted);
  return isCode128Value(code) ? modulesOf(barcodeBars(code, type), type) * FEWEST_DOTS * DOT_MM : 0;
}

/** A barcode that fills the size given as CSS lengths, for the screen. The value must suit the type. */
export function barcodeSvg(
  value: string,
  type: BarcodeType,
  size: { width: string; height: string },
  color = "#000",
): string {
  if (!isCode128Value(value)) return `<span data-barcode-error="unsupported">${ERRORS.unsupported}</span>`;
  return svg(barcodeBars(value, type), type, color, `style="width:${size.width};height:${size.height};display:block"`);
}

const modulesOf = (bars: readonly BarRun[], type: BarcodeType) =>
  bars.reduce((sum, { w }) => sum + w, 2 * quietZoneModules(type));

function svg(bars: readonly BarRun[], type: BarcodeType, color: string, attributes: string): string {
  let x = quietZoneModules(type);
  const rects = bars.map(({ w, bar }) => {
    const rect = bar ? `<rect x="${x}" y="0" width="${w}" height="1"/>` : "";
    x += w;
    return rect;
  });
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${modulesOf(bars, type)} 1" preserveAspectRatio="none" ` +
    `shape-rendering="crispEdges" fill="${color}" ${attributes}>${rects.join("")}</svg>`
  );
}

function errorBlock(reason: keyof typeof ERRORS, heightMm: number): string {
  const style = `display:flex;align-items:center;justify-content:center;text-align:center;font:8px/1.2 Arial;height:${heightMm}mm;overflow:hidden`;
  return `<div data-barcode-error="${reason}" style="${style}">${ERRORS[reason]}</div>`;
}
