import { Refusal } from "../../../shared/refusal";
import { sendNewProducts, withPicture } from "../../core/shopServer/catalogueEdits";
import { Unconfirmed } from "../../core/store/performEvent";
import type { PlannedProduct } from "./plannedProducts";

/** How far an import came, in rows. */
export interface ShopImportOutcome {
  imported: number;
  /** Were in the catalogue already. */
  skipped: number;
  /** What stopped it; what was imported before stays. */
  failure?: unknown;
}

/** So many products are on their way together: sales go between them, and the progress is seen. */
const PIECE = 25;

/** Sends new products to the shop server, one after another. `onProgress` hears how many rows are done. */
export async function importShopProducts(
  products: readonly PlannedProduct[],
  onProgress?: (done: number) => void,
): Promise<ShopImportOutcome> {
  const outcome: ShopImportOutcome = { imported: 0, skipped: rowsOf(products.filter(({ isKnown }) => isKnown)) };
  const left = products.filter(({ isKnown }) => !isKnown);
  try {
    while (left.length > 0) {
      const { saved, refused } = await sendPiece(left.slice(0, PIECE));
      outcome.imported += rowsOf(left.splice(0, saved));
      if (refused) {
        // The only variant turned out to be in the catalogue already.
        if (left[0]?.count !== 1 || refused.code !== "BARCODE_IN_USE") throw new Refusal(refused.error, refused.code);
        outcome.skipped += 1;
        left.shift();
      }
      onProgress?.(outcome.imported + outcome.skipped);
    }
    return outcome;
  } catch (failure) {
    return { ...outcome, failure };
  }
}

export const rowsOf = (products: readonly PlannedProduct[]): number =>
  products.reduce((sum, { count }) => sum + count, 0);

async function sendPiece(products: readonly PlannedProduct[]) {
  const edits = await Promise.all(products.map(({ command }) => withPicture(command)));
  return sendNewProducts(edits).catch((failure: unknown) => {
    // Nobody knows what arrived: the same products again are taken once.
    if (failure instanceof Unconfirmed) return sendNewProducts(edits);
    throw failure;
  });
}
