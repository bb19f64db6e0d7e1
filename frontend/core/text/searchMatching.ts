import { normalizeSearch } from "../../../shared/searchText";
import { holdsAny, lineParts, linesMatch, searchLines } from "../../../shared/searchWords";

/** What a search looks at: a text, a number, or nothing. */
export type SearchValue = string | number | null | undefined;

/** How well a search text fits the best of some values: 0 is the value itself, 100 is no match. */
export function searchRelevance(query: string, ...values: SearchValue[]): number {
  return textRelevance(normalizeSearch(query), values.map(normalizeSearch));
}

/** The same for texts that are normalised already: thousands of them for each letter that somebody types. */
export function textRelevance(query: string, texts: readonly string[]): number {
  const wanted = withoutSign(query);
  if (!wanted) return 0;
  let best = 100;
  for (const text of texts) if (text.includes(wanted)) best = Math.min(best, score(text, wanted));
  return best;
}

function score(text: string, wanted: string): number {
  if (text === wanted) return 0;
  const isWord = isSingleWord(wanted);
  if (text.startsWith(wanted)) return isWord && !isInWord(text, wanted.length) ? 1 : 2;
  if (!isWord) return 5;
  let best = 5;
  for (let place = text.indexOf(wanted); place >= 0; place = text.indexOf(wanted, place + 1)) {
    if (isInWord(text, place - 1)) continue;
    if (!isInWord(text, place + wanted.length)) return 3;
    best = 4;
  }
  return best;
}

let lastWanted = { text: "", isWord: false };

function isSingleWord(wanted: string): boolean {
  if (lastWanted.text !== wanted) lastWanted = { text: wanted, isWord: /^[\p{L}\p{N}]+$/u.test(wanted) };
  return lastWanted.isWord;
}

/** Whether a letter or a digit stands there. Asked so often that the plain ones need no pattern. */
function isInWord(text: string, place: number): boolean {
  const code = text.charCodeAt(place);
  if (code < 128) return (code >= 97 && code <= 122) || (code >= 48 && code <= 57) || (code >= 65 && code <= 90);
  return code >= 128 && /[\p{L}\p{N}]/u.test(text.charAt(place));
}

/** The rows with the lowest score first; equal ones keep their order. */
export function sortByScore<Row>(rows: readonly Row[], score: (row: Row) => number): Row[] {
  const groups = new Map<number, Row[]>();
  for (const row of rows) {
    const own = score(row);
    const group = groups.get(own);
    if (group) group.push(row);
    else groups.set(own, [row]);
  }
  return [...groups].sort(([a], [b]) => a - b).flatMap(([, group]) => group);
}

/** Whether a value fits a filter box: from its beginning, anywhere after a "*", or as a whole after a "=". */
export function matchesTextPrefix(value: SearchValue, query: string): boolean {
  return holdsAny(searchLines([value]), lineParts(normalizeSearch(query)));
}

function withoutSign(query: string): string {
  return query[0] === "=" || query[0] === "*" ? query.slice(1) : query;
}

/** Whether a record fits a search box: one of its values as a whole, or every word of the search in some value. */
export function matchesRecordSearch(query: string, ...values: SearchValue[]): boolean {
  const wanted = normalizeSearch(query);
  return !wanted || linesMatch(wanted, searchLines(values));
}

const NUMBER = String.raw`([+-]?(?:\d+\.?\d*|\.\d+))`;
const COMPARISON = new RegExp(`^(>=|<=|>|<|=) *${NUMBER}$`);
const RANGE = new RegExp(`^${NUMBER} *(?:-|\\.\\.) *${NUMBER}$`);

/** Whether an amount fits an amount box: its first digits, a comparison such as ">=500", or a range "500-1000". */
export function matchesAmountSearch(value: SearchValue, query: string): boolean {
  const wanted = normalizeSearch(query)
    .replace(/[,\u066c]/g, "") // thousands separators
    .replaceAll("\u066b", "."); // Arabic decimal separator
  if (!wanted) return true;
  const text = String(value ?? "").replaceAll(",", "");
  const amount = Number(text);
  if (!text.trim() || !Number.isFinite(amount)) return false;

  const [, sign, bound] = COMPARISON.exec(wanted) ?? [];
  if (sign) return compare(amount, sign, Number(bound));
  const [, from, to] = RANGE.exec(wanted) ?? [];
  if (from) return Number(from) <= amount && amount <= Number(to);
  if (!/^[+-]?\d*\.?\d*$/.test(wanted)) return false;
  return String(amount).startsWith(wanted) || amount.toFixed(2).startsWith(wanted);
}

function compare(amount: number, sign: string, bound: number): boolean {
  if (sign === ">=") return amount >= bound;
  if (sign === "<=") return amount <= bound;
  if (sign === ">") return amount > bound;
  return sign === "<" ? amount < bound : amount === bound;
}
