import { DAY, DAYS_SINCE_1900, dateTimeText } from "../dateText";
import { exactInteger } from "../exactInteger";
import { LONGEST_TEXT, type SourceValue } from "../importSource";
import { cutText, type Encoding } from "./dumpText";
import { endOfQuoted, splitTopLevel } from "./sqlText";

const QUOTED = /^(?:[NE]|_\w+)?\s*(['"])([\s\S]*)\1$/;
/** Cut out with a character for each byte, of which a real one has up to four. */
const LONGEST_CUT = 4 * LONGEST_TEXT;
/** Stands for a text that is left out anyway. */
const TOO_LONG = " ".repeat(LONGEST_TEXT + 1);
const OPENING_QUOTE = /^(?:[NE]|_\w+)?\s*['"]/;
const INTEGER = /^[+-]?\d+$/;
const DECIMAL = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i;
const MONEY = /^([+-]?)\$([+-]?\d+(?:\.\d*)?)$/;
const BYTES = /^(?:0x([\da-f]*)|X'([\da-f]*)')$/i;
const CAST = /^CAST\s*\(([\s\S]*)\sAS\s+([\w[\]"]+)\s*(?:\([^()]*\))?\s*\)$/i;
/** How SQLite writes texts of several lines. */
const CALL = /^(replace|unistr|char)\s*\(([\s\S]*)\)$/i;
const ESCAPED = /\\(?:\\|(?:\+([\dA-Fa-f]{6})|U([\dA-Fa-f]{8})|u?([\dA-Fa-f]{4})))/g;
/** Two in a row can be one character. */
const ALL_ESCAPED = new RegExp(`(?:${ESCAPED.source})+`, "g");
const WORD = /[\w\x80-\uffff]/;
const WORD_BEFORE = /[\w\x80-\uffff]$(?<!(?:^|[^\w\x80-\uffff])(?:[NEXB]|_\w+))/i;
const QUOTE = /['"]/g;
const ESCAPES: Record<string, string> = { n: "\n", r: "\r", t: "\t", "0": "\0", b: "\b", Z: "\x1a" };

/**
 * The value of a literal. What isn't one, such as the call of most functions, stays as it is written. Undefined where a
 * closing quote has been lost, so that other values stand in the text.
 */
export function convertValue(
  text: string,
  hasBackslashes: boolean,
  encoding: Encoding = "utf-8",
): SourceValue | undefined {
  const literal = text.trim();
  if (literal.length > LONGEST_CUT && OPENING_QUOTE.test(literal)) return TOO_LONG;
  const quoted = QUOTED.exec(literal);
  if (quoted) {
    const [, quote, inner] = quoted as unknown as [string, string, string];
    const escapes = hasBackslashes || literal[0] === "E";
    if (inner.includes(quote) && hasLostQuote(literal, escapes)) return undefined;
    return unescapeString(inner, quote, escapes);
  }
  if (INTEGER.test(literal)) return exactInteger(BigInt(literal));
  if (DECIMAL.test(literal)) return literal;
  if (/^(?:NULL|DEFAULT)$/i.test(literal)) return null;
  if (/^(?:TRUE|FALSE)$/i.test(literal)) return literal.toUpperCase() === "TRUE";
  const money = MONEY.exec(literal);
  if (money) return `${money[1]}${money[2]}`;
  const bytes = BYTES.exec(literal);
  if (bytes) return fromHex(bytes[1] ?? bytes[2] ?? "");
  const [, inner, type] = CAST.exec(literal) ?? [];
  if (inner === undefined || type === undefined) {
    return hasLostQuote(literal, hasBackslashes)
      ? undefined
      : (calledText(literal, hasBackslashes, encoding) ?? literal);
  }
  const value = convertValue(inner, hasBackslashes, encoding);
  return value instanceof Uint8Array && /date/i.test(type) ? (sqlServerDate(Buffer.from(value)) ?? literal) : value;
}

/** The text that a call of SQLite's functions stands for; undefined for anything else. */
function calledText(literal: string, hasBackslashes: boolean, encoding: Encoding): string | undefined {
  const [, called, list = ""] = CALL.exec(literal) ?? [];
  if (called === undefined) return undefined;
  const name = called.toLowerCase();
  const { parts } = splitTopLevel(list, 0, hasBackslashes);
  const values = parts.map((part) => convertValue(part, hasBackslashes && name !== "unistr", encoding));
  if (name === "char") return cutText(values.map((code) => character(Number(code))).join(""), encoding);
  const [text, old, fresh] = values;
  if (typeof text !== "string") return undefined;
  if (name === "unistr") return text.replace(ALL_ESCAPED, (run) => cutText(unescapeUnicode(run), encoding));
  if (typeof old !== "string" || typeof fresh !== "string") return undefined;
  return old === "" ? text : text.replaceAll(old, () => fresh);
}

const unescapeUnicode = (text: string) =>
  text.replace(ESCAPED, (_, ...codes: (string | undefined)[]) => {
    const code = codes.slice(0, 3).find((digits) => digits !== undefined);
    return code === undefined ? "\\" : character(Number.parseInt(code, 16));
  });

const character = (code: number) => (code >= 0 && code <= 0x10_ffff ? String.fromCodePoint(code) : "\ufffd");

/**
 * No word touches a text from outside, but for the letter that tells its kind: where one does, the text in between lies
 * outside its quotes and the commas inside.
 */
function hasLostQuote(literal: string, hasBackslashes: boolean): boolean {
  let end = 0;
  for (let start = nextQuote(literal, end); start >= 0; start = nextQuote(literal, end)) {
    if (WORD_BEFORE.test(literal.slice(end, start))) return true;
    const closed = endOfQuoted(literal, start, hasBackslashes);
    if (closed === undefined || WORD.test(literal[closed] ?? "")) return true;
    end = closed;
  }
  return false;
}

function nextQuote(text: string, from: number): number {
  QUOTE.lastIndex = from;
  return QUOTE.exec(text)?.index ?? -1;
}

/** `quote` is the string's own, doubled where it stands inside. */
export function unescapeString(text: string, quote: string, hasBackslashes: boolean): string {
  const single = text.includes(quote) ? text.replaceAll(quote + quote, quote) : text;
  if (!hasBackslashes || !single.includes("\\")) return single;
  return single.replace(/\\([\s\S])/g, (_, character: string) => ESCAPES[character] ?? character);
}

/** SQL Server's scripts write dates as the bytes that it stores, the highest first. */
export function sqlServerDate(bytes: Buffer): string | undefined {
  if (bytes.length === 8) {
    const milliseconds = Math.round((bytes.readUInt32BE(4) * 1000) / 300);
    return dateTimeText(DAYS_SINCE_1900 + bytes.readInt32BE(0) * DAY + milliseconds);
  }
  if (bytes.length !== 4) return undefined;
  return dateTimeText(DAYS_SINCE_1900 + bytes.readUInt16BE(0) * DAY + bytes.readUInt16BE(2) * 60_000);
}

const fromHex = (digits: string) => Buffer.from(digits.length % 2 === 0 ? digits : `0${digits}`, "hex");
