import type { PurchaseOperation } from "../bridge/purchaseCommands";
import { isGodownOn } from "../catalogue/godown";
import { isSameModel } from "../catalogue/oneUnit";
import { BUSINESS_DAY, businessDays } from "../day/businessDays";
import { sameId } from "../ids";
import { isSafeMoney } from "../money/money";
import { isValidQuantity } from "../money/quantities";
import type { Variant } from "../records/product";
import type { Purchase, PurchaseLine } from "../records/purchase";
import { Refusal } from "../refusal";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";
import { isValidCost, purchaseCost, withStoredCost } from "./purchaseCost";
import { PurchaseEffects } from "./purchaseEffects";
import { isRunningNumber, nextPurchaseNumber } from "./purchaseNumber";

interface PurchaseRequest {
  /** A new one has its id with the form that it is entered on. */
  purchase: Purchase;
  /** "save" when not given. */
  operation?: PurchaseOperation;
}

/** The row on the account or in the cash book that a purchase leaves when it is taken back: that happens once. */
const takenBackId = ({ id }: Purchase, operation: PurchaseOperation) => `${id}:${operation}`;

/**
 * Stores a purchase with all that it changes: stock, buying cost and the supplier's account or the cash book. A stored
 * one is taken back first, so that its changes come in place of what it did. `totalCost` and the number of a new purchase
 * are worked out here.
 */
export const savePurchase = shopEvent({
  asks: ({ purchase, operation = "save" }: PurchaseRequest) => ({
    before: ["pos_purchases", purchase.id],
    lastNumber: { lastNumberOf: "purchases" },
    suppliers: "pos_suppliers",
    variants: "pos_variants",
    rivals: { of: "pos_purchases", costing: purchase },
    counter: "pos_purchase_invoice_counter",
    godown: "godown_settings",
    debited: ["pos_ledger_txns", takenBackId(purchase, operation)],
    refunded: ["pos_cash_txns", takenBackId(purchase, operation)],
    ...BUSINESS_DAY,
  }),

  plan({ purchase, operation = "save" }, stored, now) {
    const {
      before,
      lastNumber = 0,
      suppliers = [],
      variants = [],
      rivals = [],
      counter,
      godown,
      debited,
      refunded,
      ...day
    } = stored;
    if (debited || refunded) return { answer: [] };
    const hasGodown = isGodownOn(godown);
    const number = !before && isRunningNumber(purchase.invoice) ? nextPurchaseNumber(lastNumber, counter) : undefined;
    const { location, ...entered } = purchase;
    const items = purchase.items.map(({ likeId, ...line }) => withStoredCost(line));
    const saved: Purchase = {
      ...entered,
      ...(location && hasGodown && { location }),
      invoice: before?.invoice ?? (number === undefined ? purchase.invoice : String(number)),
      status: operation === "save" ? purchase.status : "Cancelled",
      items,
      totalCost: purchaseCost(items),
    };
    // The same again is a second press, or a try after an answer that was lost. Its phones can get the right colour or memory.
    const isSaved = before && operation === "save" && stableEditJson(saved) === stableEditJson(before);
    const ofNamedModel = saved.status === "Received" ? purchase.items.filter(({ likeId }) => likeId) : [];
    if (isSaved && !ofNamedModel.some((line) => changesModel(line, variants))) return { answer: [] };

    if (before?.status === "Cancelled") throw new Refusal("Cancelled purchases are retained and cannot be changed.");
    if (operation !== "save" && before?.status !== "Received") {
      throw new Refusal("Only received purchases can be cancelled or returned.");
    }
    if (!purchase.invoice.trim() || !suppliers.some(({ id }) => sameId(id, purchase.supplierId))) {
      throw new Refusal("Select a supplier and check the purchase number.");
    }
    if (items.length === 0 || !items.every(isComplete)) {
      throw new Refusal("Every line needs a catalog item, positive quantity (at most three decimals) and valid cost.");
    }
    if (!isSafeMoney(saved.totalCost)) throw new Refusal("Purchase total exceeds the supported amount.");

    const effects = new PurchaseEffects({ variants, days: businessDays(day, now.getTime()), hasGodown, now });
    if (before && operation !== "save")
      effects.add(before, operation === "return" ? "returned" : "reversed", takenBackId(before, operation));
    else if (before && !isSaved) effects.add(before, "reversed");
    if (!isSaved) effects.add(saved, "received");
    for (const { productId, likeId } of ofNamedModel) effects.changeModel(productId, Number(likeId));
    const costs = operation === "return" ? [] : effects.setCosts({ after: saved, before, rivals });
    return {
      changes: { pos_purchases: { upsert: [saved], front: !before }, ...effects.changes() },
      sets: number === undefined ? {} : { pos_purchase_invoice_counter: number },
      answer: costs,
    };
  },

  inShop: {
    command: ({ purchase, operation = "save" }) => ({
      to: "purchase",
      request: { op: "submit", purchase, operation },
    }),
    answer: ({ costs = [] }) => costs,
  },
});

/** The purchase itself can stay the same by it: another colour has the same name, and often the same cost. */
function changesModel({ productId, likeId }: PurchaseLine, variants: readonly Variant[]): boolean {
  const like = likeId && variants.find(({ id }) => sameId(id, likeId));
  const unit = like && variants.find(({ id }) => sameId(id, productId));
  return Boolean(unit && !isSameModel(unit, like));
}

const isComplete = ({ productId, qty, cost }: PurchaseLine): boolean =>
  Boolean(productId) && isValidQuantity(qty, true) && isValidCost(cost);

/**
 * Takes a purchase whose goods have not come out of the list; a shop with several counters keeps it there as cancelled.
 * A received one is cancelled instead.
 */
export const deletePurchase = shopEvent({
  asks: ({ id }: Purchase) => ({ purchase: ["pos_purchases", id] }),

  plan({ id }, { purchase }) {
    if (!purchase) return { answer: undefined };
    if (purchase.status === "Cancelled") throw new Refusal("Cancelled purchases are retained for history.");
    if (purchase.status === "Received") {
      throw new Refusal("This purchase has been received meanwhile. Look at it again.");
    }
    return { changes: { pos_purchases: { remove: [id] } }, answer: undefined };
  },

  inShop: {
    command: (purchase) => ({ to: "purchase", request: { op: "submit", purchase, operation: "cancel" } }),
    answer: () => undefined,
  },
});
