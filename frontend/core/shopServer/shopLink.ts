import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import type { SaleOrder } from "../../../shared/records/sale";
import type { StorageKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import "../bridge";
import { desktopMessage } from "../desktopMessage";
import { showFailure } from "../showFailure";
import { showToast } from "../showToast";
import { refreshDataKeys } from "../store/storeClient";
import { type Timed, validDate } from "../text/recordTime";

/** What the host keeps here as copies of the shop server's records and settings. */
const MIRRORED_KEYS: readonly StorageKey[] = [
  "pos_employees",
  "pos_salary_records",
  "pos_advance_records",
  "pos_attendance_records",
  "pos_expenses",
  "pos_customers",
  "pos_ledger_txns",
  "pos_cash_txns",
  "pos_completed_orders",
  "pos_stock_moves",
  "pos_variants",
  "pos_tax_enabled",
  "pos_tax_rate",
  "pos_cashier_perms",
  "pos_returns",
  "pos_day_closes",
  "pos_business_day",
  "mc_counter_day_closes",
  "pos_cashier_sidebar",
  "pos_cashier_features",
  "pos_customer_sales_settings",
  "pos_trade_discount_enabled",
  "pos_trade_discount_mode",
];

const MOST_PAGES = 50;

/** A change for the shop server; each kind has fields of its own. */
export interface ShopAction {
  kind: string;
  [field: string]: unknown;
}

/** What the shop server answers to a change, by its kind. */
export interface ShopResult {
  order?: Timed<SaleOrder>;
  /** The saved return, which can then be read here. */
  saleReturn?: { returnId: string; orderId: string; amount: number };
  customerId?: string;
  dayClose?: DayCloseRecord;
  [field: string]: unknown;
}

interface Revised {
  revision: number;
  [setting: string]: unknown;
}

interface ShopStatus {
  /** A change of this counter whose outcome is not known: it must be recovered before the next one. */
  pending: ShopAction | null;
  taxPolicy: (Revised & { taxEnabled: boolean; taxRateBasisPoints: number }) | null;
  cashierPolicy: Revised | null;
  shopSettings: Revised | null;
  counterId: string | null;
}

export interface ShopLinkState extends ShopStatus {
  busy: boolean;
  /** The status was read, and nothing has gone wrong since. */
  checked: boolean;
  /** The shop server has more history than was loaded. */
  more: boolean;
  problem: string;
}

let lastRequest: Promise<unknown> = Promise.resolve();

/** Sends one request to the shop server; each waits for the one before it. */
function call(input: { op: string; [field: string]: unknown }): Promise<CounterAnswer> {
  const answer = lastRequest.then(() => {
    if (!window.posCounter) throw new Refusal("Shop connection unavailable.");
    return window.posCounter.customer(input);
  });
  lastRequest = answer.catch(() => undefined);
  return answer;
}

/** Like `call`, but answers the data alone and fails with the server's sentence when it refuses. */
export async function askShop<Data>(op: string, fields: Record<string, unknown> = {}): Promise<Data> {
  const answer = await call({ op, ...fields });
  if (!answer.ok) throw new Refusal(answer.error, answer.code);
  return (answer.data ?? {}) as Data;
}

const withTime = (order: SaleOrder): Timed<SaleOrder> => ({ ...order, time: validDate(order.time, order.date) });

/** Sends a change, or sends it again, and answers its result once its effects can be read here. */
async function askForChange(op: "submit" | "retry", fields?: { action: ShopAction }): Promise<ShopResult> {
  const { order, ...others } = await askShop<{ order?: SaleOrder }>(op, fields);
  await refreshDataKeys(MIRRORED_KEYS);
  return order ? { ...others, order: withTime(order) } : others;
}

/** One screen's link to the shop server: what it knows of it, and one operation at a time. */
export class ShopLink {
  #state: ShopLinkState = {
    busy: false,
    checked: false,
    more: false,
    problem: "",
    pending: null,
    taxPolicy: null,
    cashierPolicy: null,
    shopSettings: null,
    counterId: null,
  };
  readonly #listeners = new Set<() => void>();

  readonly state = (): ShopLinkState => this.#state;

  readonly subscribe = (changed: () => void): (() => void) => {
    this.#listeners.add(changed);
    return () => this.#listeners.delete(changed);
  };

  #change(change: Partial<ShopLinkState>): void {
    this.#state = { ...this.#state, ...change };
    for (const listener of this.#listeners) listener();
  }

  /** No change may be sent now. */
  get blocked(): boolean {
    const { busy, checked, pending, more } = this.#state;
    return busy || !checked || pending !== null || more;
  }

  async #readStatus(): Promise<void> {
    const status = await askShop<Partial<ShopStatus>>("status");
    this.#change({
      pending: status.pending ?? null,
      taxPolicy: status.taxPolicy ?? null,
      cashierPolicy: status.cashierPolicy ?? null,
      shopSettings: status.shopSettings ?? null,
      counterId: status.counterId ?? null,
      checked: true,
      problem: "",
    });
  }

  /** After a change, whose own outcome stands whatever becomes of this. */
  async #readStatusAgain(): Promise<void> {
    try {
      await this.#readStatus();
    } catch (error) {
      this.#change({ checked: false, problem: desktopMessage(error, "Check customer recovery.") });
    }
    this.#change({ busy: false });
  }

  /** Loads what the other counters have changed. */
  readonly refresh = async (office = false): Promise<void> => {
    if (this.#state.busy) return;
    this.#change({ busy: true });
    try {
      await this.#readStatus();
      if (!this.#state.pending) {
        await this.#loadHistory(office ? "officeRefresh" : "refresh");
        await this.#readStatus();
      }
    } catch (error) {
      this.#change({ checked: false, problem: desktopMessage(error, "Customer accounts could not refresh.") });
    }
    this.#change({ busy: false });
  };

  async #loadHistory(op: string): Promise<void> {
    let more = true;
    for (let page = 0; more && page < MOST_PAGES; page++) more = (await askShop<{ more?: boolean }>(op)).more === true;
    await refreshDataKeys(MIRRORED_KEYS);
    this.#change({ more });
  }

  readonly submit = async (action: ShopAction): Promise<ShopResult> => {
    if (this.blocked) throw new Refusal("Refresh or recover customer accounts first.");
    this.#change({ busy: true });
    try {
      return await askForChange("submit", { action });
    } finally {
      await this.#readStatusAgain();
    }
  };

  /** Sends the pending change again; the shop server applies it once. */
  readonly retry = async (recovered: (result: ShopResult) => void): Promise<void> => {
    if (this.#state.busy) return;
    this.#change({ busy: true });
    try {
      recovered(await askForChange("retry"));
      showToast.success("Customer account change recovered.");
    } catch (error) {
      showFailure(error, "Recovery could not finish.");
    }
    await this.#readStatusAgain();
  };
}

/** A sale that another counter made. */
export async function lookUpSale(invoiceId: string): Promise<Timed<SaleOrder> | null> {
  const { remoteOrder } = await askShop<{ remoteOrder?: SaleOrder | null }>("lookup", { invoiceId });
  await refreshDataKeys(["mc_remote_sales"]);
  return remoteOrder ? withTime(remoteOrder) : null;
}
