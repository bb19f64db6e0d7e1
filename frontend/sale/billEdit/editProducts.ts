import { roundQty } from "../../../shared/money/quantities";
import { keptLines } from "../../../shared/sale/keptLines";
import type { CatalogueItem } from "../../catalogue";
import type { BillEditing } from "../draft/saleDraft";

/**
 * The catalogue as it is for whoever edits a bill: what the customer still has of the bill can be sold again. All other
 * items stay the same objects.
 */
export function editProducts(
  products: readonly CatalogueItem[],
  editing: BillEditing | null,
): readonly CatalogueItem[] {
  if (!editing) return products;
  const billed = new Map<number | null, { stock: number; godown: number }>();
  for (const { productId, quantity, fromGodown } of keptLines(editing.order.items, editing.returned)) {
    const { stock, godown } = billed.get(productId) ?? { stock: 0, godown: 0 };
    billed.set(productId, { stock: stock + quantity, godown: godown + (fromGodown ? quantity : 0) });
  }
  return products.map((item) => {
    const more = billed.get(item.id);
    if (!more) return item;
    return {
      ...item,
      // Other tills may have sold what isn't there: that takes nothing off this bill.
      stock: roundQty(Math.max(0, item.stock) + more.stock),
      godownStock: roundQty(item.godownStock + more.godown),
    };
  });
}
