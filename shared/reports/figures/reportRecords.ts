import { type Instant, localDay } from "../../day/businessDay";
import type { CountedReturn } from "../../day/dayClose";
import type { Expense } from "../../records/cash";
import type { CartLine, SaleOrder } from "../../records/sale";
import type { ReturnLine } from "../../records/saleReturn";

/** Screens hold the time of a bill as a time object, the store as a text. */
export type ReportedSale = Omit<SaleOrder, "time"> & { time: Instant };

/** What the figures of a period are made of: more than the period has, since returns lead to older sales. */
export interface FigureRecords {
  orders: readonly ReportedSale[];
  returns: readonly CountedReturn[];
  expenses?: readonly Expense[];
  /** The first and the last day of the period; an empty one leaves that end open. */
  from: string;
  to: string;
}

/** Of an article in the catalogue, what the figures need. */
export interface ReportedItem {
  id: number;
  sku: string;
  name: string;
  category: string;
  unit: string;
  stock: number;
  deletedAt?: string | null;
}

const DAY = /^\d{4}-\d{2}-\d{2}$/;

/** The day on which a record counts; empty when it has none. */
export function reportDay(record: { businessDate?: string; time?: Instant | null; date?: string }): string {
  const day = record.businessDate || record.time || record.date;
  if (!day) return "";
  return typeof day === "string" && DAY.test(day) ? day : localDay(day);
}

/** A stored figure; imported records can hold anything. */
export function reportNumber(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}

export function reportInRange(day: string, { from, to }: Pick<FigureRecords, "from" | "to">): boolean {
  return day !== "" && (!from || day >= from) && (!to || day <= to);
}

/** Finds the sale of a return among the given ones. */
export function saleFinder(orders: readonly ReportedSale[]): (record: CountedReturn) => ReportedSale | undefined {
  const sales = new Map(orders.map((sale) => [String(sale.id), sale]));
  return (record) => sales.get(String(record.originalOrderId));
}

/** The lines of a return with everything that their sale knows of them, above all what they had cost. */
export function returnedLines(record: CountedReturn, sale: ReportedSale | undefined): ReturnLine[] {
  const sold = new Map((sale?.items ?? []).map((line) => [line.cartId, line]));
  return (record.items ?? []).map((line) => ({ ...sold.get(line.cartId), ...known(line) }));
}

const known = (line: ReturnLine): ReturnLine =>
  Object.fromEntries(Object.entries(line).filter(([, value]) => value != null)) as unknown as ReturnLine;

type SoldLine = Pick<CartLine, "sku" | "productId">;

/**
 * Finds the article of a sale line. The code of a removed article can belong to a new one by now: of several with the
 * line's code it is the one that was sold, or else the last.
 */
export function itemFinder<Item extends Pick<ReportedItem, "id" | "sku">>(
  items: readonly Item[],
): (line: SoldLine) => Item | undefined {
  const byId = new Map(items.map((item) => [String(item.id), item]));
  const bySku = new Map(items.map((item) => [String(item.sku), item]));
  return ({ sku, productId }) => {
    const sold = byId.get(String(productId));
    if (!sku || sold?.sku === String(sku)) return sold;
    return bySku.get(String(sku)) ?? sold;
  };
}
