import type { Piecewise } from "../../../shared/piecewise";
import { normalizeSearch } from "../../../shared/searchText";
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

/** The choices whose label holds a typed text or whose code it is, the best ones first; all of them without one. */
export function fittingChoices(choices: readonly Choice[], typed: string): readonly Choice[] {
  const text = normalizeSearch(typed);
  if (!text) return choices;
  const fitting = choices.filter(
    ({ value, label, code }) => value && (normalizeSearch(label).includes(text) || normalizeSearch(code) === text),
  );
  return sortByScore(fitting, ({ label }) => searchRelevance(text, label));
}

/** Reads the labels as the search compares them, which it remembers: among thousands the first letter would wait. */
export function* readAhead(choices: readonly Choice[]): Piecewise<void> {
  for (const { label } of choices) {
    yield;
    normalizeSearch(label);
  }
}
