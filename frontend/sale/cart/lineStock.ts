import { grouped } from "../../../shared/money/grouped";
import type { CartLine } from "../../../shared/records/sale";
import type { GodownConfig } from "../../../shared/records/settings";
import type { CatalogueItem } from "../../catalogue";
import { soldItems, whyNotSold } from "../checkout/validateCheckoutCatalogue";
import { deliveryOf } from "./godownDelivery";

/**
 * The cart with what the catalogue has of each line now; the same cart where its lines say so already. Nothing else of a
 * line follows: its goods lie packed. It gets a place if it came before the shop had a godown, unless it was billed.
 */
export function withStock(
  cart: readonly CartLine[],
  products: readonly CatalogueItem[],
  { hasGodown, isEditing }: { hasGodown: boolean; isEditing: boolean },
): readonly CartLine[] {
  const items = soldItems(cart, products);
  const lines = cart.map((line) => {
    const item = items.get(line.productId ?? 0);
    if (!hasGodown) return changed(line, { ...(!isEditing && NO_PLACE), ...(item && { stock: item.stock }) });
    if (!item) return line;
    const { fromGodown, ...stock } = deliveryOf(item, isEditing || line.fromGodown !== undefined ? line : undefined);
    return changed(line, isEditing ? stock : { fromGodown, ...stock });
  });
  return lines.every((line, place) => line === cart[place]) ? cart : lines;
}

/** All goods lie in the shop. */
const NO_PLACE = { fromGodown: undefined, dukaanStock: undefined, godownStock: undefined };

function changed(line: CartLine, now: Partial<CartLine>): CartLine {
  const isSame = (Object.keys(now) as (keyof CartLine)[]).every((name) => Object.is(line[name], now[name]));
  return isSame ? line : { ...line, ...now };
}

/** What the cashier reads of a line of which there is less than somebody wants. */
export function shortageOf({ name, stock = 0, fromGodown }: CartLine, godown: GodownConfig): string {
  const place = godown.enabled ? `in the ${fromGodown ? godown.name.toLowerCase() : "shop"}` : "in stock";
  return `${stock > 0 ? `Only ${grouped(stock)}` : "None"} of ${name} ${place}.`;
}

/** All that stands in the way of selling these lines, one sentence each. */
export function missingOf(
  cart: readonly CartLine[],
  products: readonly CatalogueItem[],
  godown: GodownConfig,
): string[] {
  const items = soldItems(cart, products);
  return cart.flatMap((line) => {
    if (line.productId == null) return [];
    const isShort = line.quantity > (line.stock ?? line.quantity);
    return whyNotSold(line, items.get(line.productId)) ?? (isShort ? shortageOf(line, godown) : []);
  });
}
