import type MDBReader from "mdb-reader";

/** The calculated columns of a table, with the types of their values. */
export interface ResultTypes {
  table: string;
  /** Where its description lies. */
  page: number;
  types: ReadonlyMap<string, number>;
}

const TABLE = 1;
/** The upper part of a table's id says what kind of object it is. */
const PAGE_OF_ID = 0xff_ffff;

const PARTS_AT = 4;
const PART = { type: 4, content: 6 };
const NAMES = 0x80;
const COLUMN = 1;
const PROPERTY = { name: 4, length: 6, value: 8 };

/** What Access says of each column's values, among the properties that it keeps of every table. */
export function readResultTypes(database: MDBReader): ResultTypes[] {
  const objects = database.getTable("MSysObjects");
  if (!objects.getColumnNames().includes("LvProp")) return [];
  const known = objects.getData<{ Id: number; Name: string; Type: number }>({ columns: ["Id", "Name", "Type"] });
  return [...known.entries()].flatMap(([rowOffset, { Id, Name, Type }]) => {
    if (Type !== TABLE) return [];
    try {
      const [row] = objects.getData({ columns: ["LvProp"], rowOffset, rowLimit: 1 });
      if (!Buffer.isBuffer(row?.LvProp)) return [];
      return { table: Name, page: Id & PAGE_OF_ID, types: resultTypes(row.LvProp) };
    } catch {
      // Where its properties are damaged, a table's own description has to do.
      return [];
    }
  });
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
    const resultType = value?.readUInt16LE(PROPERTY.length) ? value.readUInt8(PROPERTY.value) : 0;
    if (resultType > 0) types.set(name, resultType);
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
