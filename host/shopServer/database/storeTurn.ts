import type { PoolClient, QueryResultRow } from "pg";
import { isRival, type RivalPurchases } from "../../../shared/events/newestCosts";
import type { ActivityEntry } from "../../../shared/records/activity";
import type { StoredRecord } from "../../../shared/records/common";
import type { Purchase } from "../../../shared/records/purchase";
import type { PlainKey } from "../../../shared/settings/settingOf";
import { type Author, isLogged, shopActivity } from "../activity/shopActivity";
import type { HeldValue, ShopStore } from "./shopStore";
import { HELD_LISTS, isHistory, isOpenDay, type LookupColumns, lookupColumns } from "./storedRow";

/** What one change writes of one record. */
interface Staged {
  list: string;
  id: string;
  /** None when it is removed. */
  record?: StoredRecord;
  data: string | null;
  counter: string;
  front: boolean;
  isEdit: boolean;
}

export interface WrittenRow extends Pick<Staged, "list" | "id" | "record" | "data" | "front"> {
  counter: string;
  revision: number;
  editRevision: number;
  history: boolean;
}

/** Which records of a list are wanted: nobody needs the history of a whole shop. */
export interface Narrowed {
  idBegins?: string;
  party?: string;
  /** Of a return: also those of the counter whose exchange is not settled yet. */
  bill?: string;
  /** With a bill: the return whose credit it was paid with. */
  credit?: string;
  since?: string;
  counter?: string;
  /** Purchases that have some of these variants on their lines, or their movements. */
  goods?: RivalPurchases["goods"];
  /** The document that rows of the cash book belong to. */
  document?: string;
}

interface NewRow extends Staged, LookupColumns {
  revision: number;
  history: boolean;
}

/** Revisions are stored in the order of their numbers, also when a connection breaks in the middle of a change. */
export const LOCK = "SELECT pg_advisory_xact_lock(1)";
const ONE_RECORD = "SELECT data FROM records WHERE list = $1 AND id = $2 AND data IS NOT NULL";
const LAST_BILL_DAY = `
  WITH bills AS NOT MATERIALIZED (
    SELECT day, substring(data FROM '"businessDate":"([0-9-]{10})"') AS counted FROM records
    WHERE list = 'pos_completed_orders' AND counter = $1 AND day IS NOT NULL AND data IS NOT NULL
  )
  SELECT max(counted) AS last FROM bills
  WHERE day >= coalesce((SELECT counted FROM bills ORDER BY day DESC LIMIT 1), '')`;
const BILLS_AFTER = `
  SELECT data FROM records WHERE list = 'pos_completed_orders' AND counter = $1 AND day > $2 AND data IS NOT NULL
  ORDER BY day DESC, id`;
/** The first records mostly answer. */
const LOT = 100;
/** Searching the whole text of each purchase by a pattern takes three times as long. */
const LAST_PURCHASE_NUMBER = `
  SELECT max(substring(invoice FROM '^(?:PUR-)?([0-9]+)$')::numeric) AS last
  FROM (SELECT split_part(split_part(data, '"invoice":"', 2), '"', 1) AS invoice
        FROM records WHERE list = 'pos_purchases' AND data IS NOT NULL) AS purchases`;
const STORED = `
  SELECT list, id, data FROM unnest($1::text[], $2::text[]) AS asked (list, id) JOIN records USING (list, id)
  WHERE data IS NOT NULL`;
const WRITE = `
  WITH turn AS MATERIALIZED (${LOCK}),
  logged AS (
    INSERT INTO activity (id, done, entry)
    SELECT given.id, $13, given.entry FROM turn, unnest($14::text[], $15::text[]) AS given (id, entry)
    ON CONFLICT DO NOTHING
  )
  INSERT INTO records (list, id, data, revision, edit_revision, front, counter, party, bill, day, pending, history)
  SELECT given.* FROM turn, unnest($1::text[], $2::text[], $3::text[], $4::bigint[], $5::int[], $6::boolean[], $7::text[],
    $8::text[], $9::text[], $10::text[], $11::boolean[], $12::boolean[]) AS given
  ON CONFLICT (list, id) DO UPDATE SET data = excluded.data, revision = excluded.revision,
    edit_revision = records.edit_revision + excluded.edit_revision - 1, party = excluded.party,
    bill = excluded.bill, day = excluded.day, pending = excluded.pending
  RETURNING edit_revision, counter, revision`;

