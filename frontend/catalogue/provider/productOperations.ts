import type { ProductHeader, Variant } from "../../../shared/records/product";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import { highestId } from "../records/highestId";

type GivenByStore = "id" | "createdAt" | "updatedAt";

/** A variant that has no id yet. */
export type NewVariant = Omit<Variant, GivenByStore | "productId">;
/** Stock changes only together with the movement that explains it. */
type VariantChanges = Partial<Omit<NewVariant, "stock" | "godownStock">>;
type ProductChanges = Partial<Omit<ProductHeader, GivenByStore>>;

/**
 * How screens change the catalogue beside the product form. Each change works on what is stored when its turn comes, and
 * one that fails has changed nothing.
 */
export interface ProductOperations {
  /** Stores new variants of a product and answers them with their ids. */
  addVariants(productId: number, variants: readonly NewVariant[]): Promise<Variant[]>;
  /** Nothing happens when the variant is gone. */
  updateVariant(variantId: number, updates: VariantChanges): Promise<void>;
  /** Nothing happens when the product is gone. */
  updateProductRecord(productId: number, updates: ProductChanges): Promise<void>;
}

/** `checkReady` refuses while the catalogue was never loaded. */
export function productOperations(checkReady: () => void): ProductOperations {
  async function addVariants(productId: number, added: readonly NewVariant[]): Promise<Variant[]> {
    checkReady();
    const { stored } = await withSerializedDataWrite({ variants: "pos_variants" }, ({ variants = [] }) => {
      const first = highestId(variants, 0) + 1;
      const now = new Date().toISOString();
      const stored = added.map(
        (variant, place): Variant => ({
          ...variant,
          id: first + place,
          productId,
          createdAt: now,
          updatedAt: now,
        }),
      );
      return { changes: { pos_variants: { upsert: stored } }, stored };
    });
    return stored;
  }

  return {
    addVariants,
    async updateVariant(variantId, updates) {
      checkReady();
      await withSerializedDataWrite({ variant: ["pos_variants", variantId] }, ({ variant }) => {
        if (!variant) return null;
        const changed = { ...variant, ...updates, updatedAt: new Date().toISOString() };
        return { changes: { pos_variants: { upsert: [changed] } } };
      });
    },
    async updateProductRecord(productId, updates) {
      checkReady();
      await withSerializedDataWrite({ product: ["pos_products", productId] }, ({ product }) => {
        if (!product) return null;
        const changed = { ...product, ...updates, updatedAt: new Date().toISOString() };
        return { changes: { pos_products: { upsert: [changed] } } };
      });
    },
  };
}
