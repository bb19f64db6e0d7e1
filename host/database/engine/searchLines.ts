import { normalizeSearch, searchesIn } from "../../../shared/searchText";
import { allOf, type Condition } from "./statements";

/** Values to be searched by SQL: normalised, each on a line of its own. */
export const searchLines = (values: readonly unknown[]): string => `\n${values.map(normalizeSearch).join("\n")}\n`;

/**
 * Finds the rows whose lines in any of these columns fit what somebody has typed, by the rules of every search box: one
 * line as a whole, or every word of the search in some line.
 */
export function searchCondition(search: string, columns: readonly string[]): Condition {
  const conditions = searchesIn(normalizeSearch(search)).map((wanted) => oneCondition(wanted, columns));
  return [`(${conditions.map(([sql]) => sql).join(" OR ")})`, ...conditions.flatMap(([, ...parts]) => parts)];
}

function oneCondition(wanted: string, columns: readonly string[]): Condition {
  const words = wanted.split(" ");
  const asWhole = holdsAny(lineParts(wanted), columns);
  if (words.length === 1) return asWhole;
  const [byWord, ...parts] = allOf(words.map((word) => holdsAny(wordParts(word), columns)));
  const [whole, ...part] = asWhole;
  return [`(${whole} OR ${byWord})`, ...part, ...parts];
}

/** What a line contains that fits: it begins with the text, has it anywhere after a "*", or is it after a "=". */
function lineParts(wanted: string): string[] {
  if (wanted.startsWith("*")) return [wanted.slice(1)];
  return [wanted.startsWith("=") ? `\n${wanted.slice(1)}\n` : `\n${wanted}`];
}

/** The same for the words of a line. */
function wordParts(word: string): string[] {
  if (word.startsWith("*")) return [word.slice(1)];
  const starts = ["\n", " "];
  if (!word.startsWith("=")) return starts.map((start) => start + word);
  return starts.flatMap((start) => starts.map((end) => start + word.slice(1) + end));
}

function holdsAny(parts: readonly string[], columns: readonly string[]): Condition {
  const tests = columns.flatMap((column) => parts.map((part) => [`instr(${column}, ?)`, part] as const));
  return [`(${tests.map(([sql]) => sql).join(" OR ")})`, ...tests.map(([, part]) => part)];
}
