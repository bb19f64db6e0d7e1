import type { Piecewise } from "../../../shared/piecewise";
import { normalizeSearch } from "../../../shared/searchText";
import { linesMatch } from "../../../shared/searchWords";
import { searchRelevance, sortByScore } from "../../core/text/searchMatching";

/** An entry of a choice list. One with an empty value stands for "none". */
export interface Choice {
  value: string;
  label: string;
  /** How many letters at its end stay in sight where it is too long: what tells it from others of its name. */
  tail?: number;
  /** What others are called too: typed alone, it chooses none of them. */
  sharedName?: string;
  /** Finds it too, typed or scanned whole: a code that isn't in the label. */
  code?: string;
}

/** The choices of a list of names, after an `empty` one. A present value that is no longer in the list stays one. */
export function nameOptions(names: readonly string[], empty: string, current = ""): Choice[] {
  const known = current === "" || names.includes(current) ? names : [current, ...names];
  return [{ value: "", label: empty }, ...known.map((name) => ({ value: name, label: name }))];
}

/**
 * The choices that a typed text fits, the best ones first; all of them without one. A label holds the text in one piece or,
 * behind those that do, each of its words, and a code is the text.
 */
export function fittingChoices(choices: readonly Choice[], typed: string): readonly Choice[] {
  const text = normalizeSearch(typed);
  if (!text) return choices;
  const words = text.split(" ");
  const fits = (label: string) =>
    label.includes(text) ||
    (words.length > 1 && words.every((word) => label.includes(word)) && holdsWords(label, text));
  const fitting = choices.filter(
    ({ value, label, code }) => value && (fits(normalizeSearch(label)) || normalizeSearch(code) === text),
  );
  return sortByScore(fitting, ({ label }) => searchRelevance(text, label));
}

/** As all searches do it. In "Men Chino (32 / Black)", the size stands behind a bracket. */
const holdsWords = (label: string, text: string) => linesMatch(text, `\n${label.replaceAll("(", " ")}\n`);

/** Reads the labels as the search compares them, which it remembers: among thousands the first letter would wait. */
export function* readAhead(choices: readonly Choice[]): Piecewise<void> {
  for (const { label } of choices) {
    yield;
    normalizeSearch(label);
  }
}
