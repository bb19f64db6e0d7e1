import { clampGodown } from "../catalogue/godown";
import { timedId } from "../ids";
import { roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import type { SaleReturn } from "../records/saleReturn";
import type { StockMove } from "../records/stock";

/** `RTN-1735632000000-k3f9a2`; people read the last part alone. */
export const newReturnId = (now = Date.now()): string => timedId("RTN-", now, 6);

/** The return for which goods go back into stock. */
export interface ReturnEvent {
  id: string;
  /** The business date. */
  day: string;
  now: Date;
  reason: string;
  user: string;
}

export interface ReturnedGoods {
  variant: Variant;
  name: string;
  /** 0 where they stand in stock already. */
  qty: number;
  /** They were delivered from the godown, and go back there. */
  toGodown?: boolean;
}

interface Restocked {
  variants: Variant[];
  moves: StockMove[];
  inventoryLog: NonNullable<SaleReturn["inventoryLog"]>;
}

/** The variants with the goods back in stock, and what tells of it: a move and a note for each line. */
export function restock(goods: readonly ReturnedGoods[], source: string, event: ReturnEvent): Restocked {
  const time = event.now.toISOString();
  const changed = new Map<number, Variant>();
  const moves: StockMove[] = [];
  const inventoryLog: Restocked["inventoryLog"] = [];
  for (const { variant: stored, name, qty, toGodown } of goods) {
    const variant = changed.get(stored.id) ?? clampGodown({ ...stored, stock: stored.stock ?? 0 });
    const before = variant.stock;
    variant.stock = roundQty(before + qty);
    if (toGodown) variant.godownStock = roundQty((variant.godownStock ?? 0) + qty);
    changed.set(stored.id, variant);
    if (qty === 0) continue;
    inventoryLog.push({ sku: variant.sku, name, before, after: variant.stock });
    moves.push({
      id: `${event.id}:${moves.length}`,
      date: event.day,
      productId: variant.id,
      type: "return",
      qty,
      reason: `Return ${event.id} (${source})`,
      note: event.reason,
      user: event.user,
      externalId: event.id,
      createdAt: time,
      updatedAt: time,
    });
  }
  return { variants: [...changed.values()], moves, inventoryLog };
}
