import { highestId } from "../catalogue/highestId";
import type { Variant } from "../records/product";
import { shopEvent } from "./event";

/** A variant that has no id yet. */
export type NewVariant = Omit<Variant, "id" | "productId" | "createdAt" | "updatedAt" | "formId">;

interface VariantsRequest {
  /** Made once for what is typed, which is so stored once however often it is sent. */
  formId: string;
  productId: number;
  variants: readonly NewVariant[];
}

/** Adds variants to a product, such as a new batch, and answers them with their ids. */
export const addVariants = shopEvent({
  asks: (_request: VariantsRequest) => ({ variants: "pos_variants" }),

  plan({ formId, productId, variants: added }, { variants = [] }, now) {
    const known = variants.filter((variant) => variant.formId === formId);
    if (known.length > 0) return { answer: known };
    const first = highestId(variants, 0) + 1;
    const stamp = now.toISOString();
    const stored = added.map(
      (variant, place): Variant => ({
        ...variant,
        id: first + place,
        productId,
        formId,
        createdAt: stamp,
        updatedAt: stamp,
      }),
    );
    return { changes: { pos_variants: { upsert: stored } }, answer: stored };
  },
});
