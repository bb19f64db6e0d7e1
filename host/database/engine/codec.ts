import { isDecimalText, safePaisa, toPaisa, wholePaisa } from "../../../shared/money/money";
import { MONEY_FIELDS } from "../../../shared/records/moneyFields";
import { Refusal } from "../../../shared/refusal";

const moneyFields: ReadonlySet<string> = new Set(MONEY_FIELDS);

/** Rupees, as a number or as decimal text, in whole paisa; a missing value is 0. */
export function paisa(value: unknown): number {
  if (typeof value === "number") {
    if (!Number.isFinite(value)) throw new Refusal("Money must be finite");
    return safePaisa(wholePaisa(value));
  }
  const text = String(value ?? "").trim();
  if (text === "") return 0;
  if (!isDecimalText(text)) throw new Refusal("Money must be decimal text");
  return toPaisa(text);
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
