/*
 * Changes the status of variants in one of two ways. The plan works on the stored lists and
 * answers with the changed variants, while inShop turns the same request into a product command
 * for the shop server. The helper that builds this command also serves the removal of variants,
 * which passes `archived` along with the status.
 */
import { sameId } from "../ids";
import type { Supplier } from "../records/party";
import type { ProductHeader, ProductStatus, Variant } from "../records/product";
import { Refusal } from "../refusal";
import { shopEvent } from "./event";
import { type ProductCommand, productEditCommand } from "./productCommand";

interface StatusRequest {
  /** Of this switch. */
  id: string;
  variantIds: readonly number[];
  status: ProductStatus;
}

/** Puts variants on sale or takes them off it, all of them together. */
export const switchVariants = shopEvent({
  asks: (_request: StatusRequest) => ({
    products: "pos_products",
    variants: "pos_variants",
    suppliers: "pos_suppliers",
  }),

  plan({ variantIds, status }, { variants = [] }, now) {
    // Variants that have the status already are passed over and keep their updatedAt, so a
    // repeated switch finds nothing to change and the answer carries no changes at all.
    const switched = variants
      .filter((variant) => variantIds.includes(variant.id) && variant.status !== status)
      .map((variant) => ({ ...variant, status, updatedAt: now.toISOString() }));
    return { ...(switched.length > 0 && { changes: { pos_variants: { upsert: switched } } }), answer: undefined };
  },

  inShop: {
    command: ({ id, variantIds: [variantId], status }, stored) => ({
      to: "catalogue",
      request: variantCommand(id, variantId, stored, { status }),
    }),
    answer: () => undefined,
  },
});

interface Catalogue {
  products?: readonly ProductHeader[];
  variants?: readonly Variant[];
  suppliers?: readonly Supplier[];
}

/** The command for the shop server that changes a single variant, and its product not at all. */
export function variantCommand(
  requestId: string,
  variantId: number | undefined,
  { products = [], variants = [], suppliers }: Catalogue,
  { status, archived }: { status: ProductStatus; archived?: boolean },
): ProductCommand {
  const variant = variants.find(({ id }) => id === variantId);
  // Without a variant this looks for an undefined product id, so both are checked together
  // afterwards, before anything is built from them.
  const product = products.find(({ id }) => sameId(id, variant?.productId));
  if (!variant || !product) throw new Refusal("This item is not in the shop catalogue. Refresh the Products page.");
  return productEditCommand({
    product,
    header: product,
    rows: [{ ...variant, status }],
    variants,
    variantOnly: false,
    detachedId: "",
    requestId,
    suppliers,
    archived,
  });
}
