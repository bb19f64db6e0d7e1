/** The head of a table file: what it says of its columns and rows. */

const VERSIONS = new Set([0x02, 0x03, 0x30, 0x31, 0x32, 0x43, 0x63, 0x83, 0x8b, 0xcb, 0xf5, 0xfb]);
const FIELD_TYPES = "CNFDTLIYBMGVQW0";
const DESCRIPTOR_SIZE = 32;
const END_OF_FIELDS = 0x0d;
const MAY_BE_NULL = 0x02;
const IS_BINARY = 0x04;

const CODE_PAGES: Record<number, string> = {
  1: "cp437",
  2: "cp850",
  3: "windows-1252",
  87: "windows-1252",
  100: "cp852",
  101: "cp866",
  102: "cp865",
  103: "cp861",
  106: "cp737",
  107: "cp857",
  125: "windows-1255",
  126: "windows-1256",
  200: "windows-1250",
  201: "windows-1251",
  202: "windows-1254",
  203: "windows-1253",
};

export interface DbfField {
  name: string;
  type: string;
  length: number;
  /** Where its bytes start in a record. */
  offset: number;
  nullable: boolean;
  binary: boolean;
  /** The bit that says that only a part of the field is used. */
  lengthBit?: number;
  nullBit?: number;
}

export interface DbfHeader {
  version: number;
  recordCount: number;
  headerLength: number;
  recordLength: number;
  codePageMark: number;
}

export const dbfHeader = (bytes: Buffer): DbfHeader => ({
  version: bytes.readUInt8(0),
  recordCount: bytes.readUInt32LE(4),
  headerLength: bytes.readUInt16LE(8),
  recordLength: bytes.readUInt16LE(10),
  codePageMark: bytes.readUInt8(29),
});

/** `size` is the file's, where it is known. */
export function isDbfHeader(bytes: Buffer, size = Number.POSITIVE_INFINITY): boolean {
  if (bytes.length < 65 || !VERSIONS.has(bytes.readUInt8(0))) return false;
  const { headerLength, recordLength } = dbfHeader(bytes);
  if (headerLength < 65 || headerLength > size || recordLength === 0) return false;
  if (!isDay(1900 + bytes.readUInt8(1), bytes.readUInt8(2), bytes.readUInt8(3))) return false;

  let used = 1;
  let position = DESCRIPTOR_SIZE;
  while (position < headerLength && position < bytes.length && bytes[position] !== END_OF_FIELDS) {
    if (position + DESCRIPTOR_SIZE > bytes.length) return false;
    if (!FIELD_TYPES.includes(String.fromCharCode(bytes.readUInt8(position + 11)))) return false;
    used += bytes.readUInt8(position + 16);
    position += DESCRIPTOR_SIZE;
  }
  return position < headerLength && bytes[position] === END_OF_FIELDS && used <= recordLength;
}

export function fieldsFromHeader(bytes: Buffer): DbfField[] {
  const fields: DbfField[] = [];
  let offset = 1;
  let bit = 0;
  for (let position = DESCRIPTOR_SIZE; bytes[position] !== END_OF_FIELDS; position += DESCRIPTOR_SIZE) {
    const name = bytes.toString("latin1", position, position + 11).split("\0")[0] as string;
    const type = String.fromCharCode(bytes.readUInt8(position + 11));
    const length = bytes.readUInt8(position + 16);
    const flags = bytes.readUInt8(position + 18);
    const field: DbfField = {
      name,
      type,
      length,
      offset,
      nullable: (flags & MAY_BE_NULL) !== 0,
      binary: (flags & IS_BINARY) !== 0,
    };
    if (type === "V" || type === "Q") field.lengthBit = bit++;
    if (field.nullable) field.nullBit = bit++;
    fields.push(field);
    offset += length;
  }
  const taken = new Set(fields.map(({ name }) => name));
  const seen = new Set<string>();
  for (const field of fields) {
    if (seen.has(field.name)) field.name = freeName(field.name, taken);
    seen.add(field.name);
  }
  return fields;
}

/** Tables of a source and columns of a table can have one name: the second gets a number. */
export function freeName(name: string, taken: Set<string>): string {
  let free = name;
  for (let number = 2; taken.has(free); number++) free = `${name}_${number}`;
  taken.add(free);
  return free;
}

/** Shops here wrote in Arabic letters on PCs whose programs left the mark empty. */
export const codePage = (mark: number, override?: string): string => override ?? CODE_PAGES[mark] ?? "windows-1256";

export function isDay(year: number, month: number, day: number): boolean {
  const date = new Date(0);
  date.setUTCFullYear(year, month - 1, day);
  return date.getUTCMonth() === month - 1 && date.getUTCDate() === day;
}
