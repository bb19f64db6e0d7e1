import { searchedOptions } from "../../../../shared/catalogue/itemTitle";
import type { ReceiptlessLine } from "../../../../shared/events/receiptlessReturn";
import { LOOSE_STEP, roundQty } from "../../../../shared/money/quantities";
import { normalizeSearch } from "../../../../shared/searchText";
import { type CatalogueItem, isKnownCode } from "../../../catalogue";

/** An item that came back without a bill, at the price it had when it was scanned. */
export interface ScannedLine {
  item: CatalogueItem;
  quantity: number;
  price: number;
}

const MOST_SUGGESTIONS = 8;

/** The code by which the screens show and search an item. */
export const codeOf = ({ barcode, sku }: Pick<CatalogueItem, "barcode" | "sku">): string =>
  String(barcode || sku || "");

const stepOf = ({ loose }: CatalogueItem): number => (loose ? LOOSE_STEP : 1);

/** The lines with one more of an item, or with as much as a scale has weighed: 0 where somebody has to say it. */
export function withItem(lines: readonly ScannedLine[], item: CatalogueItem, weighed?: number): ScannedLine[] {
  if (!lines.some((line) => line.item.id === item.id)) {
    const quantity = weighed === 0 ? 0 : typedQuantity(item, weighed ?? 1) || 1;
    return [...lines, { item, quantity, price: item.price }];
  }
  const more = weighed ?? stepOf(item);
  return lines.map((line) =>
    line.item.id === item.id ? { ...line, quantity: typedQuantity(item, line.quantity + more) } : line,
  );
}

/** The quantity after an arrow key: less is never more than there was. */
export function steppedLine({ item, quantity }: ScannedLine, direction: 1 | -1): number {
  const step = stepOf(item);
  if (direction > 0) return typedQuantity(item, quantity + step);
  return Math.min(quantity, Math.max(step, roundQty(quantity - step)));
}

/**
 * A quantity as it can come back. Of a phone with a number of its own there is one, however often it is scanned, unless
 * its row stands for several.
 */
export function typedQuantity({ loose, serial, stock }: CatalogueItem, typed: number): number {
  if (serial && !(stock > 1)) return Math.min(1, Math.round(typed));
  return loose ? roundQty(typed) : Math.round(typed);
}

/** Size and variant, for people. */
const variantText = ({ size, variantLabel }: CatalogueItem): string => [size, variantLabel].filter(Boolean).join(" · ");

/**
 * The first items whose name or code has the text in it, or whose name, size, colour and pack have all its words, while it is
 * no whole code itself.
 */
export function suggestedItems(products: readonly CatalogueItem[], text: string): CatalogueItem[] {
  const wanted = normalizeSearch(text);
  if (wanted.length < 2 || isKnownCode(products, wanted)) return [];
  const words = wanted.split(" ");
  const isCalled = (item: CatalogueItem, name: string) => {
    if (words.length === 1 || !words.some((word) => name.includes(word))) return false;
    const called = ` ${[name, ...searchedOptions(item).map(normalizeSearch)].join(" ")}`;
    return words.every((word) => called.includes(` ${word}`));
  };
  const found: CatalogueItem[] = [];
  for (const item of products) {
    if (item.deletedAt) continue;
    const name = normalizeSearch(item.name);
    if ([name, normalizeSearch(codeOf(item))].some((own) => own.includes(wanted)) || isCalled(item, name))
      found.push(item);
    if (found.length === MOST_SUGGESTIONS) break;
  }
  return found;
}

export const asReceiptless = ({ item, quantity }: ScannedLine): ReceiptlessLine => ({
  variantId: item.id,
  qty: quantity,
  name: item.name,
  size: variantText(item) || undefined,
  colors: [item.color],
  unit: item.unit || undefined,
  loose: item.loose,
});
