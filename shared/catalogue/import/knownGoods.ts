import type { Piecewise } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { barcodeKey } from "../barcodes";
import { MAKERS_CODE } from "../batches";
import { serialOf } from "../oneUnit";
import { namedBy, namesOther } from "./batchIndex";
import { type RowMeaning, SavedProducts } from "./existingProducts";
import type { RowFields } from "./productFields";

/** What a row means of what the shop has, and of what it had. */
export interface GoodsMeaning extends RowMeaning {
  /** Whether it names no batch or phone that the shop has: of the saved one it knows the prices alone. */
  isOtherBatch?: boolean;
  /** The other batches that it can mean as well, by the barcode that stands on the packs of all. */
  sharing?: readonly Variant[];
  /** A phone that came in the same kind of box as the new one that it brings. */
  boxedLike?: Variant;
  /** Whether it means goods that were deleted. */
  isDeleted?: boolean;
  /** The batch that is still there and has the barcode of the deleted one now. */
  heir?: Variant;
}

/** All that the rows of a spreadsheet can mean. */
export class KnownGoods {
  private constructor(
    readonly present: SavedProducts,
    readonly deleted: SavedProducts,
  ) {}

  static *of(
    products: readonly ProductHeader[],
    variants: readonly Variant[],
    businessTypeId: string | null,
  ): Piecewise<KnownGoods> {
    const isPresent = (row: ProductHeader | Variant) => !row.deletedAt;
    const [known, all] = [products.filter(Boolean), variants.filter(Boolean)];
    return new KnownGoods(
      yield* SavedProducts.of(known.filter(isPresent), all.filter(isPresent), businessTypeId),
      yield* SavedProducts.of(
        known,
        all.filter((variant) => !isPresent(variant)),
        businessTypeId,
      ),
    );
  }

  /** All batches of an item have the same barcode on their packs: a row means the one whose number it names. */
  meaningOf(fields: RowFields): GoodsMeaning {
    const meaning = this.present.meaningOf(fields);
    const { saved, isOtherName, isAnyBatch, doubt } = meaning;
    if (doubt || isOtherName) return meaning;
    if (!saved) return this.deleted.has(fields) ? { isDeleted: true } : meaning;
    // Damaged data can have a variant without its product.
    if (!this.present.productOf(saved)) return meaning;
    const named = this.present.batchOf(saved, fields);
    if (named) return { ...meaning, saved: named, ...(isAnyBatch && { isOtherBatch: true }) };
    const isOtherBatch = namesOther(saved, fields);
    if (this.deleted.batchOf(saved, fields) || (isOtherBatch && this.deleted.has(fields))) {
      return { isDeleted: true, heir: saved };
    }
    // All phones of a kind have one barcode on their boxes. The shop's own list brings none, whatever was changed in it.
    if (isOtherBatch && serialOf(saved) && MAKERS_CODE.test(barcodeKey(fields.sku)) && !fields.productGroup) {
      return { boxedLike: saved };
    }
    const known = isOtherBatch || isAnyBatch ? { ...meaning, isOtherBatch: true } : meaning;
    const isOpen = isOtherBatch || namedBy(fields).length === 0;
    const sharing = isOpen ? this.present.sharingCode(saved, fields) : [];
    return sharing.length > 0 ? { ...known, sharing } : known;
  }
}
