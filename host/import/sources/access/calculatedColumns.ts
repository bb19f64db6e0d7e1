import type { Column, Value } from "mdb-reader";
import { currency } from "../dbf/dbfValues";
import type { SourceValue } from "../importSource";
import { toSourceValue } from "./accessValues";

/**
 * Since 2010 Access stores what a formula gives, in a form of its own. The library takes it for an ordinary value and
 * reads nonsense. So it is told that these columns hold bytes, and what they mean is found out here.
 */

const DESCRIPTION = { indexes: 51, columns: 45, start: 63, indexSize: 12, columnSize: 25 };
const COLUMN = { type: 0, flags: 16, size: 23 };
const IS_CALCULATED = 0xc0;
const BYTES = 9;
const LONG_BYTES = 11;
const LONG_TEXT = 12;
/** Together with the type: larger than any column. The library hands it on, and no value is cut short by it. */
const MARK = 0xca00;
/** Of ordinary columns. The descriptions of an encrypted file can't be changed, and there only this tells. */
const SIZES: Partial<Record<Column["type"], number>> = {
  byte: 1,
  integer: 2,
  long: 4,
  currency: 8,
  float: 4,
  double: 8,
  datetime: 8,
};

/** The value stands behind something unknown and its length. */
const LENGTH_AT = 16;
const VALUE_AT = 20;

const DAYS_TO_1970 = 25_569;
const DAY = 86_400_000;

/** Without `read`, the values can't be had. */
export interface CalculatedKind {
  type: Column["type"];
  read?(bytes: Buffer): SourceValue;
}

const KINDS: Readonly<Record<number, CalculatedKind>> = {
  1: { type: "boolean", read: (bytes) => bytes[0] !== 0 },
  2: { type: "byte", read: (bytes) => bytes.readUInt8() },
  3: { type: "integer", read: (bytes) => bytes.readInt16LE() },
  4: { type: "long", read: (bytes) => bytes.readInt32LE() },
  5: { type: "currency", read: currency },
  6: { type: "float", read: (bytes) => toSourceValue(bytes.readFloatLE(), "float") },
  7: { type: "double", read: (bytes) => bytes.readDoubleLE() },
  8: {
    type: "datetime",
    read: (bytes) => toSourceValue(new Date(Math.round((bytes.readDoubleLE() - DAYS_TO_1970) * DAY)), "datetime"),
  },
  10: { type: "text", read: accessText },
  [LONG_TEXT]: { type: "memo", read: accessText },
};

/** Changes a table's description so that its calculated columns are read as bytes. */
export function markCalculated<Bytes extends Buffer>(description: Bytes): Bytes {
  const { indexes, columns, start, indexSize, columnSize } = DESCRIPTION;
  const first = start + indexSize * description.readInt32LE(indexes);
  for (let index = 0; index < description.readUInt16LE(columns); index++) {
    const column = description.subarray(first + columnSize * index, first + columnSize * (index + 1));
    const type = column.readUInt8(COLUMN.type);
    if ((column.readUInt8(COLUMN.flags) & IS_CALCULATED) !== IS_CALCULATED) continue;
    column[COLUMN.type] = type === LONG_TEXT ? LONG_BYTES : BYTES;
    column.writeUInt16LE(MARK | type, COLUMN.size);
  }
  return description;
}

/** What a calculated column holds; undefined for other columns. */
export function calculatedKind({ size, type }: Column): CalculatedKind | undefined {
  if ((size & 0xff00) === MARK) return KINDS[size & 0xff] ?? { type: "numeric" };
  return size === (SIZES[type] ?? size) ? undefined : { type };
}

export function calculatedValue(stored: Value | undefined, { read }: CalculatedKind): SourceValue {
  if (!read || !Buffer.isBuffer(stored)) return null;
  try {
    const value = stored.subarray(VALUE_AT, VALUE_AT + stored.readUInt32LE(LENGTH_AT));
    return value.length > 0 ? read(value) : null;
  } catch {
    // Cut short in a damaged file.
    return null;
  }
}

/** Where two bytes say so, characters of Western languages take one byte, and a 0 changes between them and others. */
function accessText(bytes: Buffer): string {
  if (bytes.length < 2 || bytes.readUInt16BE() !== 0xfffe) return bytes.toString("utf16le");
  let text = "";
  let isShort = true;
  for (let position = 2; position < bytes.length; ) {
    const isChange = bytes[position] === 0;
    if (isChange) isShort = !isShort;
    else
      text += isShort
        ? String.fromCharCode(bytes.readUInt8(position))
        : bytes.toString("utf16le", position, position + 2);
    position += isChange || isShort ? 1 : 2;
  }
  return text;
}
