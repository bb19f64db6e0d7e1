/*
 * Marks variants as deleted and books their remaining stock out, in one serialized write. The
 * callback reads products and variants, works out which products lose their last live variant, and
 * returns the changes to three tables together with the amount written off. Records stay stored
 * with a `deletedAt`, and that mark is what later calls go by.
 */
import { localDay } from "../../../shared/day/businessDay";
import { roundQty } from "../../../shared/money/quantities";
import type { Variant } from "../../../shared/records/product";
import type { StockMove } from "../../../shared/records/stock";
import { Refusal } from "../../../shared/refusal";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";

/**
 * Stock that is missing or below zero counts as nothing to write off.
 */
const stockOf = ({ stock }: Variant) => Math.max(0, stock || 0);

/**
 * Takes variants out of sale, and their products with the last one: all together or none. What is left of them is
 * written off and explained by stock moves; answers how much that was. Old bills keep naming them.
 */
export async function removeVariants(ids: readonly number[], userName: string): Promise<number> {
  const { writtenOff } = await withSerializedDataWrite(
    { products: "pos_products", variants: "pos_variants" },
    ({ products = [], variants = [] }) => {
      const now = new Date();
      const at = now.toISOString();
      const removal = { updatedAt: at, deletedAt: at };
      const live = variants.filter(({ deletedAt }) => !deletedAt);
      const removed = live.filter(({ id }) => ids.includes(id));
      // Ids that are unknown or already deleted are ignored as long as one live variant is left.
      // Throwing here comes before any change is returned.
      if (removed.length === 0) throw new Refusal("This product was already deleted.");

      // With variants 1 and 2 in product 1001 and 3 and 4 in 1002, removing 1, 2 and 3 leaves 1002
      // still sold and only 1001 emptied.
      const stillSold = new Set(live.filter(({ id }) => !ids.includes(id)).map(({ productId }) => productId));
      const emptied = new Set(removed.map(({ productId }) => productId).filter((id) => !stillSold.has(id)));
      // The filter takes the amount as a yes or no, so a variant with 0 left gets no move.
      const moves = removed.filter(stockOf).map(
        (variant): StockMove => ({
          id: `SM-${now.getTime()}-del${variant.id}`,
          date: localDay(now),
          productId: variant.id,
          type: "adjustment",
          qty: -stockOf(variant),
          reason: "Stock written off: product deleted",
          note: "",
          user: userName,
          createdAt: at,
          updatedAt: at,
        }),
      );
      // Each stock falls by just what its move says: 5 becomes 0 with a move of -5, while -2 stays
      // -2 and has no move.
      return {
        changes: {
          pos_products: {
            upsert: products
              .filter(({ id, deletedAt }) => emptied.has(id) && !deletedAt)
              .map((product) => ({ ...product, ...removal })),
          },
          pos_variants: {
            upsert: removed.map((variant) => ({ ...variant, ...removal, stock: Math.min(0, variant.stock || 0) })),
          },
          pos_stock_moves: { upsert: moves, front: true },
        },
        writtenOff: roundQty(removed.reduce((total, variant) => total + stockOf(variant), 0)),
      };
    },
  );
  return writtenOff;
}
