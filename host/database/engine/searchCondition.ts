import { normalizeSearch, searchesIn } from "../../../shared/searchText";
import { lineParts, wordParts } from "../../../shared/searchWords";
import { allOf, type Condition } from "./statements";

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

function holdsAny(parts: readonly string[], columns: readonly string[]): Condition {
  const tests = columns.flatMap((column) => parts.map((part) => [`instr(${column}, ?)`, part] as const));
  return [`(${tests.map(([sql]) => sql).join(" OR ")})`, ...tests.map(([, part]) => part)];
}
