/*
 * Lists the rate orders that are still waiting, soonest first, and lets those who may edit cancel
 * one. The schedule comes from the store, and the card disappears when it is empty. An order holds
 * ids and new values but no names, so `useOrderText` looks the names up in the catalogue to
 * describe it.
 */
import { CalendarClock } from "lucide-react";
import { useMemo } from "react";
import { endRateOrder } from "../../../shared/events/rateOrder";
import type { RateOrder } from "../../../shared/records/rateOrder";
import { useProducts } from "../../catalogue";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { useStoredState } from "../../core/store/storedState";
import { formatDate, howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Button, Card, type Column, Table, useAction } from "../../kit";
import { NEEDS_ADMINISTRATOR, useNeedsAdministrator } from "./useWaitingRates";

/** The new rates that wait for their day. */
export function ScheduledRates({ mayEdit }: { mayEdit: boolean }) {
  const needsAdministrator = useNeedsAdministrator();
  // Stored state must not be reordered in place, which is why the table below sorts a copy with
  // `toSorted`.
  const [schedule] = useStoredState("pos_price_schedule", []);
  const changesOf = useOrderText();
  const cancelling = useAction("The rates could not be cancelled.", showToast.error);
  // This has to stay below the hooks: React needs the same hooks in the same order on each render,
  // whether or not anything is scheduled.
  if (schedule.length === 0) return null;

  const isApplied = needsAdministrator
    ? `applied from that day on, ${NEEDS_ADMINISTRATOR}`
    : "applied automatically on that day when the app is open";
  const columns: Column<RateOrder>[] = [
    { key: "effective", title: "Effective", width: "7rem", cell: ({ effective }) => formatDate(effective) },
    { key: "changes", title: "Changes", wrap: true, cell: changesOf },
    { key: "by", title: "By", width: "9rem", cell: ({ user }) => user },
  ];
  // Without the right to edit, the column is left out altogether instead of showing disabled
  // buttons.
  if (mayEdit) {
    columns.push({
      key: "cancel",
      title: "Cancel",
      hideTitle: true,
      width: "6rem",
      right: true,
      // Cancelling performs `endRateOrder`, the same event that takes a scheduled order off the
      // list once the shop server has its prices. No price is changed by it. A failure is shown as
      // a toast through `useAction`.
      cell: (order) => (
        <Button
          size="sm"
          aria-label={`Cancel the rates of ${formatDate(order.effective)}`}
          onClick={() => void cancelling.run(() => performEvent(endRateOrder, order))}
        >
          Cancel
        </Button>
      ),
    });
  }
  return (
    <Card
      flush
      title="Scheduled Rates"
      icon={CalendarClock}
      subtitle={`${howMany(schedule.length, "rate order")} waiting for its date — ${isApplied}`}
    >
      <Table
        label="Scheduled Rates"
        columns={columns}
        rows={schedule.toSorted((a, b) => a.effective.localeCompare(b.effective))}
        rowKey={({ id }) => id}
      />
    </Card>
  );
}

/** What an order changes, in words. */
function useOrderText(): (order: RateOrder) => string {
  const { productList, variantList } = useProducts();
  // The maps are rebuilt when the catalogue changes, not for each order that is described.
  return useMemo(() => {
    const names = new Map(productList.map(({ id, name }) => [id, name]));
    const productOf = new Map(variantList.map(({ id, productId }) => [id, productId]));
    // A price names a variant, so it takes two steps: variant to product, then product to name. If
    // the variant is gone, the id is undefined, 0 is looked up instead, and the text falls back to
    // "(removed product)" when no product has that id.
    const nameOf = (productId?: number) => names.get(productId ?? 0) ?? "(removed product)";
    return ({ prices, notified }) => {
      // An order has one price per batch, so a pack with three batches going to 4,500 yields the
      // same text three times; the set below leaves one.
      const changes = [
        ...prices.map(({ variantId, newPrice }) => `${nameOf(productOf.get(variantId))} → ${rupees(newPrice)}`),
        ...notified.map(({ productId, value }) => `${nameOf(productId)} notified → ${rupees(value)}`),
      ];
      // Batches of a pack have the same rate.
      return [...new Set(changes)].join("; ");
    };
  }, [productList, variantList]);
}
