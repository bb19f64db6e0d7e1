import { Refusal } from "../refusal";
import { shopEvent } from "./event";
import { removeVariants } from "./productRemoval";

interface BulkDeletion {
  /** When it was asked, as an ISO 8601 text: by it, what is deleted already is recognised. */
  at: string;
  variantIds: readonly number[];
  userName: string;
}

/** Takes many variants out of sale as one, each as if it were deleted by itself; answers how many. */
export const bulkDelete = shopEvent({
  asks: (_request: BulkDeletion) => ({ products: "pos_products", variants: "pos_variants" }),

  plan(request, { products, variants = [] }, now) {
    const { at, variantIds } = request;
    const wanted = new Set(variantIds);
    const chosen = variants.filter(({ id }) => wanted.has(id));
    const deleted = chosen.filter(({ deletedAt }) => deletedAt === at);
    if (deleted.length > 0) return { answer: deleted.length };
    const live = chosen.filter(({ deletedAt }) => !deletedAt);
    if (live.length === 0) throw new Refusal("These products were already deleted.");

    const { changes } = removeVariants.plan({ ...request, id: at }, { products, variants, suppliers: [] }, now);
    const writeOffs = (changes?.pos_stock_moves?.upsert ?? []).map((move) => ({
      ...move,
      id: `SM-${now.getTime()}-bulk${move.productId}`,
      reason: "Stock written off: bulk delete",
    }));
    return { changes: { ...changes, pos_stock_moves: { upsert: writeOffs, front: true } }, answer: live.length };
  },
});
