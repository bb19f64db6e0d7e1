import type { PageSize } from "../../shared/bridge/printMethods";

export const MILLIMETRES_PER_POINT = 25.4 / 72;

/** The paper that the first page of a PDF is made for. */
export function pdfPaper(pdf: Buffer): PageSize {
  const start = pdf.indexOf("/MediaBox");
  const [, width, height] = /\[ ?0 0 ([\d.]+) ([\d.]+) ?\]/.exec(pdf.toString("latin1", start, start + 60)) ?? [];
  if (!width || !height) throw new Error("This PDF doesn't say how large its pages are.");
  return { width: Number(width) * MILLIMETRES_PER_POINT, height: Number(height) * MILLIMETRES_PER_POINT };
}
