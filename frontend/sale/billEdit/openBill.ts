import { Refusal } from "../../../shared/refusal";
import { returnedQuantities } from "../../../shared/sale/billEditLines";
import { billEditProblem, editSnapshot, returnsOf } from "../../../shared/sale/billEdits";
import { keptLines } from "../../../shared/sale/keptLines";
import { ratesOf } from "../../../shared/sale/prices";
import { findSaleAsync } from "../../core/store/storeClient";
import { type BillEditing, EMPTY_SALE, type SaleDraft } from "../draft/saleDraft";
import { heldEditContext } from "./editContext";

/** The sale screen's values while a bill is edited. */
export type OpenedBill = Pick<SaleDraft, keyof typeof EMPTY_SALE> & { billEditing: BillEditing };

/** Reads a saved bill for editing, or refuses the ones that can't be edited. */
export async function openBill(invoice: string): Promise<OpenedBill> {
  const order = await findSaleAsync(invoice);
  if (!order) throw new Refusal("Bill not found.");
  const { day, closes, returns } = heldEditContext(order);
  const problem = billEditProblem(order, day, closes, returns);
  if (problem) throw new Refusal(problem);

  const billEditing = {
    order,
    returned: returnedQuantities(returnsOf(order, returns)),
    snapshot: editSnapshot(order, returns),
  };
  return {
    ...EMPTY_SALE,
    billEditing,
    // What the customer still has of the bill, at the bill's own prices.
    cart: keptLines(order.items, billEditing.returned),
    discountInput: String(order.discount ?? 0),
    cartTaxEnabled: (order.tax ?? 0) > 0,
    wholesale: ratesOf(order).wholesale,
  };
}
