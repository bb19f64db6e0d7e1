import { inheritBarcodes } from "../catalogue/batches";
import { localDay } from "../day/businessDay";
import { roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import type { StockMove } from "../records/stock";
import { Refusal } from "../refusal";
import { shopEvent } from "./event";
import { variantCommand } from "./productStatus";

interface RemovalRequest {
  /** Of the question that was answered. */
  id: string;
  /** When it was asked, as an ISO 8601 text: by it, what is removed already is recognised. */
  at: string;
  variantIds: readonly number[];
  userName: string;
}

const stockOf = ({ stock }: Variant) => Math.max(0, stock || 0);

/**
 * Takes variants out of sale, and their products with the last one: all together or none. What is left of them is
 * written off and explained by stock moves; answers how much that was. Old bills keep naming them.
 */
export const removeVariants = shopEvent({
  asks: (_request: RemovalRequest) => ({
    products: "pos_products",
    variants: "pos_variants",
    suppliers: "pos_suppliers",
  }),

  plan({ variantIds, userName, at }, { products = [], variants = [] }, now) {
    const removal = { updatedAt: now.toISOString(), deletedAt: at };
    const live = variants.filter(({ deletedAt }) => !deletedAt);
    const chosen = new Set(variantIds);
    const removed = live.filter(({ id }) => chosen.has(id));
    if (variants.some(({ id, deletedAt }) => chosen.has(id) && deletedAt === at)) return { answer: 0 };
    if (removed.length === 0) throw new Refusal("This product was already deleted.");

    const left = live.filter(({ id }) => !chosen.has(id));
    const stillSold = new Set(left.map(({ productId }) => productId));
    const emptied = new Set(removed.map(({ productId }) => productId).filter((id) => !stillSold.has(id)));
    return {
      changes: {
        pos_products: {
          upsert: products
            .filter(({ id, deletedAt }) => emptied.has(id) && !deletedAt)
            .map((product) => ({ ...product, ...removal })),
        },
        pos_variants: {
          upsert: [
            ...removed.map((variant) => ({ ...variant, ...removal, stock: Math.min(0, variant.stock || 0) })),
            ...inheritBarcodes(products, removed, left).map((heir) => ({ ...heir, updatedAt: removal.updatedAt })),
          ],
        },
        pos_stock_moves: { upsert: removed.filter(stockOf).map(writeOff(userName, now)), front: true },
      },
      answer: roundQty(removed.reduce((total, variant) => total + stockOf(variant), 0)),
    };
  },

  inShop: {
    command: ({ id, variantIds: [variantId] }, stored) => ({
      to: "catalogue",
      request: variantCommand(id, variantId, stored, { status: "Inactive", archived: true }),
    }),
    answer: () => 0,
  },
});

const writeOff =
  (user: string, now: Date) =>
  (variant: Variant): StockMove => ({
    id: `SM-${now.getTime()}-del${variant.id}`,
    date: localDay(now),
    productId: variant.id,
    type: "adjustment",
    qty: -stockOf(variant),
    reason: "Stock written off: product deleted",
    note: "",
    user,
    createdAt: now.toISOString(),
    updatedAt: now.toISOString(),
  });
