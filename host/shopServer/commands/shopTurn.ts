import { randomUUID } from "node:crypto";
import type { SaleAnomaly } from "../../../shared/bridge/salesReview";
import { calendarBusinessDay, isLongAgo, laterConfirmed } from "../../../shared/day/businessDay";
import { owed } from "../../../shared/events/customerAccount";
import { keepingAccountsListed } from "../../../shared/events/deletedAccounts";
import type { Answers, ShopEvent } from "../../../shared/events/event";
import { deletionRefusal } from "../../../shared/events/openAccount";
import type { ListChanges, WholeValues } from "../../../shared/events/writes";
import { wholePaisa } from "../../../shared/money/money";
import {
  allowsFeature,
  type FeatureAction,
  type FeaturePage,
  type PosRight,
  type RoleAccess,
  roleAccess,
} from "../../../shared/people/roles";
import type { LedgerParty } from "../../../shared/records/ledger";
import type { Customer, Supplier } from "../../../shared/records/party";
import type { SaleOrder } from "../../../shared/records/sale";
import type { RecordKey, StoredLists } from "../../../shared/records/stored";
import { storedText } from "../../../shared/records/storedText";
import { Refusal } from "../../../shared/refusal";
import type { PlainKey } from "../../../shared/settings/settingOf";
import { stableEditJson } from "../../../shared/stableJson";
import type { Author } from "../activity/shopActivity";
import { partyKey } from "../database/storedRow";
import type { Narrowed, StoreTurn } from "../database/storeTurn";
import { actorNamed } from "../people/shopPeople";
import { placeOf, type ShopQuestion } from "./shopQuestion";

/** Who asks for a change, and from where. */
export interface Caller {
  counter: string;
  account: { id: string; username: string; isAdmin: boolean };
  requestId: string;
  /** After a month without a sale: the date of the counter that a person has called right. */
  confirmedDay?: string;
}

/** Who asks where nobody has to be signed in. */
export const NOBODY: Caller["account"] = { id: "", username: "", isAdmin: false };

interface Performing {
  /** The lists whose records it writes as a form would: what others have open is outdated then. */
  edits?: readonly RecordKey[];
  /** Whose drawer it is; the caller's when not given. */
  counter?: string;
  /** When it is done, if that isn't now by the server's clock. */
  at?: Date;
}

/** One command on the shared shop: the caller's rights, and the events of a single PC on the records of all. */
export class ShopTurn {
  readonly #turn: StoreTurn;
  readonly caller: Caller;
  readonly now: Date;
  /** What the command has brought about besides, in sentences for the caller. */
  readonly notices: string[] = [];
  #hasAskedForRight = false;

  constructor(turn: StoreTurn, caller: Caller, now: Date) {
    this.#turn = turn;
    this.caller = caller;
    this.now = now;
    turn.author = {
      actor: actorNamed(caller.account),
      counter: caller.counter,
      at: now,
      cause: caller.requestId ? `command ${caller.requestId}` : randomUUID(),
    };
  }

  /** Has the activity log tell of a sale at its own time, whoever hands it over and when. */
  logSale({ id, time }: Pick<SaleOrder, "id" | "time">, author: Partial<Author> = {}): void {
    this.logAs({ at: new Date(time), cause: `bill ${id}`, ...author });
  }

