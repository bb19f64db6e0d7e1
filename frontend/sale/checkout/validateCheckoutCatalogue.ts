import { localDay } from "../../../shared/day/businessDay";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import { type OffSale, whyOffSale } from "../../../shared/sale/whyOffSale";
import { type CatalogueItem, expiryText } from "../../catalogue";
import { refuseAt } from "./question";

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
    const problem = whyNotSold(line, product, day);
    if (problem) refuseAt({ cartId: line.cartId }, problem);
    checkPrescription(line, product);
  }
}

/** What an edit puts on a saved bill leaves the shop as by a sale. */
export function checkAddedMedicines(
  { items }: Pick<SaleOrder, "items">,
  lines: readonly CartLine[],
  products: readonly CatalogueItem[],
): void {
  const billed = new Set(items.map(({ cartId }) => cartId));
  const added = lines.filter(({ cartId }) => !billed.has(cartId));
  const catalogue = soldItems(added, products);
  for (const line of added) checkPrescription(line, catalogue.get(line.productId ?? 0));
}

/** A medicine can't be sold before its prescription is written down. */
function checkPrescription(line: CartLine, product: CatalogueItem | undefined): void {
  if ((product?.rx || line.rx) && !line.rxOk) refuseAt("patient", `Prescription required: ${line.name}`);
}

const SENTENCES: Record<OffSale, (name: string, product?: CatalogueItem) => string> = {
  deleted: (name) => `Product ${name} no longer exists. Remove it from the cart.`,
  inactive: (name) => `Not for sale (inactive): ${name}. Remove it or make it Active in Products.`,
  expired: (name, product) => `${name} expired — ${expiryText(product?.expiry)}. It cannot be sold.`,
  unpriced: (name) => `${name} is on this bill without a price. Take it off and add it again.`,
};

/** Why the catalogue allows no sale of a line, whatever there is of it. */
export function whyNotSold(
  { name, price, originalPrice = price }: CartLine,
  product: CatalogueItem | undefined,
  day = localDay(new Date()),
): string | undefined {
  // The line keeps its price, whatever the catalogue says since.
  const reason = product ? whyOffSale({ ...product, price: originalPrice }, day) : "deleted";
  return reason && SENTENCES[reason](name, product);
}

/** The catalogue's items of these lines, by the variant's id. */
export function soldItems(
  lines: readonly CartLine[],
  products: readonly CatalogueItem[],
): ReadonlyMap<number, CatalogueItem> {
  const sold = new Set(lines.map(({ productId }) => productId));
  return new Map(products.filter(({ id }) => sold.has(id)).map((product) => [product.id, product]));
}
