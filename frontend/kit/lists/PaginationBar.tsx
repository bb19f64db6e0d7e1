/*
 * Tells which rows the current page holds and steps one page back or on through `setPage`, keeping
 * no state itself.
 */
import { grouped } from "../../../shared/money/grouped";
import { Button } from "../Button";
import type { Pages } from "./pagination";

interface Props {
  pages: Pages;
  itemLabel?: string;
}

/** Which rows of a list are shown, and the way to the others. */
export function PaginationBar({ pages: { page, pageCount, total, pageSize, setPage }, itemLabel = "items" }: Props) {
  // An empty list still counts as page 1 of 1, which would read as 1–0 of 0.
  if (total === 0) return null;
  // Pages count from 1: with 53 rows at 25 a page, page 3 starts at 51.
  const first = (page - 1) * pageSize + 1;
  const last = Math.min(page * pageSize, total);
  return (
    <div className="flex items-center gap-2.5 text-page-muted">
      <span className="flex-1">{`Showing ${grouped(first)}–${grouped(last)} of ${grouped(total)} ${itemLabel}`}</span>
      {pageCount > 1 && (
        <>
          <Button disabled={page <= 1} onClick={() => setPage(page - 1)}>
            Previous
          </Button>
          <span>{`Page ${page} of ${pageCount}`}</span>
          <Button disabled={page >= pageCount} onClick={() => setPage(page + 1)}>
            Next
          </Button>
        </>
      )}
    </div>
  );
}
