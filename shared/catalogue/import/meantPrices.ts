import type { ImportSheet } from "../../import/importSheet";
import {
  assignColumn,
  type ColumnMapping,
  columnFor,
  type ImportField,
  isOwnName,
  SKIP,
} from "../../import/matchColumns";
import { isSheetError, readNumber, withoutPercent } from "../../import/numberText";
import { countedAs, isCartonPrice, type PriceLine, pricedAs } from "./columnWords";
import { VARIANT_ATTR } from "./productFields";

type Sheet = Pick<ImportSheet, "headers" | "rows">;
/** What stands in a column, row by row: 0 for nothing, and NaN for what is no number. */
type Figures = readonly number[];

interface PriceColumn {
  column: string;
  line: PriceLine;
  /** How many words its name has that no price has: "Freight Cost" is surer than nothing. */
  others: number;
  figures: Figures;
}

const PAID_BY_SHOP: readonly PriceLine[] = ["bought", "net", "trade", "dealer", "wholesale"];
/** What stands on the pack. */
const ON_PACK: readonly PriceLine[] = ["printed", "retail"];

/**
 * Tells what customers pay from what the shop pays, by the names of the columns, and by their figures where the names leave it
 * open.
 */
export function withMeantPrices(mapping: ColumnMapping, fields: readonly ImportField[], sheet: Sheet): ColumnMapping {
  const all = priceColumns(fields, sheet);
  const ofTrade = withWholesale(mapping, fields, all, "wholesale");
  const free = all.filter(({ column }) => [SKIP, "price", "cost"].includes(ofTrade[column] ?? SKIP));
  const price = sellingPrice(free, all);
  const reduced = price && reducedPrice(price, all, sheet);
  const others = free.filter((each) => each !== price && each !== reduced);
  const reducedCost = reducedBySupplier(others, sheet);
  const cost = reducedCost ?? (price ? costBelow(price, others) : surest(others, PAID_BY_SHOP));
  const chosen = { price, cost };
  const meant = fields.reduce((before, field) => {
    if (field.key !== "price" && field.key !== "cost") return before;
    const column = chosen[field.key]?.column ?? ownWithoutFigures(field, sheet);
    return assignColumn(before, field.key, column ?? SKIP);
  }, ofTrade);
  const counted = withCartonContents(meant, fields, all, sheet);
  // Beside "Net Rate", a dealer's price is what the shop pays, too.
  const whole = cost?.line === "bought" ? withWholesale(counted, fields, all, "dealer") : counted;
  const isOurs =
    !reducedCost &&
    isDiscountOurs(whole, { price, cost, reduced, others: all.filter((each) => each !== price) }, sheet);
  return isOurs ? whole : assignColumn(whole, "discount", SKIP);
}

/** The shop's own lists have a column of costs also where it knows none. */
const ownWithoutFigures = (field: ImportField, { headers, rows }: Sheet): string | undefined =>
  headers.find((column) => isOwnName(field, column) && !rows.some((row) => figureIn(row[column]?.trim() ?? "") > 0));

/** The columns with prices, of each line the surest first. */
function priceColumns(fields: readonly ImportField[], { headers, rows }: Sheet): PriceColumn[] {
  const figuresOf = (column: string) => figuresIn(column, rows);
  const isOwn = (column: string) =>
    fields.some((field) => (field.key === "price" || field.key === "cost") && isOwnName(field, column));
  const priced = headers
    .flatMap((column) => {
      const worded = pricedAs(column);
      return worded ? [{ column, ...worded, isOwn: isOwn(column), figures: figuresOf(column) }] : [];
    })
    .filter(({ figures }) => isMostly(figures, (figure) => (figure === 0 ? undefined : figure > 0)))
    .sort(
      (one, other) =>
        one.place - other.place ||
        Number(other.isOwn) - Number(one.isOwn) ||
        one.others - other.others ||
        sumOf(other) - sumOf(one),
    );
  const counts = headers.filter((column) => countedAs(column)).map(figuresOf);
  // Of two pieces, the sale price can well be twice the cost.
  const canAddUp = (total: PriceColumn, each: PriceColumn) =>
    each !== total && (each.line === total.line || (each.line === "plain" && PAID_BY_SHOP.includes(total.line)));
  const isTotal = (total: PriceColumn) =>
    priced.some(
      (each) => canAddUp(total, each) && counts.some((count) => isProduct(total.figures, count, each.figures)),
    );
  return priced.filter((each) => !isTotal(each));
}

