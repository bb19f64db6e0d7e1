import { Refusal } from "../../../shared/refusal";

/** Of a label or a paper, in millimetres. */
export interface Size {
  width: number;
  height: number;
}

const MARGIN_MM = 8;
const GAP_MM = 2;

/** How many labels stand beside and below each other on a sheet. */
export function sheetGrid(label: Size, sheet: Size): { cols: number; rows: number } {
  const fits = (side: keyof Size) => label[side] > 0 && label[side] <= sheet[side] - 2 * MARGIN_MM;
  if (!fits("width") || !fits("height")) {
    throw new Refusal("This label does not fit the selected sheet. Choose a smaller label design or Label roll.");
  }
  const along = (side: keyof Size) =>
    Math.max(1, Math.floor((sheet[side] - 2 * MARGIN_MM + GAP_MM) / (label[side] + GAP_MM)));
  return { cols: along("width"), rows: along("height") };
}

/** Labels in rows on plain sheets, from the top left. */
export function sheetPages(labels: readonly string[], label: Size, sheet: Size): string[] {
  const { cols, rows } = sheetGrid(label, sheet);
  const grid = `grid-template-columns:repeat(${cols},${label.width}mm);grid-auto-rows:${label.height}mm`;
  const style = `display:grid;align-content:start;gap:${GAP_MM}mm;padding:${MARGIN_MM}mm;${grid}`;
  const pages = Array.from({ length: Math.ceil(labels.length / (cols * rows)) }, (_, page) =>
    labels.slice(page * cols * rows, (page + 1) * cols * rows),
  );
  return pages.map((onPage) => page(onPage.map((html) => `<div class="label">${html}</div>`).join(""), sheet, style));
}

/** Each label a page of its own, as a label printer takes them. */
export const rollPages = (labels: readonly string[], label: Size): string[] => labels.map((html) => page(html, label));

const page = (html: string, { width, height }: Size, style = "") =>
  `<section style="width:${width}mm;height:${height}mm;${style}">${html}</section>`;
