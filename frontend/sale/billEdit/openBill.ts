import { roundQty } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { returnedQuantities } from "../../../shared/sale/billEditLines";
import { billEditProblem, editSnapshot, returnsOf } from "../../../shared/sale/billEdits";
import { keptLines } from "../../../shared/sale/keptLines";
import type { CatalogueItem } from "../../catalogue";
import { findSaleAsync } from "../../core/store/storeClient";
import { type BillEditing, EMPTY_SALE, type SaleDraft } from "../draft/saleDraft";
import { heldEditContext } from "./editContext";
import { editProducts } from "./editProducts";

/** The sale screen's values while a bill is edited. */
export type OpenedBill = Pick<SaleDraft, keyof typeof EMPTY_SALE> & { billEditing: BillEditing };

/** Reads a saved bill for editing, or refuses the ones that can't be edited. */
export async function openBill(invoice: string, products: readonly CatalogueItem[]): Promise<OpenedBill> {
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
    cart: linesToEdit(billEditing, products),
    discountInput: String(order.discount ?? 0),
    cartTaxEnabled: (order.tax ?? 0) > 0,
  };
}

/** What the customer still has of a bill, at the bill's own prices. */
function linesToEdit(editing: BillEditing, products: readonly CatalogueItem[]): CartLine[] {
  const items = new Map(editProducts(products, editing).map((item) => [item.id, item]));
  return keptLines(editing.order.items, editing.returned).map((line) => {
    const item = items.get(line.productId ?? 0);
    const stock = item?.stock ?? line.quantity;
    const godownStock = item?.godownStock ?? 0;
    return { ...line, stock, godownStock, dukaanStock: roundQty(stock - godownStock) };
  });
}
