import { useMemo, useState } from "react";

/** Rows on a page of the product and stock lists. */
export const CATALOGUE_PAGE_SIZE = 20;

/** Which page of a list is shown; `PaginationBar` takes it whole. */
export interface Pages {
  page: number;
  setPage(page: number): void;
  pageCount: number;
  pageSize: number;
  /** How many rows the list has. */
  total: number;
}

/**
 * The page that is asked for. It begins anew whenever something of `choice` changes: what the list is narrowed and sorted
 * by.
 */
export function usePageNumber(choice: readonly unknown[], first = 1): [page: number, setPage: (page: number) => void] {
  const [asked, setPage] = useState(first);
  const [chosen, setChosen] = useState(choice);
  const isNewChoice = chosen.some((value, index) => !Object.is(value, choice[index]));
  if (isNewChoice) {
    setChosen(choice);
    setPage(1);
  }
  return [isNewChoice ? 1 : asked, setPage];
}

/** A list that shrinks shows its last page, and the asked one again once it has grown. */
export function pagesOf(total: number, pageSize: number, asked: number): Omit<Pages, "setPage"> {
  const pageCount = Math.max(1, Math.ceil(total / pageSize));
  return { page: Math.min(asked, pageCount), pageCount, pageSize, total };
}

/** Cuts a list into pages; `choice` as for `usePageNumber`. A list that is opened again can begin with another page. */
export function usePagination<Item>(
  items: readonly Item[],
  pageSize: number,
  choice: readonly unknown[] = [],
  first = 1,
): Pages & { pageItems: readonly Item[] } {
  const [asked, setPage] = usePageNumber(choice, first);
  const pages = pagesOf(items.length, pageSize, asked);
  const { page } = pages;
  const pageItems = useMemo(() => items.slice((page - 1) * pageSize, page * pageSize), [items, page, pageSize]);
  return { ...pages, setPage, pageItems };
}
