import { barcodeKey } from "../catalogue/barcodes";
import { codeLike, MAKERS_CODE } from "../catalogue/batches";
import { isSamePack } from "../catalogue/itemFields";
import { serialOf } from "../catalogue/oneUnit";
import { isSameExpiry } from "../day/expiry";
import { sameId } from "../ids";
import { isLoose, roundQty } from "../money/quantities";
import type { ProductHeader, Variant } from "../records/product";
import type { CartLine, Unstocked } from "../records/sale";
import type { ReturnLine } from "../records/saleReturn";
import { soldName } from "../sale/soldVariant";
import { normalizeSearch } from "../searchText";

/** The pack that goods of a line go back to. */
export interface PackOfLine {
  variant: Variant;
  /** Not the row that was sold: that one was deleted since. */
  isHeir: boolean;
}

/** What is known of goods whose row was deleted or is gone altogether: then their line alone tells of them. */
interface SoldArticle {
  variant?: Variant;
  name: string;
  code: string;
  batch: string;
  expiry: string;
  serial: string;
}

/** Finds where sold goods go back into stock. Of a deleted pack nobody would see them again. */
export class SoldPacks {
  readonly #variants: readonly Variant[];
  readonly #products: readonly ProductHeader[];

  constructor(variants: readonly Variant[], products: readonly ProductHeader[]) {
    this.#variants = variants;
    this.#products = products;
  }

  /** The packs that returned lines go back to, and what of them has none. Imported lines were never in the catalogue. */
  sorted(lines: readonly ReturnLine[]): { stocked: [ReturnLine, PackOfLine][]; unstocked: Unstocked[] } {
    const stocked: [ReturnLine, PackOfLine][] = [];
    const unstocked: Unstocked[] = [];
    for (const line of lines) {
      if (line.productId === null) continue;
      const pack = this.of(line);
      if (pack) stocked.push([line, pack]);
      else unstocked.push(this.unstocked(line, line.returnQty));
    }
    return { stocked, unstocked };
  }

  /** The pack that was sold, else the live one of the same article. */
  of(line: CartLine): PackOfLine | undefined {
    const sold = this.#soldPack(line);
    if (sold && this.#isLive(sold)) return { variant: sold, isHeir: false };
    const heir = this.#heirOf(this.#articleOf(line, sold));
    return heir && { variant: heir, isHeir: true };
  }

  /** What people are told of goods that have no pack any more. While the product is there, its pack is named. */
  unstocked(line: CartLine, qty: number): Unstocked {
    const { name } = this.#articleOf(line, this.#soldPack(line));
    const isSold = this.#products.some((product) => !product.deletedAt && isNamed(product, name));
    const { unit } = line;
    return { name: isSold ? soldName(line) : line.name, qty, ...(isLoose(line) && { unit, loose: true }) };
  }

  /** Lines of old bills have no product's number. */
  #soldPack({ productId, sku }: CartLine): Variant | undefined {
    if (productId === undefined) return this.#variants.find((variant) => variant.sku === sku);
    // Comparing numbers finds nearly all, in a small part of the time.
    return this.#variants.find(({ id }) => id === productId) ?? this.#variants.find(({ id }) => sameId(id, productId));
  }

  #productOf({ productId }: Variant): ProductHeader | undefined {
    return this.#products.find(({ id }) => id === productId);
  }

  #isLive(variant: Variant): boolean {
    return !variant.deletedAt && !this.#productOf(variant)?.deletedAt;
  }

  #articleOf(line: CartLine, variant: Variant | undefined): SoldArticle {
    if (!variant) {
      const { name, barcode, sku, batch = "", expiry = "", serial = "" } = line;
      return { name, code: barcode || sku, batch, expiry, serial: serial.trim() };
    }
    const { barcode, sku } = variant;
    const name = this.#productOf(variant)?.name ?? line.name;
    return { variant, name, code: barcode || sku, ...batchOf(variant), serial: serialOf(variant) };
  }

  /** What is looked up in the products comes last: there are thousands of rows. */
  #heirOf(sold: SoldArticle): Variant | undefined {
    if (sold.serial) return this.#variants.find((row) => serialOf(row) === sold.serial && this.#isLive(row));
    const ofBatch = this.#variants.filter((row) => !row.deletedAt && !serialOf(row) && isOfBatch(row, sold));
    const inProduct = ofBatch.filter((row) => isSameArticle(row, sold.variant) && this.#isLive(row));
    const code = barcodeKey(sold.code);
    const hasCode = ({ barcode, sku }: Variant) => code !== "" && [barcode, sku].map(barcodeKey).includes(code);
    const isNamesake = (row: Variant) => {
      const product = row.productId === sold.variant?.productId ? undefined : this.#productOf(row);
      return product !== undefined && !product.deletedAt && isNamed(product, sold.name);
    };
    return inProduct.find(hasCode) ?? inProduct[0] ?? ofBatch.find((row) => hasCode(row) && isNamesake(row));
  }
}

/**
 * How much of what comes back an heir takes in. A phone is one: it may have been entered again as it came back.
 */
export function takenIn({ variant, isHeir }: PackOfLine, qty: number): number {
  const isPhone = isHeir && serialOf(variant) !== "";
  return isPhone && qty > 0 ? Math.max(0, Math.min(qty, roundQty(1 - (variant.stock || 0)))) : qty;
}

const batchOf = ({ attributes }: Variant) => ({
  batch: attributes?.batch_no ?? "",
  expiry: attributes?.expiry_date ?? "",
});

function isOfBatch(variant: Variant, { batch, expiry }: SoldArticle): boolean {
  const own = batchOf(variant);
  return normalizeSearch(own.batch) === normalizeSearch(batch) && isSameExpiry(own.expiry, expiry);
}

const isNamed = (product: ProductHeader, name: string): boolean =>
  normalizeSearch(product.name) === normalizeSearch(name);

/** Of one product. Every row has a code of its own by the shop, so that only those of the maker tell two packs apart. */
function isSameArticle(variant: Variant, sold: Variant | undefined): boolean {
  if (!sold || variant.productId !== sold.productId || !isSamePack(variant.attributes, sold.attributes)) return false;
  const codes = new Set([variant, sold].flatMap((pack) => codeLike(pack, MAKERS_CODE) ?? []).map(barcodeKey));
  return codes.size < 2;
}
