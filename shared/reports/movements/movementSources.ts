import { endOfDay, startOfDay } from "../../day/businessDay";
import { validDate } from "../../day/recordTime";
import type { SaleOrder } from "../../records/sale";
import type { SaleReturn } from "../../records/saleReturn";
import type { StockMove } from "../../records/stock";
import { soldVariant } from "../../sale/soldVariant";
import { type MovementList, type MovementSource, NONE } from "./movementList";

/** How sales, returns and movements stand in the list of everything that changed the stock. */

export const saleSource = (id: string, time: number, place: number, customerName?: string | null): MovementSource => ({
  kind: "sale",
  id,
  time,
  place,
  type: "Sale",
  ref: id,
  party: customerName || NONE,
});

export function addSale(list: MovementList, sale: SaleOrder, place: number): void {
  const source = list.addSource(saleSource(sale.id, timeOf(sale), place, sale.customerName));
  for (const line of sale.items ?? []) {
    list.add(source, line.name, line.sku, -(line.quantity || 0), soldVariant(line));
  }
}

export function addReturn(list: MovementList, entry: SaleReturn, place: number): void {
  const { id, returnedBy, items = [] } = entry;
  const party = returnedBy || NONE;
  const source = list.addSource({ kind: "ret", id, time: timeOf(entry), place, type: "Return", ref: id, party });
  for (const line of items) {
    list.add(source, line.name, line.sku, line.returnQty ?? line.quantity ?? 0, soldVariant(line));
  }
}

const timeOf = ({ time, date }: { time?: string; date?: string }): number => validDate(time, date).getTime();

type ReadMove = Pick<StockMove, "id" | "productId" | "type" | "qty" | "date"> & Partial<StockMove>;

/** Its row gets its name with `nameArticles`. What a bill has written is shown by the bill. */
export function addMove(list: MovementList, move: ReadMove, place: number): void {
  const { id, productId, type, reason, user, qty } = move;
  if (type === "sale" || type === "return") return;
  const source = list.addSource({
    ...{ kind: "move", id, time: timeOfMove(move), place, productId },
    ...{ type: type.charAt(0).toUpperCase() + type.slice(1), ref: reason || NONE, party: user || NONE },
  });
  list.add(source, "", "", qty);
}

/** When it was entered; of one that was entered for another day, that day's beginning. */
function timeOfMove({ date, createdAt = "" }: ReadMove): number {
  const start = startOfDay(date) || 0;
  const entered = Date.parse(createdAt);
  return entered >= start && entered <= endOfDay(date) ? entered : start;
}
