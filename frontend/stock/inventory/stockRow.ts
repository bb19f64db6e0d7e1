import { roundQty } from "../../../shared/money/quantities";
import { limitsOf, type ProductRow, type StockStatus, stockStatus, totalStock } from "../../catalogue";
import { rupees } from "../../core/text/rupees";
import { stockText } from "../rules/stockText";
import { isDraft } from "./inventoryFilters";

/** How a line stands: the stock of its variants together against the limits of its articles together. */
export const rowStatus = (row: ProductRow): StockStatus =>
  stockStatus({ stock: totalStock(row), lowStockLimit: limitsOf(row.items) });

/** "12 units"; what is weighed in all its variants, in its unit. */
export function rowStock(row: ProductRow): string {
  const packed = row.items.find(({ loose }) => !loose);
  return stockText(totalStock(row), packed ?? row.items[0]);
}

export const isDraftRow = ({ items }: ProductRow): boolean => items.every(isDraft);

/** "Rs. 1,850", or the lowest and the highest: "Rs. 1,500 – 1,850". */
export function rowPrices({ items }: ProductRow): string {
  const prices = items.map(({ price }) => price);
  const lowest = Math.min(...prices);
  const highest = Math.max(...prices);
  return lowest === highest ? rupees(lowest) : `${rupees(lowest)} – ${rupees(highest).replace("Rs. ", "")}`;
}

export function rowSizes({ items }: ProductRow): string {
  const sizes = [...new Set(items.map(({ size }) => size).filter(Boolean))];
  return sizes.length > 2 ? `${sizes.length} sizes` : sizes.join(", ") || "—";
}

/** The colours of a line that have a name, each once. */
export function rowColors({ items }: ProductRow) {
  const named = items.map(({ color }) => color).filter(({ name }) => name);
  return [...new Map(named.map((color) => [color.name, color])).values()];
}

/** Where the stock of a single variant lies, when some of it is in the godown. No line ends between a place and its stock. */
export function rowPlaces({ items: [item] }: ProductRow): string {
  const { stock, godownStock } = item;
  return godownStock > 0 ? `Shop\u00a0${roundQty(stock - godownStock)} · Godown\u00a0${godownStock}` : "";
}
