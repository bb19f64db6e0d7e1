import type {
  PendingStockCommand,
  ShopStockAnswer,
  ShopStockCommand,
  ShopStockRequest,
  ShopStockResult,
} from "../../../shared/bridge/stockCommands";
import { Refusal } from "../../../shared/refusal";
import "../../core/bridge";
import { desktopMessage } from "../../core/desktopMessage";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { refreshDataKeys } from "../../core/store/storeClient";

/** What a stock command changes in the copies that this PC keeps of the shared records. */
const CHANGED_KEYS = ["pos_variants", "pos_stock_moves", "pos_stock_audits", "pos_godown_moves"] as const;

export interface StockLinkState {
  busy: boolean;
  /** The status was read, and nothing has gone wrong since. */
  checked: boolean;
  pending: PendingStockCommand | null;
  problem: string;
}

async function ask(request: ShopStockRequest): Promise<ShopStockAnswer> {
  if (!window.posCounter) throw new Refusal("Shop connection is unavailable.");
  const answer = await window.posCounter.stock(request);
  if (!answer.ok) throw new Refusal(answer.error);
  return answer.data ?? {};
}

/** One screen's way to the stock that all counters share: one command at a time, and none while one is unsettled. */
export class StockLink {
  #state: StockLinkState = { busy: false, checked: false, pending: null, problem: "" };
  readonly #listeners = new Set<() => void>();

  readonly state = (): StockLinkState => this.#state;

  readonly subscribe = (changed: () => void): (() => void) => {
    this.#listeners.add(changed);
    return () => this.#listeners.delete(changed);
  };

  #change(change: Partial<StockLinkState>): void {
    this.#state = { ...this.#state, ...change };
    for (const listener of this.#listeners) listener();
  }

  get blocked(): boolean {
    const { busy, checked, pending } = this.#state;
    return busy || !checked || pending !== null;
  }

  /** Asks whether a command waits for its recovery. */
  readonly check = async (): Promise<void> => {
    try {
      const { pending = null } = await ask({ op: "status" });
      this.#change({ checked: true, pending, problem: "" });
    } catch (error) {
      this.#change({ checked: false, problem: desktopMessage(error, "Stock recovery status is unavailable.") });
    }
  };

  readonly submit = async (command: ShopStockCommand, auditId: string | null = null): Promise<ShopStockResult> => {
    if (this.blocked) throw new Refusal("Check or recover the pending stock change first.");
    this.#change({ busy: true });
    try {
      const { requestId = command.requestId, changes = [] } = await ask({ op: "submit", command, auditId });
      await refreshDataKeys(CHANGED_KEYS);
      return { requestId, changes };
    } finally {
      await this.check();
      this.#change({ busy: false });
    }
  };

  /** Finishes the pending command; the shop server applies it once. */
  readonly retry = async (recovered: () => void): Promise<void> => {
    if (this.#state.busy) return;
    this.#change({ busy: true });
    try {
      await ask({ op: "retry" });
      await refreshDataKeys(CHANGED_KEYS);
      recovered();
      showToast.success("Stock change recovered and recorded.");
    } catch (error) {
      showFailure(error, "Stock recovery could not finish.");
    }
    await this.check();
    this.#change({ busy: false });
  };
}
