import { createContext, type ReactNode, useContext, useMemo } from "react";
import type { SaleOrder, SaleStatus } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { SALES_KEY } from "../../../shared/salesWindow";
import { type Timed, withTimes } from "../recordTime";
import { patchItemsAsync } from "../rowPatches";
import { findSaleAsync } from "../storeClient";
import { useStoredLists } from "./provider";

export const RETURNS_KEY = "pos_returns";

export type TimedSale = Timed<SaleOrder>;
export type TimedReturn = Timed<SaleReturn>;

const operations = {
  addOrder: (order: SaleOrder): Promise<void> => patchItemsAsync({ [SALES_KEY]: { upsert: [order], front: true } }),
  addReturn: (record: SaleReturn): Promise<void> =>
    patchItemsAsync({ [RETURNS_KEY]: { upsert: [record], front: true } }),
  /** Also of a sale that is older than the held ones. */
  updateOrderStatus,
  markReturned: (orderId: string): Promise<void> => updateOrderStatus(orderId, "fully_returned"),
  markPartiallyReturned: (orderId: string): Promise<void> => updateOrderStatus(orderId, "partially_returned"),
};

async function updateOrderStatus(orderId: string, status: SaleStatus): Promise<void> {
  const sale = await findSaleAsync(orderId);
  if (sale && sale.status !== status) await patchItemsAsync({ [SALES_KEY]: { upsert: [{ ...sale, status }] } });
}

export type Orders = typeof operations & {
  /** The sales of the last 90 days, newest first. */
  completedOrders: readonly TimedSale[];
  returns: readonly TimedReturn[];
  loading: boolean;
};

const ignore = async () => undefined;

/** Outside the shop's screens there are no sales, and nothing is written. */
const OrdersContext = createContext<Orders>({
  completedOrders: [],
  returns: [],
  loading: true,
  addOrder: ignore,
  addReturn: ignore,
  updateOrderStatus: ignore,
  markReturned: ignore,
  markPartiallyReturned: ignore,
});

export const useOrders = (): Orders => useContext(OrdersContext);

const KEYS = { sales: SALES_KEY, returns: RETURNS_KEY };

export function OrdersProvider({ children }: { children: ReactNode }) {
  const { lists, loading } = useStoredLists<{ sales: readonly SaleOrder[]; returns: readonly SaleReturn[] }>(
    KEYS,
    "Sales and returns could not be loaded.",
  );
  const completedOrders = useMemo(() => withTimes(lists.sales), [lists.sales]);
  const returns = useMemo(() => withTimes(lists.returns), [lists.returns]);
  const orders = useMemo(
    () => ({ completedOrders, returns, loading, ...operations }),
    [completedOrders, returns, loading],
  );
  return <OrdersContext value={orders}>{children}</OrdersContext>;
}
