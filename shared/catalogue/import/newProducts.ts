/*
 * Turns the rows of an import that match no saved variant into product headers, variants and
 * opening stock moves, and returns these records without storing them. The work runs as a
 * generator that pauses before each stored variant and each new row, so its caller can do other
 * things in between. Ids are counted on from the highest stored ones, and the codes of file and
 * shop are gathered before the first row gets its own. The readers of cells and the maker of stock
 * moves are exported, so that other code can read and record in the same way.
 */
import { localDay } from "../../day/businessDay";
import { readNumber } from "../../import/numberText";
import { money } from "../../money/money";
import { roundQty } from "../../money/quantities";
import type { Piecewise } from "../../piecewise";
import type { Complete } from "../../records/common";
import type { ProductHeader, ProductStatus, Variant } from "../../records/product";
import type { StockMove } from "../../records/stock";
import { Refusal } from "../../refusal";
import { barcodeKey } from "../barcodes";
import type { HeaderFields } from "../editedRecords";
import { highestId } from "../highestId";
import { isOfBatch } from "../itemFields";
import { packLike } from "../newPack";
import { generateProductBarcode, UsedCodes } from "../productCodes";
import type { RowFields } from "./productFields";
import type { ProductGroup, ReadRow } from "./readRows";

export interface ImportEvent {
  userName: string;
  now: Date;
  /** The same moment as the records keep it. */
  at: string;
}

export interface NewProductsEvent extends ImportEvent {
  /** Whether they come with nothing: what the file has of them can lie in another shop. */
  withoutStock?: boolean;
}

export interface StoredProducts {
  products: readonly ProductHeader[];
  variants: readonly Variant[];
  codesFrom?: number;
}

export interface ImportedRows {
  products: ProductHeader[];
  variants: Variant[];
  moves: StockMove[];
}

export const readMoney = (text: string | undefined): number => money(readNumber(text));
export const readQuantity = (text: string | undefined): number => roundQty(readNumber(text));
/**
 * Blank or unknown words count as Active; "Draft" in any case becomes Inactive.
 */
export const readStatus = (text: string | undefined): ProductStatus =>
  /^(?:inactive|draft)$/i.test(text ?? "") ? "Inactive" : "Active";

/** The records for the rows that the shop doesn't have yet, with the stock that they bring. */
export function* newProducts(
  rows: readonly ReadRow[],
  stored: StoredProducts,
  event: NewProductsEvent,
): Piecewise<ImportedRows> {
  const fresh = rows.filter(({ saved }) => !saved);
  // A row makes at most one product and one variant, so the number of rows is enough as the limit
  // for both counters.
  let productId = lastId(stored.products, 1000, rows.length);
  let variantId = lastId(stored.variants, 0, rows.length);
  const used = new UsedCodes(
    fresh.map(({ fields }) => barcodeKey(fields.sku)),
    stored.codesFrom,
  );
  // This has to end before the first row is handled, since codes are generated against the whole
  // set.
  for (const { sku, barcode } of stored.variants) {
    yield;
    used.add(barcodeKey(sku)).add(barcodeKey(barcode));
  }

  // Keyed by the group object itself: rows share a header only if they hold the same object, not
  // an equal one.
  const products = new Map<ProductGroup, ProductHeader>();
  const variants: Variant[] = [];
  const moves: StockMove[] = [];
  for (const { fields, attributes, group, heir, like } of fresh) {
    yield;
    const status = readStatus(fields.status);
    let product = products.get(group);
    // With a known product no header is made, and the variant joins the one that the shop has.
    const known = heir?.productId ?? group.productId;
    if (!product && known === undefined) {
      product = newProduct(++productId, fields, attributes.product, event);
      products.set(group, product);
    }
    // One variant for sale is enough for its product.
    if (product && status === "Active") product.status = status;

    // A row with an heir gets a generated code even if it brings its own, as does a row without
    // one.
    const code = (!heir && fields.sku) || generateProductBarcode({}, used);
    // Stock, status and stamps stand after the spread, so they win over whatever the pack brings
    // under these keys.
    const variant: Variant = {
      id: ++variantId,
      productId: known ?? product?.id ?? 0,
      ...newPack({ fields, attributes, like }, code, event),
      stock: event.withoutStock ? 0 : readQuantity(fields.stock),
      status,
      ...stamps(fields, event),
    };
    variants.push(variant);
    // A stock of 0 leaves no move behind.
    if (variant.stock > 0) {
      moves.push(
        importMove(variant, { qty: variant.stock, type: "opening", reason: "Opening stock (imported)" }, event),
      );
    }
  }
  return { products: [...products.values()], variants, moves };
}

