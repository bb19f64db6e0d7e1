/** Finding one's way in the text of a dump. What isn't closed goes on to its end. */

const CLOSERS: Record<string, string> = { "'": "'", '"': '"', "`": "`", "[": "]" };
const BARE_NAME = /[\w$#@\u0080-\uffff]+/y;
/** What ends a part of a list, or can hide such an end. */
const LIST_MARK = /[,()'"`[]|--|\/\*/g;

/** Spaces, tabs and ends of lines. Without a pattern, since it is asked several times for each row. */
export function skipSpace(text: string, start: number): number {
  let position = start;
  for (let code = text.charCodeAt(position); code === 32 || (code >= 9 && code <= 13); ) {
    code = text.charCodeAt(++position);
  }
  return position;
}

/** From an opening quote or bracket to just after the one that closes it. */
const skipQuoted = (text: string, position: number, hasBackslashes: boolean): number =>
  endOfQuoted(text, position, hasBackslashes) ?? text.length;

/**
 * Undefined where nothing closes it. A doubled quote or bracket stays inside, and so does one behind a backslash where
 * these count.
 */
export function endOfQuoted(text: string, position: number, hasBackslashes: boolean): number | undefined {
  const opener = text[position] as string;
  const closer = CLOSERS[opener] as string;
  const escapes = hasBackslashes && (opener === "'" || opener === '"');
  for (let end = text.indexOf(closer, position + 1); end >= 0; end = text.indexOf(closer, end)) {
    if (escapes && isEscaped(text, position, end)) end += 1;
    else if (text[end + 1] === closer) end += 2;
    else return end + 1;
  }
  return undefined;
}

function isEscaped(text: string, start: number, position: number): boolean {
  let first = position;
  while (first - 1 > start && text[first - 1] === "\\") first--;
  return (position - first) % 2 === 1;
}

/** To just after the comment that begins here. */
export function skipComment(text: string, position: number): number {
  return text[position] === "/" ? after(text, "*/", position + 2) : after(text, "\n", position);
}

export function after(text: string, closer: string, from: number): number {
  const found = text.indexOf(closer, from);
  return found < 0 ? text.length : found + closer.length;
}

/** The last part of a name such as `dbo.items`, and where it ends. */
export function parseName(text: string, start: number): { name: string; end: number } | undefined {
  let found: { name: string; end: number } | undefined;
  for (let position = start; ; position = found.end + 1) {
    const part = namePart(text, skipSpace(text, position));
    if (!part) return found;
    found = part;
    if (text[found.end] !== ".") return found;
  }
}

function namePart(text: string, position: number): { name: string; end: number } | undefined {
  const closer = text[position] === "'" ? undefined : CLOSERS[text[position] ?? ""];
  if (closer) {
    const end = skipQuoted(text, position, false);
    return { name: text.slice(position + 1, end - 1).replaceAll(closer + closer, closer), end };
  }
  BARE_NAME.lastIndex = position;
  const name = BARE_NAME.exec(text)?.[0];
  return name ? { name, end: position + name.length } : undefined;
}

/**
 * The parts of a list from just after its opening bracket on, without comments, and where the closing one stands: behind
 * the text when there is none.
 */
export function splitTopLevel(text: string, start: number, hasBackslashes: boolean): { parts: string[]; end: number } {
  const parts: string[] = [];
  let part = "";
  let partStart = start;
  let depth = 0;
  let position = start;
  while (true) {
    LIST_MARK.lastIndex = position;
    const mark = LIST_MARK.exec(text);
    if (!mark || (mark[0] === ")" && depth === 0)) {
      const end = mark?.index ?? text.length;
      parts.push(part + text.slice(partStart, end));
      return { parts, end };
    }
    position = mark.index + mark[0].length;
    if (mark[0] === "(") depth++;
    else if (mark[0] === ")") depth--;
    else if (mark[0] === "--" || mark[0] === "/*") {
      part += text.slice(partStart, mark.index);
      position = skipComment(text, mark.index);
      partStart = position;
    } else if (mark[0] !== ",") position = skipQuoted(text, mark.index, hasBackslashes);
    else if (depth === 0) {
      parts.push(part + text.slice(partStart, mark.index));
      part = "";
      partStart = position;
    }
  }
}
