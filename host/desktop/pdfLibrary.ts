import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { init, type WrappedPdfiumModule } from "@embedpdf/pdfium";

/** Its own types leave the bytes out. */
type Memory = WrappedPdfiumModule["pdfium"] & { HEAPU8: Uint8Array };

interface PdfLibrary {
  pdfium: WrappedPdfiumModule;
  memory: Memory;
}

let library: Promise<PdfLibrary> | undefined;

/** Reads and writes PDFs; loaded on first use and kept. */
export function pdfLibrary(): Promise<PdfLibrary> {
  library ??= load();
  return library;
}

async function load(): Promise<PdfLibrary> {
  const program = readFileSync(createRequire(import.meta.url).resolve("@embedpdf/pdfium/pdfium.wasm"));
  const pdfium = await init({ wasmBinary: program.buffer as ArrayBuffer });
  pdfium.PDFiumExt_Init();
  return { pdfium, memory: pdfium.pdfium as Memory };
}
