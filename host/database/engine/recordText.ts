const QUOTE = 34;
const COMMA = 44;
const BACKSLASH = 92;
const OPENING_BRACKET = 91;
const CLOSING_BRACKET = 93;
const OPENING_BRACE = 123;
const CLOSING_BRACE = 125;

/**
 * Makes a function that sets these fields of a record in its JSON text, in place or at its end where it lacks them; the
 * values are JSON texts too. Whole histories are read through here, and nearly every field already has its value:
 * parsing each record would take several times as long.
 */
export function fieldSetter(...names: string[]): (text: string, ...values: string[]) => string {
  const fields = names.map((name) => `"${name}":`);
  const all = (1 << fields.length) - 1;
  // As many other fields as have plain values: leapt over at once, what is nested is gone through by its brackets.
  const others = new RegExp(
    String.raw`(?:(?!${fields.join("|")})"[^"\\]*":(?:"[^"\\]*"|\{"\$paisa":-?\d+\}|[\w.+-]+),)*`,
    "y",
  );

  return (text, ...values) => {
    let result = "";
    let copied = 0;
    let found = 0;
    let at = 1;
    while (found !== all) {
      others.lastIndex = at;
      others.test(text);
      at = others.lastIndex;
      if (text.charCodeAt(at) !== QUOTE) break;
      const valueAt = endOfString(text, at) + 1;
      const index = fields.indexOf(text.slice(at, valueAt));
      const value = values[index];
      if (value === undefined) {
        at = endOfValue(text, valueAt) + 1;
        continue;
      }
      found |= 1 << index;
      at = valueAt + value.length;
      // Several times as fast as startsWith, which goes through long texts letter by letter.
      if (text.slice(valueAt, at) !== value || !endsField(text.charCodeAt(at))) {
        at = endOfValue(text, valueAt);
        result += text.slice(copied, valueAt) + value;
        copied = at;
      }
      at += 1;
    }
    if (found === all) return copied === 0 ? text : result + text.slice(copied);
    const record = result + text.slice(copied, -1);
    const added = fields.map((field, index) => field + values[index]).filter((_, index) => !(found & (1 << index)));
    return `${record}${record === "{" ? "" : ","}${added.join(",")}}`;
  };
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
