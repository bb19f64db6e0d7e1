import { useAuth } from "../../core/auth";
import { sharedRowsAsync } from "../../core/store/storeClient";
import { applyStockChanges, type ListRows } from "./stockChanges";
import { stockCommand } from "./stockCommand";
import { type ShopStock, useShopStock } from "./useShopStock";

/** Stock that somebody adds or takes out by hand. */
export interface StockAdjustment {
  /** The variant. */
  productId: number;
  /** The stock that was shown. */
  expectedStock: number;
  /** What comes in, or goes out when negative. */
  delta: number;
  newCost?: number;
  reason: string;
  note?: string;
  /** The document that it belongs to. */
  externalId?: string;
}

export interface StockAdjustments extends ShopStock {
  /** The stock is the shop server's: records that belong to the change are its business too. */
  isShared: boolean;
  /** All or none. Answers the new totals. `rows` are stored with it where the stock is this PC's own. */
  adjust(adjustments: readonly StockAdjustment[], rows?: ListRows): Promise<number[]>;
}

/**
 * Adjusts stock where it is kept: on this PC, or on the shop server for somebody who signed in there, whose records here
 * are copies.
 */
export function useStockAdjustment(recovered?: () => void): StockAdjustments {
  const { user } = useAuth();
  const isShared = user?.multiCounter === true;
  const { submit, panel, blocked } = useShopStock(isShared, recovered);

  const adjustShared = async (adjustments: readonly StockAdjustment[]) => {
    const changes = adjustments.map(({ delta, newCost, ...change }) => ({ ...change, quantity: delta, cost: newCost }));
    const result = await submit(stockCommand("adjustment", "", changes, await sharedRowsAsync("pos_variants")));
    return result.changes.map(({ afterMilli }) => afterMilli / 1000);
  };
  const adjustOwn = async (adjustments: readonly StockAdjustment[], rows?: ListRows) => {
    const by = { type: "adjustment", user: user?.name || "Unknown" } as const;
    const changes = adjustments.map(({ expectedStock: _, ...change }) => ({ ...change, ...by }));
    const applied = await applyStockChanges(changes, rows);
    return applied.map(({ after }) => after);
  };
  return { isShared, submit, panel, blocked, adjust: isShared ? adjustShared : adjustOwn };
}
