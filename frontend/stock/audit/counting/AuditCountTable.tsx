import { PackageSearch } from "lucide-react";
import { type KeyboardEvent, useLayoutEffect, useMemo, useRef } from "react";
import { flushSync } from "react-dom";
import type { StockAuditSession } from "../../../../shared/records/stock";
import { DataTable, EmptyState } from "../../../kit";
import { countColumns } from "./countColumns";
import type { CountedRow } from "./countProgress";
import { resultTone } from "./countResult";
import type { AuditCounting } from "./useAuditCounting";

interface Props {
  audit: StockAuditSession;
  counting: AuditCounting;
  /** The name of the godown. */
  godown: string;
  /** Nobody is to see what should be there. */
  isBlind: boolean;
}

export const ITEMS_TO_COUNT = "Items to count";

/** One page of the items with boxes for their counts. Enter leads down a column and on to the next page. */
export function AuditCountTable({ audit: { scope }, counting, godown, isBlind }: Props) {
  const { isOpen, edits, search, filter, first, page, pageCount, setPage, pageItems } = counting;
  const room = useRef<HTMLDivElement>(null);
  const columns = useMemo(
    () => countColumns({ scope, godown, isBlind, isOpen, edits }),
    [scope, godown, isBlind, isOpen, edits],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: another choice begins at its top
  useLayoutEffect(() => {
    room.current?.firstElementChild?.scrollTo(0, 0);
  }, [search, filter, first]);

  const boxesOf = (column: string) =>
    Array.from(room.current?.querySelectorAll<HTMLInputElement>(`input[name="${column}"]`) ?? []);
  const moveOnEnter = (event: KeyboardEvent) => {
    const box = event.target;
    if (event.key !== "Enter" || event.nativeEvent.isComposing || !(box instanceof HTMLInputElement)) return;
    event.preventDefault();
    const step = event.shiftKey ? -1 : 1;
    const column = boxesOf(box.name);
    const next = column[column.indexOf(box) + step];
    if (next) return next.focus();
    if (page + step < 1 || page + step > pageCount) return;
    flushSync(() => setPage(page + step));
    boxesOf(box.name)
      .at(step === 1 ? 0 : -1)
      ?.focus();
  };

  const rowTone = ({ item, isChanged, difference }: CountedRow) => {
    // The rows below those that nobody has found aren't missing: a 0 there would take goods out of stock.
    if (isChanged || (difference === null && first?.has(item.id))) return "amber";
    return isBlind || difference === null ? undefined : resultTone(difference);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only leads from one box to the next
    <div ref={room} className="list-room" onKeyDown={moveOnEnter}>
      <DataTable
        // Another page begins at its top.
        key={page}
        label={ITEMS_TO_COUNT}
        columns={columns}
        rows={pageItems}
        rowKey={({ item }) => item.id}
        rowTone={rowTone}
        empty={<EmptyState icon={PackageSearch} title="No products match your search or filter" />}
      />
    </div>
  );
}
