/*
 * Copies the pages of several PDFs into a new document with PDFium, repeating or leaving out pages
 * as asked, and returns its bytes. PDFium sees only its own WebAssembly memory, so data is copied
 * in and out, and blocks and handles are released by hand.
 */
import { pdfLibrary } from "./pdfLibrary";

/** One document of several; `copies` says of each of their pages how often it stands there. */
export async function joinPdfs(parts: readonly Uint8Array[], copies: readonly number[]): Promise<Buffer> {
  const { pdfium, memory } = await pdfLibrary();
  const { malloc, free } = memory.wasmExports;
  const joined = pdfium.FPDF_CreateNewDocument();
  let before = 0;
  for (const part of parts) {
    // PDFium reads the document from this block for as long as it is open, so the block is freed
    // only after the document is closed.
    const file = malloc(part.length);
    memory.HEAPU8.set(part, file);
    const source = pdfium.FPDF_LoadMemDocument(file, part.length, "");
    const count = pdfium.FPDF_GetPageCount(source);
    // The copies run on through all parts, and the page numbers start at 0 in each. With copies
    // [2, 0, 1] and a first part of two pages, that part gives [0, 0] and the next one [0].
    const pages = copies.slice(before, before + count).flatMap((often, page) => Array<number>(often).fill(page));
    before += count;

    const list = malloc(4 * pages.length);
    // The view is made after malloc, because memory that grows gets a new buffer and leaves older
    // views empty.
    new Int32Array(memory.HEAPU8.buffer, list, pages.length).set(pages);
    const end = pdfium.FPDF_GetPageCount(joined);
    const isTaken = pdfium.FPDF_ImportPagesByIndex(joined, source, list, pages.length, end);
    pdfium.FPDF_CloseDocument(source);
    free(list);
    free(file);
    if (!isTaken) throw new Error("The parts of a document could not be joined.");
  }
  const writer = pdfium.PDFiumExt_OpenFileWriter();
  pdfium.PDFiumExt_SaveAsCopy(joined, writer);
  const size = pdfium.PDFiumExt_GetFileWriterSize(writer);
  const bytes = malloc(size);
  pdfium.PDFiumExt_GetFileWriterData(writer, bytes, size);
  const pdf = Buffer.from(memory.HEAPU8.slice(bytes, bytes + size));
  free(bytes);
  pdfium.PDFiumExt_CloseFileWriter(writer);
  pdfium.FPDF_CloseDocument(joined);
  return pdf;
}
