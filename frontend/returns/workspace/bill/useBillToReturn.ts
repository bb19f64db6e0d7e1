import { useMemo, useState } from "react";
import { NOTHING_GIVEN_BACK, returnsByBill } from "../../../../shared/returns/returnsOfBills";
import { isFullyReturned } from "../../../../shared/sale/saleStatus";
import type { TimedReturn, TimedSale } from "../../../core/providers/orders";
import { findBill } from "./findBill";

interface Inputs {
  initialOrder?: TimedSale;
  /** The bills that are found without asking the store. */
  completedOrders: readonly TimedSale[];
  returns: readonly TimedReturn[];
}

/** The bill that goods come back from, as it is now, and what came back of it before. */
export function useBillToReturn({ initialOrder, completedOrders, returns }: Inputs) {
  const [number, setNumber] = useState(String(initialOrder?.id ?? ""));
  const [shopBill, setShopBill] = useState<TimedSale>();
  const { order, isUnread } = useMemo(
    () => openBill(shopBill ? [shopBill, ...completedOrders] : completedOrders, number),
    [shopBill, completedOrders, number],
  );
  const byBill = useMemo(() => returnsByBill(returns), [returns]);
  const givenBack = byBill.get(String(order?.id)) ?? NOTHING_GIVEN_BACK;

  return {
    order,
    isUnread,
    givenBack,
    returnedOf(cartId: string): number {
      const onServer = order === shopBill ? order?.items.find((line) => line.cartId === cartId) : undefined;
      return Math.max(givenBack.quantities.get(cartId) ?? 0, Number(onServer?.serverReturnedQty) || 0);
    },
    selectBill(bill: TimedSale): void {
      setShopBill(bill.remote ? bill : undefined);
      setNumber(String(bill.id));
    },
  };
}

/** The bill of this number while something of it can still come back. */
function openBill(bills: readonly TimedSale[], number: string): { order?: TimedSale; isUnread?: true } {
  try {
    const order = findBill(bills, number);
    return order && !isFullyReturned(order) ? { order } : {};
  } catch {
    return { isUnread: true };
  }
}
