import { clampGodown, godownOf, isGodownOn } from "../catalogue/godown";
import { roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import type { BillEditRequest, CartLine, SaleOrder } from "../records/sale";
import type { GodownConfig } from "../records/settings";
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
  { day, variants, godown }: { day: string; variants: ReadonlyMap<string, Variant>; godown?: GodownConfig },
): { stock: Variant[]; moves: StockMove[] } {
  const hasGodown = isGodownOn(godown);
  const changes = new Map<string, StockChange>();
  const count = (line: CartLine, direction: 1 | -1) => {
    if (line.productId == null) return;
    const id = String(line.productId);
    const variant = variants.get(id);
    if (!variant) throw new Refusal(`${line.name} no longer exists. Restore it before editing.`);
    const change = changes.get(id) ?? { variant, quantity: 0, godown: 0 };
    change.quantity = roundQty(change.quantity + direction * line.quantity);
    if (line.fromGodown && hasGodown) change.godown = roundQty(change.godown + direction * line.quantity);
    changes.set(id, change);
  };
  for (const line of order.items) count(line, 1);
  for (const line of items) count(line, -1);

  const moved = [...changes.values()].filter((change) => change.quantity !== 0);
  return {
    stock: [...changes.values()]
      .filter((change) => change.quantity !== 0 || change.godown !== 0)
      .map(hasGodown ? restockedPlace : restocked),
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

function restocked({ variant, quantity }: StockChange): Variant {
  const before = clampGodown({ ...variant, stock: variant.stock ?? 0 });
  const stock = roundQty(before.stock + quantity);
  if (lacks(stock, quantity)) refuseShortage(variant);
  return clampGodown({ ...before, stock });
}

/** In a shop with a godown, where the goods of a line come from one of the two, and go back there. */
function restockedPlace({ variant, quantity, godown }: StockChange): Variant {
  const stock = roundQty((variant.stock ?? 0) + quantity);
  const godownStock = roundQty(godownOf(variant) + godown);
  const isShort = lacks(godownStock, godown) || lacks(roundQty(stock - godownStock), roundQty(quantity - godown));
  if (isShort) refuseShortage(variant);
  const hasPart = variant.godownStock != null || godown !== 0;
  return hasPart ? clampGodown({ ...variant, stock, godownStock }) : { ...variant, stock };
}

/** Goods that were sold before they were entered may stand below zero: only taking more of them is refused. */
const lacks = (left: number, change: number): boolean => left < 0 && change < 0;

function refuseShortage({ sku, id }: Variant): never {
  throw new Refusal(`Not enough available stock for ${sku || id}.`);
}
