/*
 * Turns the rows that mean saved variants into the records to write and the stock moves that
 * explain them. Rows without a saved variant or without a chosen change are passed over. Results
 * are kept by id, so each record and its move come out once however many rows mean it.
 */
import { roundQty } from "../../money/quantities";
import type { Piecewise } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { clampGodown } from "../godown";
import { chosenChanges } from "./changes";
import { type ImportEvent, type ImportedRows, importMove } from "./newProducts";
import type { ReadRow } from "./readRows";

/** The saved records that the rows of a file change in these fields. Where several rows mean one record, the last one decides. */
export function* updatedProducts(
  rows: readonly ReadRow[],
  stored: readonly ProductHeader[],
  replaces: ReadonlySet<string>,
  event: ImportEvent,
): Piecewise<ImportedRows> {
  const storedById = new Map(stored.map((product) => [Number(product.id), product]));
  const products = new Map<number, ProductHeader>();
  const variants = new Map<number, Variant>();
  const moves = new Map<number, ImportedRows["moves"][number]>();

  for (const row of rows) {
    yield;
    if (!row.saved) continue;
    const product = storedById.get(Number(row.saved.productId));
    const changes = chosenChanges(row, product, replaces);
    if (changes.length === 0) continue;
    const ofProduct = changes.flatMap((change) => change.product ?? []);
    if (product && ofProduct.length > 0) {
      // Starts from what earlier rows made of the product, so changes from rows of several
      // variants add up.
      products.set(product.id, changed(products.get(product.id) ?? product, ofProduct, event));
    }
    const ofVariant = changes.flatMap((change) => change.variant ?? []);
    // Starts from the saved variant instead, so a later row with changes replaces the whole result
    // of an earlier one.
    const variant = clampGodown(changed(row.saved, ofVariant, event));
    variants.set(variant.id, variant);
    const qty = roundQty(variant.stock - (row.saved.stock || 0));
    const change = { qty, type: "adjustment", reason: "Stock replaced by re-import", idEnd: "upd" } as const;
    // With 10 saved, a row saying 12 sets a move of 2; if a later row leaves 10, that move has to
    // go.
    if (qty === 0) moves.delete(variant.id);
    else moves.set(variant.id, importMove(variant, change, event));
  }
  return { products: [...products.values()], variants: [...variants.values()], moves: [...moves.values()] };
}

function changed<Row extends ProductHeader | Variant>(row: Row, changes: readonly Partial<Row>[], { at }: ImportEvent) {
  // Attributes are merged on their own, as the assignment below would put a partial set in place
  // of the whole.
  const attributes = Object.assign({}, row.attributes, ...changes.map((change) => change.attributes));
  return Object.assign({}, row, ...changes, { attributes, updatedAt: at }) as Row;
}
