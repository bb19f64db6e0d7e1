import type { ShopStore } from "../database/shopStore";
import { invoicePrefix, lastStoredInvoice, MOVED_FROM, NUMBERS_FROM } from "./invoiceNumbers";
import type { Registration } from "./shopCounters";

/** The highest bill number that each counter may have given. */
export class LastInvoices {
  readonly #store: Pick<ShopStore, "query" | "value">;
  /** By the counter's registration. */
  readonly #known = new Map<string, number>();

  constructor(store: Pick<ShopStore, "query" | "value">) {
    this.#store = store;
  }

  forget(): void {
    this.#known.clear();
  }

  async of(registration: Registration): Promise<number> {
    const known = this.#known.get(registration.id);
    if (known !== undefined) return known;
    const prefix = invoicePrefix(registration);
    const stored = await lastStoredInvoice(this.#store, prefix);
    const gaps = [NUMBERS_FROM, MOVED_FROM].flatMap((key) => {
      const from = JSON.parse(this.#store.value(key)?.text ?? "{}") as Record<string, number>;
      return [from[registration.id] ?? 0, from[prefix] ?? 0];
    });
    const last = Math.max(stored, ...gaps);
    this.#known.set(registration.id, last);
    return last;
  }

  /** A bill has come, perhaps with a higher number than those before. */
  note(registration: Registration, id: string): void {
    const number = Number(/(\d{1,15})$/.exec(id)?.[1] ?? 0);
    const known = this.#known.get(registration.id);
    if (known !== undefined && id.startsWith(invoicePrefix(registration)) && number > known) {
      this.#known.set(registration.id, number);
    }
  }
}
