import type { StockAdjustment } from "../../../shared/events/stockChange";
import { EXPIRED } from "../../../shared/events/stockChangeReasons";
import { costValue } from "../../../shared/money/costValue";
import {
  type CatalogueItem,
  daysToExpiry,
  EXPIRY_REPORT_DAYS,
  expiryText,
  itemTitle,
  NEAR_EXPIRY_DAYS,
} from "../../catalogue";
import type { CsvRow } from "../../printing";

/** A batch in stock, and how many days it may still be sold: below 0 once it has expired. */
export interface ExpiringBatch {
  item: CatalogueItem;
  days: number;
}

export const WINDOWS = [
  { value: "expired", text: "Expired", lastDay: -1 },
  { value: "near", text: `≤ ${NEAR_EXPIRY_DAYS} days`, lastDay: NEAR_EXPIRY_DAYS },
  { value: "report", text: `≤ ${EXPIRY_REPORT_DAYS} days`, lastDay: EXPIRY_REPORT_DAYS },
  { value: "all", text: "All batches", lastDay: Number.POSITIVE_INFINITY },
] as const;

export type ExpiryWindow = (typeof WINDOWS)[number]["value"];

/** Reads items as batches on a day. Each is read once: every letter of a search asks for thousands of them. */
export function batchReader(today: string) {
  const known = new WeakMap<CatalogueItem, ExpiringBatch>();
  return (item: CatalogueItem): ExpiringBatch => {
    // A date that can't be read counts as today.
    const batch = known.get(item) ?? { item, days: daysToExpiry(item.expiry, today) ?? 0 };
    known.set(item, batch);
    return batch;
  };
}

/** The batches in stock, what expires first at the top. */
export function expiringBatches(
  items: readonly CatalogueItem[],
  read: ReturnType<typeof batchReader>,
): readonly ExpiringBatch[] {
  const stocked = items.filter(({ expiry, stock }) => expiry && stock > 0);
  return stocked.map(read).sort((a, b) => a.days - b.days);
}

export function batchesIn(batches: readonly ExpiringBatch[], window: ExpiryWindow): readonly ExpiringBatch[] {
  const lastDay = WINDOWS.find(({ value }) => value === window)?.lastDay ?? 0;
  return batches.filter(({ days }) => days <= lastDay);
}

/** The product with its size or pack: "Cough Syrup (120 ML)". The batch stands beside it. */
export const packTitle = (item: CatalogueItem): string => itemTitle({ ...item, variantLabel: item.baseLabel });

/** "Cough Syrup (120 ML) · batch B12 · Exp 03/2026". */
export function batchText(item: CatalogueItem): string {
  const { batch, expiry } = item;
  return [packTitle(item), batch && `batch ${batch}`, expiryText(expiry)].filter(Boolean).join(" · ");
}

/** Takes a whole batch out of stock, as much of it as was shown. */
export function writeOff(item: CatalogueItem): StockAdjustment {
  const { id, stock, batch, expiry } = item;
  return {
    productId: id,
    expectedStock: stock,
    delta: -stock,
    reason: EXPIRED,
    note: [batch && `Batch ${batch}`, expiryText(expiry)].filter(Boolean).join(" · "),
  };
}

export function expiryTable(batches: readonly ExpiringBatch[]): CsvRow[] {
  return [
    ["Product", "Batch", "Expiry", "Days left", "Stock", "Cost value"],
    ...batches.map(({ item, days }) => [packTitle(item), item.batch, item.expiry, days, item.stock, costValue([item])]),
  ];
}
