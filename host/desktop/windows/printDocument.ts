import koffi from "koffi";
import type { PageSize } from "../../../shared/bridge/printMethods";
import { isSameSize } from "../bestPaper";
import { pdfPaper } from "../pdfPaper";
import { type PagePicture, pdfPictures } from "./pdfPictures";
import { type Surface, surfaceFor } from "./surface";

const gdi = koffi.load("gdi32.dll");
const DOCUMENT = koffi.struct({ size: "int", title: "str16", file: "str16", type: "str16", flags: "uint32_t" });
const startDocument = gdi.func("StartDocW", "int", ["void *", koffi.pointer(DOCUMENT)]);
const endDocument = gdi.func("int EndDoc(void *surface)");
const startPage = gdi.func("int StartPage(void *surface)");
const endPage = gdi.func("int EndPage(void *surface)");
const drawPicture = gdi.func(
  "int StretchDIBits(void *surface, int x, int y, int width, int height, int fromX, int fromY, int fromWidth, int fromHeight, const uint8_t *bits, const uint8_t *form, uint32_t colours, uint32_t how)",
);
const COPY = 0xcc0020;

/** Finer ones are not seen, but take their time. */
const MOST_DOTS = 300;

/** Prints a PDF without a dialog, each page as large as it is. The queue shows the title. */
export async function printDocument(printer: string, pdf: Buffer, title: string): Promise<void> {
  const page = pdfPaper(pdf);
  const surface = surfaceFor(printer, page);
  const check = (answer: number) => {
    if (answer <= 0) throw new Error(`${printer} didn't take the document.`);
  };
  try {
    check(startDocument(surface.handle, { size: koffi.sizeof(DOCUMENT), title, file: null, type: null, flags: 0 }));
    for await (const picture of pdfPictures(pdf, Math.min(surface.dots.across, MOST_DOTS))) {
      check(startPage(surface.handle));
      check(draw(surface, page, picture));
      check(endPage(surface.handle));
    }
    check(endDocument(surface.handle));
  } finally {
    // What isn't ended by now is never printed.
    surface.close();
  }
}

/** How much of a page of this size one paper of the printer holds, in millimetres. */
export function heldHeight(printer: string, page: PageSize): number {
  const surface = surfaceFor(printer, page);
  surface.close();
  return isSameSize(surface.paper, page) ? page.height : Math.min(page.height, surface.usableHeight);
}

/**
 * A page goes to the paper's corner. On a larger paper it begins where the printer can print, and what a narrower one
 * can't hold is left out on both sides, where a receipt has its margins.
 */
function draw({ handle, dots, edge, paper }: Surface, page: PageSize, { width, height, bits }: PagePicture): number {
  const across = (millimetres: number) => Math.round((millimetres / 25.4) * dots.across);
  const down = (millimetres: number) => Math.round((millimetres / 25.4) * dots.down);
  const x = paper.width > page.width + 1 ? 0 : across((paper.width - page.width) / 2) - edge.left;
  const y = paper.height > page.height + 1 ? 0 : -edge.top;

  const form = Buffer.alloc(40);
  form.writeInt32LE(form.length, 0);
  form.writeInt32LE(width, 4);
  // Below zero for rows that come from the top.
  form.writeInt32LE(-height, 8);
  form.writeInt16LE(1, 12);
  form.writeInt16LE(24, 14);
  return drawPicture(handle, x, y, across(page.width), down(page.height), 0, 0, width, height, bits, form, 0, COPY);
}
