import { searchesIn } from "./searchText";

/** How every search box reads what was typed. All texts are normalised already (`normalizeSearch`). */

/** Whether a text fits a filter box: from its beginning, anywhere after a "*", or as a whole after a "=". */
export function fits(text: string, query: string): boolean {
  switch (query[0]) {
    case "*":
      return text.includes(query.slice(1));
    case "=":
      return text === query.slice(1);
    default:
      return text.startsWith(query);
  }
}

/** Whether a word of the text fits. */
export function hasWord(text: string, word: string): boolean {
  if (word.startsWith("*")) return text.includes(word.slice(1));
  if (word.startsWith("=")) return text.split(" ").includes(word.slice(1));
  if (text.startsWith(word)) return true;
  for (let place = text.indexOf(word); place > 0; place = text.indexOf(word, place + 1)) {
    if (text[place - 1] === " ") return true;
  }
  return false;
}

/** Whether a record fits a search box: one of its texts as a whole, or every word of the search in some text. */
export const textsMatch = (query: string, texts: readonly string[]): boolean =>
  searchesOf(query).some((search) => oneMatches(search, texts));

function oneMatches(query: string, texts: readonly string[]): boolean {
  for (const text of texts) if (fits(text, query)) return true;
  const words = wordsOf(query);
  return words.length > 1 && words.every((word) => texts.some((text) => hasWord(text, word)));
}

let lastSearches: { query: string; searches: readonly string[] } = { query: "", searches: [""] };

function searchesOf(query: string): readonly string[] {
  if (lastSearches.query !== query) lastSearches = { query, searches: searchesIn(query) };
  return lastSearches.searches;
}

let lastWords: { query: string; words: readonly string[] } = { query: "", words: [] };

/** The same search text is asked for thousands of records in a row. */
function wordsOf(query: string): readonly string[] {
  if (lastWords.query !== query) lastWords = { query, words: query.split(" ") };
  return lastWords.words;
}
