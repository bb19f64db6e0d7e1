/*
 * Turns one purchase into a single set of changes and hands it to one serialized write.
 * savePurchase names the four stored keys, and planPurchase works on what they hold: it throws a
 * Refusal, gives null when the stored purchase is already the same, or returns list changes and
 * whole values together. The checks come first, then the total and the number, and the effects
 * last, so a refusal leaves nothing half planned.
 */
import type { PurchaseOperation } from "../../../shared/bridge/purchaseCommands";
import type { ListChanges, WholeValues } from "../../../shared/events/writes";
import { sameId } from "../../../shared/ids";
import { isSafeMoney } from "../../../shared/money/money";
import { isValidQuantity } from "../../../shared/money/quantities";
import type { Supplier } from "../../../shared/records/party";
import type { Variant } from "../../../shared/records/product";
import type { Purchase, PurchaseLine } from "../../../shared/records/purchase";
import { Refusal } from "../../../shared/refusal";
import { stableEditJson } from "../../../shared/stableJson";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import { purchaseCost } from "./purchaseCost";
import { PurchaseEffects } from "./purchaseEffects";
import { isRunningNumber, nextNumber } from "./purchaseNumber";

/**
 * The names match the key map in savePurchase. Each may be missing: planPurchase takes a missing
 * list as empty, but passes a missing counter on to nextNumber as undefined.
 */
interface Stored {
  purchases?: readonly Purchase[];
  suppliers?: readonly Supplier[];
  variants?: readonly Variant[];
  counter?: number;
}

/**
 * Stores a purchase with all that it changes: stock, buying cost and the supplier's account or the cash book. A stored
 * one is taken back first, so that its changes come in place of what it did. `totalCost` and the number of a new purchase
 * are worked out here.
 */
export async function savePurchase(purchase: Purchase, operation: PurchaseOperation = "save"): Promise<void> {
  await withSerializedDataWrite(
    {
      purchases: "pos_purchases",
      suppliers: "pos_suppliers",
      variants: "pos_variants",
      counter: "pos_purchase_invoice_counter",
    },
    (stored) => planPurchase(stored, purchase, operation, new Date()),
  );
}

function planPurchase(
  { purchases = [], suppliers = [], variants = [], counter }: Stored,
  purchase: Purchase,
  operation: PurchaseOperation,
  now: Date,
): { changes: ListChanges; sets: WholeValues } | null {
  const before = purchases.find(({ id }) => id === purchase.id);
  if (before?.status === "Cancelled") throw new Refusal("Cancelled purchases are retained and cannot be changed.");
  // This also refuses an id that isn't stored, since the status is then undefined and not
  // "Received".
  if (operation !== "save" && before?.status !== "Received") {
    throw new Refusal("Only received purchases can be cancelled or returned.");
  }
  if (!purchase.invoice.trim() || !suppliers.some(({ id }) => sameId(id, purchase.supplierId))) {
    throw new Refusal("Select a supplier and check the purchase number.");
  }
  // The length is tested on its own because `every` is true for an empty list.
  if (purchase.items.length === 0 || !purchase.items.every(isComplete)) {
    throw new Refusal("Every line needs a catalog item, positive quantity (at most three decimals) and valid cost.");
  }
  const totalCost = purchaseCost(purchase.items);
  if (!isSafeMoney(totalCost)) throw new Refusal("Purchase total exceeds the supported amount.");

  // Only a new purchase with a running number takes the next one, worked out from the stored
  // purchases and counter instead of the number the screen sent. An edit leaves this undefined,
  // and the counter is then not written.
  const number = !before && isRunningNumber(purchase.invoice) ? nextNumber(purchases, counter) : undefined;
  // The spread comes first so that the fields below win. A stored purchase keeps its invoice
  // whatever was sent, and a cancel or a return both end as "Cancelled".
  const saved: Purchase = {
    ...purchase,
    invoice: before?.invoice ?? (number === undefined ? purchase.invoice : String(number)),
    status: operation === "save" ? purchase.status : "Cancelled",
    totalCost,
  };
  // The same again is a second press, or a try after an answer that was lost.
  if (before && stableEditJson(saved) === stableEditJson(before)) return null;

  // Both steps go into one PurchaseEffects, with the same time, and the stored purchase must be
  // added before the new one.
  const effects = new PurchaseEffects(variants, now);
  if (before) effects.add(before, operation === "return" ? "returned" : "reversed");
  effects.add(saved, "received");
  return {
    changes: { pos_purchases: { upsert: [saved], front: !before }, ...effects.changes() },
    sets: number === undefined ? {} : { pos_purchase_invoice_counter: number },
  };
}

/**
 * A cost of zero passes the comparison, while a negative one or NaN fails it.
 */
function isComplete({ productId, qty, cost }: PurchaseLine): boolean {
  return Boolean(productId) && isValidQuantity(qty, true) && cost >= 0 && isSafeMoney(cost);
}
