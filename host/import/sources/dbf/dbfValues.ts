import { DAY } from "../dateText";
import type { SourceValue } from "../importSource";
import type { DecodeText } from "../textDecoder";
import { type DbfField, isDay } from "./dbfHeader";

/** 1970-01-01, counted as these files count days. */
const JULIAN_1970 = 2_440_588;
const NUMBER = /^[+-]?(?:\d+\.?\d*|\.\d+)$/;
const SPACE = 0x20;

/** Takes a field out of the record that starts at `start`. `note` is told what could not be read. */
export type FieldReader = (bytes: Buffer, start: number, note: (message: string) => void) => SourceValue;
/** Asks the record's hidden field whether a bit is set. */
export type FlagReader = (bytes: Buffer, start: number, bit: number | undefined) => boolean;

/** For every type of field but memos, whose values lie in another file. */
export function fieldReader(field: DbfField, decode: DecodeText, isSet: FlagReader): FieldReader {
  const { offset, length, type, binary } = field;
  const slice = (bytes: Buffer, start: number) => bytes.subarray(start + offset, start + offset + length);
  const ascii = (bytes: Buffer, start: number) =>
    bytes.toString("latin1", start + offset, start + offset + length).trim();

  switch (type) {
    case "C":
      if (binary) return (bytes, start) => slice(bytes, start).toString("base64");
      return (bytes, start) => trimmedText(bytes, start + offset, start + offset + length, decode);
    case "N":
    case "F":
      return (bytes, start, note) => {
        const text = ascii(bytes, start);
        if (!text || NUMBER.test(text)) return text || null;
        note("invalid numeric value");
        return null;
      };
    case "V":
    case "Q":
      return (bytes, start) => {
        const value = slice(bytes, start);
        const used = isSet(bytes, start, field.lengthBit) ? Math.min(value.readUInt8(length - 1), length - 1) : length;
        return type === "V" ? trimmedText(value, 0, used, decode) : value.toString("base64", 0, used);
      };
    case "I":
      return (bytes, start) => String(slice(bytes, start).readInt32LE());
    case "Y":
      return (bytes, start) => currency(slice(bytes, start));
    case "B":
      return (bytes, start) => decimalDouble(slice(bytes, start).readDoubleLE());
    case "L":
      return (bytes, start) => logical(ascii(bytes, start));
    case "D":
      return (bytes, start, note) => {
        const date = dbfDate(ascii(bytes, start));
        if (!date) note("blank/invalid date");
        return date ?? null;
      };
    case "T":
      return (bytes, start, note) => {
        const value = slice(bytes, start);
        const time = dateTime(value.readInt32LE(), value.readInt32LE(4));
        if (!time) note("blank/invalid datetime");
        return time ?? null;
      };
    default:
      throw new Error(`A field of type ${type} has no value of its own.`);
  }
}

export function trimmedText(bytes: Buffer, start: number, end: number, decode: DecodeText): string {
  let last = end;
  while (last > start && (bytes[last - 1] === SPACE || bytes[last - 1] === 0)) last--;
  return decode(bytes, start, last);
}

/** Nothing for eight digits that are no day, and for anything else. */
export function dbfDate(text: string): string | undefined {
  const [, year, month, day] = /^(\d{4})(\d\d)(\d\d)$/.exec(text) ?? [];
  return isDay(Number(year), Number(month), Number(day)) ? `${year}-${month}-${day}` : undefined;
}

/** Counted in ten-thousandths. */
export function currency(bytes: Buffer): string {
  const amount = bytes.readBigInt64LE();
  const digits = String(amount < 0n ? -amount : amount).padStart(5, "0");
  return `${amount < 0n ? "-" : ""}${digits.slice(0, -4)}.${digits.slice(-4)}`;
}

/** The shortest decimal that reads back alike, its exponent written out. */
export function decimalDouble(number: number): string | null {
  if (!Number.isFinite(number)) return null;
  const [mantissa, exponent] = String(number).split("e") as [string, string?];
  if (!exponent) return mantissa;
  const [, sign, whole, fraction = ""] = /^(-?)(\d+)(?:\.(\d+))?$/.exec(mantissa) as unknown as string[];
  const digits = `${whole}${fraction}`;
  const point = 1 + Number(exponent);
  return point > 0 ? `${sign}${digits.padEnd(point, "0")}` : `${sign}0.${"0".repeat(-point)}${digits}`;
}

function logical(text: string): boolean | null {
  if (/[ty1]/i.test(text)) return true;
  return /[fn0]/i.test(text) ? false : null;
}

/** Rounded to the second: the milliseconds carry noise, which would put midnight on the day before. */
function dateTime(day: number, milliseconds: number): string | undefined {
  if (day <= 0 || milliseconds < 0 || milliseconds >= DAY) return undefined;
  const time = (day - JULIAN_1970) * DAY + Math.round(milliseconds / 1000) * 1000;
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? undefined : date.toISOString();
}
