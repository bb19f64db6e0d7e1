import { localDay } from "../../../shared/day/businessDay";
import type { Variant } from "../../../shared/records/product";
import type { Purchase } from "../../../shared/records/purchase";
import type { StockMove } from "../../../shared/records/stock";
import type { CatalogueItem } from "../../catalogue";
import { isLabelCount, type LabelSelectionItem } from "../selection/labelSelection";

/** Which goods need labels: those that were bought, all that came in, or those that are new in the catalogue. */
export type HistorySource = "purchase" | "stock" | "new";

export interface HistoryLabels {
  items: LabelSelectionItem[];
  /** Entries without a whole number of pieces, or whose goods are gone: they need a look. */
  skipped: number;
}

export interface HistoryRequest {
  source: HistorySource;
  /** Without the removed ones. */
  products: readonly CatalogueItem[];
  variants: readonly Variant[];
  moves: readonly StockMove[];
  purchases: readonly Purchase[];
  /** Both days belong to it. */
  from: string;
  to: string;
  /** This purchase alone. */
  purchaseId?: string;
}

/** The PC's calendar day of a date or a moment; empty for what is neither. */
export const historyDay = (value: string): string => (/^\d{4}-\d{2}-\d{2}$/.test(value) ? value : localDay(value));

export function historyInRange(value: string, from: string, to: string): boolean {
  const day = historyDay(value);
  return day !== "" && from !== "" && to !== "" && from <= day && day <= to;
}

export const isReceived = ({ status, needsReview = [] }: Purchase): boolean =>
  status === "Received" && needsReview.length === 0;

/** Adds up the pieces of each variant, in the order in which they come. */
class LabelCounts {
  readonly #products: ReadonlyMap<number, CatalogueItem>;
  readonly #counts = new Map<CatalogueItem, number>();
  #skipped = 0;

  constructor(products: readonly CatalogueItem[]) {
    this.#products = new Map(products.filter(({ deletedAt }) => !deletedAt).map((item) => [item.id, item]));
  }

  add(variantId: number | null, pieces: number): void {
    const product = this.#products.get(Number(variantId));
    const count = (product && this.#counts.get(product)) ?? 0;
    if (product && isLabelCount(pieces) && isLabelCount(count + pieces)) this.#counts.set(product, count + pieces);
    else this.#skipped += 1;
  }

  result(): HistoryLabels {
    return { items: Array.from(this.#counts, ([product, qty]) => ({ product, qty })), skipped: this.#skipped };
  }
}

/** A label for each piece that came in within the range, or one for each new variant. */
export function historyLabelItems({ source, from, to, purchaseId, ...shop }: HistoryRequest): HistoryLabels {
  const counts = new LabelCounts(shop.products);
  const isInRange = (value = "") => historyInRange(value, from, to);
  if (source === "new") {
    for (const { id, deletedAt, createdAt } of shop.variants) if (!deletedAt && isInRange(createdAt)) counts.add(id, 1);
    return counts.result();
  }
  for (const purchase of shop.purchases) {
    const isWanted = source === "stock" || !purchaseId || purchase.id === purchaseId;
    if (!isWanted || !isReceived(purchase) || !isInRange(purchase.date)) continue;
    for (const { productId, qty } of purchase.items) counts.add(productId, qty);
  }
  if (source === "stock") {
    for (const { type, qty, date, productId } of shop.moves) {
      if ((type === "opening" || type === "adjustment") && qty > 0 && isInRange(date)) counts.add(productId, qty);
    }
  }
  return counts.result();
}

/** What the catalogue keeps where there is nothing to tell. */
const TELLS_NOTHING = ["", "Default", "No Size", "Piece", "No Color"];

/** What tells a variant from its like. */
export function historyProductDetails(item: CatalogueItem): string {
  const { sku, variantLabel, size, color, batch, expiry, formula, serial, unit } = item;
  const texts = [sku, variantLabel, size, color.name, batch, expiry, formula, serial, unit].map((text) => text ?? "");
  return [...new Set(texts)].filter((text) => !TELLS_NOTHING.includes(text)).join(" / ");
}
