import { digitsKept, isDateText, longNumber } from "../../import/madeOf";
import type { ProductHeader, Variant } from "../../records/product";
import { normalizeSearch } from "../../searchText";
import { isSameItem } from "../batches";
import { catalogueItem } from "../catalogueItem";
import { addTo } from "./addTo";
import { fitsIn, isMade, isSame } from "./fits";
import { type RowFields, VARIANT_ATTR } from "./productFields";

/** Each batch has a number of its own, and each phone. */
export const OWN_NUMBERS: readonly string[] = ["batch_no", "serial_imei"];

const textOf = ({ attributes }: Variant, key: string): string => String(attributes?.[key] ?? "").trim();

export const EXPIRY = `${VARIANT_ATTR}expiry_date`;

/** The fields in which a row has the number of a batch or a phone. */
export const ownNumbers = (fields: RowFields): readonly string[] =>
  OWN_NUMBERS.map((key) => VARIANT_ATTR + key).filter((key) => fields[key]);

/** The fields by which a row names a batch: its number, whatever day stands beside it, or without one its expiry. */
export function namedBy(fields: RowFields): readonly string[] {
  const numbers = ownNumbers(fields);
  return numbers.length > 0 ? numbers : [EXPIRY].filter((key) => fields[key]);
}

/** What a row says besides the day of a batch that it names by number; nothing where it doesn't name one so. */
export function withoutOtherDay({ [EXPIRY]: day, ...others }: RowFields): RowFields | undefined {
  return day && namedBy(others).length > 0 ? others : undefined;
}

/** Whether a row names another batch than this one, or another phone. What has no number can be any. */
export const namesOther = (variant: Variant, fields: RowFields): boolean =>
  OWN_NUMBERS.some((key) => {
    const [cell, stored] = [fields[VARIANT_ATTR + key], textOf(variant, key)];
    return Boolean(cell && stored) && !isMade(cell ?? "")(stored);
  });

/** The batches of each product, and its phones. */
export class BatchIndex {
  readonly #byProduct = new Map<number, Variant[]>();
  /** By product and own number: a mobile shop has thousands of one kind. */
  readonly #byNumber = new Map<string, Variant[]>();

  add(variant: Variant): void {
    addTo(this.#byProduct, Number(variant.productId), variant);
    for (const number of OWN_NUMBERS.map((key) => normalizeSearch(textOf(variant, key)))) {
      const kept = number ? new Set([number, ...digitsKept(number)]) : [];
      for (const each of kept) addTo(this.#byNumber, `${variant.productId} ${each}`, variant);
    }
  }

  /** Of the same item as this one, the batch whose number a row names, or without a number its expiry. */
  find(product: ProductHeader, variant: Variant, fields: RowFields): Variant | undefined {
    const named = namedBy(fields);
    if (named.length === 0) return undefined;
    const itemOf = (each: Variant) => catalogueItem(product, each, { packName: "" });
    const [number = ""] = named.map((key) => (key === EXPIRY ? "" : normalizeSearch(fields[key])));
    const likely = this.likely(variant.productId, number);
    for (const fits of [isSame, isMade]) {
      const isNamed = (each: Variant) =>
        named.every((key) => fitsIn(key, fits)(fields[key] ?? "")(textOf(each, key.slice(VARIANT_ATTR.length))));
      const found = isNamed(variant)
        ? variant
        : likely.find((each) => isNamed(each) && isSameItem(itemOf(variant), itemOf(each)));
      if (found) return found;
    }
    return undefined;
  }

  /** Those of a product that can have a number; all of them where it can have been made of many. */
  likely(productId: number, number: string): readonly Variant[] {
    // A spreadsheet program has made a date of 2-27: only a look at each one tells.
    if (!number || isDateText(number)) return this.#byProduct.get(Number(productId)) ?? [];
    const numbered = (text: string) => this.#byNumber.get(`${productId} ${text}`);
    return numbered(number) ?? numbered(longNumber(number)) ?? [];
  }
}
