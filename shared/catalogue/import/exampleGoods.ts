import type { Piecewise } from "../../piecewise";
import type { ProductHeader } from "../../records/product";
import { getBusinessType } from "../businessTypes";
import { type CatalogueItem, catalogueItem } from "../catalogueItem";
import { chosenChanges, PRICES } from "./changes";
import { newProducts } from "./newProducts";
import type { ReadRow } from "./readRows";
import { deletedGoods } from "./replacedProducts";
import { updatedProducts } from "./updatedProducts";

/** A few of a list's goods as they will be in the shop. */
export interface ExampleGoods {
  items: CatalogueItem[];
  /** Of those that the shop has, the list changes the prices alone. */
  areNew: boolean;
}

interface Shop {
  products: readonly ProductHeader[];
  businessTypeId: string | null;
  now: Date;
}

/**
 * The first, the middle and the last of the new goods of a list; where none is new, of those whose prices it changes. Whoever
 * sees them sees whether the list was understood.
 */
export function* exampleGoods(
  rows: readonly ReadRow[],
  { products, businessTypeId, now }: Shop,
): Piecewise<ExampleGoods> {
  const event = { userName: "", now, at: now.toISOString() };
  const headers = new Map(products.map((product) => [Number(product.id), product]));
  const deleted = new Set(deletedGoods(rows));
  const fresh = rows.filter((row) => !row.saved && !row.like && !row.heir && !deleted.has(row));
  const areNew = fresh.length > 0;
  const repriced: ReadRow[] = [];
  for (const row of areNew ? [] : rows) {
    yield;
    if (chosenChanges(row, headers.get(Number(row.saved?.productId)), PRICES).length > 0) repriced.push(row);
  }
  const shown = ends(areNew ? fresh : repriced);
  const made = areNew
    ? yield* newProducts(shown, { products, variants: [] }, event)
    : yield* updatedProducts(shown, products, PRICES, event);
  for (const product of made.products) headers.set(product.id, product);
  const { packName = "carton" } = getBusinessType(businessTypeId);
  const items = made.variants.flatMap((variant, place) => {
    const header = headers.get(Number(variant.productId));
    // A code that the shop makes is in no file.
    const barcode = areNew ? (shown[place]?.fields.sku ?? "") : variant.barcode;
    return header ? [{ ...catalogueItem(header, variant, { packName }), barcode }] : [];
  });
  return { items, areNew };
}

/** The first, the middle and the last one. */
const ends = (rows: readonly ReadRow[]): ReadRow[] => [
  ...new Set([rows.at(0), rows.at((rows.length - 1) / 2), rows.at(-1)].flatMap((row) => row ?? [])),
];
