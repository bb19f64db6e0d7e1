/*
 * Turns the bytes of one SQL Server column value into a value for the import. TYPES maps the
 * server's type number to a normalized type, a storage width and a decoder; the exported lookups
 * answer from it. Width and variability serve to cut a value out of its record, and decodeValue
 * expects just those bytes. Numeric and money amounts leave as strings, so no digits are lost, and
 * bytes that break a type's rules throw a Refusal.
 */
import { Refusal } from "../../../../shared/refusal";
import { DAY, DAYS_SINCE_1900, dateTimeText } from "../dateText";
import { exactInteger } from "../exactInteger";
import type { SourceColumn, SourceValue } from "../importSource";
import { shortestFloat } from "../shortestFloat";
import { textDecoder } from "../textDecoder";

export interface PhysicalColumn {
  name: string;
  /** The server's number for the type. */
  xtype: number;
  /** In bytes, as declared. */
  length: number;
  /**
   * Digits after the decimal point for numeric, and after the second for the time types, whose
   * width depends on it.
   */
  scale: number;
  nullable: boolean;
  /** Of char and varchar. */
  codePage?: string;
  /** Whether its value lies among those of varying length. Where that isn't known, the type decides. */
  variable?: boolean;
}

interface ColumnType {
  normalized: SourceColumn["type"];
  /** In bytes. Without it, the column's own length counts. */
  width?: number | ((column: PhysicalColumn) => number);
  isVariable?: true;
  decode(bytes: Buffer, column: PhysicalColumn): SourceValue;
}

/** The type whose columns share a byte. */
export const BIT = 104;

const TYPES: Record<number, ColumnType> = {
  48: { normalized: "int", width: 1, decode: (bytes) => bytes.readUInt8() },
  52: { normalized: "int", width: 2, decode: (bytes) => bytes.readInt16LE() },
  56: { normalized: "int", width: 4, decode: (bytes) => bytes.readInt32LE() },
  127: { normalized: "int", width: 8, decode: (bytes) => exactInteger(bytes.readBigInt64LE()) },
  59: { normalized: "decimal", width: 4, decode: (bytes) => shortestFloat(bytes.readFloatLE()) },
  62: { normalized: "decimal", width: 8, decode: (bytes) => bytes.readDoubleLE() },
  60: { normalized: "decimal", width: 8, decode: (bytes) => decimal(bytes.readBigInt64LE(), 4) },
  122: { normalized: "decimal", width: 4, decode: (bytes) => decimal(BigInt(bytes.readInt32LE()), 4) },
  106: { normalized: "decimal", decode: numeric },
  108: { normalized: "decimal", decode: numeric },
  61: { normalized: "datetime", width: 8, decode: dateTime },
  58: { normalized: "datetime", width: 4, decode: smallDateTime },
  40: { normalized: "datetime", width: 3, decode: date },
  41: { normalized: "datetime", width: timeWidth, decode: time },
  42: {
    normalized: "datetime",
    // The time comes first and three bytes of date last: with scale 7 the value has 8 bytes, 5 of
    // them for the time.
    width: (column) => timeWidth(column) + 3,
    decode: (bytes, column) => `${date(bytes.subarray(-3))}T${time(bytes.subarray(0, -3), column)}`,
  },
  36: { normalized: "text", width: 16, decode: uniqueId },
  175: { normalized: "text", decode: (bytes, column) => withoutPadding(text(bytes, column)) },
  167: { normalized: "text", isVariable: true, decode: text },
  239: { normalized: "text", decode: (bytes) => withoutPadding(wideText(bytes)) },
  231: { normalized: "text", isVariable: true, decode: wideText },
  35: { normalized: "text", decode: outOfRow },
  99: { normalized: "text", decode: outOfRow },
  34: { normalized: "binary", decode: outOfRow },
  173: { normalized: "binary", decode: copied },
  165: { normalized: "binary", isVariable: true, decode: copied },
  189: { normalized: "binary", width: 8, decode: copied },
};

export function normalizedType(xtype: number): SourceColumn["type"] {
  // A bit column has no entry in TYPES, so it must be asked for first. An unknown type counts as
  // binary here, though decodeValue refuses it.
  return xtype === BIT ? "bit" : (TYPES[xtype]?.normalized ?? "binary");
}

export const isVariable = ({ variable, xtype }: PhysicalColumn): boolean =>
  variable ?? TYPES[xtype]?.isVariable ?? false;

/** How many bytes it takes among the values of fixed length. */
export function storageLength(column: PhysicalColumn): number {
  const width = TYPES[column.xtype]?.width ?? column.length;
  return typeof width === "function" ? width(column) : width;
}

export function decodeValue(bytes: Buffer, column: PhysicalColumn): SourceValue {
  const type = TYPES[column.xtype];
  if (!type) throw new Refusal(`Unsupported SQL Server xtype ${column.xtype}`);
  return type.decode(bytes, column);
}

