import { normalizeSearch, searchesIn } from "./searchText";

/**
 * How every search box reads what was typed: with a record's values as lines of one text, a look for a few parts tells
 * whether it fits, on the screens as in SQL.
 */

/** What a record is found by: its values normalised, each on a line of its own. */
export const searchLines = (values: readonly unknown[]): string => `\n${values.map(normalizeSearch).join("\n")}\n`;

/** What lines contain of which one fits: it begins with the text, has it anywhere after a "*", or is it after a "=". */
export function lineParts(wanted: string): readonly string[] {
  if (wanted.startsWith("*")) return [wanted.slice(1)];
  return [wanted.startsWith("=") ? `\n${wanted.slice(1)}\n` : `\n${wanted}`];
}

/** What stands before and behind the words of a line: "Men Chino (32 / Black)". */
const STARTS = ["\n", " ", "("];
const ENDS = ["\n", " ", ")"];

/** The same for the words of a line. */
export function wordParts(word: string): readonly string[] {
  if (word.startsWith("*")) return [word.slice(1)];
  if (!word.startsWith("=")) return STARTS.map((start) => start + word);
  return STARTS.flatMap((start) => ENDS.map((end) => start + word.slice(1) + end));
}

/** Whether lines contain one of these parts. */
export function holdsAny(lines: string, parts: readonly string[]): boolean {
  for (const part of parts) if (lines.includes(part)) return true;
  return false;
}

interface Search {
  line: readonly string[];
  /** Of several words, what each is found by; first without its sign, which most records lack already. */
  words: readonly { bare: string; parts: readonly string[] }[];
}

function readSearch(wanted: string): Search {
  const words = wanted.split(" ");
  return {
    line: lineParts(wanted),
    words: words.length > 1 ? words.map((word) => ({ bare: word.replace(/^[=*]/, ""), parts: wordParts(word) })) : [],
  };
}

let last: { query: string; searches: readonly Search[] } = { query: "", searches: [readSearch("")] };

/** Whether a normalised search finds a record by its lines: one of them as a whole, or every word in some line. */
export function linesMatch(query: string, lines: string): boolean {
  // The same search asks thousands of records in a row.
  if (last.query !== query) last = { query, searches: searchesIn(query).map(readSearch) };
  for (const search of last.searches) if (isFound(search, lines)) return true;
  return false;
}

function isFound({ line, words }: Search, lines: string): boolean {
  if (words.length === 0) return holdsAny(lines, line);
  for (const { bare } of words) if (!lines.includes(bare)) return false;
  return holdsAny(lines, line) || words.every(({ parts }) => holdsAny(lines, parts));
}
