/*
 * Rewrites the matching products and the department list in one serialized write, so that neither
 * is stored with the old name while the other has the new one.
 */
import { withSerializedDataWrite } from "../../../core/store/withSerializedDataWrite";

/** Gives a department another name in its list and on every product, removed ones included. */
export async function renameDepartment(from: string, to: string, defaults: readonly string[]): Promise<void> {
  const updatedAt = new Date().toISOString();
  await withSerializedDataWrite({ products: "pos_products", departments: "pos_departments" }, (stored) => {
    // Only products that carry the old name are written; with none, the list alone is set.
    const renamed = (stored.products ?? [])
      .filter((product) => product.attributes?.department === from)
      .map((product) => ({ ...product, attributes: { ...product.attributes, department: to }, updatedAt }));
    const departments = (stored.departments ?? defaults).map((name) => (name === from ? to : name));
    return {
      ...(renamed.length > 0 && { changes: { pos_products: { upsert: renamed } } }),
      sets: { pos_departments: departments },
    };
  });
}
