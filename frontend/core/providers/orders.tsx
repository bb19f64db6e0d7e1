import { createContext, type ReactNode, useContext, useMemo } from "react";
import { type Timed, withTimes } from "../../../shared/day/recordTime";
import type { SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { useStoredLists } from "./provider";

export type TimedSale = Timed<SaleOrder>;
export type TimedReturn = Timed<SaleReturn>;

export interface Orders {
  /** The sales of the last 90 days, newest first. */
  completedOrders: readonly TimedSale[];
  returns: readonly TimedReturn[];
  loading: boolean;
  /** Whether they were read: without it, no sales doesn't mean that there are none. */
  ready: boolean;
}

/** Outside the shop's screens there are no sales. */
const OrdersContext = createContext<Orders>({
  completedOrders: [],
  returns: [],
  loading: true,
  ready: false,
});

export const useOrders = (): Orders => useContext(OrdersContext);

const KEYS = { sales: "pos_completed_orders", returns: "pos_returns" } as const;

export function OrdersProvider({ children }: { children: ReactNode }) {
  const { lists, loading, ready } = useStoredLists(KEYS, "Sales and returns could not be loaded.");
  const completedOrders = useMemo(() => withTimes(lists.sales), [lists.sales]);
  const returns = useMemo(() => withTimes(lists.returns), [lists.returns]);
  const orders = useMemo(
    () => ({ completedOrders, returns, loading, ready }),
    [completedOrders, returns, loading, ready],
  );
  return <OrdersContext value={orders}>{children}</OrdersContext>;
}
