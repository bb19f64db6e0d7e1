import { isSamePack } from "../../../shared/catalogue/itemFields";
import { lowestPrice, newDiscount, type OwnOfPack, packLike, packToFill } from "../../../shared/catalogue/newPack";
import { IMEI, ON_BOXES, otherThanImei, serialOf } from "../../../shared/catalogue/oneUnit";
import { localDay } from "../../../shared/day/businessDay";
import { expiryText, isSameExpiry } from "../../../shared/day/expiry";
import type { NewVariant } from "../../../shared/events/productVariants";
import type { Variant } from "../../../shared/records/product";
import type { PurchaseLine } from "../../../shared/records/purchase";
import { Refusal } from "../../../shared/refusal";
import { normalizeSearch } from "../../../shared/searchText";
import { type CatalogueItem, newBarcode, parseSerials } from "../../catalogue";
import { howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import type { EntryLine } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";

/** What of a batch is typed; in shops without batch numbers the expiry date alone. Without either, it is the old one. */
export interface TypedBatch {
  batchNo: string;
  expiry: string;
  /** The goods can't come into a batch that there is. */
  isNeeded?: boolean;
}

/** What is typed into a line to make new variants for it: another batch, or units with numbers of their own. */
export interface TypedGoods {
  batch?: TypedBatch;
  serials?: string;
}

export const isTyped = ({ batch, serials }: TypedGoods): boolean =>
  Boolean(batch?.isNeeded || batch?.batchNo.trim() || batch?.expiry || serials !== undefined);

/** The pack that a new batch or unit for a line is like, whichever of them stands there. */
export function likeNew(
  { productId, cost }: Pick<EntryLine, "productId" | "cost">,
  goods: PurchaseGoods,
): CatalogueItem | undefined {
  const item = goods.item(productId);
  if (!item?.serial) return item && goods.toFill(item);
  // The last phone can have been a used one, which is the same product.
  return packToFill(goods.packs(item).filter((unit) => lowestPrice(unit) > cost)) ?? goods.toFill(item);
}

/** The least that the goods of a line will be sold for; nothing while their price isn't known. */
export function lowestPriceOf(line: EntryLine, goods: PurchaseGoods, day = localDay(new Date())): number {
  const item = isTyped(line) ? likeNew(line, goods) : goods.item(line.productId);
  if (!item) return 0;
  return lowestPrice(isTyped(line) ? { ...item, discount: newDiscount(item, line.batch?.expiry, day) } : item);
}

/** What a new batch or unit for a line will sell for, where those that are there sell for different prices. */
export function newPriceOf(line: EntryLine, goods: PurchaseGoods, day = localDay(new Date())): number | undefined {
  const { productId, batch, serials, isOfNewBatch } = line;
  const isToCome = isTyped(line) || serials !== undefined;
  const pack = isToCome ? likeNew(line, goods) : isOfNewBatch && goods.item(productId);
  if (!pack || goods.packs(pack).every(({ price }) => price === pack.price)) return undefined;
  return pack.price - (isToCome ? newDiscount(pack, batch?.expiry, day) : pack.discount);
}

interface Shop {
  /** All variants that there are. */
  variants: readonly Variant[];
  /** Its batches have numbers. */
  isNumbered: boolean;
  /** The phones and the like that can still come to another model, by their ids. */
  movable?: ReadonlySet<number>;
}

interface Received {
  variants: readonly NewVariant[];
  /** Phones and the like that the shop has known as another model. */
  moved?: readonly Variant[];
  /** The batch that has the typed number already. */
  known?: Variant;
  /** What has come, to be told once it is stored. */
  what: string;
}

/** The variants that a line brings by what is typed into it, each like the `source`. */
export function receivedVariants(
  { batch, serials = "", name, qty, cost }: TypedGoods & Pick<PurchaseLine, "name" | "qty" | "cost">,
  source: Variant,
  shop: Shop,
  place: number,
): Received {
  if (batch) return newBatch(batch, source, shop, { cost, sku: newBarcode(place) });
  return newUnits(parseSerials(serials), source, shop, { name, qty, cost });
}

/**
 * A pharmacy that sells phones, too, writes their IMEI where medicines have their batch number, and scans it from the box.
 * Goods with a maker's barcode are found by that: a code of its own would take a batch out of it.
 */
const isImeiOf = (number: string, { productId }: Variant, variants: readonly Variant[]): boolean =>
  IMEI.test(number) && variants.some((unit) => unit.productId === productId && hasImei(unit));

export const hasImei = ({ barcode, sku }: Pick<Variant, "barcode" | "sku">): boolean => IMEI.test(barcode || sku);

/** Another batch of the goods. Its stock comes with the purchase. */
function newBatch(
  { batchNo, expiry }: TypedBatch,
  source: Variant,
  { variants, isNumbered }: Shop,
  { cost, sku }: Pick<PurchaseLine, "cost" | "sku">,
): Received {
  const number = batchNo.trim();
  const name = isNumbered ? `Batch ${number}` : `Expiry ${expiryText(expiry)}`;
  const known = variants.find(({ productId, deletedAt, attributes }) => {
    if (deletedAt || productId !== source.productId || !isSamePack(attributes, source.attributes)) return false;
    if (!isNumbered) return expiry !== "" && isSameExpiry(attributes?.expiry_date, expiry);
    return number !== "" && normalizeSearch(attributes?.batch_no) === normalizeSearch(number);
  });
  const knownExpiry = known?.attributes?.expiry_date;
  if (known && expiry && !isSameExpiry(knownExpiry, expiry)) {
    throw new Refusal(`${name} is there already, with ${expiryText(knownExpiry)}. Correct the number or the expiry.`);
  }
  if (known) return { variants: [], known, what: name };
  if (isNumbered && !(number && expiry)) throw new Refusal("Enter the batch no and expiry");
  if (!expiry) throw new Refusal("Enter the expiry date");

  const attributes = { ...(isNumbered && { batch_no: number }), expiry_date: expiry };
  const batch = newPack(source, { sku: isImeiOf(number, source, variants) ? number : sku, cost, attributes });
  return { variants: [batch], what: `${name} added${discountText(source, batch)}` };
}

/** What the goods sell for is seldom looked at while they are received. */
function discountText({ discount }: Variant, received: Pick<Variant, "discount"> | undefined): string {
  if (!discount) return "";
  const known = `the ${rupees(discount)} discount of those`;
  return received?.discount ? `, with ${known} before` : `, without ${known} that expire`;
}

/** One variant for each serial number that the shop doesn't have. Those of deleted goods can come in again. */
function newUnits(
  serials: readonly string[],
  source: Variant,
  { variants: all, movable }: Shop,
  { name, qty, cost }: Pick<PurchaseLine, "name" | "qty" | "cost">,
): Received {
  if (serials.length === 0) throw new Refusal(`Enter the IMEI or serial number of each ${name}`);
  const variants = all.filter(({ deletedAt }) => !deletedAt);
  const moved = variants.filter((unit) => movable?.has(unit.id) && serials.includes(serialOf(unit)));
  const isMoved = (serial: string) => moved.some((unit) => serialOf(unit) === serial);
  const known = new Set(variants.flatMap(({ sku, barcode, attributes }) => [sku, barcode, attributes?.serial_imei]));
  const isPhone = [...serials, serialOf(source)].some((serial) => IMEI.test(serial));
  const isBarcode = (code: string) =>
    ON_BOXES.test(code) && (isPhone || known.has(code)) && !variants.some((unit) => serialOf(unit) === code);
  const barcode = serials.find(isBarcode);
  if (barcode) throw new Refusal(`${barcode} is the barcode of a box, not the number of one ${name}: take it out.`);
  // Whoever goes on with the quantity and the price types them here, where the last phone's number stands.
  const other = otherThanImei(serials);
  if (other) throw new Refusal(other);
  const repeated = serials.find((serial) => known.has(serial) && !isMoved(serial));
  if (variants.some((unit) => unit.stock > 0 && serialOf(unit) === repeated)) {
    throw new Refusal(`${repeated} is in stock already: take it out.`);
  }
  if (repeated) {
    throw new Refusal(
      `${repeated} is already in stock records. To receive this very one, enter its number as the item of a row.`,
    );
  }
  const twice = serials.find((serial, place) => serials.indexOf(serial) < place);
  if (twice) {
    throw new Refusal(
      `Barcode "${twice}" already belongs to "${name}". Use a different barcode. It stands here twice: remove one, or scan the other unit.`,
    );
  }
  if (qty > serials.length) {
    throw new Refusal(
      `${qty} × ${name}, but ${howMany(serials.length, "number")}: correct the numbers or the quantity.`,
    );
  }
  const units = serials
    .filter((serial) => !isMoved(serial))
    .map((serial) => newPack(source, { sku: serial, cost, attributes: { ...source.attributes, serial_imei: serial } }));
  const what = `${howMany(units.length, "unit")} added to the purchase${discountText(source, units[0])}`;
  return { variants: units, moved, what };
}

const newPack = (
  like: Variant,
  { sku, cost, attributes }: Pick<OwnOfPack, "sku" | "cost" | "attributes">,
): NewVariant => packLike(like, { sku, barcode: "", cost: cost || like.cost, attributes }, localDay(new Date()));