/** One change of the shop: what it reads holds its own writes already, and is stored when it ends. */
export class StoreTurn {
  readonly #store: ShopStore;
  readonly #client: PoolClient;
  readonly #staged = new Map<string, Staged>();
  /** Whom the activity log names. Without anybody, it says nothing of the change. */
  author: Author | undefined;
  #isOpen = false;

  constructor(store: ShopStore, client: PoolClient) {
    this.#store = store;
    this.#client = client;
  }

  /** For the tables beside the records: with them, the change is more than one statement. */
  async query<Row extends QueryResultRow>(sql: string, values: unknown[] = []): Promise<Row[]> {
    if (!this.#isOpen) {
      this.#isOpen = true;
      await this.#client.query(`BEGIN; ${LOCK}`);
    }
    return this.#ask(sql, values);
  }

  /** Nobody else changes records meanwhile, so that reading them needs no transaction. */
  async #ask<Row extends QueryResultRow>(sql: string, values: unknown[], name?: string): Promise<Row[]> {
    return (await this.#client.query<Row>({ text: sql, values, name })).rows;
  }

  value<Key extends string>(key: Key & PlainKey<Key>, id = ""): Pick<HeldValue, "text"> | undefined {
    const staged = this.#staged.get(nameOf(key, id));
    if (!staged) return this.#store.value<string>(key, id);
    return staged.data === null ? undefined : { text: staged.data };
  }

  async record(list: string, id: string): Promise<StoredRecord | undefined> {
    const staged = this.#staged.get(nameOf(list, id));
    if (staged) return staged.record;
    if (HELD_LISTS.includes(list)) return this.#store.list(list).get(id)?.record;
    const [row] = await this.#ask<{ data: string }>(ONE_RECORD, [list, id], "one record");
    return row && (JSON.parse(row.data) as StoredRecord);
  }

