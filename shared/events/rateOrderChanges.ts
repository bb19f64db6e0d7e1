import type { ProductHeader, Variant } from "../records/product";
import type { RateChange, RateOrder } from "../records/rateOrder";
import { Refusal } from "../refusal";

/** The catalogue that a rate order meets, and what of it has been changed already. */
export interface RatedCatalogue {
  products?: readonly ProductHeader[];
  variants?: readonly Variant[];
  history?: readonly RateChange[];
}

/** What a rate order changes of one product. */
export interface ProductRates {
  /** With its new notified price. */
  product: ProductHeader;
  /** Those with a new price. */
  variants: Variant[];
  /** One for each changed price. */
  changes: RateChange[];
}

const NOTIFIED = "notified_price";

/** The orders whose day has come, in the order in which they hold. */
export const dueRateOrders = (schedule: readonly RateOrder[], today: string): RateOrder[] =>
  schedule
    .filter(({ effective }) => effective <= today)
    .sort((a, b) => (a.effective + a.at < b.effective + b.at ? -1 : 1));

/** An order without the goods that were removed while it waited: they would hold up all other rates for good. */
export function withoutRemoved(order: RateOrder, { products = [], variants = [] }: RatedCatalogue): RateOrder {
  const liveProducts = new Set(products.filter(isLive).map(({ id }) => id));
  const liveVariants = new Set(
    variants.filter((variant) => isLive(variant) && liveProducts.has(variant.productId)).map(({ id }) => id),
  );
  return {
    ...order,
    prices: order.prices.filter(({ variantId }) => liveVariants.has(variantId)),
    notified: order.notified.filter(({ productId }) => liveProducts.has(productId)),
  };
}

/**
 * What an order still has to change, product by product. A price that it has changed before stays as it is now, and so
 * does one that is as it asks.
 */
export function ratesToChange(
  order: RateOrder,
  { products = [], variants = [], history = [] }: RatedCatalogue,
  date: string,
): ProductRates[] {
  const { user, at, effective } = order;
  const done = new Set(history.map(({ id }) => id));
  const liveProducts = new Map(products.filter(isLive).map((product) => [product.id, product]));
  const liveVariants = new Map(variants.filter(isLive).map((variant) => [variant.id, variant]));

  const groups = new Map<number, ProductRates>();
  const groupOf = (productId: number): ProductRates => {
    const group = groups.get(productId) ?? { product: known(liveProducts.get(productId)), variants: [], changes: [] };
    groups.set(productId, group);
    return group;
  };

  for (const { variantId, newPrice } of order.prices) {
    const id = `PH-${variantId}-${at}`;
    if (done.has(id)) continue;
    const variant = known(liveVariants.get(variantId));
    if (variant.price === newPrice) continue;
    const group = groupOf(variant.productId);
    const { name } = group.product;
    const label = packOf(variant) || name;
    if (variant.discount > newPrice) {
      throw new Refusal(`Discount cannot exceed the selling price. Look at ${name} (${label}).`);
    }
    group.variants.push({ ...variant, price: newPrice });
    const planned = effective === at.slice(0, 10) ? {} : { effective };
    const { price: oldPrice } = variant;
    group.changes.push({ id, variantId, name, label, oldPrice, newPrice, date, user, at, kind: "rate", ...planned });
  }

  for (const { productId, value } of order.notified) {
    const id = `PN-${productId}-${at}`;
    if (done.has(id)) continue;
    const { name, attributes } = known(liveProducts.get(productId));
    const oldPrice = Number(attributes?.[NOTIFIED]) || 0;
    if (oldPrice === value) continue;
    const group = groupOf(productId);
    group.product = { ...group.product, attributes: { ...attributes, [NOTIFIED]: String(value) } };
    const about = { id, variantId: 0, name, label: "Notified rate", kind: "notified" } as const;
    group.changes.push({ ...about, oldPrice, newPrice: value, date, user, at });
  }
  return [...groups.values()];
}

const isLive = ({ deletedAt }: Pick<Variant, "deletedAt">) => !deletedAt;

function known<Row>(row: Row | undefined): Row {
  if (!row) throw new Refusal("A product changed. Refresh Products and try again.");
  return row;
}

const packOf = ({ attributes }: Variant): string =>
  [attributes?.pack_size, attributes?.batch_no && `Batch ${attributes.batch_no}`].filter(Boolean).join(" · ");
