import type { ProductHeader, Variant } from "../../records/product";
import { stableEditJson } from "../../stableJson";
import { codeLike, MAKERS_CODE } from "../batches";
import { isOfBatch, OF_BATCH } from "../itemFields";
import { serialOf } from "../oneUnit";
import { withPlainSize } from "../sizes";
import { addTo } from "./addTo";

/** The same for all batches and single units of an item. */
export const itemKey = (variant: Variant, product: ProductHeader): string => {
  const attributes = Object.entries(withPlainSize(variant.attributes, product.attributes?.unit));
  const ofItem = attributes.filter(([name, value]) => value && !isOfBatch(name));
  return stableEditJson([variant.productId, Boolean(serialOf(variant)), Object.fromEntries(ofItem)]);
};

/** Whether a variant is a batch or a phone of its item. Two without number and day are two articles. */
export const isOneOfMany = (variant: Variant): boolean =>
  serialOf(variant) !== "" || OF_BATCH.some((key) => variant.attributes?.[key]);

/** The batches of each item. A phone has none: no other is the same. */
export class ItemBatches {
  readonly #byItem = new Map<string, Variant[]>();

  add(variant: Variant, item: string): void {
    if (!serialOf(variant)) addTo(this.#byItem, item, variant);
  }

  /** The other batches of an item that this one belongs to. */
  beside(variant: Variant, item: string): Variant[] {
    const isOther = (other: Variant) => other.id !== variant.id && (isOneOfMany(variant) || isOneOfMany(other));
    return serialOf(variant) ? [] : (this.#byItem.get(item) ?? []).filter(isOther);
  }
}

/** Whether the packs of a batch can have the same maker's barcode as those of another one. */
export function canShareCode(batch: Variant, other: Variant): boolean {
  const [own, code] = [batch, other].map((each) => codeLike(each, MAKERS_CODE));
  return !own || own === code;
}
