import type { ProductStatus } from "../../../shared/records/product";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";

/** Puts variants on sale or takes them off it, all of them together. */
export async function switchStatus(ids: readonly number[], status: ProductStatus): Promise<void> {
  await withSerializedDataWrite({ variants: "pos_variants" }, ({ variants = [] }) => {
    const updatedAt = new Date().toISOString();
    const switched = variants
      .filter(({ id }) => ids.includes(id))
      .map((variant) => ({ ...variant, status, updatedAt }));
    return switched.length > 0 ? { changes: { pos_variants: { upsert: switched } } } : null;
  });
}
