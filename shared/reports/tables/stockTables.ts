/*
 * Builds the tables of what is in stock, what it is worth, what moved, and the price list. Most
 * start from `currentItems`, which leaves out deleted products; movements look names up among all
 * products instead, so that old moves keep theirs. Low stock is judged by article, which can hold
 * several items, and not by single item.
 */
import { type Article, articlesOf, articleTitle, soldNext } from "../../catalogue/articles";
import type { CatalogueItem } from "../../catalogue/catalogueItem";
import { isSellableStatus } from "../../catalogue/isSellableStatus";
import { itemOptions, itemTitle } from "../../catalogue/itemTitle";
import { money } from "../../money/money";
import { saleUnit } from "../../money/quantities";
import type { StockMove } from "../../records/stock";
import { sumOf } from "../figures/reportRecords";
import { stockValuation } from "../figures/stockValuation";
import type { ReportData } from "../reportData";
import type { ReportFilters, Table } from "../reportFile";
import { type Columns, tableOf } from "./table";

/** The articles that the shop has now. */
const currentItems = ({ products }: ReportData, { productId }: ReportFilters): CatalogueItem[] =>
  products.filter(({ id, deletedAt }) => !deletedAt && (!productId || String(id) === productId));

/**
 * `stockValue` takes the first four columns from here by position, so a change to their number or
 * order shifts its total line too. The cost value follows the stock below zero: -2 at a cost of 50
 * gives -100, where `stockValue` shows 0.
 */
const STOCK: Columns<CatalogueItem> = [
  ["SKU", ({ sku }) => sku],
  ["Product", itemTitle],
  ["Unit", ({ unit }) => unit],
  ["Current stock", ({ stock }) => stock],
  ["Low stock limit", ({ lowStockLimit }) => lowStockLimit],
  ["Unit cost", ({ cost }) => cost],
  ["Stock cost value", ({ stock, cost }) => money(stock * cost)],
  ["Unit sale price", ({ price }) => price],
];

export const stockSummary = (data: ReportData, filters: ReportFilters): Table =>
  tableOf(STOCK, currentItems(data, filters));

/** One line for each article that has run out or is about to, with the code and the price of what is sold next. */
export function lowStock({ products, today }: ReportData, { productId }: ReportFilters): Table {
  // Stock and limit are those of the article as a whole, and a stock equal to the limit already
  // counts as low. A product filter keeps the article if any of its items belongs to that product.
  const articles = articlesOf(products, today).filter(
    ({ items, stock, lowStockLimit }) =>
      stock <= lowStockLimit && (!productId || items.some(({ id }) => String(id) === productId)),
  );
  const next = (article: Article) => soldNext(article, today);
  // The unit cost is that of the item sold next, but the value adds up the sellable items at their
  // own costs: 3 at 40 and 2 at 50 make 220, not five times one cost.
  return tableOf<Article>(
    [
      ["SKU", (article) => next(article).sku],
      ["Product", articleTitle],
      ["Unit", (article) => next(article).unit],
      ["Current stock", ({ stock }) => stock],
      ["Low stock limit", ({ lowStockLimit }) => lowStockLimit],
      ["Unit cost", (article) => next(article).cost],
      ["Stock cost value", ({ sellable }) => money(sumOf(sellable, ({ stock, cost }) => stock * cost))],
      ["Unit sale price", (article) => next(article).price],
    ],
    articles,
  );
}

/** What lies in the shop; less than nothing on hand is worth nothing. */
export function stockValue(data: ReportData, filters: ReportFilters): Table {
  const items = currentItems(data, filters);
  // The totals come from the same items as the lines, so both follow the same filter.
  const { units, cost, sale } = stockValuation(items);
  const table = tableOf<CatalogueItem>(
    [
      ...STOCK.slice(0, 4),
      ["Unit cost", (item) => item.cost],
      ["Stock cost value", (item) => money(Math.max(0, item.stock) * item.cost)],
      ["Unit sale price", (item) => item.price],
      ["Stock sale value", (item) => money(Math.max(0, item.stock) * item.price)],
    ],
    items,
  );
  // The cells of the total line go by position: units under the current stock, cost and sale under
  // the two stock values. Spreading works out all the rows at once.
  return { ...table, rows: [...table.rows, ["", "Total", "", units, "", cost, "", sale]] };
}

/**
 * Passes a missing item on as `undefined`, so that the caller can put its own text in place.
 */
const titleOf = (item: CatalogueItem | undefined) => item && itemTitle(item);

/**
 * The fields that the columns of `stockMovement` read; a new column must add its field here, since
 * `moves` is asked for these alone.
 */
const MOVED = ["date", "productId", "type", "qty", "documentId", "externalId", "reason", "user"] as const;

export function stockMovement(data: ReportData, { productId }: ReportFilters): Table {
  // What was removed since has moved all the same.
  const items = new Map(data.products.map((item) => [String(item.id), item]));
  const itemOf = (move: Pick<StockMove, "productId">) => items.get(String(move.productId));
  return tableOf(
    [
      ["Date", ({ date }) => date],
      ["Product ID", (move) => move.productId],
      ["SKU", (move) => itemOf(move)?.sku ?? ""],
      ["Product", (move) => titleOf(itemOf(move)) ?? "(removed product)"],
      ["Type", ({ type }) => type],
      ["Quantity", ({ qty }) => qty],
      ["Reference", ({ documentId, externalId }) => documentId || externalId || ""],
      ["Reason", ({ reason }) => reason ?? ""],
      ["User", ({ user }) => user ?? ""],
    ],
    data.moves(MOVED, productId),
  );
}

/** What a price list calls the unit of goods that are sold by the piece. */
const PIECE = "piece / pack";

/**
 * Also what the unit filter of the rate list is compared with, so goods without a sale unit are
 * found under the text of `PIECE`.
 */
export const rateUnit = (item: Pick<CatalogueItem, "unit" | "loose">): string => saleUnit(item) || PIECE;

export function rateList(data: ReportData, filters: ReportFilters): Table {
  const { category, brand, unit, availability } = filters;
  // An empty filter lets everything through. For availability, "in" wants a stock above 0, and any
  // other text wants 0 or less.
  const isWanted = (item: CatalogueItem) =>
    isSellableStatus(item.status) &&
    (!category || item.category === category) &&
    (!brand || item.brand === brand) &&
    (!unit || rateUnit(item) === unit) &&
    (!availability || item.stock > 0 === (availability === "in"));
  // A discount greater than the price gives a rate of 0: 500 less 50 is 450, 500 less 600 is 0.
  // Sorting in place is harmless to the shared products, as the filters have made a new array.
  return tableOf(
    [
      ["Product", ({ name }) => name],
      ["Variant / Pack", itemOptions],
      ["Barcode", ({ barcode, sku }) => barcode || sku || ""],
      ["Rate (Rs.)", ({ price, discount }) => money(Math.max(0, price - discount))],
      ["Per", rateUnit],
      ["Availability", ({ stock }) => (stock > 0 ? "In stock" : "Out of stock")],
      ["Brand", (item) => item.brand ?? ""],
    ],
    currentItems(data, filters)
      .filter(isWanted)
      .sort((a, b) => a.name.localeCompare(b.name)),
  );
}
