import { ratedPack } from "../agri/ratedPack";
import type { ProductHeader, Variant } from "../records/product";
import type { RateChange, RateOrder } from "../records/rateOrder";
import { Refusal } from "../refusal";
import { reportedItems } from "../reports/reportedItems";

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

/**
 * A planned order for the batches that its packs have now. Some came in while it waited, and those that were removed would
 * hold up all other rates for good.
 */
export function forBatchesOfToday(order: RateOrder, { products = [], variants = [] }: RatedCatalogue): RateOrder {
  const items = reportedItems(products, variants);
  const live = items.filter(isLive);
  const rates = new Map(order.prices.map(({ variantId, newPrice }) => [variantId, newPrice]));
  const packRates = new Map(
    items.filter(({ id }) => rates.has(id)).map((item) => [ratedPack(item), rates.get(item.id)]),
  );

  const liveProducts = new Set(products.filter(isLive).map(({ id }) => id));
  /** A product, or those that have its packs since it was removed. */
  const heirsOf = (productId: number) => {
    if (liveProducts.has(productId)) return [productId];
    const packs = new Set(items.filter(({ headerId }) => headerId === productId).map(ratedPack));
    return live.filter((item) => packs.has(ratedPack(item))).map(({ headerId }) => headerId);
  };
  const notified = new Map(
    order.notified.flatMap(({ productId, value }) => heirsOf(productId).map((heir) => [heir, value] as const)),
  );
  return {
    ...order,
    prices: live.flatMap((item) => {
      const newPrice = rates.get(item.id) ?? packRates.get(ratedPack(item));
      return newPrice === undefined ? [] : { variantId: item.id, newPrice };
    }),
    notified: Array.from(notified, ([productId, value]) => ({ productId, value })),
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

const isLive = ({ deletedAt }: { deletedAt?: string | null }) => !deletedAt;

function known<Row>(row: Row | undefined): Row {
  if (!row) throw new Refusal("A product changed. Refresh Products and try again.");
  return row;
}

const packOf = ({ attributes }: Variant): string =>
  [attributes?.pack_size, attributes?.batch_no && `Batch ${attributes.batch_no}`].filter(Boolean).join(" · ");
