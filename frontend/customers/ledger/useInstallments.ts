import { useMemo } from "react";
import type { LedgerEntry } from "../../../shared/records/ledger";
import { type InstallmentRow, installmentRows } from "../../../shared/sale/installments";
import { useOrders } from "../../core/providers/orders";
import { useWhileShown } from "../../kit";

/** All instalments of one customer, with what is still to be paid of each; `rows` is the customer's account. */
export function useInstallments(customerId: string, rows: readonly LedgerEntry[]): readonly InstallmentRow[] {
  const { completedOrders, returns } = useWhileShown(useOrders());
  return useMemo(() => {
    const sales = completedOrders.filter((sale) => sale.installment && String(sale.customerId) === customerId);
    return installmentRows(sales, rows, returns);
  }, [completedOrders, returns, rows, customerId]);
}
