import { type Instant, localDay } from "../../day/businessDay";
import type { Expense } from "../../records/cash";
import type { CartLine, KhataSummary, SaleOrder } from "../../records/sale";
import type { ReturnLine, SaleReturn } from "../../records/saleReturn";
import type { LongTable } from "../longTable";
import type { ReportPeriod } from "../reportFile";

/** What a figure reads of each sale: its id and its day, and what the figure asks for. */
export type ReadSale<Field extends keyof SaleOrder, Line extends keyof CartLine> = Pick<SaleOrder, "id"> &
  Partial<Pick<SaleOrder, "businessDate" | "time" | "date">> &
  Pick<SaleOrder, Exclude<Field, "items">> & { items?: readonly Pick<CartLine, Line>[] };

/**
 * Reads the sales of a period one after the other, since no memory holds all that a shop ever sold. Whoever reads a whole
 * history is as quick as the fields are few.
 */
export type SalesReader = <Field extends keyof SaleOrder, Line extends keyof CartLine = never>(
  fields: readonly Field[],
  lineFields?: readonly Line[],
  /** Lines without this can be left out. */
  needed?: Line,
) => LongTable<ReadSale<Field, Line>>;

/** What the sales of one day come to. */
export interface DaySales {
  day: string;
  sales: number;
  total: number;
  tax: number;
  /** Added for instalments. */
  markup: number;
}

/** What the goods sold on one day had cost. */
export interface DayCost {
  day: string;
  cost: number;
  /** Of some nobody knows it. */
  missingCost: boolean;
}

/** What was sold of one article under one code, before anything came back. */
export interface GoodsSold {
  productId: number | null;
  sku: string;
  /** The name that it was first sold under. */
  name: string;
  quantity: number;
  /** Without tax, less its share of the discounts on whole bills. */
  amount: number;
  cost: number;
  missingCost: boolean;
  /** The last day on which any was sold. */
  lastSale: string;
}

/** How a sale was paid. Several sales that were paid alike can stand here as one, with their sums. */
export interface PaidSale extends Pick<SaleOrder, "total" | "paymentMethod" | "payments"> {
  khata?: Pick<KhataSummary, "onKhata">;
  exchange?: { amount: number };
}

/** What the figures read of a sale that something came back of. */
export const RETURNED = [
  "cashier",
  "paymentMethod",
  "customerId",
  "installment",
] as const satisfies (keyof SaleOrder)[];
export const RETURNED_LINE = [
  "cartId",
  "productId",
  "sku",
  "name",
  "price",
  "cost",
] as const satisfies (keyof CartLine)[];
export type ReturnedSale = ReadSale<(typeof RETURNED)[number], (typeof RETURNED_LINE)[number]>;

/** What the figures of a period are made of. Sums come ready from whoever is quickest to make them. */
export interface FigureRecords extends ReportPeriod {
  sales: SalesReader;
  salesByDay(): readonly DaySales[];
  costByDay(): readonly DayCost[];
  /** In the order of the sales; those of one cashier alone where one is named. */
  goodsSold(cashier?: string): readonly GoodsSold[];
  paidSales(cashier?: string): readonly PaidSale[];
  /** At least those of the period. */
  returns: readonly SaleReturn[];
  /** The sale of one of these returns, however old it is. */
  saleOf(record: SaleReturn): ReturnedSale | undefined;
  expenses: readonly Expense[];
}

const DAY = /^\d{4}-\d{2}-\d{2}$/;

/** Whether nobody knows what the goods had cost. Those without a buying price have 0 for it; only a gift costs nothing. */
export const isCostUnknown = ({ cost, price }: Partial<Pick<CartLine, "cost" | "price">>): boolean =>
  cost == null || (reportNumber(cost) === 0 && reportNumber(price) !== 0);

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

export function reportInRange(day: string, { from, to }: ReportPeriod): boolean {
  return day !== "" && (!from || day >= from) && (!to || day <= to);
}

export const sumOf = <Row>(rows: readonly Row[], amount: (row: Row) => unknown): number =>
  rows.reduce((total, row) => total + reportNumber(amount(row)), 0);

/** Who made a sale. Of a return, that is whoever made its sale. */
export const cashierOf = (sale: Pick<SaleOrder, "cashier"> | undefined): string =>
  sale?.cashier?.trim() || "Unassigned";

/** The lines of a return with everything that their sale knows of them, above all what they had cost. */
export function returnedLines(record: SaleReturn, sale: ReturnedSale | undefined): ReturnLine[] {
  const sold = new Map((sale?.items ?? []).map((line) => [line.cartId, line]));
  return (record.items ?? []).map((line) => ({ ...sold.get(line.cartId), ...known(line) }));
}

const known = (line: ReturnLine): ReturnLine =>
  Object.fromEntries(Object.entries(line).filter(([, value]) => value != null)) as unknown as ReturnLine;

/** What was paid back for each line of a return, without tax: shared out by what the lines had been sold for. */
export function refundShares(record: SaleReturn, lines: readonly ReturnLine[]): (line: ReturnLine) => number {
  const worthOf = (line: ReturnLine) => reportNumber(line.price) * reportNumber(line.returnQty);
  const worth = sumOf(lines, worthOf);
  const refund = Math.max(0, reportNumber(record.refundTotal) - reportNumber(record.returnedTax));
  return (line) => (worth === 0 ? 0 : (refund * worthOf(line)) / worth);
}

type SoldLine = Pick<CartLine, "sku" | "productId">;

/**
 * Finds the article of a sale line. The code of a removed article can belong to a new one by now: of several with the
 * line's code it is the one that was sold, or else the last.
 */
export function itemFinder<Item extends { id: number; sku: string }>(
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
