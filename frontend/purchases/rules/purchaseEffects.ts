import { clampGodown, godownOf } from "../../../shared/catalogue/godown";
import type { ListChanges } from "../../../shared/events/writes";
import { hasQuantityPrecision, roundQty } from "../../../shared/money/quantities";
import type { CashEntry } from "../../../shared/records/cash";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Variant } from "../../../shared/records/product";
import type { Purchase } from "../../../shared/records/purchase";
import type { StockMove } from "../../../shared/records/stock";
import { Refusal } from "../../../shared/refusal";
import { SUPPLIER_PAYMENT } from "../../core/providers/cashBook";

/** Goods that arrive, and those of a stored purchase that go back out: by a correction, or back to the supplier. */
type Direction = "received" | "reversed" | "returned";

const SOLD_MEANWHILE = "Not enough stock to reverse this purchase. Resolve the stock difference first.";

/** What purchases change in stock and money, as rows to write. A reversal adds opposite rows beside the first ones. */
export class PurchaseEffects {
  readonly #stored: ReadonlyMap<string, Variant>;
  readonly #stamp: string;
  readonly #changed = new Map<number, Variant>();
  readonly #moves: StockMove[] = [];
  readonly #ledger: LedgerEntry[] = [];
  readonly #cash: CashEntry[] = [];

  constructor(variants: readonly Variant[], now: Date) {
    this.#stored = new Map(variants.map((variant) => [String(variant.id), variant]));
    this.#stamp = now.toISOString();
  }

  /** Only a received purchase has touched stock and money. */
  add(purchase: Purchase, direction: Direction): void {
    if (purchase.status !== "Received") return;
    const sign = direction === "received" ? 1 : -1;
    const record = {
      date: purchase.date,
      documentId: purchase.id,
      createdAt: this.#stamp,
      updatedAt: this.#stamp,
    };
    const reason = `${sign > 0 ? "Receive" : "Reverse"} purchase ${purchase.id}`;
    for (const line of purchase.items) {
      const variant = this.#variantOf(line.productId, line.name);
      const qty = sign * line.qty;
      if (purchase.location === "godown") variant.godownStock = Math.max(0, roundQty(godownOf(variant) + qty));
      variant.stock = roundQty((variant.stock || 0) + qty);
      clampGodown(variant);
      if (sign > 0 && line.cost > 0) Object.assign(variant, { cost: line.cost, updatedAt: this.#stamp });
      this.#moves.push({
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
    this.#addMoney(purchase, direction, {
      ...record,
      id: crypto.randomUUID(),
      refNo: purchase.invoice,
      description: reason,
    });
  }

  /** What goes back to the supplier is settled on the account, also when it was paid in cash. */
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
        head: SUPPLIER_PAYMENT,
        direction: isReceived ? "out" : "in",
        method: "cash",
        amount: totalCost,
        party: supplier,
      });
    }
  }

  #variantOf(id: number | null, name: string): Variant {
    const stored = this.#stored.get(String(id));
    if (!stored) throw new Refusal(`Product ${name} needs review: catalog match missing.`);
    const variant = this.#changed.get(stored.id) ?? { ...stored };
    this.#changed.set(stored.id, variant);
    return variant;
  }

  /** The changed rows of each list. Goods that were sold meanwhile can't go back. */
  changes(): ListChanges {
    const variants = [...this.#changed.values()];
    for (const { id, sku, stock, deletedAt } of variants) {
      if (stock < 0) throw new Refusal(SOLD_MEANWHILE);
      // Nobody would see these goods again. An old purchase of them can still be corrected.
      if (deletedAt && stock > (this.#stored.get(String(id))?.stock || 0)) {
        throw new Refusal(`The item ${sku} was deleted. Take it out of this purchase or choose another one.`);
      }
      if (!hasQuantityPrecision(stock)) throw new Refusal("Purchase stock exceeds the supported quantity.");
    }
    return {
      ...(variants.length > 0 && { pos_variants: { upsert: variants } }),
      ...(this.#moves.length > 0 && { pos_stock_moves: { upsert: this.#moves, front: true } }),
      ...(this.#ledger.length > 0 && { pos_ledger_txns: { upsert: this.#ledger } }),
      ...(this.#cash.length > 0 && { pos_cash_txns: { upsert: this.#cash } }),
    };
  }
}
