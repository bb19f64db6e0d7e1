import { Refusal } from "../../../shared/refusal";
import type { PreparedLabel } from "./labelBatch";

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
export function sheetPages(labels: readonly PreparedLabel[], label: Size, sheet: Size): string[] {
  const { cols, rows } = sheetGrid(label, sheet);
  const grid = `grid-template-columns:repeat(${cols},${label.width}mm);grid-auto-rows:${label.height}mm`;
  const style = `display:grid;align-content:start;gap:${GAP_MM}mm;padding:${MARGIN_MM}mm;${grid}`;
  return sheetsOf(labels, cols * rows).map((onPage) => {
    const cells = onPage.map(({ html, qty }) => `<div class="label" data-copies="${qty}">${html}</div>`);
    return page({ html: cells.join(""), qty: 1 }, sheet, style);
  });
}

/** Each label a page of its own, as a label printer takes them. */
export const rollPages = (labels: readonly PreparedLabel[], label: Size): string[] =>
  labels.map((each) => page(each, label));

/** The labels of each sheet, so many to a sheet. */
function sheetsOf(labels: readonly PreparedLabel[], size: number): PreparedLabel[][] {
  const sheets: PreparedLabel[][] = [];
  let room = 0;
  for (const { html, qty } of labels) {
    for (let left = qty; left > 0; ) {
      if (room === 0) {
        sheets.push([]);
        room = size;
      }
      const onSheet = Math.min(left, room);
      sheets.at(-1)?.push({ html, qty: onSheet });
      left -= onSheet;
      room -= onSheet;
    }
  }
  return sheets;
}

const page = ({ html, qty }: PreparedLabel, { width, height }: Size, style = "") =>
  `<section data-copies="${qty}" style="width:${width}mm;height:${height}mm;${style}">${html}</section>`;
