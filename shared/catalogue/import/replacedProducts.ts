import { readNumber } from "../../import/numberText";
import type { Piecewise } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { serialOf } from "../oneUnit";
import { changesOf, PRICES } from "./changes";
import { isOneOfMany, itemKey } from "./itemBatches";
import { productImportFields } from "./productFields";
import type { ReadRow } from "./readRows";

/** A column of the file that says something else of the shop's goods than the shop. */
export interface ReplacingColumn {
  field: string;
  label: string;
  /** Of how many products. */
  count: number;
  /** And of how many more, if those with another name are the same all the same. */
  ofOtherNames: number;
  /** Whether it counts unless somebody says otherwise. */
  isExpected: boolean;
}

/** A code that means one article in the file and another one in the shop. */
export interface OtherName {
  code: string;
  inFile: string;
  inShop: string;
}

/** Prices that the file changes as seldom anybody means it. */
export interface OddPrices {
  count: number;
  /** The first of them. */
  name: string;
  from: number;
  to: number;
}

/** What to know before the rows of a file replace what the shop has. */
export interface ReplacedProducts {
  /** How many rows mean a variant that the shop has, or have its code. */
  count: number;
  /** Those that are expected to count come first. */
  columns: ReplacingColumn[];
  otherNames: OtherName[];
  /** How many rows name no batch that the shop has, and so bring their prices alone. */
  otherBatches: number;
  /** How many products have a discount of which the file says nothing. */
  keptDiscounts: number;
  /** Batches of the same goods in stock that no row means, and that cost something else than their row says. */
  keptBatches: number;
  /** And so many phones, of which each has its own number. */
  keptUnits: number;
  /** So far from the shop's that the file can mean a whole pack by them, or one piece of it. */
  leaps?: OddPrices;
  /** So low that the file can mean by them what the shop pays. */
  falls?: OddPrices;
  /** How many rows mean goods that were deleted, as long as the shop has others of the list. */
  deleted: number;
  /** How many of them have a stock, and how many of the other new ones. */
  deletedStock: number;
  newStock: number;
}

type KnownRow = ReadRow & { saved: Variant };

interface StoredGoods {
  products: readonly ProductHeader[];
  variants: readonly Variant[];
  businessTypeId: string | null;
}

export function* replacedProducts(
  rows: readonly ReadRow[],
  { products, variants, businessTypeId }: StoredGoods,
): Piecewise<ReplacedProducts> {
  const headers = new Map(products.map((product) => [Number(product.id), product]));
  const counts = new Map<string, Pick<ReplacingColumn, "count" | "ofOtherNames">>();
  const known: KnownRow[] = [];
  /** Phones of a model get their price by one row: nobody has entered them one by one. */
  const counted = new Set<string>();
  const isCounted = (what: string) => counted.size === counted.add(what).size;
  for (const row of rows) {
    yield;
    const { saved, isOtherName, place } = row;
    if (!saved) continue;
    if (!isOtherName) known.push({ ...row, saved });
    for (const { field } of changesOf(row, headers.get(Number(saved.productId)))) {
      if (isCounted(`${place} ${field}`)) continue;
      const ofField = counts.get(field) ?? { count: 0, ofOtherNames: 0 };
      counts.set(field, ofField);
      ofField[isOtherName ? "ofOtherNames" : "count"] += 1;
    }
  }
  const deleted = deletedGoods(rows);
  const deletedStock = stocked(deleted);
  const others = otherNames(rows, { products });
  const ofRows = [...new Map(known.map((row) => [row.place, row])).values()];
  const leaps = oddPrices(ofRows, headers, isLeap);
  const falls = oddPrices(ofRows, headers, isFall);
  const kept = yield* keptPacks(known, headers, variants);
  return {
    count: ofRows.length + others.length,
    columns: columnsOf(counts, rows, businessTypeId),
    otherNames: others,
    otherBatches: ofRows.filter((row) => row.isOtherBatch).length,
    keptDiscounts: ofRows.filter(keepsDiscount).length,
    keptBatches: kept.filter((variant) => !serialOf(variant)).length,
    keptUnits: kept.filter(serialOf).length,
    ...(leaps && { leaps }),
    ...(falls && { falls }),
    deleted: deleted.length,
    deletedStock,
    newStock: stocked(rows.filter(({ saved }) => !saved)) - deletedStock,
  };
}

/** The rows of goods that were deleted. Where the shop has nothing else of a list, that was to import it anew. */
export const deletedGoods = (rows: readonly ReadRow[]): ReadRow[] =>
  rows.some(({ saved, isOtherName }) => saved && !isOtherName) ? rows.filter(({ isDeleted }) => isDeleted) : [];

