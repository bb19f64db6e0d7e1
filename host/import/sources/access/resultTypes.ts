import type MDBReader from "mdb-reader";

/** The types of calculated columns by name, for each table by the page of its description. */
export type ResultTypes = Map<number, ReadonlyMap<string, number>>;

const TABLE = 1;
/** The upper part of a table's id says what kind of object it is. */
const PAGE_OF_ID = 0xff_ffff;

const PARTS_AT = 4;
const PART = { type: 4, content: 6 };
const NAMES = 0x80;
const COLUMN = 1;
const PROPERTY = { name: 4, length: 6, value: 8 };

/** What Access says of each column's values, among the properties that it keeps of every table. */
export function readResultTypes(database: MDBReader, found: ResultTypes): void {
  const objects = database.getTable("MSysObjects");
  if (!objects.getColumnNames().includes("LvProp")) return;
  const known = objects.getData<{ Id: number; Type: number }>({ columns: ["Id", "Type"] });
  for (const [rowOffset, { Id, Type }] of known.entries()) {
    if (Type !== TABLE) continue;
    try {
      const [row] = objects.getData({ columns: ["LvProp"], rowOffset, rowLimit: 1 });
      if (Buffer.isBuffer(row?.LvProp)) found.set(Id & PAGE_OF_ID, resultTypes(row.LvProp));
    } catch {
      // Where its properties are damaged, a table's own description has to do.
    }
  }
}

/** First come the names of all properties, then those of each column with their values. */
function resultTypes(properties: Buffer): ReadonlyMap<string, number> {
  const types = new Map<string, number>();
  let wanted = -1;
  for (const part of pieces(properties.subarray(PARTS_AT), (bytes) => bytes.readUInt32LE())) {
    const type = part.readUInt16LE(PART.type);
    const content = part.subarray(PART.content);
    if (type === NAMES) {
      const names = pieces(content, (bytes) => 2 + bytes.readUInt16LE());
      wanted = names.findIndex((name) => name.toString("utf16le", 2) === "ResultType");
    }
    if (type !== COLUMN) continue;
    const name = content.toString("utf16le", 6, 6 + content.readUInt16LE(4));
    const values = pieces(content.subarray(content.readUInt32LE()), (bytes) => bytes.readUInt16LE());
    const value = values.find((bytes) => bytes.readUInt16LE(PROPERTY.name) === wanted);
    if (value && value.readUInt16LE(PROPERTY.length) > 0) types.set(name, value.readUInt8(PROPERTY.value));
  }
  return types;
}

/** Cuts a list whose pieces each begin with their length. */
function pieces(bytes: Buffer, lengthOf: (rest: Buffer) => number): Buffer[] {
  const found: Buffer[] = [];
  for (let rest = bytes; rest.length > 0; ) {
    const length = lengthOf(rest);
    if (length < 2) throw new RangeError("A piece without a length.");
    found.push(rest.subarray(0, length));
    rest = rest.subarray(length);
  }
  return found;
}
