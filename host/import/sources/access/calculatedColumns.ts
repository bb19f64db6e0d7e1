import type { Column, Value } from "mdb-reader";
import { currency } from "../dbf/dbfValues";
import type { SourceValue } from "../importSource";
import { toSourceValue } from "./accessValues";

/**
 * Since 2010 Access stores what a formula gives, in a form of its own. The library takes it for an ordinary value and
 * reads nonsense. So it is told that these columns hold bytes, and what they mean is found out here. Their type in the
 * table's description isn't always that of the values: the column's properties have the true one.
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
  /** How many bytes each value has. */
  width?: number;
  read?(bytes: Buffer): SourceValue;
}

const KINDS: Readonly<Record<number, CalculatedKind>> = {
  1: { type: "boolean", width: 1, read: (bytes) => bytes[0] !== 0 },
  2: { type: "byte", width: 1, read: (bytes) => bytes.readUInt8() },
  3: { type: "integer", width: 2, read: (bytes) => bytes.readInt16LE() },
  4: { type: "long", width: 4, read: (bytes) => bytes.readInt32LE() },
  5: { type: "currency", width: 8, read: currency },
  6: { type: "float", width: 4, read: (bytes) => toSourceValue(bytes.readFloatLE(), "float") },
  7: { type: "double", width: 8, read: (bytes) => bytes.readDoubleLE() },
  8: {
    type: "datetime",
    width: 8,
    read: (bytes) => toSourceValue(new Date(Math.round((bytes.readDoubleLE() - DAYS_TO_1970) * DAY)), "datetime"),
  },
  10: { type: "text", read: accessText },
  [LONG_TEXT]: { type: "memo", read: accessText },
  16: { type: "numeric", width: 16, read: decimal },
};

/** Changes a table's description so that its calculated columns are read as bytes. `types` are the true ones by name. */
export function markCalculated<Bytes extends Buffer>(description: Bytes, types?: ReadonlyMap<string, number>): Bytes {
  const { indexes, columns, start, indexSize, columnSize } = DESCRIPTION;
  const first = start + indexSize * description.readInt32LE(indexes);
  const count = description.readUInt16LE(columns);
  let nameAt = first + columnSize * count;
  for (let index = 0; index < count; index++) {
    const column = description.subarray(first + columnSize * index, first + columnSize * (index + 1));
    const nameEnd = nameAt + 2 + description.readUInt16LE(nameAt);
    const name = description.toString("utf16le", nameAt + 2, nameEnd);
    nameAt = nameEnd;
    if ((column.readUInt8(COLUMN.flags) & IS_CALCULATED) !== IS_CALCULATED) continue;
    const type = types?.get(name) || column.readUInt8(COLUMN.type);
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

/** Undefined for bytes that aren't a value of this kind. */
export function calculatedValue(stored: Value | undefined, { read, width }: CalculatedKind): SourceValue | undefined {
  if (!read || !Buffer.isBuffer(stored)) return null;
  if (stored.length < VALUE_AT) return undefined;
  const length = stored.readUInt32LE(LENGTH_AT);
  const value = stored.subarray(VALUE_AT, VALUE_AT + length);
  if (length === 0) return null;
  return value.length === length && length === (width ?? length) ? read(value) : undefined;
}

/** A whole number of 96 bits, lowest last, with the place of its point and its sign before. */
function decimal(bytes: Buffer): string {
  const digits = String((BigInt(bytes.readUInt32LE(4)) << 64n) | bytes.readBigUInt64LE(8));
  const scale = bytes.readUInt8(2);
  const padded = digits.padStart(scale + 1, "0");
  const point = padded.length - scale;
  const fraction = scale > 0 ? `.${padded.slice(point)}` : "";
  return `${bytes.readUInt8(3) ? "-" : ""}${padded.slice(0, point)}${fraction}`;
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
