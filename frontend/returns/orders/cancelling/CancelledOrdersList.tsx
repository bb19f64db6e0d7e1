/*
 * Lists cancelled bills page by page, each as a button that hands its record to onOpen. The
 * records come already filtered by search and dates; only the division into pages happens here.
 * With no records, a note on how bills get cancelled takes the place of the rows, along with
 * whatever the caller offers through `otherwise`.
 */
import { Ban, ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import type { TimedReturn } from "../../../core/providers/orders";
import { formatDateTime } from "../../../core/text/format";
import { formatMoney } from "../../../core/text/rupees";
import { Badge, EmptyState, PaginationBar, usePagination } from "../../../kit";
import { returnReasonText } from "../../../printing";
import { settlementText } from "../orderTexts";
import { PAGE_SIZE } from "../useOrdersHistory";

interface Props {
  records: readonly TimedReturn[];
  /** What a search that finds none of them offers. */
  otherwise?: ReactNode;
  onOpen(record: TimedReturn): void;
}

export function CancelledOrdersList({ records, otherwise, onOpen }: Props) {
  // The rows are split off and the rest goes to PaginationBar. PAGE_SIZE is imported from
  // useOrdersHistory, so a change there also changes the pages here.
  const { pageItems, ...pages } = usePagination(records, PAGE_SIZE);
  return (
    <>
      <div className="card list-frame">
        {records.length === 0 && (
          <EmptyState
            icon={Ban}
            title="No cancelled bills in this date range"
            note="Cancel bills, above, takes back whole bills of today."
            action={otherwise}
          />
        )}
        {pageItems.map((record) => (
          <CancelledBill key={record.id} record={record} onOpen={() => onOpen(record)} />
        ))}
      </div>
      <PaginationBar pages={pages} itemLabel="cancelled bills" />
    </>
  );
}

function CancelledBill({ record, onOpen }: { record: TimedReturn; onOpen(): void }) {
  const { originalOrderId, refundTotal, time, businessDate, returnedBy, reason } = record;
  // An empty returnedBy reads "Unknown" just like a missing one, because of the ||. The last line
  // shows the record's own `reason`, where ReturnRow uses reasonCategory.
  return (
    <button type="button" className="cancelled-bill" onClick={onOpen}>
      <span className="flex items-center gap-2">
        <Ban size={15} className="flex-none text-bad" aria-hidden />
        <strong className="truncate font-strong">{originalOrderId}</strong>
        <Badge tone="bad">Cancelled</Badge>
        <strong className="ml-auto font-strong">{formatMoney(refundTotal)}</strong>
        <ChevronRight size={16} className="flex-none text-muted" aria-hidden />
      </span>
      <span className="flex gap-4 text-muted">
        <span>{formatDateTime(time, businessDate)}</span>
        <span className="truncate">{`By: ${returnedBy || "Unknown"}`}</span>
        <span>{settlementText(record)}</span>
      </span>
      <span className="truncate">{returnReasonText(reason)}</span>
    </button>
  );
}
