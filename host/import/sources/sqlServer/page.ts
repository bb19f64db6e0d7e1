import { Refusal } from "../../../../shared/refusal";

export const PAGE_SIZE = 8192;
export const DATA_PAGE = 1;
/** A page that tells which pages of its range are in use. */
export const USE_PAGE = 11;

const PAGE_TYPES = new Set([1, 2, 3, 4, 8, 9, 10, 11, 13, 15, 16, 17]);
const HEADER_SIZE = 96;
const SECTOR_SIZE = 512;
const HAS_TORN_BITS = 0x100;

export interface PageReference {
  fileId: number;
  pageId: number;
}

export interface PageHeader extends PageReference {
  type: number;
  slots: number;
  objId: number;
  indexId: number;
}

/** Undefined for bytes that are no page of a database. */
export function pageHeader(bytes: Buffer): PageHeader | undefined {
  if (bytes.length < HEADER_SIZE || bytes[0] !== 1 || !PAGE_TYPES.has(bytes[1] as number)) return undefined;
  const slots = bytes.readUInt16LE(22);
  const fileId = bytes.readUInt16LE(36);
  const isSound =
    bytes.readUInt16LE(14) <= 8060 &&
    slots <= 900 &&
    bytes.readUInt16LE(28) <= PAGE_SIZE &&
    bytes.readUInt16LE(30) <= PAGE_SIZE &&
    fileId >= 1 &&
    fileId <= 16;
  if (!isSound) return undefined;
  return {
    fileId,
    pageId: bytes.readUInt32LE(32),
    type: bytes[1] as number,
    slots,
    objId: bytes.readUInt32LE(24),
    indexId: bytes.readUInt16LE(6),
  };
}

/**
 * To notice pages that were written by half, the server overwrites two bits at the end of each sector and keeps the
 * original ones in the header. Puts them back: without it, a quantity of 20 reads as 40.
 */
export function restoreTornBits(page: Buffer): void {
  if (!(page.readUInt16LE(4) & HAS_TORN_BITS)) return;
  const originals = page.readUInt32LE(60);
  for (let sector = 1; sector < PAGE_SIZE / SECTOR_SIZE; sector++) {
    const last = sector * SECTOR_SIZE + SECTOR_SIZE - 1;
    page[last] = ((page[last] as number) & ~3) | ((originals >>> (2 * sector)) & 3);
  }
}

/** The records of a page in the order of its slots. Each reaches to the end of the page's records: it knows its own. */
export function slotRecords(page: Buffer, onInvalid?: (message: string) => void): Buffer[] {
  const header = pageHeader(page);
  if (!header || page.length !== PAGE_SIZE) throw new Refusal("Invalid data page");
  const limit = PAGE_SIZE - 2 * header.slots;
  const seen = new Set<number>();
  const records: Buffer[] = [];
  for (let slot = 0; slot < header.slots; slot++) {
    const offset = page.readUInt16LE(PAGE_SIZE - 2 * (slot + 1));
    // A deleted row of a table without a clustered index.
    if (offset === 0) continue;
    if (offset < HEADER_SIZE || offset >= limit || seen.has(offset)) {
      const message = `Invalid or duplicate slot offset ${offset} on page ${header.pageId}`;
      if (!onInvalid) throw new Refusal(message);
      onInvalid(message);
      continue;
    }
    seen.add(offset);
    records.push(page.subarray(offset, limit));
  }
  return records;
}
