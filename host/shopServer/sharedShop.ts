import { limitedCategories, soldToday } from "../../shared/agri/bagLimit";
import type { CounterAnswer } from "../../shared/bridge/counterChannel";
import type { SaleAnomaly } from "../../shared/bridge/salesReview";
import { calendarBusinessDay, localDay } from "../../shared/day/businessDay";
import { shownTime } from "../../shared/day/clocks";
import { storeMissingBarcodes } from "../../shared/events/productUpgrade";
import { applyPlannedRates } from "../../shared/events/rateOrder";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { RateChange, RateOrder } from "../../shared/records/rateOrder";
import type { SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import { Refusal } from "../../shared/refusal";
import { returnedQuantities } from "../../shared/sale/billEditLines";
import { readSetting } from "../../shared/settings/settingOf";
import {
  type CounterState,
  type Done,
  type DoneAnswer,
  type ServerAnswers,
  type ServerOperation,
  type ServerRequests,
  serverRequests,
} from "../../shared/shopServer/operations";
import { canBeMark, isLater } from "../../shared/shopServer/restoredShop";
import type { MediaStore } from "../database/engine/plainTypes";
import { isDiskFull } from "../faultReason";
import type { Log } from "../log";
import { activityPage, removeOldActivity } from "./activity/keptActivity";
import { lastCertificate, proofOf } from "./certificates/proof";
import { carryOut, carryOutAll, takeBack, withdraw } from "./commands/carryOut";
import { savedPolicies } from "./commands/policyCommands";
import { type Caller, NOBODY, ShopTurn } from "./commands/shopTurn";
import {
  lacking,
  openAfterCloses,
  openKeptApart,
  reviewKeptApart,
  seenTo,
  takeOutlived,
  takeStaff,
} from "./copies/keptApart";
import { COPIED_FROM, DRAWER_ELSEWHERE, FROM_BACKUP, markRestored, RESTORED, SHOP_ID } from "./copies/nameShop";
import { skipNumbers } from "./copies/skipNumbers";
import { invoicePrefix, minutesSinceBills, NUMBERS_FROM } from "./counters/invoiceNumbers";
import { LastInvoices } from "./counters/lastInvoices";
import { MAIN_COUNTER, type Registration, ShopCounters } from "./counters/shopCounters";
import { DATABASE_GONE, isDatabaseGone, type ShopStore } from "./database/shopStore";
import { feedPage } from "./feed/feedPage";
import { isEmptyShop } from "./moving/moveShop";
import { giveBack } from "./moving/ownAgain";
import { hashSecret } from "./people/secrets";
import { ShopPeople } from "./people/shopPeople";
import { takeDone } from "./sales/takeDone";
import { SHARED_SETTINGS } from "./sharedSettings";

/** Who asks: what came with the request, and from where. */
export interface Asker {
  registrationId?: string;
  secret?: string;
  session?: string;
  /** The network address. */
  from: string;
  /** What the server has shown of itself: its certificate, and the shop's authority. */
  certificates?: string;
  /** The request comes from the server PC itself. */
  isServerPc: boolean;
  /** The server PC's own host, which needs no secret to speak for the counter of this PC. */
  isOwnHost?: boolean;
}

const MOST_REVIEWS = 100;
/** In minutes. */
const A_DAY = 24 * 60;
const DISK_FULL = "The disk of the server PC is full. Free some space there, then try again. Cash sales go on.";
const NOT_TAKEN_OVER =
  "The shop was brought back from a copy, and this PC has not taken that over yet. Try again in a minute.";
/** An older version would copy the shop over the bills that only this counter still has. */
const TOO_OLD =
  "The shop was brought back from a copy. Update Kavro POS on this PC to go on; cash sales go on meanwhile.";
const REPLACED = "Another PC has taken the place of this counter. Ask the shop administrator.";

/** What the counters can ask of the shared shop, each request with its rights. */
export class SharedShop {
  readonly store: ShopStore;
  readonly people: ShopPeople;
  readonly counters: ShopCounters;
  readonly pictures: MediaStore;
  readonly #clock: () => number;
  readonly #log: Log;
  #tidiedOn = "";
  /** The mark that the shop has on another PC, as a counter says that has left this one. */
  #markElsewhere = "";
  readonly #lastInvoices: LastInvoices;
  readonly #answering = new Set<Promise<CounterAnswer>>();

  constructor(
    store: ShopStore,
    tools: {
      pictures: MediaStore;
      clock: () => number;
      stopwatch: () => number;
      log: Log;
      onSignedOut(registrationId: string, reason: string): void;
    },
  ) {
    this.store = store;
    this.pictures = tools.pictures;
    this.#clock = tools.clock;
    this.#log = tools.log;
    this.people = new ShopPeople(store, tools.stopwatch, tools.onSignedOut);
    this.counters = new ShopCounters(store, tools.clock, (id) => tools.onSignedOut(id, REPLACED));
    this.#lastInvoices = new LastInvoices(store);
  }

  now = (): number => this.#clock();

  /** After the whole shop has come from elsewhere: what was read before may be wrong. */
  forget(): void {
    this.#lastInvoices.forget();
    this.people.forget();
    this.counters.forget();
  }

  /** Of the copy that this shop was last brought back from. */
  get mark(): string | undefined {
    return this.store.value(RESTORED)?.text;
  }

  /** The mark with which the shop was brought back on another PC since it was here, if that is so. */
  get laterMark(): string | undefined {
    return isLater(this.#markElsewhere, this.mark) ? this.#markElsewhere : undefined;
  }

  /** The shop goes on here, whatever another PC has: its counters take this shop over like one that was brought back now. */
  async stayHere(elsewhere = ""): Promise<void> {
    await this.store.bringIn(async (turn, rows) => {
      // There the numbers went on behind a copy, which was usually made a day before this PC was lost, or later.
      const minutes = (await minutesSinceBills(turn)) + A_DAY;
      await skipNumbers(turn, rows, { minutes, note: NUMBERS_FROM });
      await markRestored(turn, rows, { elsewhere: [elsewhere, this.#markElsewhere] });
    });
    this.forget();
  }

  /** Keeps what the server PC's settings say of the shop, for every counter. */
  share(values: Readonly<Record<string, string>>): Promise<void> {
    const shared = Object.entries(values).filter(([key]) => SHARED_SETTINGS.some((each) => each === key));
    const texts = shared.map(([key, text]) => [key, text.startsWith("data:image/") ? this.pictures.save(text) : text]);
    return this.store.change(async (turn) => {
      for (const [key = "", text = ""] of texts) turn.setValue(key, text, MAIN_COUNTER);
    });
  }

  /** Packs from an old backup can lack a barcode. They get it here, once for all counters. */
  fillBarcodes(): Promise<void> {
    const caller = { counter: MAIN_COUNTER, account: NOBODY, requestId: "" };
    return this.store.change((turn) =>
      new ShopTurn(turn, caller, new Date(this.#clock())).perform(storeMissingBarcodes, {
        most: Number.POSITIVE_INFINITY,
      }),
    );
  }

  /** Changes prices on the day that an administrator has planned for them. Answers what it has changed. */
  async applyRates(order: RateOrder, done: readonly RateChange[]): Promise<readonly RateChange[]> {
    const actor = await this.people.actor(order.user);
    const caller = { counter: MAIN_COUNTER, account: NOBODY, requestId: "" };
    return this.store.change((turn) => {
      const shop = new ShopTurn(turn, caller, new Date(this.#clock()));
      shop.logAs({ actor });
      return shop.perform(applyPlannedRates, { order, done }, { edits: ["pos_products", "pos_variants"] });
    });
  }

  /** Keeps the activity log from growing for ever. Once a day is enough, however often it is asked for. */
  async tidyUp(): Promise<void> {
    const today = localDay(this.#clock());
    if (this.#tidiedOn === today) return;
    this.#tidiedOn = today;
    await removeOldActivity(this.store);
  }

  /** Answers any request from the network; whatever is in it. */
  answer(name: string, body: unknown, asker: Asker): Promise<CounterAnswer> {
    const answer = this.#answer(name, body, asker).finally(() => this.#answering.delete(answer));
    this.#answering.add(answer);
    return answer;
  }

  /** Whoever has asked has an answer: its database can be closed. */
  async settled(): Promise<void> {
    await Promise.all(this.#answering);
  }

  async #answer(name: string, body: unknown, asker: Asker): Promise<CounterAnswer> {
    try {
      if (!Object.hasOwn(serverRequests, name))
        throw new Refusal("The shop server is of another version. Update both PCs.");
      const operation = name as ServerOperation;
      const request = serverRequests[operation].safeParse(body);
      if (!request.success) {
        this.#log.info(`A request for ${name} was refused: ${request.error.issues[0]?.path.join(".")} is wrong.`);
        throw new Refusal(
          "The shop server can't read this request. Check the entries, or update both PCs.",
          "UNREADABLE",
        );
      }
      const work = this.#work[operation] as (asker: Asker, request: unknown) => Promise<unknown>;
      return { ok: true, data: await work(asker, request.data) };
    } catch (error) {
      return this.#refuse(name, error);
    }
  }

  /** The answer to everybody who isn't one of the shop's counters, before a long request is read. */
  refusalOf(asker: Asker): Promise<CounterAnswer | undefined> {
    return this.counterOf(asker, true).then(
      () => undefined,
      (error: unknown) => this.#refuse("A long request", error),
    );
  }

  #refuse(name: string, error: unknown): CounterAnswer {
    if (error instanceof Refusal) return { ok: false, error: error.message, code: error.code ?? "REFUSED" };
    this.#log.error(`${name} failed.`, error);
    // A full disk still has room for short lines, so that only the server can tell it from a bill that is wrong.
    if (isDiskFull(error)) return { ok: false, error: DISK_FULL, code: name === "done" ? "DISK_FULL" : "FAILED" };
    const reason = isDatabaseGone(error) ? DATABASE_GONE : "The shop server could not do this. Try again.";
    return { ok: false, error: reason, code: "FAILED" };
  }

  /** The counter behind a request. Blocked and replaced ones are let in only to hand over what they have sold. */
  async counterOf({ isOwnHost, registrationId, secret }: Asker, isHandingOver = false): Promise<Registration> {
    const found = isOwnHost
      ? await this.counters.ofServerPc()
      : registrationId && secret
        ? await this.counters.find(registrationId, secret)
        : undefined;
    if (!found) throw new Refusal("This PC is not a counter of the shop. Pair it first.", "UNKNOWN_COUNTER");
    if (found.state === "active" || isHandingOver) return found;
    if (found.state === "blocked") {
      throw new Refusal("This counter is blocked. Ask the shop administrator.", "COUNTER_BLOCKED");
    }
    throw new Refusal(REPLACED, "COUNTER_REPLACED");
  }

  get #tools() {
    return {
      store: this.store,
      now: () => new Date(this.#clock()),
      keepPicture: (dataAddress: string) => this.pictures.save(dataAddress),
    };
  }

  async #callerOf(asker: Asker, requestId = ""): Promise<Caller> {
    const registration = await this.counterOf(asker);
    const account = await this.people.signedIn(asker.session, registration.id);
    if (!account) throw new Refusal("Sign in again to go on.", "SIGNED_OUT");
    if (account.mustChangePassword) throw new Refusal("Choose your own password first.", "SIGNED_OUT");
    return { counter: registration.counter, account, requestId };
  }

  async #adminOf(asker: Asker): Promise<Caller["account"]> {
    const { account } = await this.#callerOf(asker);
    if (!account.isAdmin) throw new Refusal("Only the shop administrator can do this.", "NOT_ALLOWED");
    return account;
  }

  async #state(registration: Registration): Promise<CounterState> {
    const { counter, isServer } = registration;
    return {
      counterId: counter,
      isServer,
      invoicePrefix: invoicePrefix(registration),
      lastInvoice: await this.#lastInvoices.of(registration),
      lastOfFirst: await this.#lastInvoices.ofFirst(),
      ...savedPolicies(this.store),
      revisions: this.store.revisions,
      shop: this.store.value(SHOP_ID)?.text,
      restored: this.mark,
      fromBackup: this.store.value(FROM_BACKUP)?.text,
      ...(isServer && this.store.value(DRAWER_ELSEWHERE) && { isDrawerElsewhere: true as const }),
      now: this.#clock(),
      shows: shownTime(this.#clock()),
    };
  }

  #isHistory(history: string | undefined): boolean {
    // Counters of an older version don't say it. They had taken over whatever an older server was brought back from.
    if (history === undefined) return !this.store.value(NUMBERS_FROM);
    return history === (this.mark ?? "");
  }

  /** The ids that a counter names are good only in the shop that it has copied. */
  #checkHistory(history: string | undefined): void {
    if (this.#isHistory(history)) return;
    throw new Refusal(history === undefined ? TOO_OLD : NOT_TAKEN_OVER, "OTHER_HISTORY");
  }

  readonly #work: {
    [Name in ServerOperation]: (asker: Asker, request: ServerRequests[Name]) => Promise<ServerAnswers[Name]>;
  } = {
    pairingCounters: async ({ isServerPc }) => ({
      counters: (await this.counters.available(isServerPc)).map(({ counterId, name }) => ({ counterId, name })),
      isEmpty: await isEmptyShop(this.store),
    }),
    pairingAsk: (asker, request) => this.counters.ask(request, asker),
    pairingCheck: (_asker, { requestId, ticket }) => this.counters.check(requestId, ticket),
    pairingRegister: async (_asker, request) => {
      const registration = await this.counters.register(request);
      return { registrationId: registration.id, counter: await this.#state(registration) };
    },

    prove: async ({ certificates = "" }, { registrationId, question }) => {
      const shop = this.store.value(SHOP_ID)?.text;
      const secretHash =
        registrationId === null ? shop && hashSecret(shop) : await this.counters.secretHash(registrationId);
      if (!secretHash) throw new Refusal("The server doesn't know this counter.", "UNKNOWN_COUNTER");
      const proof = proofOf(secretHash, question, lastCertificate(certificates));
      return { proof, restored: this.mark ?? "" };
    },
    // Anybody on the network can say so. It stops nothing: the administrator is asked.
    wentOn: async (_asker, { shop, restored }) => {
      const isOurs = shop === this.store.value(SHOP_ID)?.text;
      const isNews = canBeMark(restored, this.#clock()) && isLater(restored, this.#markElsewhere);
      if (isOurs && isNews) this.#markElsewhere = restored;
      return {};
    },

    counterState: async (asker, { history }) => {
      const registration = await this.counterOf(asker);
      // Here a cashier gets to read it. What others have to take over, they learn from the answer.
      if (history === undefined) this.#checkHistory(history);
      return this.#state(registration);
    },
    feed: async (asker, request) => {
      const registration = await this.counterOf(asker);
      this.#checkHistory(request.history);
      return feedPage(this.store, registration, request);
    },
    activity: async (asker, place) => {
      const registration = await this.counterOf(asker);
      // It names what people earn.
      if (!registration.isServer) throw new Refusal("The activity log is on the server PC alone.", "NOT_ALLOWED");
      return activityPage(this.store, registration, place);
    },
    picture: async (asker, { reference }) => {
      await this.counterOf(asker);
      return { data: this.pictures.read(reference) };
    },
    done: async (asker, { items, history, now }) => {
      const clockAhead = now === undefined ? 0 : now - this.#clock();
      const registration = await this.counterOf(asker, true);
      const canTakeOver = registration.state === "active" && history !== undefined;
      if (canTakeOver) this.#checkHistory(history);
      // From others it is taken as it is: here it is looked whether the ids still mean what they meant.
      const isOutlived = !this.#isHistory(history);
      const results: DoneAnswer[] = [];
      for (const item of items as Done[]) {
        const sent = isOutlived && item.kind === "sale" ? { outlived: "waiting" as const, ...item } : item;
        const result = await takeDone(this, registration, sent, clockAhead);
        if (result.ok && sent.kind === "sale") this.#lastInvoices.note(registration, result.id);
        results.push(result);
      }
      return { results };
    },

    lacking: async (asker, { list, ids }) => {
      await this.counterOf(asker, true);
      return { ids: await lacking(this.store, list, ids) };
    },
    handOver: async (asker, { closes, openDay, othersClosed = [], staff = [], keptApart, history }) => {
      const { counter, isServer, wasServer, state } = await this.counterOf(asker, true);
      const caller = { counter, account: NOBODY, requestId: "" };
      // Another PC sells on the days of a replaced one: they may not be closed under it.
      const ownCloses = state === "replaced" ? [] : (closes as DayCloseRecord[]);
      await this.store.change(async (turn) => {
        const shop = new ShopTurn(turn, caller, new Date(this.#clock()));
        if (isServer || wasServer) await takeStaff(shop, staff);
        await takeOutlived(shop, ownCloses, keptApart);
        if (openDay && state !== "replaced") await this.counters.keepOpen(turn, counter, openDay);
        if (JSON.stringify(history) === this.store.value(COPIED_FROM)?.text) {
          await openAfterCloses(turn, othersClosed, calendarBusinessDay(shop.now));
        }
        await this.#lastInvoices.goBehind(turn, keptApart.records);
      });
      return {};
    },

    ownAgain: async (asker, request) => {
      const registration = await this.counterOf(asker, true);
      // In the place of a replaced one, another PC has a drawer of its own; a blocked one changes nothing in the shop.
      if (registration.state !== "active") return { isOwn: false };
      return { isOwn: await this.store.change((turn) => giveBack(turn, registration, request)) };
    },

    signIn: async (asker, { username, password }) => {
      const { counter, isServer, id } = await this.counterOf(asker);
      return this.people.signIn(username, password, { counter, isServer, registrationId: id, from: asker.from });
    },
    account: async (asker) => ({
      account: await this.people.signedIn(asker.session, (await this.counterOf(asker)).id),
    }),
    setPassword: async (asker, { current, password }) => {
      const account = await this.people.signedIn(asker.session, (await this.counterOf(asker)).id);
      if (!account) throw new Refusal("Sign in again to go on.", "SIGNED_OUT");
      return { account: await this.people.setPassword(account.id, current, password) };
    },
    setUsername: async (asker, { current, username }) => {
      const { id } = await this.#adminOf(asker);
      return { account: await this.people.setUsername(id, current, username) };
    },
    signOut: async ({ session }) => {
      if (session) await this.people.signOut(session);
      return {};
    },

    command: async (asker, { requestId, command, history, confirmedDay }) => {
      const registration = await this.counterOf(asker);
      const caller = { ...(await this.#callerOf(asker, requestId)), confirmedDay };
      this.#checkHistory(history);
      const answer = await carryOut(this.#tools, caller, command);
      if (answer.order) this.#lastInvoices.note(registration, answer.order.id);
      return { answer, revisions: this.store.revisions };
    },
    products: async (asker, { commands, history }) => {
      const caller = await this.#callerOf(asker);
      this.#checkHistory(history);
      const added = await carryOutAll(this.#tools, caller, commands);
      return { ...added, revisions: this.store.revisions };
    },
    withdraw: async (asker, { requestId }) => {
      const answer = await withdraw(this.store, await this.#callerOf(asker, requestId));
      return answer ? { withdrawn: false, answer, revisions: this.store.revisions } : { withdrawn: true };
    },
    takeBack: async (asker, { requestId }) => {
      const { counter } = await this.counterOf(asker, true);
      const actor = (cashier: string) => this.people.actor(cashier);
      const tools = { store: this.store, now: () => new Date(this.#clock()), actor };
      const answer = await takeBack(tools, { counter, account: NOBODY, requestId });
      return { answer, revisions: this.store.revisions };
    },
    lookup: async (asker, { invoiceId }) => {
      await this.#callerOf(asker);
      return { remoteOrder: await this.#lookUp(invoiceId) };
    },
    agriBags: async (asker, request) => {
      const { counter } = await this.counterOf(asker);
      return { agriBags: await this.#bagsAtOthers(counter, request) };
    },
    reviews: async (asker) => {
      await this.#adminOf(asker);
      return { ...(await this.#reviews()), keptApart: await openKeptApart(this.store) };
    },
    reviewed: async (asker, { counterId, invoiceId }) => {
      await this.#adminOf(asker);
      await this.store.query("UPDATE reviews SET reviewed = true WHERE invoice = $1 AND counter = $2", [
        invoiceId,
        counterId,
      ]);
      await reviewKeptApart(this.store, counterId, invoiceId);
      return {};
    },
    seenTo: async (asker) => {
      await this.#callerOf(asker);
      return { names: seenTo(this.store) };
    },
  };

  async #records<Record>(condition: string, values: unknown[]): Promise<Record[]> {
    const rows = await this.store.query<{ data: string }>(
      `SELECT data FROM records WHERE data IS NOT NULL AND ${condition} ORDER BY revision`,
      values,
    );
    return rows.map(({ data }) => JSON.parse(data) as Record);
  }

  async #lookUp(invoiceId: string): Promise<SaleOrder | null> {
    const [order] = await this.#records<SaleOrder>("list = 'pos_completed_orders' AND id = $1", [invoiceId]);
    if (!order) return null;
    const returns = await this.#records<SaleReturn>("list = 'pos_returns' AND bill = $1", [invoiceId]);
    const returned = returnedQuantities(returns);
    const items = order.items.map((line) => ({ ...line, serverReturnedQty: returned.get(line.cartId) ?? 0 }));
    return { ...order, items, remote: true };
  }

  async #bagsAtOthers(counter: string, { cnic, from }: { cnic: string; from: string }): Promise<number> {
    const today = new Date(from);
    const { bagLimitCategories } = readSetting("agri_settings", (key) => this.store.value(key)?.text);
    const sales = await this.#records<SaleOrder>(
      "list = 'pos_completed_orders' AND counter <> $1 AND day >= $2 AND strpos(data, $3) > 0",
      [counter, localDay(today), cnic],
    );
    const ids = sales.map(({ id }) => id);
    const returns = await this.#records<SaleReturn>("list = 'pos_returns' AND bill = ANY($1)", [ids]);
    return soldToday({ cnic, sales, returns, today }, limitedCategories(bagLimitCategories));
  }

  async #reviews(): Promise<Omit<ServerAnswers["reviews"], "keptApart">> {
    const rows = await this.store.query<{
      invoice: string;
      counter: string;
      cashier: string;
      total_paisa: string;
      sold_at: string;
      anomalies: string;
    }>("SELECT * FROM reviews WHERE NOT reviewed ORDER BY taken_at LIMIT $1", [MOST_REVIEWS + 1]);
    const sales = rows.slice(0, MOST_REVIEWS).map((row) => ({
      invoiceId: row.invoice,
      counterId: row.counter,
      cashier: row.cashier,
      totalPaisa: Number(row.total_paisa),
      soldAt: row.sold_at,
      anomalies: JSON.parse(row.anomalies) as SaleAnomaly[],
    }));
    return { sales, more: rows.length > MOST_REVIEWS };
  }
}
