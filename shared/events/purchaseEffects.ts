import { clampGodown, godownOf } from "../catalogue/godown";
import { packLike } from "../catalogue/newPack";
import { isSameModel, refuseMoreUnits, serialOf } from "../catalogue/oneUnit";
import type { BusinessDays } from "../day/businessDays";
import { cashDate } from "../day/cashDate";
import { hasQuantityPrecision, roundQty } from "../money/quantities";
import { type CashEntry, SUPPLIER_PAYMENT } from "../records/cash";
import type { LedgerEntry } from "../records/ledger";
import type { Variant } from "../records/product";
import type { Purchase } from "../records/purchase";
import type { StockMove } from "../records/stock";
import { Refusal } from "../refusal";
import { costChanges, type SavedPurchase } from "./newestCosts";
import { purchaseNumber } from "./purchaseNumber";
import type { ListChanges } from "./writes";

/** Goods that arrive, and those of a stored purchase that go back out: by a correction, or back to the supplier. */
type Direction = "received" | "reversed" | "returned";

interface Shop {
  variants: readonly Variant[];
  days: BusinessDays;
  /** While it has none, everything counts for the shop. */
  hasGodown: boolean;
  now: Date;
}

const SOLD_MEANWHILE = "Not enough stock to reverse this purchase. Resolve the stock difference first.";

/** Goods that came in under a wrong date stay where they are, and the ones that were sold too. */
const BATCH_IN_PRODUCTS = " If only its batch no or expiry is wrong, correct that in Products.";

/** Their stock was written off, so that they can't be taken out any more. */
const DELETED = " It was deleted in Products: if it never came, leave its row there with a price of 0.";

/** An article whose cost a purchase has given, and that it says no more. */
export interface CostLeft {
  name: string;
  cost: number;
  /** No other purchase says what it costs. */
  isKept: boolean;
}

/** What purchases change in stock and money, as rows to write. A reversal adds opposite rows beside the first ones. */
export class PurchaseEffects {
  readonly #shop: Shop;
  readonly #stored: ReadonlyMap<string, Variant>;
  readonly #stamp: string;
  readonly #changed = new Map<number, Variant>();
  /** Of the changed variants, as they stand on the purchase. */
  readonly #names = new Map<number, string>();
  /** What comes into the godown of each variant. Only the sum of a correction says what lies there in the end. */
  readonly #intoGodown = new Map<number, number>();
  /** The newest first, as they are stored: what comes in again stands before what was taken back. */
  readonly #moves: StockMove[] = [];
  readonly #ledger: LedgerEntry[] = [];
  readonly #cash: CashEntry[] = [];

  constructor(shop: Shop) {
    this.#shop = shop;
    this.#stored = new Map(shop.variants.map((variant) => [String(variant.id), variant]));
    this.#stamp = shop.now.toISOString();
  }