  /** Has the activity log name somebody else than who asks, or another time than now. */
  logAs(author: Partial<Author>): void {
    if (this.#turn.author) this.#turn.author = { ...this.#turn.author, ...author };
  }

  get user(): string {
    return this.caller.account.username;
  }

  /** Performs an event by the rule that every single PC goes by. */
  async perform<Request, Answer, Asked extends Readonly<Record<string, ShopQuestion>>>(
    event: ShopEvent<Request, Answer, Asked>,
    request: Request,
    performing: Performing = {},
  ): Promise<Answer> {
    const { counter = this.caller.counter, at = this.now } = performing;
    const answers: Record<string, unknown> = {};
    for (const [name, question] of Object.entries(event.asks(request))) {
      answers[name] = await this.#read(question, counter, at);
    }
    const { changes = {}, sets = {}, answer } = event.plan(request, answers as Answers<Asked>, at);
    this.write(await this.keepingAccountsListed(changes), sets, { ...performing, counter });
    return answer;
  }

  /** The changes, with whoever was deleted and has a balance by them. */
  async keepingAccountsListed(changes: ListChanges): Promise<ListChanges> {
    const listed = await keepingAccountsListed(changes, {
      parties: (party) => this.records(party === "customer" ? "pos_customers" : "pos_suppliers"),
      row: (id) => this.record("pos_ledger_txns", id),
      rowsOf: ({ party, id }) => this.records("pos_ledger_txns", { party: partyKey(party, id) }),
    });
    this.notices.push(...listed.notices);
    return listed.changes;
  }

  write(changes: ListChanges, sets: WholeValues = {}, { edits = [], counter = this.caller.counter }: Performing = {}) {
    for (const [list, { upsert = [], remove = [], front }] of Object.entries(changes)) {
      const isEdit = edits.includes(list as RecordKey);
      for (const record of upsert) this.#turn.put(list, record, { counter, front, isEdit });
      for (const id of remove) this.#turn.remove(list, String(id), counter);
    }
    const { pos_day_closes: [newest] = [], ...values } = sets;
    // The server has those of all counters, each with its own.
    if (newest) this.#turn.put("pos_day_closes", newest, { counter, front: true });
    for (const [key, value] of Object.entries(values)) {
      if (value !== undefined) this.#turn.setValue(key, storedText(key, value), counter);
    }
  }

  /** Keeps a text that only the server itself reads. */
  note(key: string, text: string): void {
    this.#turn.setValue(key, text, this.caller.counter);
  }

  /** Changes fields of a record that this turn, or an earlier one, has stored. */
  async amend<Key extends RecordKey>(
    list: Key,
    id: unknown,
    fields: Partial<StoredLists[Key]>,
  ): Promise<StoredLists[Key] | undefined> {
    const record = await this.record(list, id);
    if (!record) return undefined;
    const amended = { ...record, ...fields };
    this.#turn.put(list, amended, { counter: this.caller.counter });
    return amended;
  }

  async record<Key extends RecordKey>(list: Key, id: unknown): Promise<StoredLists[Key] | undefined> {
    return (await this.#turn.record(list, String(id))) as StoredLists[Key] | undefined;
  }

  async records<Key extends RecordKey>(list: Key, narrowed?: Narrowed): Promise<StoredLists[Key][]> {
    return (await this.#turn.records(list, narrowed)) as StoredLists[Key][];
  }

  /** A value that all counters share, as it is stored. */
  text<Key extends string>(key: Key & PlainKey<Key>): string | null {
    return this.#turn.value<string>(key)?.text ?? null;
  }

  /**
   * Whether the server has a bill of the calling counter from a later day than its own clock shows: then that clock was set
   * back, as by an empty battery.
   */
  wasClockSetBack(): Promise<boolean> {
    return this.#turn.hasBillAfter(calendarBusinessDay(this.now), this.caller.counter);
  }

  counterOf(list: RecordKey, id: unknown): Promise<string | undefined> {
    return this.#turn.counterOf(list, String(id));
  }

  /** Lets the administrator look at a sale that was taken all the same. */
  async noteForReview({ id, cashier, total, time }: SaleOrder, anomalies: readonly SaleAnomaly[]): Promise<void> {
    const [review] = await this.#turn.query<{ anomalies: string }>("SELECT anomalies FROM reviews WHERE invoice = $1", [
      id,
    ]);
    const noted = JSON.parse(review?.anomalies ?? "[]") as SaleAnomaly[];
    const known = new Set(noted.map(stableEditJson));
    const news = anomalies.filter((anomaly) => !known.has(stableEditJson(anomaly)));
    if (news.length === 0) return;
    await this.#turn.query(
      `INSERT INTO reviews (invoice, counter, cashier, total_paisa, sold_at, anomalies)
       VALUES ($1, $2, $3, $4, $5, $6) ON CONFLICT (invoice) DO UPDATE
         SET anomalies = excluded.anomalies, reviewed = false`,
      [id, this.caller.counter, cashier, wholePaisa(total), time, JSON.stringify([...noted, ...news])],
    );
  }

