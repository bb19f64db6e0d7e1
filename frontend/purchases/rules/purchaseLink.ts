import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type {
  PurchaseOperation,
  ShopPurchaseAnswer,
  ShopPurchaseRequest,
  ShopSupplierAction,
} from "../../../shared/bridge/purchaseCommands";
import type { Purchase } from "../../../shared/records/purchase";
import { Refusal } from "../../../shared/refusal";
import "../../core/bridge";
import { desktopMessage } from "../../core/desktopMessage";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { refreshDataKeys } from "../../core/store/storeClient";

/** What the host keeps here as copies of the shop server's purchases and supplier accounts. */
const MIRRORED_KEYS = [
  "pos_purchases",
  "pos_suppliers",
  "pos_stock_moves",
  "pos_ledger_txns",
  "pos_cash_txns",
  "pos_variants",
] as const;

export interface PurchaseLinkState {
  busy: boolean;
  /** The status was read, and nothing has gone wrong since. */
  checked: boolean;
  pending: ShopPurchaseAnswer["pending"];
  /** The shop server has more history than was loaded. */
  more: boolean;
  problem: string;
}

async function ask(request: ShopPurchaseRequest): Promise<ShopPurchaseAnswer> {
  if (!window.posCounter) throw new Refusal("Shop connection is unavailable.");
  const answer = (await window.posCounter.purchase(request)) as CounterAnswer<ShopPurchaseAnswer>;
  if (!answer.ok) throw new Refusal(answer.error, answer.code);
  return answer.data ?? {};
}

/** One screen's way to the purchases and supplier accounts that all counters share: one thing at a time. */
export class PurchaseLink {
  #state: PurchaseLinkState = { busy: false, checked: false, pending: null, more: false, problem: "" };
  readonly #listeners = new Set<() => void>();

  readonly state = (): PurchaseLinkState => this.#state;

  readonly subscribe = (changed: () => void): (() => void) => {
    this.#listeners.add(changed);
    return () => this.#listeners.delete(changed);
  };

  #change(change: Partial<PurchaseLinkState>): void {
    this.#state = { ...this.#state, ...change };
    for (const listener of this.#listeners) listener();
  }

  /** No change may be sent now. */
  get blocked(): boolean {
    const { busy, checked, pending, more } = this.#state;
    return busy || !checked || Boolean(pending) || more;
  }

  async #readStatus(): Promise<void> {
    const { pending = null } = await ask({ op: "status" });
    this.#change({ checked: true, pending, problem: "" });
  }

  /** After a change, whose own outcome stands whatever becomes of this. */
  async #readStatusAgain(): Promise<void> {
    try {
      await this.#readStatus();
    } catch (error) {
      const problem = desktopMessage(error, "Check shared account recovery before continuing.");
      this.#change({ checked: false, problem });
    }
    this.#change({ busy: false });
  }

  /** Loads what the other counters have changed, one portion of the history at a time. */
  readonly refresh = async (): Promise<void> => {
    if (this.#state.busy) return;
    this.#change({ busy: true });
    try {
      await this.#readStatus();
      if (!this.#state.pending) {
        const { more = false } = await ask({ op: "refresh" });
        await refreshDataKeys(MIRRORED_KEYS);
        this.#change({ more });
      }
    } catch (error) {
      this.#change({ checked: false, problem: desktopMessage(error, "Purchases could not be refreshed.") });
    }
    this.#change({ busy: false });
  };

  async #send(request: ShopPurchaseRequest): Promise<ShopPurchaseAnswer> {
    if (this.blocked) throw new Refusal("Refresh or recover shop purchases first.");
    this.#change({ busy: true });
    try {
      const answer = await ask(request);
      await refreshDataKeys(MIRRORED_KEYS);
      return answer;
    } finally {
      await this.#readStatusAgain();
    }
  }

  readonly submit = (purchase: Purchase, operation: PurchaseOperation): Promise<ShopPurchaseAnswer> =>
    this.#send({ op: "submit", purchase, operation });

  readonly supplier = (action: ShopSupplierAction): Promise<ShopPurchaseAnswer> =>
    this.#send({ op: "supplier", action });

  /** Finishes the pending change; the shop server applies it once. */
  readonly retry = async (recovered: () => void): Promise<void> => {
    if (this.#state.busy) return;
    this.#change({ busy: true });
    try {
      await ask({ op: "retry" });
      await refreshDataKeys(MIRRORED_KEYS);
      recovered();
      showToast.success("Shop account change recovered and recorded.");
    } catch (error) {
      showFailure(error, "Purchase recovery could not finish.");
    }
    await this.#readStatusAgain();
  };
}
