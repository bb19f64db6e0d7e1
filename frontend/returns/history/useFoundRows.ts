import { useEffect, useState } from "react";
import { atOnce, type Piecewise } from "../../../shared/piecewise";
import { normalizeSearch, within } from "../../../shared/searchText";
import { linesMatch, searchLines } from "../../../shared/searchWords";
import { inPieces } from "../../core/inPieces";
import type { SearchValue } from "../../core/text/searchMatching";

/** What a kind of record is found by. Make it once, outside the component. */
type SearchValuesOf<Row> = (row: Row) => readonly SearchValue[];

/** A long search shows what it has found so often. */
const SHOW_EVERY_MS = 100;

/** Worked out once for each record: there are tens of thousands, and one search for every letter. */
const linesOf = new WeakMap<SearchValuesOf<never>, WeakMap<object, string>>();

/** Adds the rows that fit a normalised search, in their order. */
function* search<Row extends object>(
  rows: readonly Row[],
  wanted: string,
  valuesOf: SearchValuesOf<Row>,
  orWithin: boolean,
  found: Row[] = [],
): Piecewise<readonly Row[]> {
  const known = linesOf.get(valuesOf) ?? new WeakMap();
  linesOf.set(valuesOf, known);
  for (const row of rows) {
    const lines = known.get(row) ?? searchLines(valuesOf(row));
    known.set(row, lines);
    if (linesMatch(wanted, lines)) found.push(row);
    yield;
  }
  if (orWithin && found.length === 0) yield* search(rows, within(wanted), valuesOf, false, found);
  return found;
}

const NOTHING: readonly never[] = [];

/**
 * The rows that fit a search, or else those that have its text anywhere inside; while it lasts, those found so far.
 * `finish` answers all of them at once.
 */
export function useFoundRows<Row extends object>(
  rows: readonly Row[],
  text: string,
  valuesOf: SearchValuesOf<Row>,
  orWithin = true,
): { found: readonly Row[]; isSearching: boolean; finish(): readonly Row[] } {
  const wanted = normalizeSearch(text);
  const [last, setLast] = useState<{ among: readonly Row[]; wanted: string; found: readonly Row[] }>();

  useEffect(() => {
    if (!wanted) return;
    const found: Row[] = [];
    const work = search(rows, wanted, valuesOf, orWithin, found);
    const progress = setInterval(() => setLast({ among: NOTHING, wanted, found: [...found] }), SHOW_EVERY_MS);
    let isWanted = true;
    void inPieces(work).then(() => {
      clearInterval(progress);
      if (isWanted) setLast({ among: rows, wanted, found });
    });
    return () => {
      isWanted = false;
      work.return(NOTHING);
      clearInterval(progress);
    };
  }, [rows, wanted, valuesOf, orWithin]);

  if (!wanted) return { found: rows, isSearching: false, finish: () => rows };
  const found = last?.found ?? NOTHING;
  const isSearching = last?.among !== rows || last.wanted !== wanted;
  return { found, isSearching, finish: () => (isSearching ? atOnce(search(rows, wanted, valuesOf, orWithin)) : found) };
}
