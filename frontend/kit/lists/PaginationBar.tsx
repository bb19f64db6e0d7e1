import { Button } from "../Button";

interface Props {
  page: number;
  pageCount: number;
  total: number;
  pageSize: number;
  onPageChange(page: number): void;
  itemLabel?: string;
}

/** Which rows of a list are shown, and the way to the others. */
export function PaginationBar({ page, pageCount, total, pageSize, onPageChange, itemLabel = "items" }: Props) {
  if (total === 0) return null;
  const first = (page - 1) * pageSize + 1;
  const last = Math.min(page * pageSize, total);
  return (
    <div className="flex items-center gap-2.5 text-page-muted">
      <span className="flex-1">{`Showing ${first}–${last} of ${total} ${itemLabel}`}</span>
      {pageCount > 1 && (
        <>
          <Button disabled={page <= 1} onClick={() => onPageChange(page - 1)}>
            Previous
          </Button>
          <span>{`Page ${page} of ${pageCount}`}</span>
          <Button disabled={page >= pageCount} onClick={() => onPageChange(page + 1)}>
            Next
          </Button>
        </>
      )}
    </div>
  );
}