const figuresIn = (column: string, rows: Sheet["rows"]): Figures =>
  rows.map((row) => figureIn(row[column]?.trim() ?? ""));

/** Whatever order they stand in, a shop sells for the higher of two prices that are called alike. */
const sumOf = ({ figures }: Pick<PriceColumn, "figures">): number =>
  figures.reduce((sum, figure) => sum + (figure || 0), 0);

/** "$2.49" and "25 KWD" can't be imported, but tell what their column is. "#N/A" and "Coming soon" tell nothing. */
function figureIn(text: string): number {
  if (!/\d/.test(text) || isSheetError(text)) return 0;
  const figure = readNumber(text);
  return Number.isNaN(figure) ? readNumber(text.replace(/^[^\d%]{1,4}|[^\d%]{1,4}$/g, "") || "?") : figure;
}

/** Of the first line that has one whose name is known whole; any other counts only where there is none. */
function surest(
  columns: readonly PriceColumn[],
  lines: readonly PriceLine[],
  fits: (column: PriceColumn) => boolean = () => true,
): PriceColumn | undefined {
  const found = lines.flatMap((line) => columns.filter((column) => column.line === line && fits(column)));
  return found.find(({ others }) => others === 0) ?? found[0];
}

/** What customers pay. Where no name says it, "Price" is what a supplier takes, unless the shop's cost has a column of its own, and is lower. */
function sellingPrice(free: readonly PriceColumn[], all: readonly PriceColumn[]): PriceColumn | undefined {
  const sold = free.filter(({ line }) => !PAID_BY_SHOP.includes(line));
  const usual = sold.filter((column) => !sold.some((other) => isNowAndThen(column, other)));
  const plain = surest(usual, ["plain"]);
  const isCost = (column: PriceColumn) => PAID_BY_SHOP.includes(column.line) && !(plain && isBelow(plain, column));
  const isOwnList = usual.length < sold.length || all.some(isCost);
  return surest(usual, [
    "sold",
    "retail",
    "own",
    ...(isOwnList ? (["plain", "printed"] as const) : (["printed", "plain"] as const)),
  ]);
}

/** What the shop pays. A cost above the price is that of a carton, and of two that are called "Price" none says that it is one. */
const costBelow = (price: PriceColumn, others: readonly PriceColumn[]): PriceColumn | undefined =>
  surest(others, PAID_BY_SHOP, (cost) => !isBelow(price, cost)) ??
  surest(others, ["plain"], (cost) => price.line !== "plain" && isBelow(cost, price));

/**
 * What the shop's own discount leaves of its price. Off the price on the pack, or off a "Rate" beside it, it is the supplier's,
 * and the rest is what the shop pays.
 */
function reducedPrice(price: PriceColumn, all: readonly PriceColumn[], sheet: Sheet) {
  if (price.line !== "sold" && all.some(({ line }) => ON_PACK.includes(line))) return undefined;
  const isReduced = (each: PriceColumn) =>
    // Where nobody gets any, they are the same.
    String(each.figures) === String(price.figures) || isLeftOf(price, each, sheet);
  // "Cost" is what it says, whatever its figures.
  return all.find((each) => each !== price && (each.line === "net" || each.line === "plain") && isReduced(each));
}

/** What the supplier's discount leaves for the shop to pay, where a list has also what it is taken off. */
const reducedBySupplier = (columns: readonly PriceColumn[], sheet: Sheet): PriceColumn | undefined =>
  columns.find(
    (each) =>
      PAID_BY_SHOP.includes(each.line) && columns.some((whole) => whole !== each && isLeftOf(whole, each, sheet)),
  );

function isLeftOf(whole: PriceColumn, left: PriceColumn, { headers, rows }: Sheet): boolean {
  const discounts = headers.filter((column) => /disc(?:ount)?(?![a-z])/i.test(column));
  return discounts.some((column) =>
    isLeft(left.figures, whole.figures, discountsIn(column, rows), [inRupees, inPercent]),
  );
}

/** Fills the wholesale price of a trade that has one. */
function withWholesale(
  mapping: ColumnMapping,
  fields: readonly ImportField[],
  columns: readonly PriceColumn[],
  line: PriceLine,
): ColumnMapping {
  const key = `${VARIANT_ATTR}wholesale_price`;
  const found = columns.find((each) => each.line === line && (mapping[each.column] ?? SKIP) === SKIP);
  const isOpen = fields.some((field) => field.key === key) && columnFor(mapping, key) === undefined;
  return found && isOpen ? assignColumn(mapping, key, found.column) : mapping;
}

