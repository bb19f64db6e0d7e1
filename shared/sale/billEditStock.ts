import { godownOf } from "../catalogue/godown";
import { roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import type { BillEditRequest, CartLine, SaleOrder } from "../records/sale";
import type { StockMove } from "../records/stock";
import { Refusal } from "../refusal";

interface StockChange {
  variant: Variant;
  quantity: number;
  godown: number;
}

/** The variants with the stock that a bill edit leaves, and the moves that say why. */
export function stockAfterEdit(
  order: SaleOrder,
  items: readonly CartLine[],
  request: BillEditRequest,
  { day, variants }: { day: string; variants: ReadonlyMap<string, Variant> },
): { stock: Variant[]; moves: StockMove[] } {
  const changes = new Map<string, StockChange>();
  const count = (line: CartLine, direction: 1 | -1) => {
    if (line.productId == null) return;
    const id = String(line.productId);
    const variant = variants.get(id);
    if (!variant) throw new Refusal(`${line.name} no longer exists. Restore it before editing.`);
    const change = changes.get(id) ?? { variant, quantity: 0, godown: 0 };
    change.quantity = roundQty(change.quantity + direction * line.quantity);
    if (line.fromGodown) change.godown = roundQty(change.godown + direction * line.quantity);
    changes.set(id, change);
  };
  for (const line of order.items) count(line, 1);
  for (const line of items) count(line, -1);

  const moved = [...changes.values()].filter((change) => change.quantity !== 0);
  return {
    stock: [...changes.values()].filter((change) => change.quantity !== 0 || change.godown !== 0).map(restocked),
    moves: moved.map(({ variant, quantity }, index) => ({
      id: `BE-${request.id}-${index}`,
      date: day,
      productId: variant.id,
      type: quantity > 0 ? "return" : "sale",
      qty: quantity,
      reason: `Edit ${order.id}`,
      note: request.reason.trim(),
      user: request.user,
      externalId: `BE-${request.id}`,
      createdAt: request.time,
      updatedAt: request.time,
    })),
  };
}

function restocked({ variant, quantity, godown }: StockChange): Variant {
  const stock = roundQty((variant.stock ?? 0) + quantity);
  const godownStock = roundQty(godownOf(variant) + godown);
  if (stock < 0 || godownStock < 0 || godownStock > stock) {
    throw new Refusal(`Not enough available stock for ${variant.sku || variant.id}.`);
  }
  const hasGodown = variant.godownStock != null || godown !== 0;
  return hasGodown ? { ...variant, stock, godownStock } : { ...variant, stock };
}
