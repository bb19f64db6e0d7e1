/** The thermal rolls and the sheets that receipts are printed on. */
export type Paper = "58mm" | "80mm" | SheetPaper;
export type SheetPaper = "A5" | "A4" | "Letter";

/** Portrait, in millimetres. */
export const SHEET_SIZES: Readonly<Record<SheetPaper, { width: number; height: number }>> = {
  A5: { width: 148, height: 210 },
  A4: { width: 210, height: 297 },
  Letter: { width: 215.9, height: 279.4 },
};

/** From the edge of the paper to the frame of a sheet invoice, and from there to its content. */
export const SHEET_FRAME_MARGIN_MM = 5;
export const SHEET_CONTENT_INSET_MM = 1;

const SHEETS = ["A5", "A4", "Letter"] as const;
/** Beside these, every design whose id ends with "-sheet". */
const SHEET_DESIGNS = "register wholesale trade urdu-register urdu-wholesale urdu-trade urdu-agri".split(" ");
/** Their lines are short enough for the narrow roll. */
const NARROW_DESIGNS = ["compact", "simple"];
/** Of the screen, where a page is as large as on paper. */
export const PIXELS_PER_MM = 96 / 25.4;

export function isSheet(paper: Paper): paper is SheetPaper {
  return paper in SHEET_SIZES;
}

/** In millimetres. */
export function paperWidth(paper: Paper): number {
  return isSheet(paper) ? SHEET_SIZES[paper].width : Number.parseInt(paper, 10);
}

/** The papers that a design prints on; the first one stands in for all others. */
export function receiptPapersFor(templateId: string): readonly [Paper, ...Paper[]] {
  if (SHEET_DESIGNS.includes(templateId) || templateId.endsWith("-sheet")) return SHEETS;
  return NARROW_DESIGNS.includes(templateId) ? ["58mm", "80mm"] : ["80mm"];
}

export function resolveReceiptPaper(templateId: string, paper: string | undefined): Paper {
  const papers = receiptPapersFor(templateId);
  return papers.find((allowed) => allowed === paper) ?? papers[0];
}

/** The paper that the printer's setting names, such as "80mm (Thermal)". */
export function paperWidthFromSetting(setting: string | null | undefined): Paper {
  const name = (setting ?? "").trim().toLowerCase();
  if (name.startsWith("58")) return "58mm";
  return SHEETS.find((sheet) => name.startsWith(sheet.toLowerCase())) ?? "80mm";
}

/** The printer's setting for a paper. */
export function paperSetting(paper: Paper): string {
  return paper.endsWith("mm") ? `${paper} (Thermal)` : paper;
}

/** The width of a receipt's page on the screen. */
export function receiptPixelWidth(html: string): number {
  const [, paper] = /data-paper="([^"]*)"/.exec(html) ?? [];
  return Math.round(paperWidth(paperWidthFromSetting(paper)) * PIXELS_PER_MM);
}
