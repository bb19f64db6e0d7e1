import type { SaleAnomaly } from "../../../shared/bridge/salesReview";
import { isLongAgo } from "../../../shared/day/businessDay";
import type { Answers, Question, Questions, ShopEvent } from "../../../shared/events/event";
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
import type { StoredRecord } from "../../../shared/records/common";
import type { SaleOrder } from "../../../shared/records/sale";
import type { ListKey, RecordKey } from "../../../shared/records/stored";
import { storedText } from "../../../shared/records/storedText";
import { Refusal } from "../../../shared/refusal";
import type { PlainKey } from "../../../shared/settings/settingOf";
import type { Narrowed, StoreTurn } from "../database/storeTurn";

/** Who asks for a change, and from where. */
export interface Caller {
  counter: string;
  account: { id: string; username: string; isAdmin: boolean };
  requestId: string;
}

interface Performing {
  /** Which part of a long list the event looks at. */
  narrowed?: { [Key in ListKey]?: Narrowed };
  /** The lists whose records it writes as a form would: what others have open is outdated then. */
  edits?: readonly RecordKey[];
  /** Whose drawer it is; the caller's when not given. */
  counter?: string;
}

const ROWS_OF_COUNTER: readonly string[] = ["pos_day_closes"];

/** One command on the shared shop: the caller's rights, and the events of a single PC on the records of all. */
export class ShopTurn {
  readonly #turn: StoreTurn;
  readonly caller: Caller;
  readonly now: Date;

  constructor(turn: StoreTurn, caller: Caller, now: Date) {
    this.#turn = turn;
    this.caller = caller;
    this.now = now;
  }

  get user(): string {
    return this.caller.account.username;
  }

  /** Performs an event by the rule that every single PC goes by. */
  async perform<Request, Answer, Asked extends Questions>(
    event: ShopEvent<Request, Answer, Asked>,
    request: Request,
    performing: Performing = {},
  ): Promise<Answer> {
    const counter = performing.counter ?? this.caller.counter;
    const answers: Record<string, unknown> = {};
    for (const [name, question] of Object.entries(event.asks(request))) {
      answers[name] = await this.#read(question, counter, performing.narrowed);
    }
    const { changes = {}, sets = {}, answer } = event.plan(request, answers as Answers<Asked>, this.now);
    this.write(changes, sets, { ...performing, counter });
    return answer;
  }

  write(changes: ListChanges, sets: WholeValues = {}, { edits = [], counter = this.caller.counter }: Performing = {}) {
    for (const [list, { upsert = [], remove = [], front }] of Object.entries(changes)) {
      const isEdit = edits.includes(list as RecordKey);
      for (const record of upsert) this.#turn.put(list, record as unknown as StoredRecord, { counter, front, isEdit });
      for (const id of remove) this.#turn.remove(list, String(id), counter);
    }
    for (const [key, value] of Object.entries(sets)) {
      if (ROWS_OF_COUNTER.includes(key)) this.#addRows(key, value as unknown as StoredRecord[], counter);
      else if (value !== undefined) this.#turn.setValue(key, storedText(key, value), counter);
    }
  }

  /** Keeps a text that only the server itself reads. */
  note(key: string, text: string): void {
    this.#turn.setValue(key, text, this.caller.counter);
  }

  /** Changes fields of a record that this turn, or an earlier one, has stored. */
  async amend(list: RecordKey, id: unknown, fields: StoredRecord): Promise<StoredRecord | undefined> {
    const record = await this.record(list, id);
    if (!record) return undefined;
    const amended = { ...record, ...fields };
    this.#turn.put(list, amended, { counter: this.caller.counter });
    return amended;
  }

  record(list: ListKey, id: unknown): Promise<StoredRecord | undefined> {
    return this.#turn.record(list, String(id));
  }

  records(list: ListKey, narrowed?: Narrowed): Promise<StoredRecord[]> {
    return this.#turn.records(list, narrowed);
  }

  /** A stored value as it is kept; the open day is the caller's own. */
  text<Key extends string>(key: Key & PlainKey<Key>): string | null {
    return this.#turn.value<string>(key)?.text ?? null;
  }

  counterOf(list: ListKey, id: unknown): Promise<string | undefined> {
    return this.#turn.counterOf(list, String(id));
  }

  /** Lets the administrator look at a sale that was taken all the same. */
  async noteForReview({ id, cashier, total, time }: SaleOrder, anomalies: readonly SaleAnomaly[]): Promise<void> {
    await this.#turn.query(
      `INSERT INTO reviews (invoice, counter, cashier, total_paisa, sold_at, anomalies)
       VALUES ($1, $2, $3, $4, $5, $6) ON CONFLICT DO NOTHING`,
      [id, this.caller.counter, cashier, wholePaisa(total), time, JSON.stringify(anomalies)],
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

  requireAdmin(): void {
    if (!this.caller.account.isAdmin) throw new Refusal("Only the shop administrator can do this.", "NOT_ALLOWED");
  }

  requireFeature<Page extends FeaturePage>(page: Page, action: FeatureAction<Page>): void {
    const { isAdmin } = this.caller.account;
    const user = { role: isAdmin ? ("admin" as const) : ("cashier" as const), multiCounter: true };
    if (!allowsFeature(this.#access(), user, page, action)) refuseRole(`${action} on ${page}`);
  }

  requirePos(...rights: readonly PosRight[]): void {
    const { pos } = this.#access();
    if (!rights.every((right) => pos[right])) refuseRole("do this at the counter");
  }

  #access(): RoleAccess {
    return roleAccess(this.caller.account.isAdmin ? "admin" : "cashier", (key) => this.text(key));
  }

  async #read(question: Question, counter: string, narrowed: Performing["narrowed"] = {}): Promise<unknown> {
    if (typeof question === "object") {
      if ("text" in question) return this.text(question.text) ?? undefined;
      if ("lastDayOf" in question) return this.#lastBillDay(counter);
      if ("salesFrom" in question)
        return this.#turn.records("pos_completed_orders", { since: question.salesFrom, counter });
      const [list, id] = question as readonly [string, unknown];
      return id === undefined ? undefined : this.#turn.record(list, String(id));
    }
    if (ROWS_OF_COUNTER.includes(question)) return this.#turn.records(question, { counter });
    const value = this.#turn.value(question, question === "pos_business_day" ? counter : "");
    if (value) return JSON.parse(value.text);
    // Requests that were carried out are known by their id, so that nobody has to look for their movements.
    if (question === "pos_stock_moves") return [];
    const rows = await this.#turn.records(question, narrowed[question as ListKey]);
    return rows.length > 0 ? rows : undefined;
  }

  async #lastBillDay(counter: string): Promise<string | undefined> {
    const openDay = JSON.parse(this.#turn.value("pos_business_day", counter)?.text ?? '""') as string;
    return openDay && isLongAgo(openDay, this.now) ? this.#turn.lastBillDay(counter) : undefined;
  }

  #addRows(list: string, rows: readonly StoredRecord[], counter: string): void {
    const [newest] = rows;
    if (newest) this.#turn.put(list, newest, { counter, front: true });
  }
}

function refuseRole(what: string): never {
  throw new Refusal(`Your role cannot ${what}. Ask an administrator to update your permissions.`, "NOT_ALLOWED");
}
