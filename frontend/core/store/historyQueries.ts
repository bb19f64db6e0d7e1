import type { MovesCriteria, SalesCriteria, SalesFilter, SalesSums } from "../../../shared/bridge/storeChannel";
import { localDay } from "../../../shared/day/businessDay";
import { salesWindowStart } from "../../../shared/day/salesWindow";
import type { SaleOrder } from "../../../shared/records/sale";
import type { StockMove } from "../../../shared/records/stock";
import { hasHost } from "../bridge";
import { askStoreAsync } from "./storeRequests";

const SALES_PAGE = 500;
const KEY = "pos_completed_orders";

/** The latest moment with which the held lists can begin. */
let heldFrom = Number.NEGATIVE_INFINITY;

/** The host has just handed the lists out, by the PC's clock as it is now. */
export function noteHeldLists(): void {
  heldFrom = salesWindowStart(Date.now());
}

/**
 * From this moment on the screens hold every sale; the preview holds all there are. Where the clock was set since the lists
 * were read, some older ones are held as well: `withOlder` takes none twice.
 */
export function heldSalesFrom(): number {
  if (!hasHost()) return Number.NEGATIVE_INFINITY;
  heldFrom = Math.max(heldFrom, salesWindowStart(Date.now()));
  return heldFrom;
}

export function withOlder<Row extends { id: string }>(held: readonly Row[], older: readonly Row[]): readonly Row[] {
  if (older.length === 0) return held;
  const known = new Set(held.map((row) => String(row.id)));
  return [...held, ...older.filter((row) => !known.has(String(row.id)))];
}

/** Whether sales from this day on may be older than the held ones; the empty text stands for the first day. */
export const reachesOlderSales = (from: string): boolean => hasHost() && from <= localDay(heldSalesFrom());

/** From this day on the screens hold every stock movement; the empty text when they hold all there are. */
export function heldMovesFrom(): string {
  return hasHost() ? localDay(heldSalesFrom()) : "";
}

/** Sales of any age, as they are stored. They come in pieces, so that nothing has to carry or hold a whole history. */
export async function* salesInPieces(range: Omit<SalesCriteria, "idsOnly">): AsyncGenerator<SaleOrder[]> {
  if (!hasHost()) return;
  const ids: string[] = JSON.parse(await askStoreAsync("salesQuery", { key: KEY, ...range, idsOnly: true }));
  for (let start = 0; start < ids.length; start += SALES_PAGE) {
    yield JSON.parse(await askStoreAsync("salesQuery", { key: KEY, ids: ids.slice(start, start + SALES_PAGE) }));
  }
}

/** The same in one list. No more of them are read once nobody wants them. */
export async function querySales(
  range: Omit<SalesCriteria, "idsOnly">,
  isWanted: () => boolean = () => true,
): Promise<SaleOrder[]> {
  const sales: SaleOrder[] = [];
  for await (const piece of salesInPieces(range)) {
    if (!isWanted()) break;
    sales.push(...piece);
  }
  return sales;
}

/** One page of the sales that fit, of any age and the newest first, and how many there are. */
export async function querySalesPage(
  filter: SalesFilter,
  page: number,
  pageSize: number,
): Promise<{ count: number; sales: SaleOrder[] }> {
  const { count, sales } = await askStoreAsync("salesPage", { key: KEY, page, pageSize, ...filter });
  return { count, sales: JSON.parse(sales) };
}

/** What all of them come to. */
export const querySalesSums = (filter: SalesFilter): Promise<SalesSums> =>
  askStoreAsync("salesSums", { key: KEY, ...filter });

/** Stock movements of any age. */
export async function queryMoves(range: MovesCriteria): Promise<StockMove[]> {
  if (!hasHost()) return [];
  return JSON.parse(await askStoreAsync("movesQuery", { key: "pos_stock_moves", ...range }));
}
