import { pdfLibrary } from "../pdfLibrary";

/** A page in Windows' own form: rows of blue, green and red from the top, each filled up to four bytes. */
export interface PagePicture {
  /** Dots. */
  width: number;
  height: number;
  bits: Buffer;
}

const BLUE_GREEN_RED = 2;
const WHITE = 0xffffffff;
/** For printing, and without grey edges: the head of a receipt printer knows black and white alone. */
const SHARP = 0x800 | 0x1000 | 0x4000;

/** Draws the pages of a PDF one after the other, with so many dots to an inch. */
export async function* pdfPictures(pdf: Uint8Array, dots: number): AsyncGenerator<PagePicture> {
  const { pdfium, memory } = await pdfLibrary();
  const file = memory.wasmExports.malloc(pdf.length);
  memory.HEAPU8.set(pdf, file);
  const document = pdfium.FPDF_LoadMemDocument(file, pdf.length, "");
  try {
    if (!document) throw new Error("This is no PDF.");
    for (let index = 0; index < pdfium.FPDF_GetPageCount(document); index++) {
      const page = pdfium.FPDF_LoadPage(document, index);
      const width = Math.round((pdfium.FPDF_GetPageWidthF(page) / 72) * dots);
      const height = Math.round((pdfium.FPDF_GetPageHeightF(page) / 72) * dots);
      const bitmap = pdfium.FPDFBitmap_CreateEx(width, height, BLUE_GREEN_RED, 0, 0);
      if (!bitmap) throw new Error("The page is too large to be drawn.");
      pdfium.FPDFBitmap_FillRect(bitmap, 0, 0, width, height, WHITE);
      pdfium.FPDF_RenderPageBitmap(bitmap, page, 0, 0, width, height, 0, SHARP);
      const start = pdfium.FPDFBitmap_GetBuffer(bitmap);
      const bits = Buffer.from(memory.HEAPU8.subarray(start, start + pdfium.FPDFBitmap_GetStride(bitmap) * height));
      pdfium.FPDFBitmap_Destroy(bitmap);
      pdfium.FPDF_ClosePage(page);
      yield { width, height, bits };
    }
  } finally {
    if (document) pdfium.FPDF_CloseDocument(document);
    memory.wasmExports.free(file);
  }
}
