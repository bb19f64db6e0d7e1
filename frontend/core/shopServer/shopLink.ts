import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import { isUnderWay, NEEDS_RECOVERY, type ShopAnswer, type ShopCommand } from "../../../shared/bridge/shopCommands";
import type { Questions, ShopEvent } from "../../../shared/events/event";
import { Refusal } from "../../../shared/refusal";
import "../bridge";
import { desktopMessage } from "../desktopMessage";
import { showFailure } from "../showFailure";
import { showToast } from "../showToast";
import { newsTaken } from "../store/loadStore";
import { readAnswers, showNotices } from "../store/performEvent";
import { isAnswerLost } from "../store/storeRequests";
import { CatalogueEdits } from "./catalogueEdits";
import type { PendingChange, ShopSubject } from "./shopSubjects";

interface Revised {
  revision: number;
  [setting: string]: unknown;
}

/** What the shop server says of itself. */
interface ShopStatus {
  /** A change of this counter whose outcome is not known: it must be recovered before the next one. */
  pending: PendingChange | null;
  taxPolicy: (Revised & { taxEnabled: boolean; taxRateBasisPoints: number }) | null;
  cashierPolicy: Revised | null;
  shopSettings: Revised | null;
  /** So much of the shop's history has come to a new counter, in percent; nothing once all of it is there. */
  copied?: number;
}

export interface ShopLinkState extends ShopStatus {
  busy: boolean;
  /** The status was read, and nothing has gone wrong since. */
  checked: boolean;
  /** The shop server has more history than was loaded. */
  more: boolean;
  problem: string;
  /** This PC's own program didn't answer: nobody knows what it has sent. */
  isUnheard: boolean;
  /** The change that was pending last, on whichever screen it ended. Without an answer it was given up. */
  ended?: { requestId?: string; answer?: ShopAnswer };
}

const UNKNOWN: ShopStatus = {
  pending: null,
  taxPolicy: null,
  cashierPolicy: null,
  shopSettings: null,
  copied: undefined,
};

const SALE_WITHDRAWN =
  "Sale withdrawn. If it has reached the shop server, it is cancelled there as soon as the server answers again.";
const CHANGE_WITHDRAWN =
  "Withdrawn. If it has reached the shop server, it counts all the same: look there before you enter it again.";
const NOT_HEARD = "No answer came. Whether this was saved is not known yet.";
const WITHDRAWN_MS = 12_000;

type Method = Exclude<ShopSubject["method"], "catalogue">;

const lastRequests = new Map<Method, Promise<unknown>>();

/** Whom to tell of the answer to a change of this window once it is recovered, on whichever screen; nobody once it has ended. */
const unanswered = new Map<ShopSubject["method"], (answer: ShopAnswer) => void>();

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

/** A change was sent, and nothing was heard of it since: it counts as one that has to be recovered. */
const asUnknown = (error: unknown): unknown =>
  isAnswerLost(error) ? new Refusal(desktopMessage(error, NOT_HEARD), NEEDS_RECOVERY) : error;

/** Those of all open screens: what one of them learns of a pending change concerns the others. */
const openLinks = new Set<ShopLink>();

/** One screen's link to the shop server: what it knows of it, and one change at a time. */
export class ShopLink {
  #state: ShopLinkState = { ...UNKNOWN, busy: false, checked: false, more: false, problem: "", isUnheard: false };
  readonly #listeners = new Set<() => void>();
  readonly #catalogueEdits = new CatalogueEdits();

  constructor(readonly subject: ShopSubject) {}

  readonly state = (): ShopLinkState => this.#state;

  readonly subscribe = (changed: () => void): (() => void) => {
    this.#listeners.add(changed);
    openLinks.add(this);
    return () => {
      this.#listeners.delete(changed);
      if (this.#listeners.size === 0) openLinks.delete(this);
    };
  };

  #change(change: Partial<ShopLinkState>): void {
    this.#state = { ...this.#state, ...change };
    if (change.pending === null) unanswered.delete(this.subject.method);
    for (const listener of this.#listeners) listener();
  }

  /** No change may be sent now. */
  get blocked(): boolean {
    const { busy, checked, pending, more } = this.#state;
    return busy || !checked || pending !== null || more;
  }

  /** What this PC has sent is known, and its outcome too. With the server there, so are all bills that it has. */
  get settled(): boolean {
    const { busy, checked, pending, more, problem, isUnheard } = this.#state;
    return !busy && pending === null && !more && !isUnheard && (checked || problem !== "");
  }

  async #ask<Data>(op: string, fields: object = {}): Promise<Data> {
    const { method } = this.subject;
    return method === "catalogue" ? ({} as Data) : askShop<Data>(method, { op, ...fields });
  }

