import { type CatalogueItem, dukaanOf, itemOptions } from "../../../catalogue";
import type { Choice } from "../../../kit";

/**
 * What tells an item from the others, and what there is of it, place by place when the shop has a godown:
 * "Kurta — M / Blue (Shop: 4, Godown: 3)".
 */
export function stockedItemText(item: CatalogueItem, godownName: string | null): string {
  const variant = itemOptions(item);
  const stock = godownName ? `Shop: ${dukaanOf(item)}, ${godownName}: ${item.godownStock}` : `Stock: ${item.stock}`;
  return `${item.name}${variant && ` — ${variant}`} (${stock})`;
}

/** What can be carried away or written off. */
export function stockedItemChoices(items: readonly CatalogueItem[], godownName: string | null): Choice[] {
  const stocked = items.filter(({ stock }) => stock > 0);
  return stocked.map((item) => {
    const label = stockedItemText(item, godownName);
    const sharedName = item.serial && item.name;
    return { value: String(item.id), label, tail: label.length - item.name.length, code: item.gtin, sharedName };
  });
}
