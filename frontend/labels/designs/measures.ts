/** Designs are measured in canvas pixels: this many to the millimetre. */
export const CANVAS_DPI = 8;

/** Screen pixels to one canvas pixel when a label is drawn at its true size. */
export const PRINT_SCALE = 96 / (25.4 * CANVAS_DPI);

/** Canvas pixels to one typographic point. */
const PX_PER_PT = (25.4 / 72) * CANVAS_DPI;

export const round1 = (value: number): number => Math.round(value * 10) / 10;

export const pt = (points: number): number => round1(points * PX_PER_PT);

/** In steps of half a point. */
export const pxToPt = (pixels: number): number => Math.round((2 * pixels) / PX_PER_PT) / 2;

/** In whole canvas pixels. */
export const ptToPx = (points: number): number => Math.round(points * PX_PER_PT);

export const pxToMm = (pixels: number): number => pixels / CANVAS_DPI;