  async #send({ to, request }: ShopCommand, later: (answer: ShopAnswer) => void): Promise<ShopAnswer> {
    if (to === "catalogue") {
      await this.#catalogueEdits.send(request);
      return {};
    }
    return askShop<ShopAnswer>(to, request).catch((problem) => {
      const error = asUnknown(problem);
      if (isUnderWay(error)) unanswered.set(to, later);
      throw error;
    });
  }

  async #readStatus(): Promise<void> {
    const status = { ...UNKNOWN, ...(await this.#ask<Partial<ShopStatus>>("status")) };
    this.#tellAll(status);
    this.#change({ checked: true, problem: "", isUnheard: false });
  }

  #fail(error: unknown, otherwise: string): void {
    this.#change({ checked: false, problem: desktopMessage(error, otherwise), isUnheard: isAnswerLost(error) });
  }

  /** What concerns every open screen that changes the same records. */
  #tellAll(news: Partial<ShopLinkState>): void {
    this.#change(news);
    for (const other of openLinks) if (other.subject.method === this.subject.method) other.#change(news);
  }

  /** After a change, whose own outcome stands whatever becomes of this. */
  async #readStatusAgain(): Promise<void> {
    try {
      await this.#readStatus();
    } catch (error) {
      this.#fail(error, this.subject.words.statusFailed);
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
      this.#fail(error, this.subject.words.refreshFailed);
    }
    this.#change({ busy: false });
  };

  /** While nothing can be changed: goes on as soon as the shop server answers, or learns what can be given up. */
  readonly lookAgain = async (): Promise<void> => {
    const status = await this.#ask<Partial<ShopStatus>>("status").catch(() => undefined);
    if (!status || this.#state.busy) return;
    if (this.#state.pending) this.#change({ pending: status.pending ?? null });
    else await this.refresh();
  };

  async #loadHistory(op: string): Promise<void> {
    let more = true;
    for (let page = 0; more && page < this.subject.pages; page++) {
      const answer = await this.#ask<{ more?: boolean; copied?: number }>(op);
      more = answer.more === true;
      this.#change({ copied: answer.copied });
    }
    await newsTaken();
    this.#change({ more });
  }

  /** Sends an event to the shop server, and answers once the records here show what it did. */
  async perform<Request, Answer, Asked extends Questions>(
    event: ShopEvent<Request, Answer, Asked>,
    inShop: NonNullable<ShopEvent<Request, Answer, Asked>["inShop"]>,
    request: Request,
    whenRecovered: (answer: Answer) => void = () => undefined,
  ): Promise<Answer> {
    if (this.blocked) throw new Refusal(this.subject.words.blocked);
    this.#change({ busy: true });
    try {
      const command = inShop.command(request, await readAnswers(event.asks(request)));
      const answer = await this.#send(command, (later) => whenRecovered(inShop.answer(later, request)));
      await newsTaken();
      showNotices(answer.notices);
      return inShop.answer(answer, request);
    } finally {
      await this.#readStatusAgain();
    }
  }

  /** Gives the pending change up, so that the counter can go on without its server. */
  readonly withdraw = async (): Promise<void> => {
    const { busy, pending } = this.#state;
    if (busy) return;
    this.#change({ busy: true });
    try {
      await this.#ask("withdraw");
      this.#tellAll({ pending: null, ended: { requestId: pending?.requestId } });
      if (pending?.kind === "credit") showToast.success(SALE_WITHDRAWN, WITHDRAWN_MS);
      else showToast.warning(CHANGE_WITHDRAWN, WITHDRAWN_MS);
    } catch (error) {
      showFailure(error, this.subject.words.retryFailed);
    }
    await this.#readStatusAgain();
  };

  /** Sends the pending change again; the shop server applies it once. */
  readonly retry = async (recovered: (result: ShopAnswer) => void): Promise<void> => {
    const { busy, pending } = this.#state;
    if (busy) return;
    this.#change({ busy: true });
    const { words } = this.subject;
    try {
      const answer = await this.#ask<ShopAnswer>("retry");
      await newsTaken();
      showNotices(answer.notices);
      recovered(answer);
      unanswered.get(this.subject.method)?.(answer);
      this.#tellAll({ ended: { requestId: pending?.requestId ?? answer.requestId, answer } });
      showToast.success(words.recovered);
      const outcome = pending && words.outcome?.(pending, answer);
      if (outcome) showToast.todo(outcome, { label: "Noted", onClick: () => undefined }, Number.POSITIVE_INFINITY);
    } catch (error) {
      showFailure(error, words.retryFailed);
    }
    await this.#readStatusAgain();
  };
}