/** The rows that have nothing but the code of the shop's own articles. */
export function otherNames(
  rows: readonly ReadRow[],
  { products }: Pick<StoredGoods, "products">,
): (OtherName & Pick<ReadRow, "place">)[] {
  const others = rows.filter(({ isOtherName }) => isOtherName);
  const ids = new Set(others.map(({ saved }) => Number(saved?.productId)));
  const names = new Map(products.flatMap(({ id, name }) => (ids.has(Number(id)) ? [[Number(id), name]] : [])));
  return others.map(({ place, fields: { sku = "", name = "" }, saved }) => ({
    place,
    code: sku,
    inFile: name,
    inShop: names.get(Number(saved?.productId)) ?? "",
  }));
}

const stocked = (rows: readonly ReadRow[]): number => rows.filter(({ fields }) => readNumber(fields.stock) > 0).length;

function columnsOf(
  counts: ReadonlyMap<string, Pick<ReplacingColumn, "count" | "ofOtherNames">>,
  rows: readonly ReadRow[],
  businessTypeId: string | null,
): ReplacingColumn[] {
  const hasPrices = () => rows.some(({ fields }) => [...PRICES].some((field) => readNumber(fields[field]) > 0));
  // A godown's list has nothing to say but what lies there.
  const isOfStock = counts.size === 1 && counts.has("stock") && !hasPrices();
  const columns = productImportFields(businessTypeId).flatMap(({ key, label }) => {
    const counted = counts.get(key);
    return counted ? [{ field: key, label, ...counted, isExpected: isOfStock || PRICES.has(key) }] : [];
  });
  return columns.sort((one, other) => Number(other.isExpected) - Number(one.isExpected));
}

/** Where a list has no column for them, the shop's still come off its prices. */
const keepsDiscount = ({ saved, fields }: KnownRow): boolean =>
  saved.discount > 0 &&
  (fields.discount === "" || (fields.discount === undefined && isNewPrice(readNumber(fields.price), saved)));

const isNewPrice = (price: number, saved: Variant): boolean => price > 0 && price !== saved.price;

interface PriceChange {
  from: number;
  to: number;
  /** What the goods cost the shop from now on. */
  cost: number;
}

/** So many times the price is seldom a new one. */
const LEAP = 5;
export const isLeap = ({ from, to }: Pick<PriceChange, "from" | "to">): boolean =>
  Math.max(to / from, from / to) >= LEAP;

const isFall = (change: PriceChange): boolean => {
  const { from, to, cost } = change;
  return to < from && (to <= cost || to <= (from * 2) / 3) && !isLeap(change);
};

function oddPrices(
  known: readonly KnownRow[],
  headers: ReadonlyMap<number, ProductHeader>,
  isOdd: (change: PriceChange) => boolean,
): OddPrices | undefined {
  const odd = known.flatMap(({ saved, fields }) => {
    const [from, to] = [saved.price, readNumber(fields.price)];
    const cost = readNumber(fields.cost) || saved.cost;
    const isOne = from > 0 && to > 0 && isOdd({ from, to, cost });
    return isOne ? [{ name: headers.get(Number(saved.productId))?.name ?? "", from, to }] : [];
  });
  return odd[0] && { count: odd.length, ...odd[0] };
}

/** The batches and phones on the shelf that no row means, of goods for which the file has another price. */
function* keptPacks(
  known: readonly KnownRow[],
  headers: ReadonlyMap<number, ProductHeader>,
  variants: readonly Variant[],
): Piecewise<Variant[]> {
  const keyOf = (variant: Variant) => {
    const header = headers.get(Number(variant.productId));
    return header ? itemKey(variant, header) : "";
  };
  const meant = new Set(known.map(({ saved }) => saved.id));
  const repriced = new Set<number>();
  const prices = new Map<string, { ofBatches: Set<number>; ofOthers: Set<number> }>();
  for (const { saved, fields } of known) {
    yield;
    const price = readNumber(fields.price);
    if (!(price > 0)) continue;
    repriced.add(Number(saved.productId));
    const key = keyOf(saved);
    const ofItem = prices.get(key) ?? { ofBatches: new Set(), ofOthers: new Set() };
    prices.set(key, ofItem);
    ofItem[isOneOfMany(saved) ? "ofBatches" : "ofOthers"].add(price);
  }
  const kept: Variant[] = [];
  for (const variant of variants) {
    yield;
    const isLeft = !variant.deletedAt && variant.stock > 0 && !meant.has(variant.id);
    const ofItem = isLeft && repriced.has(Number(variant.productId)) && prices.get(keyOf(variant));
    if (!ofItem) continue;
    const others = [...ofItem.ofBatches, ...(isOneOfMany(variant) ? ofItem.ofOthers : [])];
    if (others.some((price) => price !== variant.price)) kept.push(variant);
  }
  return kept;
}
