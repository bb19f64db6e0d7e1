import { localDay } from "../../../shared/day/businessDay";
import type { CartLine } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { type CatalogueItem, expiryText, isExpired, isSellableStatus } from "../../catalogue";

/** A medicine can't be sold before its prescription is written down. */
export class PrescriptionMissing extends Refusal {}

/** Refuses the first line that may not be sold on a day of the PC's calendar (YYYY-MM-DD). */
export function validateCheckoutCatalogue(
  lines: readonly CartLine[],
  products: readonly CatalogueItem[],
  day = localDay(new Date()),
): void {
  const catalogue = soldItems(lines, products);
  for (const line of lines) {
    if (line.productId == null) continue;
    const product = catalogue.get(line.productId);
    if (!product || product.deletedAt) {
      throw new Refusal(`Product ${line.name} no longer exists. Remove it from the cart.`);
    }
    if (!isSellableStatus(product.status)) {
      throw new Refusal(`Not for sale (inactive): ${line.name}. Remove it or make it Active in Products.`);
    }
    if (isExpired(product.expiry, day)) {
      throw new Refusal(`${line.name} expired — ${expiryText(product.expiry)}. It cannot be sold.`);
    }
    if ((product.rx || line.rx) && !line.rxOk) throw new PrescriptionMissing(`Prescription required: ${line.name}`);
  }
}

/** The catalogue's items of these lines, by the variant's id. */
export function soldItems(
  lines: readonly CartLine[],
  products: readonly CatalogueItem[],
): ReadonlyMap<number, CatalogueItem> {
  const sold = new Set(lines.map(({ productId }) => productId));
  return new Map(products.filter(({ id }) => sold.has(id)).map((product) => [product.id, product]));
}
