import { validDate } from "../../../../shared/day/recordTime";
import type { SaleOrder } from "../../../../shared/records/sale";
import type { TimedSale } from "../../../core/providers/orders";
import { askShop } from "../../../core/shopServer/shopLink";
import { refreshDataKeys } from "../../../core/store/storeClient";

/** Finds a bill of any counter on the shop server; null where it knows none of this number. */
export async function lookUpBill(invoiceId: string): Promise<TimedSale | null> {
  const { remoteOrder } = await askShop<{ remoteOrder?: SaleOrder | null }>("customer", { op: "lookup", invoiceId });
  await refreshDataKeys(["mc_remote_sales"]);
  return remoteOrder ? { ...remoteOrder, time: validDate(remoteOrder.time, remoteOrder.date) } : null;
}
