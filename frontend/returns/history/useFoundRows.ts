import { useEffect, useState } from "react";
import { normalizeSearch } from "../../../shared/searchText";
import { inPieces, type Piecewise } from "../../core/inPieces";
import { type SearchValue, textsMatch } from "../../core/text/searchMatching";

/** What a kind of record is found by. Make it once, outside the component. */
export type SearchValuesOf<Row> = (row: Row) => readonly SearchValue[];

/** A long search shows what it has found so often. */
const SHOW_EVERY_MS = 100;

const searchTexts = new WeakMap<object, readonly string[]>();

/** Worked out once for each record: there are hundreds of thousands, and one search for every letter. */
function textsOf<Row extends object>(row: Row, valuesOf: SearchValuesOf<Row>): readonly string[] {
  const known = searchTexts.get(row);
  if (known) return known;
  const texts = valuesOf(row).map(normalizeSearch);
  searchTexts.set(row, texts);
  return texts;
}

/** Adds the rows that fit a normalised search, in their order. */
function* search<Row extends object>(
  rows: readonly Row[],
  wanted: string,
  valuesOf: SearchValuesOf<Row>,
  found: Row[],
): Piecewise<void> {
  for (const row of rows) {
    if (textsMatch(wanted, textsOf(row, valuesOf))) found.push(row);
    yield;
  }
}

const NOTHING: readonly never[] = [];

/** The rows that fit a search; while it lasts, those found so far. */
export function useFoundRows<Row extends object>(
  rows: readonly Row[],
  text: string,
  valuesOf: SearchValuesOf<Row>,
): { found: readonly Row[]; isSearching: boolean } {
  const wanted = normalizeSearch(text);
  const [last, setLast] = useState<{ among: readonly Row[]; wanted: string; found: readonly Row[] }>();

  useEffect(() => {
    if (!wanted) return;
    const found: Row[] = [];
    const work = search(rows, wanted, valuesOf, found);
    const progress = setInterval(() => setLast({ among: NOTHING, wanted, found: [...found] }), SHOW_EVERY_MS);
    let isWanted = true;
    void inPieces(work).then(() => {
      clearInterval(progress);
      if (isWanted) setLast({ among: rows, wanted, found });
    });
    return () => {
      isWanted = false;
      work.return();
      clearInterval(progress);
    };
  }, [rows, wanted, valuesOf]);

  if (!wanted) return { found: rows, isSearching: false };
  return { found: last?.found ?? NOTHING, isSearching: last?.among !== rows || last.wanted !== wanted };
}
