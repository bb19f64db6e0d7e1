import { createContext, type ReactNode, useContext, useMemo } from "react";
import type { SaleOrder, SaleStatus } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { patchItemsAsync } from "../store/rowPatches";
import { withSerializedDataWrite } from "../store/withSerializedDataWrite";
import { type Timed, withTimes } from "../text/recordTime";
import { useStoredLists } from "./provider";

export type TimedSale = Timed<SaleOrder>;
export type TimedReturn = Timed<SaleReturn>;

const operations = {
  addOrder: (order: SaleOrder): Promise<void> =>
    patchItemsAsync({ pos_completed_orders: { upsert: [order], front: true } }),
  addReturn: (record: SaleReturn): Promise<void> => patchItemsAsync({ pos_returns: { upsert: [record], front: true } }),
  /** Also of a sale that is older than the held ones. */
  updateOrderStatus,
  markReturned: (orderId: string): Promise<void> => updateOrderStatus(orderId, "fully_returned"),
  markPartiallyReturned: (orderId: string): Promise<void> => updateOrderStatus(orderId, "partially_returned"),
};

async function updateOrderStatus(orderId: string, status: SaleStatus): Promise<void> {
  await withSerializedDataWrite({ sale: ["pos_completed_orders", orderId] }, ({ sale }) =>
    sale && sale.status !== status ? { changes: { pos_completed_orders: { upsert: [{ ...sale, status }] } } } : null,
  );
}

export type Orders = typeof operations & {
  /** The sales of the last 90 days, newest first. */
  completedOrders: readonly TimedSale[];
  returns: readonly TimedReturn[];
  loading: boolean;
  /** Whether they were read: without it, no sales doesn't mean that there are none. */
  ready: boolean;
};

const ignore = async () => undefined;

/** Outside the shop's screens there are no sales, and nothing is written. */
const OrdersContext = createContext<Orders>({
  completedOrders: [],
  returns: [],
  loading: true,
  ready: false,
  addOrder: ignore,
  addReturn: ignore,
  updateOrderStatus: ignore,
  markReturned: ignore,
  markPartiallyReturned: ignore,
});

export const useOrders = (): Orders => useContext(OrdersContext);

const KEYS = { sales: "pos_completed_orders", returns: "pos_returns" } as const;

export function OrdersProvider({ children }: { children: ReactNode }) {
  const { lists, loading, ready } = useStoredLists(KEYS, "Sales and returns could not be loaded.");
  const completedOrders = useMemo(() => withTimes(lists.sales), [lists.sales]);
  const returns = useMemo(() => withTimes(lists.returns), [lists.returns]);
  const orders = useMemo(
    () => ({ completedOrders, returns, loading, ready, ...operations }),
    [completedOrders, returns, loading, ready],
  );
  return <OrdersContext value={orders}>{children}</OrdersContext>;
}
