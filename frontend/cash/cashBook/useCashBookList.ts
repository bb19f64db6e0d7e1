/*
 * Turns the stored cash entries into the page of lines that the screen shows. Entries are sorted,
 * cut by the dates and given their balances first; only then do head, direction and search pick
 * among the lines. This order matters, because a balance worked out after filtering would leave
 * out the hidden entries.
 */
import { useMemo, useState } from "react";
import type { CashEntry } from "../../../shared/records/cash";
import { useCashBook } from "../../core/providers/cashBook";
import { foundOrWithin } from "../../core/text/recordSearcher";
import { matchesRecordSearch } from "../../core/text/searchMatching";
import { useDateRange, usePagination, useWhileShown } from "../../kit";
import { cashBookLines, cashBookTotals, inOrder } from "./cashBookView";

const PAGE_SIZE = 50;

/** What the filters show. */
interface Choice {
  head: string;
  direction: "all" | CashEntry["direction"];
  search: string;
}

const EVERYTHING: Choice = { head: "All", direction: "all", search: "" };

/** The cash book between two days. Filters hide entries, but each balance counts all of them. */
export function useCashBookList() {
  const txns = useWhileShown(useCashBook().txns);
  const range = useDateRange("today");
  const { from, to, preset } = range;
  const [choice, setChoice] = useState(EVERYTHING);
  const { head, direction, search } = choice;

  const ordered = useMemo(() => inOrder(txns), [txns]);
  const { opening, lines } = useMemo(() => cashBookLines(ordered, from, to), [ordered, from, to]);
  const listed = useMemo(() => {
    const chosen = lines.filter(
      ({ entry }) => (head === "All" || entry.head === head) && (direction === "all" || entry.direction === direction),
    );
    // The search looks at the reference number, the party and the amount, but not at the
    // description.
    const find = (text: string) =>
      chosen.filter(({ entry }) => matchesRecordSearch(text, entry.refNo, entry.party, entry.amount));
    return foundOrWithin(find, search);
  }, [lines, head, direction, search]);
  // Totals count the listed lines only. With an opening of 100, 50 in and 30 out, showing only
  // "in" closes at 150, though the last balance of the day is 120.
  const totals = useMemo(() => cashBookTotals(opening, listed), [opening, listed]);
  const pages = usePagination(listed, PAGE_SIZE, [choice, from, to]);

  const choose = (changes: Partial<Choice>) => setChoice({ ...choice, ...changes });
  return {
    range,
    choice,
    choose,
    isFiltered: head !== "All" || direction !== "all" || search !== "" || preset !== "today",
    // Today is the unfiltered state, so clearing goes back to it and not to all dates.
    clear() {
      choose(EVERYTHING);
      range.setPreset("today");
    },
    hasEntries: txns.length > 0,
    opening,
    listed,
    ...totals,
    ...pages,
  };
}

export type CashBookList = ReturnType<typeof useCashBookList>;
