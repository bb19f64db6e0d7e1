/*
 * Turns the checked rows of a file into edit commands, in steps, so that the caller can spread the
 * work. Three states of a variant meet here: as it was at the check, as it is in `newest`, and as
 * the file wants it. The rows of a command build on all three, while its `variants` are those of
 * the check.
 */
import { withEdits } from "../../../shared/catalogue/editedRecords";
import { addTo } from "../../../shared/catalogue/import/addTo";
import { updatedProducts } from "../../../shared/catalogue/import/updatedProducts";
import { type ProductCommand, productEditCommand } from "../../../shared/events/productCommand";
import type { Piecewise } from "../../../shared/piecewise";
import type { Supplier } from "../../../shared/records/party";
import type { Variant } from "../../../shared/records/product";
import type { PlannedProducts } from "./plannedProducts";

/**
 * The edits by which the rows of a file change what the shop server has, one for each product. What somebody has changed since
 * the check is refused; a purchase may have changed what the `newest` variants cost.
 */
export function* changedProducts(
  { read, products, variants }: PlannedProducts,
  { newest, suppliers }: { newest: readonly Variant[]; suppliers: readonly Supplier[] },
  replaces: ReadonlySet<string>,
): Piecewise<ProductCommand[]> {
  const now = new Date();
  const changed = yield* updatedProducts(read, products, replaces, { userName: "", now, at: now.toISOString() });
  const headers = new Map(changed.products.map((product) => [product.id, product]));
  const before = new Map(variants.map((variant) => [variant.id, variant]));
  const current = new Map(newest.map((variant) => [variant.id, variant]));
  const packs = new Map<number, Variant[]>();
  for (const variant of changed.variants) addTo(packs, Number(variant.productId), variant);

  const commands: ProductCommand[] = [];
  for (const product of products) {
    yield;
    const ofProduct = packs.get(product.id);
    // A product for which no variant came back gets no command, even if its header did.
    if (!ofProduct) continue;
    const checked = ofProduct.map((variant) => before.get(variant.id) ?? variant);
    const command = productEditCommand({
      product,
      header: headers.get(product.id) ?? product,
      rows: ofProduct.map((variant, place) => {
        const was = checked[place] ?? variant;
        // The order counts: newest state, checked state, then the file's. A variant that `newest`
        // lacks starts from the checked one.
        return withEdits(current.get(variant.id) ?? was, was, variant);
      }),
      variants: checked,
      variantOnly: false,
      detachedId: "",
      requestId: crypto.randomUUID(),
      suppliers,
    });
    commands.push(command);
  }
  // Nothing is sent here; the commands follow the order of `products`.
  return commands;
}
