import { digitsKept, isDateText, longNumber } from "../../import/madeOf";
import type { ProductHeader, Variant } from "../../records/product";
import { normalizeSearch } from "../../searchText";
import { isSameItem } from "../batches";
import { catalogueItem } from "../catalogueItem";
import { addTo } from "./addTo";
import { isMade } from "./fits";
import { type RowFields, VARIANT_ATTR } from "./productFields";

/** Each batch has a number of its own, and each phone. */
export const OWN_NUMBERS: readonly string[] = ["batch_no", "serial_imei"];

const textOf = ({ attributes }: Variant, key: string): string => String(attributes?.[key] ?? "").trim();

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
    const numbers = OWN_NUMBERS.filter((key) => fields[VARIANT_ATTR + key]);
    const told = numbers.length > 0 ? numbers : ["expiry_date"].filter((key) => fields[VARIANT_ATTR + key]);
    if (told.length === 0) return undefined;
    const isTold = (each: Variant) => told.every((key) => isMade(fields[VARIANT_ATTR + key] ?? "")(textOf(each, key)));
    if (isTold(variant)) return variant;
    const itemOf = (each: Variant) => catalogueItem(product, each, { packName: "" });
    const [number = ""] = numbers.map((key) => normalizeSearch(fields[VARIANT_ATTR + key]));
    return this.#likely(variant.productId, number).find(
      (each) => isTold(each) && isSameItem(itemOf(variant), itemOf(each)),
    );
  }

  #likely(productId: number, number: string): readonly Variant[] {
    // A spreadsheet program has made a date of 2-27: only a look at each one tells.
    if (!number || isDateText(number)) return this.#byProduct.get(Number(productId)) ?? [];
    const numbered = (text: string) => this.#byNumber.get(`${productId} ${text}`);
    return numbered(number) ?? numbered(longNumber(number)) ?? [];
  }
}
