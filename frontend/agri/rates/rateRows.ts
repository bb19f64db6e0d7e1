import { priceChanges } from "../../../shared/agri/priceChanges";
import { ratedPack, rateLabel } from "../../../shared/agri/ratedPack";
import { validBusinessDate } from "../../../shared/day/businessDay";
import { money } from "../../../shared/money/money";
import { roundQty } from "../../../shared/money/quantities";
import type { RateOrder } from "../../../shared/records/rateOrder";
import { Refusal } from "../../../shared/refusal";
import type { CatalogueItem } from "../../catalogue";

const HIGHEST_RATE = 100_000_000;

/** One pack of farm goods; its batches share it. */
export interface RateRow {
  key: string;
  name: string;
  pack: string;
  category: string;
  /** "Khaad", "Spray", "Beej" or "Other". */
  kind: string;
  notified?: number;
  stock: number;
  /** More than one where batches are sold at different rates. */
  prices: ReadonlySet<number>;
  items: readonly CatalogueItem[];
}

/** What was typed for a row; a missing text changes nothing. */
export interface TypedRates {
  rate?: string;
  notified?: string;
}

export function rateRows(items: readonly CatalogueItem[]): RateRow[] {
  const packs = new Map<string, CatalogueItem[]>();
  for (const item of items) {
    if (item.deletedAt || !item.agri) continue;
    const key = ratedPack(item);
    const batches = packs.get(key);
    if (batches) batches.push(item);
    else packs.set(key, [item]);
  }
  const rows = [...packs].map(([key, batches]): RateRow => {
    const [first] = batches as [CatalogueItem];
    return {
      key,
      name: first.name,
      pack: rateLabel(first),
      category: first.category,
      kind: first.agri?.kind ?? "",
      notified: first.agri?.notifiedPrice,
      stock: roundQty(batches.reduce((sum, { stock }) => sum + stock, 0)),
      prices: new Set(batches.map(({ price }) => price)),
      items: batches,
    };
  });
  return rows.sort((a, b) => a.category.localeCompare(b.category) || a.name.localeCompare(b.name));
}

/** The rate of a pack; nothing where its batches have different ones. */
export const singleRate = ({ prices }: RateRow): number | undefined => (prices.size === 1 ? [...prices][0] : undefined);

/** Whether a typed rate is higher than the government allows. */
export function isAboveNotified({ notified }: RateRow, typed: TypedRates = {}): boolean {
  const limit = Number(typed.notified) || notified;
  return limit !== undefined && Number(typed.rate) > limit;
}

interface Entry extends Pick<RateOrder, "id" | "at" | "user" | "effective"> {
  today: string;
}

/**
 * The order that the typed rates make. Refuses what is no rate, and an order that would change nothing. For a later day
 * every rate counts: until then, others can hold.
 */
export function typedOrder(
  rows: readonly RateRow[],
  typed: Readonly<Record<string, TypedRates>>,
  { today, ...entry }: Entry,
): RateOrder {
  const { effective, user, at } = entry;
  if (!validBusinessDate(effective) || effective < today) {
    throw new Refusal("Choose today or a later date for the new rates.");
  }
  const rates = rows.flatMap(({ key, name, pack, items }) =>
    items.map(({ id, price, batch }) => ({
      variantId: id,
      name,
      label: [pack, batch && `Batch ${batch}`].filter(Boolean).join(" · "),
      price,
      input: typed[key]?.rate ?? "",
    })),
  );
  const prices = priceChanges(rates, { date: today, user, at }, effective > today);

  const notified = new Map<number, number>();
  for (const { key, name, items } of rows) {
    const text = typed[key]?.notified;
    if (!text) continue;
    const value = money(Number(text));
    if (!(value > 0 && value <= HIGHEST_RATE)) throw new Refusal(`Enter a valid notified rate for ${name}.`);
    for (const { headerId } of items) notified.set(headerId, value);
  }
  if (prices.length === 0 && notified.size === 0) {
    throw new Refusal("Type a new rate that differs from the current one.");
  }
  return {
    ...entry,
    prices: prices.map(({ variantId, newPrice }) => ({ variantId, newPrice })),
    notified: Array.from(notified, ([productId, value]) => ({ productId, value })),
  };
}
