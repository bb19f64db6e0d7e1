import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { isSellableStatus } from "../../../shared/catalogue/isSellableStatus";
import { localDay } from "../../../shared/day/businessDay";
import { normalizeSearch } from "../../../shared/searchText";
import { fefo } from "../records/fefo";

type Products = readonly CatalogueItem[];

/** Where in its list of items each code is found. */
interface CodeIndex {
  products: Products;
  /** By SKU and barcode; the first item to have a code keeps it. */
  exact: ReadonlyMap<string, number>;
  /** The maker's codes: all batches of a product share one, and a phone has its IMEI. */
  makers: ReadonlyMap<string, readonly number[]>;
}

const indexes = new WeakMap<Products, CodeIndex>();
let latest: CodeIndex | undefined;

/**
 * The codes of a list of items. Every sale gives a new list, in which a few items have another stock: the codes are
 * read again only when one of them has changed.
 */
export function codeIndex(products: Products): CodeIndex {
  const known = indexes.get(products);
  if (known) return known;
  latest = latest && haveSameCodes(latest.products, products) ? { ...latest, products } : readCodes(products);
  indexes.set(products, latest);
  return latest;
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
  const keys = ["sku", "barcode", "gtin", "serial"] as const;
  return wasRemoved === isRemoved && keys.every((key) => before[key] === now[key]);
}

function readCodes(products: Products): CodeIndex {
  const exact = new Map<string, number>();
  const makers = new Map<string, number[]>();
  for (const [place, { sku, barcode, gtin, serial, deletedAt }] of products.entries()) {
    if (deletedAt) continue;
    for (const code of sku === barcode ? [sku] : [sku, barcode]) {
      const key = normalizeSearch(code);
      if (key && !exact.has(key)) exact.set(key, place);
    }
    for (const code of [gtin, serial]) {
      const key = code && normalizeSearch(code);
      if (!key) continue;
      const goods = makers.get(key);
      if (goods) goods.push(place);
      else makers.set(key, [place]);
    }
  }
  return { products, exact, makers };
}

/**
 * The item with this SKU or barcode, whether it can be sold or not; else, of the goods with this maker's code or serial
 * number, the one to sell first.
 */
export function findByCode(products: Products, code: string): CatalogueItem | undefined {
  const { exact, makers } = codeIndex(products);
  const key = normalizeSearch(code);
  const place = exact.get(key);
  if (place !== undefined) return products[place];

  const batches = (makers.get(key) ?? []).map((each) => products[each] as CatalogueItem);
  const sellable = batches.filter(({ status }) => isSellableStatus(status));
  return fefo(sellable, localDay(new Date())) ?? firstToExpire(batches);
}

/** For the cashier to be told why none of them can be sold. */
function firstToExpire(batches: Products): CatalogueItem | undefined {
  const expiry = (item: CatalogueItem) => item.expiry ?? "";
  return batches.reduce<CatalogueItem | undefined>(
    (first, item) => (first && expiry(first) <= expiry(item) ? first : item),
    undefined,
  );
}
