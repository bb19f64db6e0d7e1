import { batchesInPack, MAKERS_CODE } from "../../../shared/catalogue/batches";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { normalizeSearch } from "../../../shared/searchText";

type Products = readonly CatalogueItem[];

/** Where in its list of items each code is found. Removed goods have none: others may have theirs by now. */
interface CodeIndex {
  products: Products;
  /** By SKU and barcode; the first item to have a code keeps it. */
  exact: ReadonlyMap<string, number>;
  /** The maker's codes: all batches of a product share one, and a phone has its IMEI. */
  makers: ReadonlyMap<string, readonly number[]>;
  /** The items of each product. */
  ofProduct: ReadonlyMap<number, readonly number[]>;
  ids: ReadonlyMap<number, number>;
}

const indexes = new WeakMap<Products, CodeIndex>();

/** The last ones, since not every screen looks codes up in the same list. */
let latest: readonly CodeIndex[] = [];
const KEPT = 3;

/**
 * The codes of a list of items. Every sale gives a new list, in which a few items have another stock: the codes are
 * read again only when one of them has changed.
 */
export function codeIndex(products: Products): CodeIndex {
  const known = indexes.get(products);
  if (known) return known;
  const before = latest.find((index) => haveSameCodes(index.products, products));
  const index = before ? { ...before, products } : readCodes(products);
  latest = [index, ...latest.filter((each) => each !== before)].slice(0, KEPT);
  indexes.set(products, index);
  return index;
}

function haveSameCodes(before: Products, now: Products): boolean {
  return (
    before.length === now.length &&
    before.every((item, place) => item === now[place] || hasSameCodes(item, now[place] as CatalogueItem))
  );
}

function hasSameCodes(before: CatalogueItem, now: CatalogueItem): boolean {
  const wasRemoved = Boolean(before.deletedAt);
  const isRemoved = Boolean(now.deletedAt);
  const keys = ["id", "headerId", "sku", "barcode", "gtin", "serial"] as const;
  return wasRemoved === isRemoved && keys.every((key) => before[key] === now[key]);
}

function readCodes(products: Products): CodeIndex {
  const exact = new Map<string, number>();
  const makers = new Map<string, number[]>();
  const ofProduct = new Map<number, number[]>();
  const ids = new Map<number, number>();
  for (const [place, { id, headerId, sku, barcode, gtin, serial, deletedAt }] of products.entries()) {
    if (deletedAt) continue;
    ids.set(id, place);
    add(ofProduct, headerId, place);
    for (const code of sku === barcode ? [sku] : [sku, barcode]) {
      const key = normalizeSearch(code);
      if (key && !exact.has(key)) exact.set(key, place);
    }
    for (const code of [gtin, serial]) {
      const key = code && normalizeSearch(code);
      if (key) add(makers, key, place);
    }
  }
  return { products, exact, makers, ofProduct, ids };
}

function add<Key>(places: Map<Key, number[]>, key: Key, place: number): void {
  const known = places.get(key);
  if (known) known.push(place);
  else places.set(key, [place]);
}

/** Whether the catalogue has a code, whatever it means. */
export function isKnownCode(products: Products, code: string): boolean {
  const index = codeIndex(products);
  return hasCode(index, asListed(index, code));
}

const hasCode = ({ exact, makers }: CodeIndex, key: string): boolean => exact.has(key) || makers.has(key);

/** So many digits a maker's code has, with the zeros before it and at least without them. */
const [MOST_DIGITS, FEWEST_DIGITS] = [14, 9];

/**
 * A code as the catalogue has it. One that isn't there may be a maker's with other zeros before it: a spreadsheet takes them
 * away, and some scanners add one.
 */
function asListed(index: CodeIndex, code: string): string {
  const key = normalizeSearch(code);
  const digits = /^\d+$/.test(key) ? key.replace(/^0+/, "") : "";
  if (hasCode(index, key) || key.length > MOST_DIGITS || digits.length < FEWEST_DIGITS) return key;
  const others = Array.from({ length: MOST_DIGITS + 1 - digits.length }, (_, zeros) => "0".repeat(zeros) + digits);
  return others.find((other) => hasCode(index, other)) ?? key;
}

/** The same for whoever compares codes himself. */
export const listedCode = (products: Products, code: string): string => asListed(codeIndex(products), code);

/** An item that was not removed, by its id. */
export const itemOfId = (products: Products, id: number | null): CatalogueItem | undefined =>
  id === null ? undefined : products[codeIndex(products).ids.get(id) ?? -1];

/** All items of a product that were not removed. */
export function itemsOfProduct(products: Products, headerId: number): CatalogueItem[] {
  return (codeIndex(products).ofProduct.get(headerId) ?? []).map((place) => products[place] as CatalogueItem);
}

/**
 * The batches that a pack with this code may be of, whether they can be sold or not. A code of this kind stands on the
 * packs of all batches, any other one is a label on a single batch.
 */
export function batchesWithCode(products: Products, code: string, onAllBatches = MAKERS_CODE): CatalogueItem[] {
  const index = codeIndex(products);
  const { exact, makers } = index;
  const key = asListed(index, code);
  const item = products[exact.get(key) ?? -1];
  if (!item) return (makers.get(key) ?? []).map((place) => products[place] as CatalogueItem);
  return onAllBatches.test(key) ? batchesInPack(item, itemsOfProduct(products, item.headerId), onAllBatches) : [item];
}