export function outOfRow(): SourceValue {
  return { outOfRow: true };
}

/**
 * Works on the digits as text, so 38 of them stay exact. Padding to scale + 1 leaves a digit
 * before the point: -5n with scale 4 becomes 00005 and then -0.0005.
 */
export function decimal(amount: bigint, scale: number): string {
  if (!Number.isInteger(scale) || scale < 0 || scale > 38) throw new Refusal("Invalid numeric scale");
  const digits = String(amount < 0n ? -amount : amount).padStart(scale + 1, "0");
  const whole = digits.slice(0, digits.length - scale);
  return `${amount < 0n ? "-" : ""}${whole}${scale > 0 ? `.${digits.slice(-scale)}` : ""}`;
}

/**
 * A sign byte, 1 for positive and 0 for negative, is followed by 4, 8, 12 or 16 bytes of amount,
 * lowest first. 01 39 30 00 00 with scale 2 is 12345 and gives 123.45.
 */
function numeric(bytes: Buffer, { scale }: PhysicalColumn): string {
  const sign = bytes[0];
  if (![5, 9, 13, 17].includes(bytes.length) || (sign !== 0 && sign !== 1)) {
    throw new Refusal("Invalid numeric sign/storage");
  }
  const amount = unsigned(bytes.subarray(1));
  return decimal(sign === 1 ? amount : -amount, scale);
}

function unsigned(bytes: Buffer): bigint {
  // reverse() works in place, so it gets a copy; otherwise it would turn round the bytes of the
  // page itself.
  return BigInt(`0x${Buffer.from(bytes).reverse().toString("hex")}`);
}

function dateTime(bytes: Buffer): string {
  // The time comes first, in 300ths of a second: 450 ticks are 1500 ms. The days from 1900 follow,
  // signed so that earlier dates work.
  const milliseconds = Math.round((bytes.readUInt32LE() * 1000) / 300);
  return validDate(DAYS_SINCE_1900 + bytes.readInt32LE(4) * DAY + milliseconds);
}

function smallDateTime(bytes: Buffer): string {
  return validDate(DAYS_SINCE_1900 + bytes.readUInt16LE() * DAY + bytes.readUInt16LE(2) * 60_000);
}

/**
 * The start of year 1 in milliseconds from 1970, which is day 0 of the date type.
 */
const YEAR_1 = -62_135_596_800_000;

function date(bytes: Buffer): string {
  return validDate(YEAR_1 + bytes.readUIntLE(0, 3) * DAY).slice(0, 10);
}

function validDate(milliseconds: number): string {
  const date = dateTimeText(milliseconds);
  if (!date) throw new Refusal("Invalid date");
  return date;
}

function timeWidth({ scale }: PhysicalColumn): number {
  if (scale <= 2) return 3;
  return scale <= 4 ? 4 : 5;
}

/** Counted in the smallest part of a second that the column has. */
function time(bytes: Buffer, { scale }: PhysicalColumn): string {
  const ticks = bytes.readUIntLE(0, bytes.length);
  // With scale 3, 45296789 ticks are 45296 seconds with 789 left over: 12:34:56.789. padStart
  // keeps the zeros of a small remainder, so 7 becomes .007.
  const seconds = Math.floor(ticks / 10 ** scale);
  // A day has 86,400 seconds; beyond that the clock text would silently start again at 00:00:00.
  if (seconds >= 86_400) throw new Refusal("Invalid time ticks");
  const clock = new Date(seconds * 1000).toISOString().slice(11, 19);
  return scale > 0 ? `${clock}.${String(ticks % 10 ** scale).padStart(scale, "0")}` : clock;
}

/**
 * The first three groups are stored lowest byte first and get turned round, in copies; the last
 * two stay as they are. Bytes 33 22 11 00 begin the text with 00112233.
 */
function uniqueId(bytes: Buffer): string {
  const parts = [
    Buffer.from(bytes.subarray(0, 4)).reverse(),
    Buffer.from(bytes.subarray(4, 6)).reverse(),
    Buffer.from(bytes.subarray(6, 8)).reverse(),
    bytes.subarray(8, 10),
    bytes.subarray(10, 16),
  ];
  return parts.map((part) => part.toString("hex")).join("-");
}

function text(bytes: Buffer, { codePage = "windows-1252" }: PhysicalColumn): string {
  return textDecoder(codePage)(bytes);
}

function wideText(bytes: Buffer): string {
  // A UTF-16 unit takes two bytes; toString would drop a lone last byte without an error.
  if (bytes.length % 2 !== 0) throw new Refusal("Odd UTF-16 byte length");
  return bytes.toString("utf16le");
}

/** The page that the bytes lie in is used again for the next one. */
function copied(bytes: Buffer): Buffer {
  return Buffer.from(bytes);
}

const withoutPadding = (value: string) => value.replace(/ +$/, "");
