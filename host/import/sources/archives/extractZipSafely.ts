import { createWriteStream } from "node:fs";
import { mkdir } from "node:fs/promises";
import { dirname, join } from "node:path";
import { pipeline } from "node:stream/promises";
import { crc32 } from "node:zlib";
import { type Entry, getFileNameLowLevel, openPromise, type ZipFile } from "yauzl";
import { Refusal } from "../../../../shared/refusal";
import { isLink, isPlaceTaken, nameInFolder } from "./archiveName";

export const DEFAULT_ZIP_LIMITS = { maxEntries: 5_000, maxTotalBytes: 16 * 1024 ** 3 };

export async function extractZipSafely(
  zipPath: string,
  directory: string,
  limits = DEFAULT_ZIP_LIMITS,
  signal?: AbortSignal,
): Promise<void> {
  async function extract(archive: ZipFile, { entry, name, storedName }: NamedEntry): Promise<void> {
    try {
      const path = join(directory, name);
      await mkdir(name.endsWith("/") ? path : dirname(path), { recursive: true });
      if (!name.endsWith("/")) await copyEntry(archive, entry, path, signal);
    } catch (error) {
      if (isPlaceTaken(error)) throw new Refusal(`Duplicate archive entry: ${storedName}`);
      throw inWords(error, "An archive entry could not be read.");
    }
  }

  try {
    // The names are decoded below: the library refuses unsafe ones in words of its own.
    const options = { decodeStrings: false, validateEntrySizes: false, autoClose: false };
    const archive = await openPromise(zipPath, options);
    try {
      for (const entry of await listEntries(archive, limits)) await extract(archive, entry);
    } finally {
      archive.close();
    }
  } catch (error) {
    throw inWords(error, "The archive could not be opened.");
  }
}

interface NamedEntry {
  entry: Entry;
  /** Where it goes in the folder. */
  name: string;
  storedName: string;
}

/** Refuses what is too large, locked or hostile before anything is unpacked. Links are left out. */
async function listEntries(archive: ZipFile, limits: typeof DEFAULT_ZIP_LIMITS): Promise<NamedEntry[]> {
  const entries: NamedEntry[] = [];
  let count = 0;
  let totalBytes = 0;
  for await (const entry of archive.eachEntry()) {
    if (++count > limits.maxEntries) throw new Refusal(`The archive has more than ${limits.maxEntries} entries.`);
    totalBytes += entry.uncompressedSize;
    if (totalBytes > limits.maxTotalBytes) throw tooMuchData();
    if (entry.isEncrypted()) {
      throw new Refusal("This archive is password protected. Extract it yourself first, then choose the file inside.");
    }
    const storedName = getFileNameLowLevel(entry.generalPurposeBitFlag, entry.fileNameRaw, entry.extraFields, true);
    const name = nameInFolder(storedName);
    if (!name) throw new Refusal(`The archive contains an unsafe path: ${storedName}`);
    if (!isLink(entry.externalFileAttributes >>> 16)) entries.push({ entry, name, storedName });
  }
  return entries;
}

/** An entry can hold far more than it declares, so that what comes out is counted. */
async function copyEntry(archive: ZipFile, entry: Entry, path: string, signal?: AbortSignal): Promise<void> {
  async function* checked(chunks: AsyncIterable<Buffer>) {
    let bytes = 0;
    let checksum = 0;
    for await (const chunk of chunks) {
      bytes += chunk.length;
      if (bytes > entry.uncompressedSize) throw tooMuchData();
      checksum = crc32(chunk, checksum);
      yield chunk;
    }
    if (bytes < entry.uncompressedSize || checksum !== entry.crc32) throw new Error("The entry is damaged.");
  }
  const target = createWriteStream(path, { flags: "wx" });
  await pipeline(await archive.openReadStreamPromise(entry), checked, target, { signal });
}

/** The library's own words help nobody at a till. Those of the system about a full disk, say, are told elsewhere. */
function inWords(error: unknown, sentence: string): unknown {
  const isTold = error instanceof Refusal || (error as Error).name === "AbortError" || "syscall" in (error as Error);
  return isTold ? error : new Refusal(sentence);
}

const tooMuchData = () => new Refusal("The archive expands to more data than is allowed.");