  async records(list: string, narrowed: Narrowed = {}): Promise<StoredRecord[]> {
    const staged = [...this.#staged.values()].filter((row) => row.list === list);
    const changed = new Set(staged.map(({ id }) => id));
    const records = HELD_LISTS.includes(list)
      ? this.#held(list, narrowed, changed)
      : (await this.#select(list, narrowed)).filter(({ id }) => !changed.has(String(id)));
    for (const row of staged) {
      if (row.record && isWanted(row, row.record, narrowed)) records.push(row.record);
    }
    return records;
  }

  /** What a form that was opened with this record has to send back. 0: there is none. */
  async editRevision(list: string, id: string): Promise<number> {
    const held = HELD_LISTS.includes(list) ? this.#store.list(list).get(id) : this.#store.value(list, id);
    if (held) return held.editRevision;
    const [row] = await this.#ask<{ edit_revision: number }>(
      "SELECT edit_revision FROM records WHERE list = $1 AND id = $2 AND data IS NOT NULL",
      [list, id],
    );
    return row?.edit_revision ?? 0;
  }

  /** Who has made a record. */
  async counterOf(list: string, id: string): Promise<string | undefined> {
    const [row] = await this.#ask<{ counter: string }>("SELECT counter FROM records WHERE list = $1 AND id = $2", [
      list,
      id,
    ]);
    return row?.counter;
  }

  /** The greatest business date among the bills of a counter. The column `day` is never smaller, but may be a time's. */
  async lastBillDay(counter: string): Promise<string | undefined> {
    const [row] = await this.#ask<{ last: string | null }>(LAST_BILL_DAY, [counter]);
    return row?.last ?? undefined;
  }

  /** Whether a counter has made a bill on a later day. */
  hasBillAfter(day: string, counter: string): Promise<boolean> {
    // A day that was closed early gives the evening's bills the next date, and a counter whose clock is ahead gives them a
    // later time: neither is a bill of that day.
    return this.hasAny(BILLS_AFTER, [counter, day], ({ time, businessDate }) => {
      const madeOn = String(time ?? "").slice(0, 10);
      return madeOn > day && String(businessDate ?? "") >= madeOn;
    });
  }

  /**
   * Whether a record is among those that are selected. Only the program reads what is in it: PostgreSQL's own functions fail at
   * texts that a shop can have stored, as the character 0 of an old program's yes/no column.
   */
  async hasAny(select: string, values: unknown[], isMeant: (record: StoredRecord) => boolean): Promise<boolean> {
    for (let first = 0; ; first += LOT) {
      const rows = await this.#ask<{ data: string }>(`${select} LIMIT ${LOT} OFFSET ${first}`, values);
      if (rows.some(({ data }) => isMeant(JSON.parse(data) as StoredRecord))) return true;
      if (rows.length < LOT) return false;
    }
  }

  /** The highest running number on a purchase. */
  async lastPurchaseNumber(): Promise<number> {
    const [row] = await this.#ask<{ last: string | null }>(LAST_PURCHASE_NUMBER, []);
    return Number(row?.last ?? 0);
  }

  put(list: string, given: object, options: { counter: string; front?: boolean; isEdit?: boolean }): void {
    const { counter, front = false, isEdit = false } = options;
    const record = given as StoredRecord;
    const id = String(record.id);
    this.#stage({ list, id, record, data: JSON.stringify(record), counter, front, isEdit });
  }

  remove(list: string, id: string, counter: string): void {
    this.#stage({ list, id, data: null, counter, front: false, isEdit: false });
  }

  /** Each save of a single value is an edit; the open day is the counter's own. */
  setValue(key: string, text: string, counter: string): void {
    const id = isOpenDay(key) ? counter : "";
    if (this.value(key, id)?.text === text) return;
    this.#stage({ list: key, id, data: text, counter, front: false, isEdit: true });
  }

  /** Does a part of the change. Where that is refused, nothing of it is written, and the rest is. */
  async part<Result>(work: () => Promise<Result>): Promise<Result> {
    const before = [...this.#staged];
    try {
      return await work();
    } catch (error) {
      this.#staged.clear();
      for (const [name, row] of before) this.#staged.set(name, row);
      throw error;
    }
  }

  #stage(row: Staged): void {
    const earlier = this.#staged.get(nameOf(row.list, row.id));
    const { front, isEdit } = row;
    this.#staged.set(nameOf(row.list, row.id), {
      ...row,
      front: front || earlier?.front === true,
      isEdit: isEdit || earlier?.isEdit === true,
    });
  }

  /** In one pass: for each product of a list that comes in, all of the shop are read several times. */
  #held(list: string, { counter }: Narrowed, changed: ReadonlySet<string>): StoredRecord[] {
    const records: StoredRecord[] = [];
    for (const [id, row] of this.#store.list(list)) {
      if (!changed.has(id) && (counter === undefined || row.counter === counter)) records.push(row.record);
    }
    return records;
  }

  async #select(
    list: string,
    { idBegins, party, bill, credit, since, counter, goods, document }: Narrowed,
  ): Promise<StoredRecord[]> {
    const rows = await this.#ask<{ data: string; counter: string }>(
      `SELECT data, counter FROM records WHERE list = $1 AND data IS NOT NULL
         AND ($2::text IS NULL OR id LIKE $2)
         AND ($3::text IS NULL OR party = $3)
         AND ($4::text IS NULL OR bill = $4 OR ($4 = '' AND bill IS NULL) OR id = $7 OR (pending AND counter = $6))
         AND ($5::text IS NULL OR day >= $5)
         AND ($6::text IS NULL OR $4::text IS NOT NULL OR counter = $6)
         AND ($8::text IS NULL OR data ~ $8)
         AND ($9::text IS NULL OR strpos(data, $9) > 0)
       ORDER BY revision`,
      [
        list,
        idBegins === undefined ? null : `${idBegins.replace(/[\\%_]/g, "\\$&")}%`,
        party ?? null,
        bill ?? null,
        since ?? null,
        counter ?? null,
        credit ?? null,
        goods ? `"productId":(${[...goods].join("|")})[,}]` : null,
        document === undefined ? null : `"documentId":${JSON.stringify(document)}`,
      ],
    );
    return rows.map((row) => {
      const record = JSON.parse(row.data) as StoredRecord;
      // As the counter itself has them: an exchange that waits at another one is none of its own.
      return bill !== undefined && row.counter !== counter ? { ...record, mirrored: true } : record;
    });
  }

  /** Stores all at once, and for good: with one statement, where nothing else was written. */
  async store(lastRevision: number): Promise<WrittenRow[]> {
    const rows = [...this.#staged.values()].map((row, place) => ({
      ...row,
      ...lookupColumns(row.list, row.record ?? {}),
      revision: lastRevision + place + 1,
      history: isHistory(row.list, row.id),
    }));
    const stored = rows.length > 0 ? await this.#write(rows, await this.#activity()) : [];
    if (this.#isOpen) await this.#client.query("COMMIT");
    const byRevision = new Map(stored.map((row) => [Number(row.revision), row]));
    return rows.map(({ list, id, record, data, front, revision, history, counter }) => {
      const kept = byRevision.get(revision);
      return {
        list,
        id,
        record,
        data,
        front,
        revision,
        history,
        editRevision: kept?.edit_revision ?? 1,
        counter: kept?.counter ?? counter,
      };
    });
  }

  /** What the activity log says of this change. */
  async #activity(): Promise<readonly ActivityEntry[]> {
    const rows = [...this.#staged.values()].filter(({ list }) => isLogged(list));
    if (!this.author || rows.length === 0) return [];
    const before = await this.#before(rows);
    const changes = rows.map(({ list, id, record, data }) => ({
      list,
      id,
      before: before.get(nameOf(list, id)),
      after: record ?? data ?? undefined,
    }));
    return shopActivity(changes, this.author, (list, id) => {
      const name = String(id);
      return (this.#staged.get(nameOf(list, name)) ?? this.#store.list(list).get(name))?.record;
    });
  }

  /** What stood where these rows are written. */
  async #before(rows: readonly Staged[]): Promise<ReadonlyMap<string, StoredRecord | string | undefined>> {
    const before = new Map<string, StoredRecord | string | undefined>();
    const asked: Staged[] = [];
    for (const row of rows) {
      const { list, id } = row;
      if (HELD_LISTS.includes(list)) before.set(nameOf(list, id), this.#store.list(list).get(id)?.record);
      else if (id === "") before.set(nameOf(list, id), this.#store.value<string>(list)?.text);
      else asked.push(row);
    }
    if (asked.length === 0) return before;
    const lists = asked.map(({ list }) => list);
    const ids = asked.map(({ id }) => id);
    const stored = await this.#ask<{ list: string; id: string; data: string }>(STORED, [lists, ids], "stored");
    for (const { list, id, data } of stored) before.set(nameOf(list, id), JSON.parse(data) as StoredRecord);
    return before;
  }

  #write(rows: readonly NewRow[], entries: readonly ActivityEntry[]) {
    return this.#ask<{ edit_revision: number; counter: string; revision: string }>(
      WRITE,
      [
        rows.map(({ list }) => list),
        rows.map(({ id }) => id),
        rows.map(({ data }) => data),
        rows.map(({ revision }) => revision),
        rows.map(({ isEdit }) => (isEdit ? 2 : 1)),
        rows.map(({ front }) => front),
        rows.map(({ counter }) => counter),
        rows.map(({ party }) => party),
        rows.map(({ bill }) => bill),
        rows.map(({ day }) => day),
        rows.map(({ pending }) => pending),
        rows.map(({ history }) => history),
        this.author?.isDone === true,
        entries.map(({ id }) => id),
        entries.map((entry) => JSON.stringify(entry)),
      ],
      "write",
    );
  }
}

/** The same choice among what is not stored yet: that is all of one counter. */
function isWanted(
  { list, id }: Staged,
  record: StoredRecord,
  { idBegins = "", party, bill, credit, since, goods, document }: Narrowed,
): boolean {
  const row = lookupColumns(list, record);
  if (goods && list === "pos_stock_moves") return goods.has(Number(record.productId));
  if (goods) return isRival(record as unknown as Purchase, { goods, since });
  if (document !== undefined) return record.documentId === document;
  if (bill !== undefined) return (row.bill ?? "") === bill || id === credit || row.pending;
  if (since !== undefined) return row.day !== null && row.day >= since;
  return id.startsWith(idBegins) && (party === undefined || row.party === party);
}

const nameOf = (list: string, id: string) => `${list}:${id}`;