/** Where so many pieces cost as much as a carton, they are what it holds, unless their column is called stock. */
function withCartonContents(
  mapping: ColumnMapping,
  fields: readonly ImportField[],
  prices: readonly PriceColumn[],
  { headers, rows }: Sheet,
): ColumnMapping {
  const stock = columnFor(mapping, "stock");
  if (stock === undefined || /stock/i.test(stock)) return mapping;
  const pieces = figuresIn(stock, rows);
  const cartons = headers.filter(isCartonPrice).map((column) => figuresIn(column, rows));
  if (!cartons.some((carton) => prices.some(({ figures }) => isProduct(carton, pieces, figures)))) return mapping;
  const contents = `${VARIANT_ATTR}carton_qty`;
  const isOpen = fields.some(({ key }) => key === contents) && columnFor(mapping, contents) === undefined;
  return { ...mapping, [stock]: isOpen ? contents : SKIP };
}

interface Chosen {
  price: PriceColumn | undefined;
  cost: PriceColumn | undefined;
  /** What a discount of the shop's own leaves of the price. */
  reduced: PriceColumn | undefined;
  /** All but the price. */
  others: readonly PriceColumn[];
}

/** Whether the shop gives the discount of a list: suppliers give one on their own prices, and it can be taken off already. */
function isDiscountOurs(mapping: ColumnMapping, { price, cost, reduced, others }: Chosen, { rows }: Sheet): boolean {
  const discount = columnFor(mapping, "discount");
  if (discount === undefined || !price) return true;
  // A net price is what customers pay.
  if (/\bnet\b/i.test(price.column)) return false;
  const off = discountsIn(discount, rows);
  // Twenty percent would come in as twenty rupees.
  if (reduced) return isLeft(reduced.figures, price.figures, off, [inRupees]);
  // The shop's own list has its costs beside them, known or not.
  const isOwnList = others.some(({ line }) => line === "bought") || (!cost && columnFor(mapping, "cost") !== undefined);
  const suppliers = ["net", "trade", "dealer", "wholesale", ...(price.line === "plain" ? [] : ["plain"])];
  const isSuppliers = !isOwnList && others.some(({ line }) => suppliers.includes(line));
  const isOff = (from: PriceColumn) => isLeft(price.figures, from.figures, off, [inRupees, inPercent]);
  return !isSuppliers && !others.some((from) => from !== cost && isOff(from));
}

const discountsIn = (column: string, rows: Sheet["rows"]): Figures =>
  rows.map((row) => readNumber(withoutPercent(row[column]?.trim() ?? "")));

type Discount = (price: number, discount: number) => number;
const inRupees: Discount = (price, discount) => price - discount;
const inPercent: Discount = (price, discount) => price * (1 - discount / 100);

/** Whether most rows say yes of those that say anything. */
function isMostly(figures: Figures, says: (figure: number, place: number) => boolean | undefined): boolean {
  const said = figures.map(says).filter((each) => each !== undefined);
  return said.filter(Boolean).length > said.length / 2;
}

const isBelow = (lower: PriceColumn, higher: PriceColumn): boolean =>
  isMostly(lower.figures, (figure, place) => {
    const other = higher.figures[place] ?? 0;
    return figure > 0 && other > 0 ? figure < other : undefined;
  });

/** Whether half of the goods have the usual price alone, and the others are cheaper for a while. */
function isNowAndThen({ line, figures }: PriceColumn, usual: PriceColumn): boolean {
  if (line !== "sold") return false;
  const priced = figures.flatMap((figure, place) => (figure !== 0 || usual.figures[place] ? [figure] : []));
  return priced.filter((figure) => figure === 0).length >= priced.length / 2;
}

/** Whether a column is the quantity times another one. */
const isProduct = (total: Figures, count: Figures, each: Figures): boolean =>
  isMostly(total, (sum, place) => {
    const [factor = 0, price = 0] = [count[place], each[place]];
    return sum > 0 && factor > 0 && factor !== 1 && price > 0 ? Math.abs(factor * price - sum) < sum / 1000 : undefined;
  });

/** Whether a price is what another one leaves after the discount: it would be taken off twice. */
const isLeft = (price: Figures, from: Figures, discount: Figures, ways: readonly Discount[]): boolean =>
  isMostly(discount, (off, place) => {
    const [whole = 0, paid = 0] = [from[place], price[place]];
    if (!(off > 0 && whole > 0 && paid > 0)) return undefined;
    return paid < whole && ways.some((way) => Math.abs(way(whole, off) - paid) < 1);
  });
