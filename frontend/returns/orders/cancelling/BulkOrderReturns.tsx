import { Ban } from "lucide-react";
import type { KeyboardEvent, ReactNode } from "react";
import type { TimedSale } from "../../../core/providers/orders";
import { Button, Checkbox, classes } from "../../../kit";
import { CancelReview } from "./CancelReview";
import { type BulkCancellation, useBulkCancellation } from "./useBulkCancellation";

interface Props {
  /** The bills of the current page. */
  orders: readonly TimedSale[];
  renderRow(order: TimedSale): ReactNode;
  /** Stands at the left of the buttons. */
  tabs: ReactNode;
  /** Whether the bills are on show. */
  showOrders?: boolean;
  onShowOrders(): void;
}

/** Else whoever sees the boxes of today's bills greyed out reads no reason for it. */
const OF_OTHERS = " Bills of other counters use normal Return.";

/** The bills of a page, of which several can be cancelled together. */
export function BulkOrderReturns({ orders, renderRow, tabs, showOrders = true, onShowOrders }: Props) {
  const bulk = useBulkCancellation(onShowOrders);
  const hasRows = showOrders && orders.length > 0;

  // Also from the review, whose keys come through here.
  const pressKey = (event: KeyboardEvent) => {
    const isPlain = !event.ctrlKey && !event.altKey && !event.metaKey && !event.nativeEvent.isComposing;
    if (event.key !== "Enter" || !isPlain || !bulk.isAllDone || bulk.busy) return;
    event.preventDefault();
    event.stopPropagation();
    if (!event.repeat) bulk.close();
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Enter ends a finished run wherever the focus is
    <div className={hasRows ? "list-room" : "flex flex-col gap-2.5"} onKeyDown={pressKey}>
      <div className="flex flex-wrap items-center gap-2">
        <div className="flex-1">{tabs}</div>
        <SelectionButtons bulk={bulk} />
      </div>
      {bulk.isSelecting && (
        <p className="text-page-muted">
          {`Cancel / Return: active business day ${bulk.day} only. Older or partially returned bills use normal Return.${bulk.isShared ? OF_OTHERS : ""}`}
        </p>
      )}
      {hasRows && (
        <div className="card list-frame">
          {orders.map((order) => (
            <div key={order.id} className={classes("order-line", bulk.isTicked(order) && "order-line-ticked")}>
              {bulk.isSelecting && <TickBox bulk={bulk} order={order} />}
              {renderRow(order)}
            </div>
          ))}
        </div>
      )}
      {bulk.isOpen && <CancelReview bulk={bulk} />}
    </div>
  );
}

function SelectionButtons({ bulk }: { bulk: BulkCancellation }) {
  const { isSelecting } = bulk;
  return (
    <>
      {isSelecting && <span role="status" className="font-strong text-page-ink">{`${bulk.count} selected`}</span>}
      {/* One button for both ways, so that it keeps the focus. */}
      <Button
        icon={isSelecting ? undefined : Ban}
        disabled={!isSelecting && !bulk.isPermitted}
        onClick={isSelecting ? bulk.stopSelecting : bulk.startSelecting}
      >
        {isSelecting ? "Exit selection" : "Cancel bills"}
      </Button>
      {isSelecting && (
        <Button variant="danger" icon={Ban} disabled={!bulk.canReview} onClick={bulk.review}>
          Review Selected
        </Button>
      )}
    </>
  );
}

function TickBox({ bulk, order }: { bulk: BulkCancellation; order: TimedSale }) {
  const canTick = bulk.canTick(order);
  return (
    <span
      title={
        canTick
          ? "Select current-day bill"
          : `Only unreturned active business-day bills can be cancelled${bulk.isShared ? `.${OF_OTHERS}` : ""}`
      }
      className="order-tick"
    >
      <Checkbox
        label={<span className="sr-only">{`Select ${order.id}`}</span>}
        checked={bulk.isTicked(order)}
        disabled={!canTick}
        onChange={(isTicked) => bulk.tick(order, isTicked)}
      />
    </span>
  );
}
