import { afterGap } from "../../../shared/sale/invoiceNumber";
import type { LostRecord } from "../../../shared/shopServer/restoredShop";
import type { ShopStore } from "../database/shopStore";
import type { StoreTurn } from "../database/storeTurn";
import {
  FIRST,
  invoicePrefix,
  lastStoredInvoice,
  MOVED_FROM,
  NUMBERS_FROM,
  notedFor,
  OF_FIRST,
} from "./invoiceNumbers";
import { MAIN_COUNTER, type Registration } from "./shopCounters";

/** The highest bill number that each counter may have given. */
export class LastInvoices {
  readonly #store: Pick<ShopStore, "query" | "value">;
  /** By the beginning of the counter's numbers. */
  readonly #known = new Map<string, number>();

  constructor(store: Pick<ShopStore, "query" | "value">) {
    this.#store = store;
  }

  forget(): void {
    this.#known.clear();
  }

  async of(registration: Pick<Registration, "id" | "isServer" | "series">): Promise<number> {
    const prefix = invoicePrefix(registration);
    const known = this.#known.get(prefix);
    if (known !== undefined) return known;
    const notes = [NUMBERS_FROM, MOVED_FROM].map((key) => this.#store.value(key)?.text);
    const last = Math.max(await lastStoredInvoice(this.#store, prefix), notedFor(registration, notes));
    this.#known.set(prefix, last);
    return last;
  }

  /** Of the first series, whoever goes on with it. */
  ofFirst = (): Promise<number> => this.of(FIRST);

  /**
   * Counters still have bills that the shop lacks, as of a server PC that had it meanwhile: they are on paper. The shop's own
   * numbers may not come to theirs later.
   */
  async goBehind(turn: StoreTurn, lost: readonly LostRecord[]): Promise<void> {
    const ofFirst = new RegExp(OF_FIRST);
    const bills = lost.filter(({ list, id }) => list === "pos_completed_orders" && ofFirst.test(id));
    const last = Math.max(0, ...bills.map(({ id }) => Number(/\d+$/.exec(id))));
    if (last <= (await this.ofFirst())) return;
    const from = JSON.parse(turn.value(NUMBERS_FROM)?.text ?? "{}") as Record<string, number>;
    const [prefix, number] = [invoicePrefix(FIRST), afterGap(last, 0)];
    turn.setValue(NUMBERS_FROM, JSON.stringify({ ...from, [prefix]: number }), MAIN_COUNTER);
    this.#known.set(prefix, number);
  }

  /** A bill has come, perhaps with a higher number than those before. */
  note(registration: Registration, id: string): void {
    const number = Number(/(\d{1,15})$/.exec(id)?.[1] ?? 0);
    const prefix = invoicePrefix(registration);
    const known = this.#known.get(prefix);
    if (known !== undefined && id.startsWith(prefix) && number > known) this.#known.set(prefix, number);
  }
}
