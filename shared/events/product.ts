import { inheritBarcodes } from "../catalogue/batches";
import { type HeaderFields, type VariantFields, withEdits } from "../catalogue/editedRecords";
import { highestId } from "../catalogue/highestId";
import { word } from "../catalogue/itemFields";
import { IMEI, refuseMoreUnits, serialOf } from "../catalogue/oneUnit";
import { localDay } from "../day/businessDay";
import { roundQty } from "../money/quantities";
import type { ProductHeader, Variant } from "../records/product";
import type { StockMove } from "../records/stock";
import { Refusal } from "../refusal";
import { shopEvent } from "./event";
import { productEditCommand } from "./productCommand";

/** What somebody has made of a product on the form, beside what the form was opened with. */
export interface ProductEdit {
  /** Of this attempt to save: what it adds is stored once, however often it is sent. */
  formId: string;
  /** As the form was opened with it; none for a new product. */
  product?: ProductHeader;
  /** A single variant was opened: what is changed of its product is changed for this variant alone. */
  variantOnly: boolean;
  before: HeaderFields;
  header: HeaderFields;
  saved: readonly { id: number; before: Variant; fields: VariantFields }[];
  /** The shop server, where there is one, gives a new variant the `shopId`. */
  added: readonly { shopId: string; stock: number; fields: VariantFields }[];
  removedIds: readonly number[];
  userName: string;
}

/**
 * Saves the product form. Saved variants keep their stock. New ones get their opening stock together with the movement
 * that explains it.
 */
export const saveProduct = shopEvent({
  asks: (_edit: ProductEdit) => ({ products: "pos_products", variants: "pos_variants", suppliers: "pos_suppliers" }),

  plan(edit, { products = [], variants = [] }, now) {
    const { product: opened, formId } = edit;
    // What it adds bears its mark. A list changes thousands of products, and each looks through all of them.
    const marked = edit.added.length > 0 ? variants : opened && !edit.variantOnly ? [] : products;
    if (marked.some((record) => record.formId === formId)) return { answer: undefined };
    const stamp = now.toISOString();
    const stored = products.find(({ id }) => id === opened?.id);
    if (opened && (!stored || stored.deletedAt)) {
      throw new Refusal("The product no longer exists. Reload Products and try again.");
    }
    const header = stored ? withEdits(stored, edit.before, edit.header) : edit.header;
    const ofProduct = stored ? variants.filter((variant) => variant.productId === stored.id) : [];
    const hasOthers = ofProduct.some(({ id }) => edit.saved.every((variant) => variant.id !== id));
    const isMoving = edit.variantOnly && hasOthers && header !== stored;
    const isNew = !stored || isMoving;
    const productId = isNew ? highestId(products, 1000) + 1 : stored.id;

    const byId = new Map(ofProduct.map((variant) => [variant.id, variant]));
    const changed = changedVariants(edit, ofProduct, isMoving).map((variant) => ({ ...variant, productId }));
    const removed = removedVariants(edit, ofProduct).map((variant) => ({ ...variant, deletedAt: stamp }));
    const isLeft = ({ id, deletedAt }: Variant) => !deletedAt && removed.every((variant) => variant.id !== id);
    if (stored && edit.added.length === 0 && !ofProduct.some(isLeft)) throw new Refusal(LAST_VARIANT);
    const added = newVariants(edit.added, variants, { productId, formId, createdAt: stamp });
    for (const variant of [...changed, ...added]) refuseMoreUnits(byId.get(variant.id), variant);

    const saved = new Map([...changed, ...removed, ...added].map((variant) => [variant.id, variant]));
    const numbered = [...changed, ...added].filter((unit) => serialOf(unit) !== serialOf(byId.get(unit.id)));
    const twin = twinOf(numbered, () => [...variants.filter(({ id }) => !saved.has(id)), ...saved.values()]);
    if (twin) {
      const { name } = products.find(({ id }) => id === twin.productId) ?? header;
      const unit = word("serial_imei", serialOf(twin));
      const message = `${unit} is in stock already, as "${name}". Check the number, or take it out of stock there.`;
      throw new Refusal(message, "BARCODE_IN_USE");
    }
    if (removed.length > 0) {
      const left = [...variants.map((variant) => saved.get(variant.id) ?? variant), ...added];
      for (const heir of inheritBarcodes(products, removed, left.filter(isLeft))) saved.set(heir.id, heir);
    }
    const written = [...saved.values()].map((variant) => ({ ...variant, updatedAt: stamp }));
    const moves = added.filter(({ stock }) => stock > 0).map((variant) => openingMove(variant, edit.userName, now));
    if (header === stored && written.length === 0) return { answer: undefined };
    const origin = isNew ? { formId, createdAt: stamp } : { createdAt: stored.createdAt };
    const savedHeader = { ...header, id: productId, ...origin, updatedAt: stamp };
    return {
      changes: {
        ...(header !== stored && { pos_products: { upsert: [savedHeader] } }),
        ...(written.length > 0 && { pos_variants: { upsert: written } }),
        ...(moves.length > 0 && { pos_stock_moves: { upsert: moves, front: true } }),
      },
      answer: undefined,
    };
  },

  inShop: {
    /** Against the revisions that the form was opened with. */
    command({ formId, product, before, header, saved, added, variantOnly }, { variants = [], suppliers }) {
      const opened = new Map(saved.map((variant) => [variant.id, variant.before]));
      const current = new Map(variants.map((variant) => [variant.id, variant]));
      const request = productEditCommand({
        product: product ?? null,
        header: product ? withEdits(product, before, header) : header,
        rows: [
          // The whole pack is sent, and a purchase may have changed its cost since.
          ...saved.map(({ id, before: was, fields }) => withEdits(current.get(id) ?? was, was, fields)),
          ...added.map(({ shopId, stock, fields }) => ({ ...fields, shopId, stock })),
        ],
        variants: variants.map((variant) => opened.get(variant.id) ?? variant),
        variantOnly,
        detachedId: formId,
        requestId: formId,
        suppliers,
      });
      return { to: "catalogue", request };
    },
    answer: () => undefined,
  },
});

function newVariants(
  added: ProductEdit["added"],
  variants: readonly Variant[],
  origin: Pick<Variant, "productId" | "formId" | "createdAt">,
): Variant[] {
  const firstId = highestId(variants, 0) + 1;
  return added.map(({ stock, fields }, place) => ({
    ...fields,
    id: firstId + place,
    stock: roundQty(stock),
    ...origin,
  }));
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

/** The first of two rows that have the same phone in stock, as far as one of them is `entered`. It would be sold twice. */
function twinOf(entered: readonly Variant[], all: () => readonly Variant[]): Variant | undefined {
  const isPhone = (unit: Variant) => !unit.deletedAt && unit.stock > 0 && IMEI.test(serialOf(unit));
  const numbers = new Set(entered.filter(isPhone).map(serialOf));
  if (numbers.size === 0) return undefined;
  const rows = new Map<string, Variant>();
  for (const unit of all().filter(isPhone)) {
    const serial = serialOf(unit);
    if (rows.has(serial) && numbers.has(serial)) return rows.get(serial);
    rows.set(serial, unit);
  }
  return undefined;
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