  /** Only a received purchase has touched stock and money. `id` is that of its row on the account or in the cash book. */
  add(purchase: Purchase, direction: Direction, id: string = crypto.randomUUID()): void {
    if (purchase.status !== "Received") return;
    const sign = direction === "received" ? 1 : -1;
    const record = {
      // Goods go back on the day on which they leave; a mistake is put right where it was made.
      date: direction === "returned" ? this.#shop.days.today : purchase.date,
      documentId: purchase.id,
      createdAt: this.#stamp,
      updatedAt: this.#stamp,
    };
    const reason = `${sign > 0 ? "Receive" : "Reverse"} purchase ${purchaseNumber(purchase.invoice)}`;
    for (const [place, line] of purchase.items.entries()) {
      const variant = this.#variantOf(line.productId, line.name);
      const qty = sign * line.qty;
      variant.stock = roundQty((variant.stock || 0) + qty);
      if (purchase.location === "godown") {
        this.#intoGodown.set(variant.id, (this.#intoGodown.get(variant.id) ?? 0) + qty);
      }
      this.#moves.splice(place, 0, {
        ...record,
        id: crypto.randomUUID(),
        productId: variant.id,
        qty,
        type: direction === "returned" ? "purchase_return" : "purchase",
        reason,
        note: "",
        user: "",
        externalId: purchase.id,
      });
    }
    this.#addMoney(purchase, direction, { ...record, id, refNo: purchase.invoice, description: reason });
  }

  /** A phone or the like comes to the product of another row, and sells for its price. Its number and its history stay. */
  changeModel(id: number | null, likeId: number): void {
    const unit = this.#variantOf(id);
    const like = this.#stored.get(String(likeId));
    const serial = serialOf(unit);
    if (!serial || !like || like.deletedAt) throw new Refusal("This model was deleted. Choose another one.");
    // Its number was typed again among those of its model.
    if (isSameModel(unit, like)) return;
    const { cost, stock } = unit;
    const own = { sku: serial, barcode: "", cost, attributes: { serial_imei: serial } };
    const asNew = packLike(like, own, this.#shop.days.today);
    Object.assign(unit, asNew, { productId: like.productId, stock, updatedAt: this.#stamp });
  }

  /** Gives the goods their cost. Answers what a correction has taken back; what it gives stands on its form. */
  setCosts(saved: SavedPurchase): CostLeft[] {
    const left: CostLeft[] = [];
    const costNow = (productId: number | null) => this.#stored.get(String(productId))?.cost;
    for (const { productId, cost, isOwn } of costChanges(saved, { costNow, today: this.#shop.days.today })) {
      const variant = this.#variantOf(productId);
      if (cost === variant.cost) continue;
      if (cost !== undefined) Object.assign(variant, { cost, updatedAt: this.#stamp });
      const name = this.#names.get(variant.id) ?? "";
      // The cost of a phone that is gone says nothing of the next one.
      if (cost === undefined && serialOf(variant) && !variant.stock) continue;
      if (!isOwn) left.push({ name, cost: variant.cost ?? 0, isKept: cost === undefined });
    }
    return left;
  }

  /**
   * What goes back to the supplier is settled on the account, also when it was paid in cash. The cash book has the row on
   * a day whose cash is still to be counted.
   */
  #addMoney(
    { paymentMode, supplierId, supplier, totalCost }: Purchase,
    direction: Direction,
    record: Pick<LedgerEntry & CashEntry, "id" | "date" | "documentId" | "refNo" | "description">,
  ): void {
    const isReceived = direction === "received";
    if (paymentMode === "Credit" || direction === "returned") {
      this.#ledger.push({
        ...record,
        party: "supplier",
        partyId: String(supplierId),
        type: direction === "returned" ? "return" : "purchase",
        debit: isReceived ? 0 : totalCost,
        credit: isReceived ? totalCost : 0,
      });
    } else {
      this.#cash.push({
        ...record,
        date: cashDate(record.date, this.#shop.days),
        head: SUPPLIER_PAYMENT,
        direction: isReceived ? "out" : "in",
        method: "cash",
        amount: totalCost,
        party: supplier,
      });
    }
  }

  #variantOf(id: number | null, name = ""): Variant {
    const stored = this.#stored.get(String(id));
    if (!stored) throw new Refusal(`Product ${name} needs review: catalog match missing.`);
    const variant = this.#changed.get(stored.id) ?? { ...stored };
    this.#changed.set(stored.id, variant);
    if (name) this.#names.set(stored.id, name);
    return variant;
  }

  /** The changed rows of each list. Goods that were sold meanwhile can't go back. */
  changes(): ListChanges {
    const variants = [...this.#changed.values()];
    for (const variant of variants) {
      const { id, sku, stock, deletedAt, attributes } = variant;
      const before = this.#stored.get(String(id)) ?? variant;
      // Goods that were sold before anybody entered them may stand below zero, and still do so after they are entered.
      if (stock < 0 && stock < (before.stock || 0)) {
        const isBatch = attributes?.batch_no || attributes?.expiry_date;
        const name = variants.length > 1 && this.#names.get(id);
        const article = name ? ` Too few are left of ${name}.` : "";
        throw new Refusal(`${SOLD_MEANWHILE}${article}${deletedAt ? DELETED : isBatch ? BATCH_IN_PRODUCTS : ""}`);
      }
      // Nobody would see these goods again. An old purchase of them can still be corrected.
      if (deletedAt && stock > (before.stock || 0)) {
        throw new Refusal(`The item ${sku} was deleted. Take it out of this purchase or choose another one.`);
      }
      refuseMoreUnits(before, variant);
      if (!hasQuantityPrecision(stock)) throw new Refusal("Purchase stock exceeds the supported quantity.");
      const intoGodown = this.#intoGodown.get(id);
      if (intoGodown !== undefined && this.#shop.hasGodown) {
        variant.godownStock = Math.max(0, roundQty(godownOf(before) + intoGodown));
      }
      clampGodown(variant);
    }
    return {
      ...(variants.length > 0 && { pos_variants: { upsert: variants } }),
      ...(this.#moves.length > 0 && { pos_stock_moves: { upsert: this.#moves, front: true } }),
      ...(this.#ledger.length > 0 && { pos_ledger_txns: { upsert: this.#ledger } }),
      ...(this.#cash.length > 0 && { pos_cash_txns: { upsert: this.#cash } }),
    };
  }
}
