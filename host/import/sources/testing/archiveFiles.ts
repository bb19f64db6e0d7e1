/*
 * Builds ZIP and RAR archives in memory, byte by byte, from a list of entries. By default the
 * headers agree with the contents. An entry can instead declare another size or checksum, or be
 * marked as encrypted, and these claims are written without touching the data, so that a test can
 * have an archive that contradicts itself.
 */
import { crc32, deflateRawSync } from "node:zlib";

interface TestEntry {
  name: string;
  data?: string | Buffer;
  /** What the archive says, where it lies. */
  declaredSize?: number;
  unixMode?: number;
  isEncrypted?: boolean;
  checksum?: number;
}

/** For tests: a ZIP archive with compressed entries. */
export function zipFile(entries: TestEntry[]): Buffer {
  const bodies: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const { name, data = "", declaredSize, unixMode = 0, isEncrypted = false, checksum } of entries) {
    const content = Buffer.from(data);
    const packed = deflateRawSync(content);
    // These 26 bytes stand alike in the entry's own header and in the directory at the end, so
    // that both tell the same.
    const fields = Buffer.alloc(26);
    fields.writeUInt16LE(20, 0);
    fields.writeUInt16LE(isEncrypted ? 1 : 0, 2);
    fields.writeUInt16LE(8, 4);
    fields.writeUInt32LE(checksum ?? crc32(content), 10);
    fields.writeUInt32LE(packed.length, 14);
    fields.writeUInt32LE(declaredSize ?? content.length, 18);
    fields.writeUInt16LE(Buffer.byteLength(name), 22);
    const place = Buffer.alloc(14);
    // A shift by 16 would turn a mode like 0o100644 negative, which writeUInt32LE throws on.
    place.writeUInt32LE(unixMode * 0x10000, 6);
    place.writeUInt32LE(offset, 10);
    const body = Buffer.concat([Buffer.from("PK\x03\x04"), fields, Buffer.from(name), packed]);
    // The 3 names Unix as the maker, so the upper half of the attributes is read as a mode.
    directory.push(Buffer.from("PK\x01\x02\x14\x03"), fields, place, Buffer.from(name));
    bodies.push(body);
    offset += body.length;
  }
  const listing = Buffer.concat(directory);
  const end = Buffer.alloc(18);
  end.writeUInt16LE(entries.length, 4);
  end.writeUInt16LE(entries.length, 6);
  end.writeUInt32LE(listing.length, 8);
  end.writeUInt32LE(offset, 12);
  return Buffer.concat([...bodies, listing, Buffer.from("PK\x05\x06"), end]);
}

/** For tests: a RAR archive of version 4 whose entries are stored as they are. */
export function rarFile(entries: TestEntry[], { hasLockedHeaders = false } = {}): Buffer {
  const block = (type: number, flags: number, fields: Buffer, data = Buffer.alloc(0)) => {
    const head = Buffer.alloc(7);
    head[2] = type;
    head.writeUInt16LE(flags, 3);
    head.writeUInt16LE(7 + fields.length, 5);
    const header = Buffer.concat([head, fields]);
    // Comes last, as the checksum covers the whole header but itself; of the CRC-32 the lower half
    // is kept.
    header.writeUInt16LE(crc32(header.subarray(2)) & 0xffff, 0);
    return Buffer.concat([header, data]);
  };
  const files = entries.map(({ name, data = "", declaredSize, unixMode, isEncrypted = false, checksum }) => {
    const content = Buffer.from(data);
    const fields = Buffer.alloc(25);
    fields.writeUInt32LE(content.length, 0);
    fields.writeUInt32LE(declaredSize ?? content.length, 4);
    fields[8] = unixMode === undefined ? 2 : 3;
    fields.writeUInt32LE(checksum ?? crc32(content), 9);
    fields.writeUInt32LE(0x5821_0000, 13);
    fields.set([20, 0x30], 17);
    fields.writeUInt16LE(Buffer.byteLength(name), 19);
    fields.writeUInt32LE(unixMode ?? 0x20, 21);
    // 0x8000 says that data follows the header; 4 only marks it as encrypted, the content stays
    // plain.
    return block(0x74, 0x8000 | (isEncrypted ? 4 : 0), Buffer.concat([fields, Buffer.from(name)]), content);
  });
  const start = Buffer.from("Rar!\x1a\x07\0", "latin1");
  return Buffer.concat([
    start,
    block(0x73, hasLockedHeaders ? 0x80 : 0, Buffer.alloc(6)),
    ...files,
    block(0x7b, 0x4000, Buffer.alloc(0)),
  ]);
}