  /** Refuses a form that was opened before somebody else has saved the same. */
  async expect(key: string, id: unknown, expected: number | null, subject: string): Promise<void> {
    const revision = await this.#turn.editRevision(key, String(id));
    if (revision === (expected ?? 0)) return;
    throw new Refusal(
      `${subject} changed at another counter. Refresh, look at it again, then save your change.`,
      "REVISION_CONFLICT",
    );
  }

  /** Whether any right was asked for. A command that asks for none could be given by every cashier. */
  get hasAskedForRight(): boolean {
    return this.#hasAskedForRight;
  }

  requireAdmin(): void {
    this.#hasAskedForRight = true;
    if (!this.caller.account.isAdmin) throw new Refusal("Only the shop administrator can do this.", "NOT_ALLOWED");
  }

  /** Of several actions, one is enough. */
  requireFeature<Page extends FeaturePage>(page: Page, ...actions: [FeatureAction<Page>, ...FeatureAction<Page>[]]) {
    this.#hasAskedForRight = true;
    const { isAdmin } = this.caller.account;
    const user = { role: isAdmin ? ("admin" as const) : ("cashier" as const), multiCounter: true };
    const access = this.#access();
    if (!actions.some((action) => allowsFeature(access, user, page, action))) refuseRole(`${actions[0]} on ${page}`);
  }

  requirePos(...rights: readonly PosRight[]): void {
    this.#hasAskedForRight = true;
    const { pos } = this.#access();
    if (!rights.every((right) => pos[right])) refuseRole("do this at the counter");
  }

  /** Whoever is deleted is in no list any more, and nobody asks for what is owed: that is the administrator's to decide. */
  async refuseOpenAccount(party: LedgerParty, { id, name, deletedAt }: Customer | Supplier): Promise<void> {
    if (this.caller.account.isAdmin || deletedAt) return;
    const due = owed(party, await this.records("pos_ledger_txns", { party: partyKey(party, id) }));
    const refusal = deletionRefusal(party, name, due);
    if (refusal) throw new Refusal(refusal, "NOT_ALLOWED");
  }

  #access(): RoleAccess {
    return roleAccess(this.caller.account.isAdmin ? "admin" : "cashier", (key) => this.text(key));
  }

  async #read(question: ShopQuestion, counter: string, at: Date): Promise<unknown> {
    if (typeof question === "string") return this.#readWhole(question, counter);
    if ("text" in question) return this.text(question.text) ?? undefined;
    if ("lastDayOf" in question) return this.#lastBillDay(counter, at);
    if ("lastNumberOf" in question) return this.#turn.lastPurchaseNumber();
    if ("of" in question) {
      const place = await placeOf(question, {
        counter,
        customers: () => this.records("pos_customers"),
        variants: () => this.records("pos_variants"),
        bill: (id) => this.record("pos_completed_orders", id),
        purchase: (id) => this.record("pos_purchases", id),
      });
      return place && this.#turn.records(question.of, place);
    }
    const [list, id] = question;
    return id === undefined ? undefined : this.record(list, id);
  }

  async #readWhole(key: ShopQuestion & string, counter: string): Promise<unknown> {
    if (key === "pos_day_closes") return this.#turn.records(key, { counter });
    const value = this.#turn.value(key, key === "pos_business_day" ? counter : "");
    if (value) return JSON.parse(value.text);
    const rows = await this.#turn.records(key);
    return rows.length > 0 ? rows : undefined;
  }

  async #lastBillDay(counter: string, at: Date): Promise<string | undefined> {
    const openDay = JSON.parse(this.#turn.value("pos_business_day", counter)?.text ?? '""') as string;
    if (!openDay || !isLongAgo(openDay, at)) return undefined;
    const confirmed = counter === this.caller.counter ? this.caller.confirmedDay : undefined;
    return laterConfirmed(await this.#turn.lastBillDay(counter), confirmed, at);
  }
}

function refuseRole(what: string): never {
  throw new Refusal(`Your role cannot ${what}. Ask an administrator to update your permissions.`, "NOT_ALLOWED");
}
