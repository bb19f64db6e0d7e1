import { useDeferredValue, useMemo } from "react";
import { type TimedSale, useOrders } from "../../core/providers/orders";
import { getAgriSettings, useBusinessType } from "../../core/settings";
import { useStoredState } from "../../core/store/storedState";
import { useStored } from "../../core/store/useStored";
import { useCalendarDay } from "../../core/useCalendarDay";
import { kissanAmount, kissanStatus } from "./kissanStatus";

const NO_SALES: readonly TimedSale[] = [];

/**
 * What the bank owes an agri shop for its Kissan Card bills, and what it has paid of the last 90 days' and of those in
 * `extra`, which may hold some of the same. Other shops have none.
 */
export function useKissanReceivable(extra: readonly TimedSale[] = NO_SALES) {
  const isAgri = useBusinessType().id === "agri";
  const takesCards = useStored(getAgriSettings).kissanCard;
  // After a sale the counter comes first.
  const held = useDeferredValue(useOrders().completedOrders);
  const [settlements] = useStoredState("pos_kissan_settlements", []);
  const today = useCalendarDay();

  const status = useMemo(
    () => kissanStatus(isAgri ? kissanBills(held, extra) : NO_SALES, settlements, today),
    [isAgri, held, extra, settlements, today],
  );
  return {
    ...status,
    /** Whether the shop has to do with these cards at all. */
    show: isAgri && (takesCards || status.due.length > 0),
  };
}

function kissanBills(held: readonly TimedSale[], extra: readonly TimedSale[]): TimedSale[] {
  const bills = new Map<string, TimedSale>();
  for (const sale of [...held, ...extra]) {
    if (kissanAmount(sale) > 0 && !bills.has(sale.id)) bills.set(sale.id, sale);
  }
  return [...bills.values()];
}
