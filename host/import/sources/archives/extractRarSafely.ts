/*
 * Unpacks a RAR archive in two stages: first all headers are listed and checked, then the wanted
 * entries are written. Limits, locks, links, unsafe names and duplicates are refused in the first
 * stage, so that such an archive leaves nothing on the disk. In the second, damage costs only the
 * entry concerned. Both stages share one extractor, whose internals are used to see links and to
 * close its files at the end.
 */
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { setImmediate as pause } from "node:timers/promises";
import { createExtractorFromFile, type FileHeader, UnrarError } from "node-unrar-js";
import { Refusal } from "../../../../shared/refusal";
import { ignoredDbfFile } from "../dbf/dbfFiles";
import { isLink, isPlaceTaken, safeArchiveName } from "./archiveName";
import { DEFAULT_ZIP_LIMITS } from "./extractZipSafely";

const MADE_ON_UNIX = 3;

type Extractor = Awaited<ReturnType<typeof createExtractorFromFile>>;

/** What the library keeps to itself. */
interface ExtractorParts {
  _archive: { getFileHeader(): { name: string; hostOS: number; fileAttr: number } };
  fileMap: Record<string, unknown>;
  closeFile(file: number): void;
}

/** The library stops at the size that an entry declares, so that counting those is enough. */
export async function extractRarSafely(
  filePath: string,
  directory: string,
  signal?: AbortSignal,
): Promise<{ warnings: string[]; ignored: string[] }> {
  const extractor = await createExtractorFromFile({
    filepath: filePath,
    targetPath: directory,
    filenameTransform: safeArchiveName,
  });
  try {
    const { wanted, ignored } = chooseEntries(listEntries(extractor));
    const warnings = await extractEntries(extractor, wanted, directory, signal);
    return { warnings, ignored };
  } catch (error) {
    if (isPlaceTaken(error)) throw new Refusal("Unsafe or duplicate archive entry");
    throw error instanceof UnrarError ? new Refusal(`The archive can't be read: ${error.message}.`) : error;
  } finally {
    // A pass that ends early leaves its files open, and Windows can't remove those.
    const parts = extractor as unknown as ExtractorParts;
    for (const file of Object.keys(parts.fileMap)) parts.closeFile(Number(file));
  }
}

function listEntries(extractor: Extractor): FileHeader[] {
  const entries: FileHeader[] = [];
  let totalBytes = 0;
  let isLocked: boolean;
  try {
    const { arcHeader, fileHeaders } = extractor.getFileList();
    // Must come before the loop: the headers are fetched as fileHeaders is walked, and each then
    // passes the check.
    refuseLinks(extractor as unknown as ExtractorParts);
    for (const entry of fileHeaders) {
      entries.push(entry);
      totalBytes += entry.unpSize;
      if (entries.length > DEFAULT_ZIP_LIMITS.maxEntries || totalBytes > DEFAULT_ZIP_LIMITS.maxTotalBytes) {
        throw new Refusal("Archive exceeds entry/size limits");
      }
    }
    isLocked = arcHeader.flags.headerEncrypted || entries.some(({ flags }) => flags.encrypted);
  } catch (error) {
    // With locked headers the listing itself fails; entries locked one by one are seen by their
    // flags above. Anything else, a Refusal included, goes on unchanged.
    if (!(error instanceof UnrarError && error.reason.includes("PASSWORD"))) throw error;
    isLocked = true;
  }
  if (isLocked) {
    throw new Refusal("Password-protected RAR archives are not supported. Extract an unlocked copy first.");
  }
  return entries;
}

function refuseLinks({ _archive: archive }: ExtractorParts): void {
  // Bound because it is called without its object below, and fetched before the replacement, which
  // would otherwise call itself.
  const getFileHeader = archive.getFileHeader.bind(archive);
  archive.getFileHeader = () => {
    const header = getFileHeader();
    if (header.hostOS === MADE_ON_UNIX && isLink(header.fileAttr)) {
      throw new Refusal(`Symbolic links are not allowed in archives: ${header.name}`);
    }
    return header;
  };
}

function chooseEntries(entries: FileHeader[]): { wanted: Set<string>; ignored: string[] } {
  const wanted = new Set<string>();
  const ignored: string[] = [];
  const seen = new Set<string>();
  for (const { name, flags } of entries) {
    // Checked ahead of the next line, so that a folder's name can refuse the archive too.
    const path = safeArchiveName(name);
    if (flags.directory) continue;
    // On Windows two spellings are one file: DATA\A.DBF and data/a.dbf both give data/a.dbf.
    if (seen.has(path.toLowerCase())) throw new Refusal(`Duplicate archive entry: ${name}`);
    seen.add(path.toLowerCase());
    // The stored name is kept, not the path, since extractEntries compares with the names in the
    // headers.
    if (ignoredDbfFile(path)) ignored.push(name);
    else wanted.add(name);
  }
  return { wanted, ignored };
}

/** A damaged entry is left out with a warning, and a new pass takes the rest. */
async function extractEntries(
  extractor: Extractor,
  wanted: Set<string>,
  directory: string,
  signal?: AbortSignal,
): Promise<string[]> {
  const warnings: string[] = [];
  // Each round finishes, throws or takes a name out of wanted, so the loop ends.
  while (wanted.size > 0) {
    signal?.throwIfAborted();
    try {
      for (const { fileHeader } of extractor.extract({ files: ({ name }) => wanted.has(name) }).files) {
        wanted.delete(fileHeader.name);
        // Unpacking holds up the event loop; this turn lets a cancel get through.
        await pause();
        signal?.throwIfAborted();
      }
      break;
    } catch (error) {
      // The delete is also a test: an error that names no wanted entry is passed on, as new passes
      // could meet it again without end.
      if (!(error instanceof UnrarError && error.file && wanted.delete(error.file))) throw error;
      // Removes what was already written of the entry; with force a missing file is no error.
      await rm(join(directory, safeArchiveName(error.file)), { force: true });
      warnings.push(`${error.file}: damaged archive entry skipped (${error.reason})`);
    }
  }
  return warnings;
}
