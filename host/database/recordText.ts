const QUOTE = 34;
const COMMA = 44;
const BACKSLASH = 92;
const OPENING_BRACKET = 91;
const CLOSING_BRACKET = 93;
const OPENING_BRACE = 123;
const CLOSING_BRACE = 125;

/** A field and its value, both as they stand in the text: `['"quantity":', "12"]`. */
export type TextField = readonly [name: string, value: string];

/**
 * The JSON text of a record with some of its own fields set, in place or at its end where it lacks them. Whole histories
 * are read through here, and nearly every field already has its value: parsing them would cost several times more.
 */
export function withFields(text: string, fields: readonly TextField[]): string {
  let result = "";
  let copied = 0;
  let found = 0;
  let at = 1;
  while (text.charCodeAt(at) === QUOTE) {
    const valueAt = endOfString(text, at) + 1;
    const index = fieldAt(text, at, valueAt, fields);
    const value = fields[index]?.[1];
    if (value === undefined) {
      at = endOfValue(text, valueAt) + 1;
      continue;
    }
    found |= 1 << index;
    at = valueAt + value.length;
    if (!text.startsWith(value, valueAt) || !endsField(text.charCodeAt(at))) {
      at = endOfValue(text, valueAt);
      result += text.slice(copied, valueAt) + value;
      copied = at;
    }
    at += 1;
  }
  const missing = fields.filter((_, index) => !(found & (1 << index)));
  if (missing.length === 0) return copied === 0 ? text : result + text.slice(copied);
  const record = result + text.slice(copied, -1);
  const added = missing.map(([name, value]) => name + value).join(",");
  return `${record}${record === "{" ? "" : ","}${added}}`;
}

/** Which of the fields begins here; -1 for another one. */
function fieldAt(text: string, at: number, valueAt: number, fields: readonly TextField[]): number {
  for (let index = 0; index < fields.length; index += 1) {
    const name = fields[index]?.[0] as string;
    if (name.length === valueAt - at && text.startsWith(name, at)) return index;
  }
  return -1;
}

const endsField = (code: number) => code === COMMA || code === CLOSING_BRACE;

/** The place after the string that begins here. */
function endOfString(text: string, start: number): number {
  let end = text.indexOf('"', start + 1);
  while (end > 0 && isEscaped(text, end)) end = text.indexOf('"', end + 1);
  return end < 0 ? text.length : end + 1;
}

function isEscaped(text: string, at: number): boolean {
  let before = at - 1;
  while (text.charCodeAt(before) === BACKSLASH) before -= 1;
  return (at - before) % 2 === 0;
}

/** The comma or bracket after the value that begins here. */
function endOfValue(text: string, start: number): number {
  let depth = 0;
  let at = start;
  while (at < text.length) {
    const code = text.charCodeAt(at);
    if (code === QUOTE) {
      at = endOfString(text, at);
      continue;
    }
    if (code === OPENING_BRACE || code === OPENING_BRACKET) depth += 1;
    else if (depth === 0 && endsField(code)) return at;
    else if (code === CLOSING_BRACE || code === CLOSING_BRACKET) depth -= 1;
    at += 1;
  }
  return at;
}
