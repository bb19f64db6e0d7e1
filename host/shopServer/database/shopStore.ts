import pg, { type ClientConfig, type PoolClient } from "pg";
import type { StoredRecord } from "../../../shared/records/common";
import type { PlainKey } from "../../../shared/settings/settingOf";
import type { Query } from "./allRows";
import { claimDatabase } from "./claimDatabase";
import { RecordWriter } from "./recordWriter";
import { applySchemaSteps } from "./schemaSteps";
import { HELD_LISTS } from "./storedRow";
import { LOCK, StoreTurn, type WrittenRow } from "./storeTurn";

/** A stored record with what the server knows of it. */
export interface HeldRecord {
  record: StoredRecord;
  counter: string;
  editRevision: number;
}

/** A value that is kept whole, as the text that is stored. */
export interface HeldValue {
  text: string;
  editRevision: number;
}

export interface Revisions {
  shop: number;
  history: number;
}

/** A counter that listens has missed no more than this many rows. */
const MOST_RECENT = 10_000;

/** Starts a database again that has ended by itself. */
type Revive = () => Promise<void>;

export const DATABASE_GONE = "The shop database doesn't answer. Start PostgreSQL on the server PC, then try again.";
export const isDatabaseGone = (error: unknown): boolean => (error as NodeJS.ErrnoException).code === "ECONNREFUSED";

interface RecordRow {
  list: string;
  id: string;
  data: string | null;
  edit_revision: number;
  counter: string;
}

/**
 * The records that all counters share. It is the only one that writes them, one change after the other, so that what it
 * holds in memory is always what is stored.
 */
export class ShopStore {
  readonly #pool: pg.Pool;
  readonly #claim: pg.Client;
  readonly #revive: Revive | undefined;
  readonly #lists = new Map<string, Map<string, HeldRecord>>();
  readonly #values = new Map<string, HeldValue>();
  readonly #listeners = new Set<(revisions: Revisions) => void>();
  /** What was written last, the oldest first. */
  #recent: WrittenRow[] = [];
  /** Everything after this revision is among them. */
  #recentSince = 0;
  #revision = 0;
  #revisions: Revisions = { shop: 0, history: 0 };
  #lastTurn: Promise<unknown> = Promise.resolve();
  #mustLoad = true;

  private constructor(pool: pg.Pool, claim: pg.Client, revive?: Revive) {
    this.#pool = pool;
    this.#claim = claim;
    this.#revive = revive;
  }

  /**
   * Opens the shop database, and brings it up to date. `applied` are the names of the steps that it lacked. `revive` starts
   * a database again that doesn't answer any more.
   */
  static async open(config: ClientConfig, revive?: Revive): Promise<{ store: ShopStore; applied: string[] }> {
    const claim = await claimDatabase(config);
    const pool = new pg.Pool({ ...config, max: 10 });
    // A connection that breaks while nobody uses it is replaced by the next one.
    pool.on("error", () => undefined);
    // In use, it says so with its next question.
    pool.on("connect", (client) => client.on("error", () => undefined));
    try {
      const client = await pool.connect();
      const applied = await applySchemaSteps(client).finally(() => client.release());
      const store = new ShopStore(pool, claim, revive);
      await store.#load();
      return { store, applied };
    } catch (error) {
      await Promise.all([pool.end(), claim.end()]);
      throw error;
    }
  }

  /** The newest revisions that a counter can ask for. */
  get revisions(): Revisions {
    return this.#revisions;
  }

