import { type FileHandle, open } from "node:fs/promises";
import { setImmediate as pause } from "node:timers/promises";
import { Refusal } from "../../../../shared/refusal";
import type { ReportProgress } from "../importSource";
import { readFully } from "../readFully";
import { findDataStreams, type PageRun, truncatedBackup } from "./dataStreams";
import { PAGE_SIZE, pageHeader, restoreTornBits } from "./page";
import { PageStore } from "./pageStore";

const PAGES_AT_ONCE = 128;
/** The server hands out and saves its pages by eight. */
const PAGES_PER_EXTENT = 8;
const MIN_SCRATCH_SIZE = 64 * 1024 ** 2;
const MAX_GROWTH = 16;

/** Copies the pages of a backup or data file to where they can be looked up. Nothing in the file is run. */
export async function recoverPages(
  path: string,
  format: "mssql-bak" | "mssql-mdf",
  onProgress?: ReportProgress,
  signal?: AbortSignal,
): Promise<PageStore> {
  signal?.throwIfAborted();
  const file = await open(path);
  try {
    const store = await PageStore.create();
    try {
      await copyPages(file, format === "mssql-bak", store, onProgress, signal);
      return store;
    } catch (error) {
      await store.close();
      throw error;
    }
  } finally {
    await file.close();
  }
}

async function copyPages(
  file: FileHandle,
  isBackup: boolean,
  store: PageStore,
  onProgress?: ReportProgress,
  signal?: AbortSignal,
): Promise<void> {
  const { size } = await file.stat();
  const runs = isBackup
    ? await findDataStreams(file, size, signal)
    : [{ start: 0, pages: Math.ceil(size / PAGE_SIZE) }];
  const scratchLimit = Math.max(MIN_SCRATCH_SIZE, MAX_GROWTH * size);

  /** Leftovers on the disk can pass for pages, but their numbers don't fit their place. */
  const isInPlace = (pageId: number, index: number) =>
    isBackup ? pageId % PAGES_PER_EXTENT === index % PAGES_PER_EXTENT : pageId === index;

  function copyPage(page: Buffer, index: number) {
    const header = pageHeader(page);
    if (!header || !isInPlace(header.pageId, index)) return;
    if (page.length < PAGE_SIZE) throw truncatedBackup();
    if ((header.pageId + 1) * PAGE_SIZE > scratchLimit) {
      throw new Refusal("Reconstructed data file exceeds the scratch size limit (16 times input, minimum 64 MiB)");
    }
    restoreTornBits(page);
    store.write(page, header);
  }

  for (const run of runs) {
    for await (const { bytes, firstIndex, end } of piecesOf(file, run, signal)) {
      for (let offset = 0; offset < bytes.length; offset += PAGE_SIZE) {
        copyPage(bytes.subarray(offset, offset + PAGE_SIZE), firstIndex + offset / PAGE_SIZE);
      }
      onProgress?.((end / size) * 50, `Recovered ${store.recoveredPages} SQL Server pages`);
    }
  }
  if (store.recoveredPages === 0) {
    throw new Refusal(
      "No readable SQL Server pages: encrypted/password-protected or compressed backups cannot be read; " +
        "incomplete or multi-part media require a complete unencrypted backup",
    );
  }
}

async function* piecesOf(file: FileHandle, { start, pages }: PageRun, signal?: AbortSignal) {
  const buffer = Buffer.alloc(PAGES_AT_ONCE * PAGE_SIZE);
  for (let firstIndex = 0; firstIndex < pages; firstIndex += PAGES_AT_ONCE) {
    signal?.throwIfAborted();
    const position = start + firstIndex * PAGE_SIZE;
    const wanted = Math.min(PAGES_AT_ONCE, pages - firstIndex) * PAGE_SIZE;
    const length = await readFully(file, buffer.subarray(0, wanted), position);
    if (length === 0) throw new Refusal("Source changed or was truncated during page recovery");
    yield { bytes: buffer.subarray(0, length), firstIndex, end: position + length };
    await pause();
  }
}
