import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { EmptyState, type Pages, PaginationBar } from "../../kit";

interface Props {
  list: Pages;
  icon: LucideIcon;
  /** What the rows are. */
  label: "orders" | "returns";
  /** What stands there while there are none, and what brings the first one. */
  none: string;
  firstStep: string;
  search: string;
  /** What a search that finds none offers. */
  otherwise: ReactNode;
  isSearching: boolean;
  loading: boolean;
  error: string;
}

/** Under a list: the way to its other pages, or why it is empty. */
export function RecordPages({
  list,
  icon,
  label,
  none,
  firstStep,
  search,
  otherwise,
  isSearching,
  loading,
  error,
}: Props) {
  if (list.total > 0) return <PaginationBar pages={list} itemLabel={label} />;
  // What could not be read is no empty list.
  if (error) return null;
  const isWaiting = loading || isSearching;
  const found = search ? `No ${label} match your search` : none;
  const note = isWaiting || search ? undefined : firstStep;
  return (
    <div className={isWaiting ? "card late" : "card"} role="status">
      <EmptyState
        icon={icon}
        title={loading ? "Loading older sales…" : isSearching ? "Searching…" : found}
        note={note}
        action={!isWaiting && otherwise}
      />
    </div>
  );
}
