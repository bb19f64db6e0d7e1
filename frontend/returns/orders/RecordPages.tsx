import type { LucideIcon } from "lucide-react";
import { EmptyState, PaginationBar } from "../../kit";
import { PAGE_SIZE } from "./useOrdersHistory";

interface Props {
  list: { count: number; page: number; pageCount: number; setPage(page: number): void };
  icon: LucideIcon;
  /** What the rows are. */
  label: "orders" | "returns";
  /** What stands there while the shop has none. */
  none: string;
  search: string;
  isSearching: boolean;
  loading: boolean;
  error: string;
}

/** Under a list: the way to its other pages, or why it is empty. */
export function RecordPages({ list, icon, label, none, search, isSearching, loading, error }: Props) {
  const { count, page, pageCount, setPage } = list;
  if (count > 0) {
    return (
      <PaginationBar
        page={page}
        pageCount={pageCount}
        total={count}
        pageSize={PAGE_SIZE}
        onPageChange={setPage}
        itemLabel={label}
      />
    );
  }
  // What could not be read is no empty list.
  if (error) return null;
  const isWaiting = loading || isSearching;
  const found = search ? `No ${label} match your search` : none;
  return (
    <div className={isWaiting ? "card late" : "card"} role="status">
      <EmptyState icon={icon} title={loading ? "Loading older sales…" : isSearching ? "Searching…" : found} />
    </div>
  );
}
