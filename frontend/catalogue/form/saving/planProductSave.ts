import { localDay } from "../../../../shared/day/businessDay";
import type { ListChanges } from "../../../../shared/events/writes";
import { roundQty } from "../../../../shared/money/quantities";
import type { ProductHeader, Variant } from "../../../../shared/records/product";
import type { StockMove } from "../../../../shared/records/stock";
import { Refusal } from "../../../../shared/refusal";
import { highestId } from "../../records/highestId";
import { type HeaderFields, type VariantFields, withEdits } from "./editedRecords";

/** What somebody has made of a product on the form, beside what the form was opened with. */
export interface ProductEdit {
  /** None for a new product. */
  productId?: number;
  /** A single variant was opened: what is changed of its product is changed for this variant alone. */
  variantOnly: boolean;
  before: HeaderFields;
  header: HeaderFields;
  saved: readonly { id: number; before: Partial<Variant>; fields: VariantFields }[];
  added: readonly { key: string; stock: number; fields: VariantFields }[];
  removedIds: readonly number[];
  userName: string;
}

interface Catalogue {
  products?: readonly ProductHeader[];
  variants?: readonly Variant[];
}

/**
 * What saving the form writes, worked out from the catalogue as it is now; null when there is nothing to write. Saved
 * variants keep their stock. New ones get their opening stock together with the movement that explains it.
 */
export function planProductSave(
  { products = [], variants = [] }: Catalogue,
  edit: ProductEdit,
  now: Date,
): { changes: ListChanges } | null {
  const stamp = now.toISOString();
  const stored = products.find(({ id }) => id === edit.productId);
  if (edit.productId !== undefined && (!stored || stored.deletedAt)) {
    throw new Refusal("The product no longer exists. Reload Products and try again.");
  }
  const header = stored ? withEdits(stored, edit.before, edit.header) : edit.header;
  const ofProduct = variants.filter((variant) => stored && variant.productId === stored.id);
  const hasOthers = ofProduct.some(({ id }) => edit.saved.every((variant) => variant.id !== id));
  const isMoving = edit.variantOnly && hasOthers && header !== stored;
  const isNew = !stored || isMoving;
  const productId = isNew ? highestId(products, 1000) + 1 : stored.id;

  const changed = changedVariants(edit, ofProduct, isMoving).map((variant) => ({ ...variant, productId }));
  const removed = removedVariants(edit, ofProduct).map((variant) => ({ ...variant, deletedAt: stamp }));
  const isLeft = ({ id, deletedAt }: Variant) => !deletedAt && removed.every((variant) => variant.id !== id);
  if (stored && edit.added.length === 0 && !ofProduct.some(isLeft)) throw new Refusal(LAST_VARIANT);
  const firstId = highestId(variants, 0) + 1;
  const added = edit.added.map(
    ({ stock, fields }, place): Variant => ({
      ...fields,
      id: firstId + place,
      productId,
      stock: roundQty(stock),
      createdAt: stamp,
    }),
  );

  const written = [...changed, ...removed, ...added].map((variant) => ({ ...variant, updatedAt: stamp }));
  const moves = added.filter(({ stock }) => stock > 0).map((variant) => openingMove(variant, edit.userName, now));
  if (header === stored && written.length === 0) return null;
  const savedHeader = { ...header, id: productId, createdAt: isNew ? stamp : stored.createdAt, updatedAt: stamp };
  return {
    changes: {
      ...(header !== stored && { pos_products: { upsert: [savedHeader] } }),
      ...(written.length > 0 && { pos_variants: { upsert: written } }),
      ...(moves.length > 0 && { pos_stock_moves: { upsert: moves, front: true } }),
    },
  };
}

function changedVariants(edit: ProductEdit, ofProduct: readonly Variant[], isMoving: boolean): Variant[] {
  return edit.saved.flatMap(({ id, before, fields }) => {
    const stored = ofProduct.find((variant) => variant.id === id && !variant.deletedAt);
    if (stored) {
      const variant = withEdits(stored, before, fields);
      return isMoving || variant !== stored ? [variant] : [];
    }
    // Removed on another screen meanwhile: nothing is lost unless something was typed for it.
    if (!edit.variantOnly && withEdits(before, before, fields) === before) return [];
    throw new Refusal("A product variant changed or no longer exists. Reload Products and try again.");
  });
}

function removedVariants({ removedIds }: ProductEdit, ofProduct: readonly Variant[]): Variant[] {
  const removed = ofProduct.filter(({ id, deletedAt }) => removedIds.includes(id) && !deletedAt);
  if (removed.some(({ stock }) => stock > 0)) throw new Refusal(STOCK_LEFT);
  return removed;
}

/** An empty product could neither be sold nor found. */
export const LAST_VARIANT =
  "A product needs at least one saved variant. Delete the whole product from the Products list instead.";

/** Goods can't vanish with the variant that they belong to. */
export const STOCK_LEFT = "Adjust this variant stock to zero before removing it.";

function openingMove({ id, stock }: Variant, user: string, now: Date): StockMove {
  const stamp = now.toISOString();
  return {
    id: `SM-${now.getTime()}-new${id}`,
    date: localDay(now),
    productId: id,
    type: "opening",
    qty: stock,
    reason: "Opening stock (set when the product was created)",
    note: "",
    user,
    createdAt: stamp,
    updatedAt: stamp,
  };
}
