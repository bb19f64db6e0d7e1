import type { FileHandle } from "node:fs/promises";
import { Refusal } from "../../../../shared/refusal";
import { readFully } from "../readFully";
import { PAGE_SIZE, pageHeader } from "./page";

const PIECE = 1_048_576;
const BLOCK = 512;
const STREAM = "MQDA";
const BACKUP_SET = "SSET";
/** From the start of a stream's header to its first page. */
const BEFORE_PAGES = 24;
/** The stream's length counts these bytes before its pages. */
const FILLING = 2;
/** Enough of a page to tell it by its header. */
const OVERLAP = BEFORE_PAGES + 96;

/** Pages that lie one after the other in a file. */
export interface PageRun {
  start: number;
  pages: number;
}

/** Finds the pages of a backup. They lie in its data streams, between its descriptions and the log of changes. */
export async function findDataStreams(file: FileHandle, size: number, signal?: AbortSignal): Promise<PageRun[]> {
  const streams: PageRun[] = [];
  const buffer = Buffer.alloc(PIECE + OVERLAP);
  let backupSets = 0;
  let position = 0;
  while (position < size) {
    signal?.throwIfAborted();
    const piece = buffer.subarray(0, await readFully(file, buffer, position));
    const header = findStream(piece);
    backupSets += countBackupSets(piece.subarray(0, header ?? PIECE), position);
    if (backupSets > 1) {
      throw new Refusal("Conflicting duplicate pages: multiple backup sets or inconsistent media are unsupported");
    }
    if (header === undefined) {
      position += PIECE;
      continue;
    }
    const stream = { start: position + header + BEFORE_PAGES, pages: pagesOfStream(piece, header) };
    streams.push(stream);
    position = stream.start + stream.pages * PAGE_SIZE;
    if (position > size) throw truncatedBackup();
  }
  return streams;
}

export const truncatedBackup = () => new Refusal("Truncated SQL Server page; require a complete backup");

function findStream(piece: Buffer): number | undefined {
  let header = piece.indexOf(STREAM);
  while (header >= 0 && header < PIECE) {
    if (header + OVERLAP <= piece.length && pagesOfStream(piece, header) > 0) return header;
    header = piece.indexOf(STREAM, header + 1);
  }
  return undefined;
}

/** 0 for the mark that ends a row of streams, and for the same letters anywhere else. */
function pagesOfStream(piece: Buffer, header: number): number {
  const pages = (Number(piece.readBigUInt64LE(header + 8)) - FILLING) / PAGE_SIZE;
  return Number.isSafeInteger(pages) && pageHeader(piece.subarray(header + BEFORE_PAGES)) ? Math.max(0, pages) : 0;
}

function countBackupSets(piece: Buffer, position: number): number {
  let count = 0;
  for (let at = piece.indexOf(BACKUP_SET); at >= 0; at = piece.indexOf(BACKUP_SET, at + 1)) {
    if ((position + at) % BLOCK === 0) count++;
  }
  return count;
}
