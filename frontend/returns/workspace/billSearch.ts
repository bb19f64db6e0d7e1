import { useEffect, useState } from "react";
import { billSearchValues, buyerSearchValues } from "../../../shared/sale/billSearch";
import { normalizeSearch } from "../../../shared/searchText";
import { atOnce, inPieces, type Piecewise } from "../../core/inPieces";
import type { TimedSale } from "../../core/providers/orders";
import { textsMatch } from "../../core/text/searchMatching";

const searchTexts = new WeakMap<TimedSale, readonly string[]>();

/** What a bill is found by; worked out once, for there are tens of thousands. */
function textsOf(bill: TimedSale): readonly string[] {
  const known = searchTexts.get(bill);
  if (known) return known;
  const texts = [...billSearchValues(bill), ...buyerSearchValues(bill)].map(normalizeSearch);
  searchTexts.set(bill, texts);
  return texts;
}

/** The bills that fit a search, in their order. */
export function* searchBills(bills: readonly TimedSale[], search: string): Piecewise<readonly TimedSale[]> {
  const wanted = normalizeSearch(search);
  if (!wanted) return bills;
  const found: TimedSale[] = [];
  for (const bill of bills) {
    if (textsMatch(wanted, textsOf(bill))) found.push(bill);
    yield;
  }
  return found;
}

export const newestFirst = (bills: readonly TimedSale[]): TimedSale[] =>
  bills.toSorted((a, b) => b.time.getTime() - a.time.getTime());

/**
 * The bills that fit a search. Among hundreds of thousands that takes a while: until it is done, the last ones found
 * stay, and `finish` answers the right ones at once.
 */
export function useFoundBills(bills: readonly TimedSale[], search: string) {
  const [found, setFound] = useState({ among: bills, search: "", bills });

  useEffect(() => {
    const work = searchBills(bills, search);
    let isWanted = true;
    void inPieces(work).then((fitting) => isWanted && setFound({ among: bills, search, bills: fitting }));
    return () => {
      isWanted = false;
      work.return([]);
    };
  }, [bills, search]);

  const isDone = found.among === bills && found.search === search;
  return { found: found.bills, isDone, finish: () => (isDone ? found.bills : atOnce(searchBills(bills, search))) };
}
