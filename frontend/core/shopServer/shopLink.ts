import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { ShopAnswer, ShopCommand } from "../../../shared/bridge/shopCommands";
import type { Questions, ShopEvent } from "../../../shared/events/event";
import { Refusal } from "../../../shared/refusal";
import "../bridge";
import { desktopMessage } from "../desktopMessage";
import { showFailure } from "../showFailure";
import { showToast } from "../showToast";
import { readAnswers } from "../store/performEvent";
import { refreshDataKeys } from "../store/storeClient";
import { CatalogueEdits } from "./catalogueEdits";
import type { PendingChange, ShopSubject } from "./shopSubjects";

interface Revised {
  revision: number;
  [setting: string]: unknown;
}

/** What the shop server says of itself and of this counter. */
interface ShopStatus {
  /** A change of this counter whose outcome is not known: it must be recovered before the next one. */
  pending: PendingChange | null;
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

const UNKNOWN: ShopStatus = {
  pending: null,
  taxPolicy: null,
  cashierPolicy: null,
  shopSettings: null,
  counterId: null,
};

type Method = Exclude<ShopSubject["method"], "catalogue">;

const lastRequests = new Map<Method, Promise<unknown>>();

/** Asks the shop server; each request waits for the one before it. Fails with the server's sentence when it refuses. */
export async function askShop<Data>(method: Method, request: { op: string; [field: string]: unknown }): Promise<Data> {
  const asked = (lastRequests.get(method) ?? Promise.resolve()).then(() => {
    if (!window.posCounter) throw new Refusal("Shop connection is unavailable.");
    const ask = window.posCounter[method] as (input: object) => Promise<CounterAnswer>;
    return ask(request);
  });
  lastRequests.set(
    method,
    asked.catch(() => undefined),
  );
  const answer = await asked;
  if (!answer.ok) throw new Refusal(answer.error, answer.code);
  return (answer.data ?? {}) as Data;
}

/** One screen's link to the shop server: what it knows of it, and one change at a time. */
export class ShopLink {
  #state: ShopLinkState = { ...UNKNOWN, busy: false, checked: false, more: false, problem: "" };
  readonly #listeners = new Set<() => void>();
  readonly #catalogueEdits = new CatalogueEdits();

  constructor(readonly subject: ShopSubject) {}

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

  async #ask<Data>(op: string, fields: object = {}): Promise<Data> {
    const { method } = this.subject;
    return method === "catalogue" ? ({} as Data) : askShop<Data>(method, { op, ...fields });
  }

  async #send({ to, request }: ShopCommand): Promise<ShopAnswer> {
    if (to !== "catalogue") return askShop<ShopAnswer>(to, request);
    await this.#catalogueEdits.send(request);
    return {};
  }

  async #readStatus(): Promise<void> {
    this.#change({ ...UNKNOWN, ...(await this.#ask<Partial<ShopStatus>>("status")), checked: true, problem: "" });
  }

  /** After a change, whose own outcome stands whatever becomes of this. */
  async #readStatusAgain(): Promise<void> {
    try {
      await this.#readStatus();
    } catch (error) {
      this.#change({ checked: false, problem: desktopMessage(error, this.subject.words.statusFailed) });
    }
    this.#change({ busy: false });
  }

  /** Loads what the other counters have changed. */
  readonly refresh = async (): Promise<void> => {
    if (this.#state.busy) return;
    this.#change({ busy: true });
    try {
      await this.#readStatus();
      if (this.subject.refresh && !this.#state.pending) {
        await this.#loadHistory(this.subject.refresh);
        await this.#readStatus();
      }
    } catch (error) {
      this.#change({ checked: false, problem: desktopMessage(error, this.subject.words.refreshFailed) });
    }
    this.#change({ busy: false });
  };

  async #loadHistory(op: string): Promise<void> {
    let more = true;
    for (let page = 0; more && page < this.subject.pages; page++) {
      more = (await this.#ask<{ more?: boolean }>(op)).more === true;
    }
    await refreshDataKeys(this.subject.changes);
    this.#change({ more });
  }

  /** Sends an event to the shop server, and answers once the records here show what it did. */
  async perform<Request, Answer, Asked extends Questions>(
    event: ShopEvent<Request, Answer, Asked>,
    inShop: NonNullable<ShopEvent<Request, Answer, Asked>["inShop"]>,
    request: Request,
  ): Promise<Answer> {
    if (this.blocked) throw new Refusal(this.subject.words.blocked);
    this.#change({ busy: true });
    try {
      const command = inShop.command(request, await readAnswers(event.asks(request)));
      const answer = await this.#send(command);
      await refreshDataKeys(this.subject.changes);
      return inShop.answer(answer, request);
    } finally {
      await this.#readStatusAgain();
    }
  }

  /** Gives the pending change up, so that the counter can go on without its server. */
  readonly withdraw = async (): Promise<void> => {
    if (this.#state.busy) return;
    this.#change({ busy: true });
    try {
      await this.#ask("withdraw");
      this.#change({ pending: null });
      showToast.success("Withdrawn. It does not count, even if it has reached the shop server.");
    } catch (error) {
      showFailure(error, this.subject.words.retryFailed);
    }
    await this.#readStatusAgain();
  };

  /** Sends the pending change again; the shop server applies it once. */
  readonly retry = async (recovered: (result: ShopAnswer) => void): Promise<void> => {
    if (this.#state.busy) return;
    this.#change({ busy: true });
    try {
      const answer = await this.#ask<ShopAnswer>("retry");
      await refreshDataKeys(this.subject.changes);
      recovered(answer);
      showToast.success(this.subject.words.recovered);
    } catch (error) {
      showFailure(error, this.subject.words.retryFailed);
    }
    await this.#readStatusAgain();
  };
}
