import { serialOf } from "../../../shared/catalogue/oneUnit";
import { purchaseNumber } from "../../../shared/events/purchaseNumber";
import type { Variant } from "../../../shared/records/product";
import type { Purchase } from "../../../shared/records/purchase";
import { Refusal } from "../../../shared/refusal";
import { queryMoves, querySales } from "../../core/store/historyQueries";
import { sharedRowsAsync } from "../../core/store/storeClient";
import type { PurchaseEntry } from "./purchaseEntry";

/**
 * The phones and the like that an order has brought before, and that went out again when somebody made an order of it once
 * more. Of any other order nobody knows the numbers yet.
 */
export async function unitsOf({ id, status, items }: Purchase): Promise<ReadonlySet<number | null>> {
  if (status !== "Pending") return new Set();
  const lines = new Set(items.map(({ productId }) => productId));
  const units = (await sharedRowsAsync("pos_variants")).filter((row) => lines.has(row.id) && serialOf(row));
  const moves = units.length > 0 ? await queryMoves({ productIds: units.map((unit) => unit.id) }) : [];
  return new Set(moves.flatMap(({ documentId, productId }) => (documentId === id ? productId : [])));
}

/**
 * The phones and the like with these numbers that can come to the model that somebody names: those of the purchase itself,
 * and those that went out with theirs. One that was sold comes back as what it was, and one that stands in another purchase
 * is set right there: it would be paid for twice.
 */
export async function movableUnits(
  numbers: readonly string[],
  variants: readonly Variant[],
  { items }: PurchaseEntry,
): Promise<ReadonlySet<number>> {
  if (numbers.length === 0) return new Set();
  const wanted = new Set(numbers);
  const own = new Set(items.flatMap(({ isStored, productId }) => (isStored && productId) || []));
  const others = variants.filter((unit) => !unit.deletedAt && wanted.has(serialOf(unit)) && !own.has(unit.id));
  if (others.length === 0) return own;
  const sales = await querySales({ productIds: others.map(({ id }) => id) });
  const sold = new Set(sales.flatMap((bill) => bill.items.map(({ productId }) => productId)));
  const unsold = others.filter(({ id }) => !sold.has(id));
  const received = (await sharedRowsAsync("pos_purchases")).filter(({ status }) => status === "Received");
  for (const unit of unsold) {
    const purchase = received.find((each) => each.items.some(({ productId }) => productId === unit.id));
    if (!purchase) continue;
    const number = purchaseNumber(purchase.invoice);
    throw new Refusal(
      `${serialOf(unit)} has come with purchase # ${number}: take it out here. If its model is wrong, choose the right one there.`,
    );
  }
  return new Set([...own, ...unsold.filter(({ stock }) => !(stock > 0)).map(({ id }) => id)]);
}