/** What a row says of its pack. What it leaves out of another batch or phone is as with the one that the shop has. */
function newPack(
  { fields, attributes, like }: Pick<ReadRow, "fields" | "attributes" | "like">,
  code: string,
  { now }: ImportEvent,
) {
  const said = {
    sku: code,
    barcode: code,
    price: readMoney(fields.price),
    cost: readMoney(fields.cost),
    discount: readMoney(fields.discount),
    lowStockLimit: readQuantity(fields.lowStockLimit),
    attributes: attributes.variant,
  };
  if (!like) return said;
  const pack = packLike(like, { ...said, cost: said.cost || like.cost }, localDay(now));
  // A price of 0 counts as not given. The discount is then held against the price that results:
  // with 20 off in the shop, a new price of 50 keeps the 20, but at 15 the row's own discount
  // replaces it, even from a blank cell.
  const price = said.price || pack.price;
  // Other attributes in the file, such as a size spelled differently, are dropped here in favour
  // of the pack's.
  const ofBatch = Object.fromEntries(Object.entries(said.attributes).filter(([key]) => isOfBatch(key)));
  return {
    ...pack,
    price,
    discount: fields.discount || pack.discount > price ? said.discount : pack.discount,
    lowStockLimit: fields.lowStockLimit ? said.lowStockLimit : pack.lowStockLimit,
    // Its size is the same, in the shop's own words.
    attributes: { ...pack.attributes, ...ofBatch },
  };
}

/**
 * The header starts Inactive and takes its details from the first row of its group; the caller
 * switches it on at the first active variant.
 */
function newProduct(
  id: number,
  fields: RowFields,
  attributes: Record<string, string>,
  event: ImportEvent,
): ProductHeader {
  const header: Complete<HeaderFields> = {
    name: fields.name ?? "",
    category: fields.category ?? "",
    brand: fields.brand ?? "",
    supplierId: null,
    taxRate: null,
    image: "",
    status: "Inactive",
    description: "",
    attributes,
  };
  return { id, ...header, ...stamps(fields, event) };
}

/**
 * One import gives all its records the same importBatch, and externalId is left out entirely when
 * the row has no id.
 */
const stamps = ({ id }: RowFields, { at }: ImportEvent) => ({
  createdAt: at,
  updatedAt: at,
  importBatch: at,
  ...(id && { externalId: id }),
});

/** The id from which `more` records can be counted on. */
function lastId(records: readonly { id: unknown }[], least: number, more: number): number {
  const highest = highestId(records, least);
  // Beyond the safe integers, adding 1 can give the same number again, so two records could share
  // an id. The check comes before any record is made.
  if (!Number.isSafeInteger(highest + more)) throw new Refusal("Product IDs need review before importing.");
  return highest;
}

/** Says why a variant's stock changed with an import. */
export function importMove(
  { id }: Variant,
  { idEnd = "", ...change }: Pick<StockMove, "qty" | "type" | "reason"> & { idEnd?: string },
  { userName, now, at }: ImportEvent,
): StockMove {
  // The variant's id keeps moves of one import apart: variant 12 at millisecond 5000 gets
  // "SM-5000-12". A second move for it in the same import needs an idEnd. Note that productId
  // holds the variant's id, not its header's.
  return {
    id: `SM-${now.getTime()}-${idEnd}${id}`,
    date: localDay(now),
    productId: id,
    ...change,
    note: "",
    user: userName,
    createdAt: at,
    updatedAt: at,
  };
}
