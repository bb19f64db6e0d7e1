import type { ProductHeader, ProductStatus, Variant } from "../records/product";

/** A variant's own status, else its product's. */
export function getVariantStatus(
  product: Pick<ProductHeader, "status">,
  variant: Pick<Variant, "status">,
): ProductStatus {
  return variant.status ?? product.status;
}

/** The variants of a product that were not removed. */
export function activeVariantsOf(variants: readonly Variant[], productId: number): Variant[] {
  return variants.filter((variant) => variant.productId === productId && !variant.deletedAt);
}