  /** Hears of every change, once it is stored. */
  onChange(listener: (revisions: Revisions) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  list(key: string): ReadonlyMap<string, HeldRecord> {
    return this.#lists.get(key) ?? new Map();
  }

  /** `id` only where each counter has a value of its own. A setting is read by `readSetting`. */
  value<Key extends string>(key: Key & PlainKey<Key>, id = ""): HeldValue | undefined {
    return this.#values.get(valueName(key, id));
  }

  /** What was written after a revision, each record once; nothing when the memory doesn't go back so far. */
  recentRows(after: number): WrittenRow[] | undefined {
    if (after < this.#recentSince) return undefined;
    const rows: WrittenRow[] = [];
    const seen = new Set<string>();
    for (let place = this.#recent.length - 1; place >= 0; place--) {
      const row = this.#recent[place] as WrittenRow;
      if (row.revision <= after) break;
      const name = `${row.list}:${row.id}`;
      if (!seen.has(name)) rows.push(row);
      seen.add(name);
    }
    return rows.reverse();
  }

  /** Asks the database beside the changes, and writes the tables that only the server itself reads. */
  async query<Row extends pg.QueryResultRow>(sql: string, values: unknown[] = []): Promise<Row[]> {
    return (await this.#awake(() => this.#pool.query<Row>(sql, values))).rows;
  }

  /** Everything that `work` writes is stored together or not at all, after all earlier changes. */
  change<Result>(work: (turn: StoreTurn) => Promise<Result>): Promise<Result> {
    const result = this.#lastTurn.then(() => this.#takeTurn(work));
    this.#lastTurn = result.catch(() => undefined);
    return result;
  }

  /** The same for whole shops, which are written past the memory. */
  async bringIn<Result>(work: (turn: StoreTurn, rows: RecordWriter) => Promise<Result>): Promise<Result> {
    const result = await this.change(async (turn) => {
      this.#mustLoad = true;
      const rows = new RecordWriter(turn, this.#revision);
      const answer = await work(turn, rows);
      await rows.finish();
      return answer;
    });
    // Without figures of its own the database would look for every row of a page the slow way.
    await this.query("ANALYZE");
    await this.reload();
    return result;
  }

  /** Reads the database as it is at this moment, for however long that takes; all counters go on meanwhile. */
  async read<Result>(work: (query: Query) => Promise<Result>): Promise<Result> {
    const client = await this.#awake(() => this.#pool.connect());
    try {
      await client.query("BEGIN ISOLATION LEVEL REPEATABLE READ READ ONLY");
      return await work(async (sql) => (await client.query(sql)).rows);
    } finally {
      await giveBack(client, false);
    }
  }

  /** After something else has written to the database. */
  async reload(): Promise<void> {
    this.#mustLoad = true;
    await this.change(async () => undefined);
    for (const listener of this.#listeners) listener(this.#revisions);
  }

  async close(): Promise<void> {
    await this.#lastTurn;
    await Promise.all([this.#pool.end(), this.#claim.end()]);
  }

  /** Asks once more when nothing of the question can have arrived, for the database had ended. */
  async #awake<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    try {
      return await ask();
    } catch (error) {
      if (!this.#revive || !isDatabaseGone(error)) throw error;
      await this.#revive();
      return ask();
    }
  }

  async #takeTurn<Result>(work: (turn: StoreTurn) => Promise<Result>): Promise<Result> {
    if (this.#mustLoad) await this.#load();
    const client = await this.#awake(() => this.#pool.connect());
    let isStoring = false;
    try {
      const turn = new StoreTurn(this, client);
      const result = await work(turn);
      isStoring = true;
      const written = await turn.store(this.#revision);
      client.release();
      this.#keep(written);
      return result;
    } catch (error) {
      // Nobody knows whether a change without an answer has arrived: the next one begins by reading.
      this.#mustLoad ||= isStoring;
      await giveBack(client, isStoring);
      throw error;
    }
  }

  #keep(written: readonly WrittenRow[]): void {
    if (written.length === 0) return;
    for (const row of written) {
      this.#hold({ ...row, edit_revision: row.editRevision }, row.record);
      this.#revision = Math.max(this.#revision, row.revision);
      const part = row.history ? "history" : "shop";
      this.#revisions = { ...this.#revisions, [part]: row.revision };
    }
    this.#recent.push(...written);
    if (this.#recent.length > 2 * MOST_RECENT) {
      const forgotten = this.#recent.splice(0, this.#recent.length - MOST_RECENT);
      this.#recentSince = forgotten.at(-1)?.revision ?? this.#recentSince;
    }
    for (const listener of this.#listeners) listener(this.#revisions);
  }

  #hold({ list, id, data, edit_revision: editRevision, counter }: RecordRow, record?: StoredRecord): void {
    if (HELD_LISTS.includes(list)) {
      const held = this.#lists.get(list) ?? new Map<string, HeldRecord>();
      this.#lists.set(list, held);
      if (data === null) held.delete(id);
      else held.set(id, { record: record ?? JSON.parse(data), counter, editRevision });
    } else if (id === "" || list === "pos_business_day") {
      if (data === null) this.#values.delete(valueName(list, id));
      else this.#values.set(valueName(list, id), { text: data, editRevision });
    }
  }

  async #load(): Promise<void> {
    // What was sent over a broken connection may still be on its way.
    await this.query(LOCK);
    this.#lists.clear();
    this.#values.clear();
    const rows = await this.query<RecordRow>(
      `SELECT list, id, data, edit_revision, counter FROM records
       WHERE data IS NOT NULL AND (list = ANY($1) OR id = '' OR list = 'pos_business_day') ORDER BY revision`,
      [HELD_LISTS],
    );
    for (const row of rows) this.#hold(row);
    const [last] = await this.query<{ shop: string; history: string }>(
      `SELECT coalesce((SELECT max(revision) FROM records WHERE NOT history), 0) AS shop,
              coalesce((SELECT max(revision) FROM records WHERE history), 0) AS history`,
    );
    this.#revisions = { shop: Number(last?.shop), history: Number(last?.history) };
    this.#revision = Math.max(this.#revisions.shop, this.#revisions.history);
    this.#recent = [];
    this.#recentSince = this.#revision;
    this.#mustLoad = false;
  }
}

const valueName = (key: string, id: string) => (id ? `${key}:${id}` : key);

async function giveBack(client: PoolClient, isBroken: boolean): Promise<void> {
  const isUsable =
    !isBroken &&
    (await client.query("ROLLBACK").then(
      () => true,
      () => false,
    ));
  client.release(!isUsable);
}
