import type { Supplier } from "../records/party";
import { Refusal } from "../refusal";
import { type ProductCommand, productEditCommand } from "./productCommand";
import type { ProductRates, RatedCatalogue } from "./rateOrderChanges";

/** The command for the shop server that changes the rates of one product. */
export function rateCommand(
  { product, variants }: ProductRates,
  { variants: all = [], suppliers }: Pick<RatedCatalogue, "variants"> & { suppliers?: readonly Supplier[] },
): ProductCommand {
  // An edit names at least one pack, also where the notified price alone is new.
  const unchanged = all.find(({ productId, deletedAt }) => productId === product.id && !deletedAt);
  const [first = unchanged, ...others] = variants;
  if (!first) throw new Refusal(`${product.name} has no pack to update.`);
  return productEditCommand({
    product,
    header: product,
    rows: [first, ...others],
    variants: all,
    variantOnly: false,
    detachedId: crypto.randomUUID(),
    requestId: crypto.randomUUID(),
    suppliers,
  });
}
