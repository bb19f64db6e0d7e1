import { endOfDay, startOfDay } from "../../../shared/day/businessDay";
import { roundQty } from "../../../shared/money/quantities";
import type { StockMove } from "../../../shared/records/stock";
import { soldVariant } from "../../../shared/sale/soldVariant";
import { normalizeSearch } from "../../../shared/searchText";
import { type CatalogueItem, itemOptions } from "../../catalogue";
import type { TimedReturn, TimedSale } from "../../core/providers/orders";
import { textsMatch } from "../../core/text/searchMatching";

/** One change of the stock, by whatever made it. */
export interface MovementRow {
  id: string;
  date: Date;
  productName: string;
  /** What tells it from the others of its product. */
  variant: string;
  sku: string;
  type: string;
  ref: string;
  /** The customer, or who did it. */
  party: string;
  /** Positive into stock, negative out of it. */
  qty: number;
}

const NONE = "—";

/**
 * Everything that changed the stock, newest first. Sales and returns are shown by their bills, so that the movements
 * they have also written are left out.
 */
export function movementRows(
  orders: readonly TimedSale[],
  returns: readonly TimedReturn[],
  moves: readonly StockMove[],
  products: readonly CatalogueItem[],
): MovementRow[] {
  const items = new Map(products.map((item) => [String(item.id), item]));
  const rows = [
    ...orders.flatMap(rowsOfSale),
    ...returns.flatMap(rowsOfReturn),
    ...moves
      .filter(({ type }) => type !== "sale" && type !== "return")
      .map((move) => rowOfMove(move, items.get(String(move.productId)))),
  ];
  return rows.sort((a, b) => b.date.getTime() - a.date.getTime());
}

const rowsOfSale = ({ id, time, customerName, items = [] }: TimedSale): MovementRow[] =>
  items.map((line) => ({
    id: `sale-${id}-${line.cartId}`,
    date: time,
    productName: line.name,
    variant: soldVariant(line),
    sku: line.sku,
    type: "Sale",
    ref: id,
    party: customerName || NONE,
    qty: -(line.quantity || 0),
  }));

const rowsOfReturn = ({ id, time, returnedBy, items = [] }: TimedReturn): MovementRow[] =>
  items.map((line) => ({
    id: `ret-${id}-${line.cartId}`,
    date: time,
    productName: line.name,
    variant: soldVariant(line),
    sku: line.sku,
    type: "Return",
    ref: id,
    party: returnedBy || NONE,
    qty: line.returnQty ?? line.quantity ?? 0,
  }));

const rowOfMove = (move: StockMove, item?: CatalogueItem): MovementRow => {
  const { id, type, reason, user, qty } = move;
  return {
    id: `move-${id}`,
    date: timeOfMove(move),
    productName: item?.name ?? "(Unknown)",
    variant: item ? itemOptions(item) : "",
    sku: item?.sku ?? NONE,
    type: type.charAt(0).toUpperCase() + type.slice(1),
    ref: reason || NONE,
    party: user || NONE,
    qty,
  };
};

/** When it was entered; of one that was entered for another day, that day's beginning. */
function timeOfMove({ date, createdAt = "" }: StockMove): Date {
  const start = startOfDay(date) || 0;
  const entered = Date.parse(createdAt);
  return new Date(entered >= start && entered <= endOfDay(date) ? entered : start);
}

/** What the filters show; empty texts don't narrow the list. */
export interface MovementFilter {
  product: string;
  type: string;
  /** Calendar days, both included. */
  from: string;
  to: string;
  search: string;
}

export function filteredMovements(rows: readonly MovementRow[], filter: MovementFilter): MovementRow[] {
  const { product, type } = filter;
  const from = startOfDay(filter.from) || Number.NEGATIVE_INFINITY;
  const to = endOfDay(filter.to) || Number.POSITIVE_INFINITY;
  const search = normalizeSearch(filter.search);
  return rows.filter((row) => {
    const time = row.date.getTime();
    return (
      (!product || row.productName === product) &&
      (!type || row.type === type) &&
      time >= from &&
      time <= to &&
      (!search || textsMatch(search, searchTexts(row)))
    );
  });
}

const textsOfRows = new WeakMap<MovementRow, readonly string[]>();

/** Made once for each row: every letter that is typed goes through a hundred thousand of them. */
function searchTexts(row: MovementRow): readonly string[] {
  const known = textsOfRows.get(row);
  if (known) return known;
  const texts = [row.productName, row.sku, row.ref, row.party].map(normalizeSearch);
  textsOfRows.set(row, texts);
  return texts;
}

/** What came in and went out. */
export function movementTotals(rows: readonly MovementRow[]): { stockIn: number; stockOut: number; net: number } {
  let stockIn = 0;
  let stockOut = 0;
  for (const { qty } of rows) {
    if (qty > 0) stockIn += qty;
    else stockOut -= qty;
  }
  return { stockIn: roundQty(stockIn), stockOut: roundQty(stockOut), net: roundQty(stockIn - stockOut) };
}

/** What was there of a product after each of its movements, from `rows` with the newest first. */
export function runningQuantities(rows: readonly MovementRow[], product: string): Map<MovementRow, number> {
  const running = new Map<MovementRow, number>();
  let quantity = 0;
  for (const row of rows.toReversed()) {
    if (row.productName !== product) continue;
    quantity = roundQty(quantity + row.qty);
    running.set(row, quantity);
  }
  return running;
}
