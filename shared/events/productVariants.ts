import { highestId } from "../catalogue/highestId";
import { money } from "../money/money";
import type { Variant } from "../records/product";
import { Refusal } from "../refusal";
import { shopEvent } from "./event";
import { productEditCommand } from "./productCommand";

/** A variant that has no id yet. */
export type NewVariant = Omit<Variant, "id" | "productId" | "createdAt" | "updatedAt" | "formId">;

interface VariantsRequest {
  /** Made once for what is typed, which is so stored once however often it is sent. */
  formId: string;
  productId: number;
  variants: readonly NewVariant[];
}

/** Adds variants to a product, such as a new batch. They are stored with the `formId`. */
export const addVariants = shopEvent({
  asks: ({ productId }: VariantsRequest) => ({
    product: ["pos_products", productId],
    variants: "pos_variants",
    suppliers: "pos_suppliers",
  }),

  plan({ formId, productId, variants: added }, { variants = [] }, now) {
    if (variants.some((variant) => variant.formId === formId)) return { answer: undefined };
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
    return { changes: { pos_variants: { upsert: stored } }, answer: undefined };
  },

  inShop: {
    /** The product stays as it is. */
    command({ formId, variants: added }, { product, variants = [], suppliers }) {
      if (!product) throw new Refusal("This product no longer exists.");
      const rows = added.map((variant, place) => ({
        ...variant,
        cost: money(variant.cost),
        shopId: `${formId}-${place}`,
      }));
      const edit = { product, header: product, rows, variants, suppliers, variantOnly: false };
      return { to: "catalogue", request: productEditCommand({ ...edit, detachedId: formId, requestId: formId }) };
    },
    answer: () => undefined,
  },
});
