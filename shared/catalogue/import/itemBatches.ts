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

/** The batches of each item. A phone has none: no other is the same. */
export class ItemBatches {
  readonly #byItem = new Map<string, Variant[]>();

  add(variant: Variant, item: string): void {
    if (!serialOf(variant)) addTo(this.#byItem, item, variant);
  }

  /** The other batches of an item that this one belongs to. Two without number and day are two articles. */
  beside(variant: Variant, item: string): Variant[] {
    const isPlain = ({ attributes }: Variant) => !OF_BATCH.some((key) => attributes?.[key]);
    const isOther = (other: Variant) => other.id !== variant.id && !(isPlain(variant) && isPlain(other));
    return serialOf(variant) ? [] : (this.#byItem.get(item) ?? []).filter(isOther);
  }
}

/** Whether the packs of a batch can have the same maker's barcode as those of another one. */
export function canShareCode(batch: Variant, other: Variant): boolean {
  const [own, code] = [batch, other].map((each) => codeLike(each, MAKERS_CODE));
  return !own || own === code;
}
