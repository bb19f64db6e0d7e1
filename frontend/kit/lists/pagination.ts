import { useMemo, useState } from "react";

/** Rows on a page of the product and stock lists. */
export const CATALOGUE_PAGE_SIZE = 20;

interface Paging<Item> {
  page: number;
  /** Screens go back to page 1 themselves when a filter changes. */
  setPage(page: number): void;
  pageCount: number;
  pageItems: readonly Item[];
}

/** Cuts a list into pages. A list that shrinks shows its last page, and the asked one again once it has grown. */
export function usePagination<Item>(items: readonly Item[], pageSize: number): Paging<Item> {
  const [asked, setPage] = useState(1);
  const pageCount = Math.max(1, Math.ceil(items.length / pageSize));
  const page = Math.min(asked, pageCount);
  const pageItems = useMemo(() => items.slice((page - 1) * pageSize, page * pageSize), [items, page, pageSize]);
  return { page, setPage, pageCount, pageItems };
}
