import { MONEY_FIELDS } from "../../../shared/records/moneyFields";
import { Refusal } from "../../../shared/refusal";

const moneyFields: ReadonlySet<string> = new Set(MONEY_FIELDS);

const DECIMAL_TEXT = /^([+-]?)(\d+)(?:\.(\d*))?$/;

/** Rupees, as a number or as decimal text, in whole paisa; a missing value is 0. */
export function paisa(value: unknown): number {
  if (value == null) return 0;
  return typeof value === "number" ? numberToPaisa(value) : textToPaisa(String(value).trim());
}

function textToPaisa(text: string): number {
  if (text === "") return 0;
  const match = DECIMAL_TEXT.exec(text);
  if (!match) throw new Refusal("Money must be decimal text");
  const [, sign, whole, fraction = ""] = match;
  const halfUp = Number(fraction[2] ?? 0) >= 5 ? 1n : 0n;
  const magnitude = BigInt(whole + fraction.slice(0, 2).padEnd(2, "0")) + halfUp;
  return safePaisa(sign === "-" ? -magnitude : magnitude);
}

function numberToPaisa(value: number): number {
  if (!Number.isFinite(value)) throw new Refusal("Money must be finite");
  const rounded = Math.round(value * 100);
  if (Number.isSafeInteger(rounded) && rounded / 100 === value) return rounded + 0;
  return safePaisa(roundedDecimal(value));
}

/** Rounds the decimal that people read in a number, not the binary fraction just beside it. */
function roundedDecimal(value: number): bigint {
  const [mantissa = "0", exponent = "0"] = Math.abs(value).toExponential().split("e");
  const [whole = "0", fraction = ""] = mantissa.split(".");
  const digits = BigInt(whole + fraction);
  const scale = Number(exponent) - fraction.length + 2;
  const sign = value < 0 ? -1n : 1n;
  if (scale >= 0) return sign * digits * 10n ** BigInt(scale);
  const divisor = 10n ** BigInt(-scale);
  const halfUp = (digits % divisor) * 2n >= divisor ? 1n : 0n;
  return sign * (digits / divisor + halfUp);
}

function safePaisa(amount: bigint): number {
  const result = Number(amount);
  if (!Number.isSafeInteger(result)) throw new Refusal("Money exceeds safe paisa range");
  return result;
}

/** A value as stored text, every money field turned into `{"$paisa": n}`. */
export function pack(value: unknown): string {
  return JSON.stringify(encode(value));
}

function encode(value: unknown): unknown {
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map(encode);
  const copy: Record<string, unknown> = {};
  for (const [name, field] of Object.entries(value)) {
    const isMoney = (typeof field === "number" || typeof field === "string") && moneyFields.has(name);
    copy[name] = isMoney ? { $paisa: paisa(field) } : encode(field);
  }
  return copy;
}

const PACKED_MONEY = '{"$paisa":';

/**
 * A stored text with its money in rupees again. Works on the text alone, because whole histories pass through here:
 * inside a JSON string the quotes of an amount would be escaped, so that none is ever found there.
 */
export function inRupees(text: string): string {
  let result = "";
  let copied = 0;
  for (let at = text.indexOf(PACKED_MONEY); at >= 0; at = text.indexOf(PACKED_MONEY, at + 1)) {
    const end = text.indexOf("}", at);
    const amount = Number(text.slice(at + PACKED_MONEY.length, end));
    if (!Number.isSafeInteger(amount)) continue;
    result += text.slice(copied, at) + amount / 100;
    copied = end + 1;
  }
  return result + text.slice(copied);
}

/** The value of a stored text, its money in rupees again. */
export function unpack(text: string): unknown {
  return JSON.parse(inRupees(text));
}
