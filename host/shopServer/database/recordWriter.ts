import type { StoredRecord } from "../../../shared/records/common";
import { isHistory, lookupColumns } from "./storedRow";
import type { StoreTurn } from "./storeTurn";

/** A record with the counter that has made it. */
export interface OwnedRecord {
  record: StoredRecord;
  counter: string;
}

interface Row extends Pick<OwnedRecord, "counter"> {
  list: string;
  id: string;
  data: string;
  record?: StoredRecord;
}

const INSERT = `
  INSERT INTO records (list, id, data, revision, edit_revision, front, counter, party, bill, day, pending, history)
  SELECT list, id, data, $4 + place, 1, false, counter, party, bill, day, pending, history
  FROM unnest($1::text[], $2::text[], string_to_array($3, chr(1)), $5::text[], $6::text[], $7::text[], $8::text[], $9::boolean[], $10::boolean[])
    WITH ORDINALITY AS given (list, id, data, counter, party, bill, day, pending, history, place)
  ON CONFLICT (list, id) DO UPDATE
    SET data = excluded.data, revision = excluded.revision, edit_revision = records.edit_revision + 1`;

const SEPARATOR = "\u0001";

/** Writes more records than a change could hold in its memory, in their order. */
export class RecordWriter {
  readonly #turn: StoreTurn;
  #revision: number;
  /** The database stores one lot while the next is read. */
  #storing: Promise<unknown> = Promise.resolve();

  constructor(turn: StoreTurn, revision: number) {
    this.#turn = turn;
    this.#revision = revision;
  }

  add(list: string, records: readonly OwnedRecord[]): Promise<void> {
    const rows = records.map(({ record, counter }) => ({
      list,
      record,
      counter,
      data: JSON.stringify(record),
      id: String(record.id).replaceAll("\0", ""),
    }));
    return this.#store(rows);
  }

  /** `id` only where each counter has a value of its own. */
  set(list: string, data: string, counter: string, id = ""): Promise<void> {
    return this.#store([{ list, id, counter, data: data.replaceAll("\0", "").replaceAll(SEPARATOR, "") }]);
  }

  /** After something else has written in this turn. */
  async startAfterAll(): Promise<void> {
    const [last] = await this.#turn.query<{ revision: string | null }>("SELECT max(revision) AS revision FROM records");
    this.#revision = Math.max(this.#revision, Number(last?.revision));
  }

  async finish(): Promise<void> {
    await this.#storing;
  }

  async #store(rows: readonly Row[]): Promise<void> {
    await this.#storing;
    if (rows.length === 0) return;
    const found = rows.map(({ list, record }) => lookupColumns(list, record ?? {}));
    this.#storing = this.#turn.query(INSERT, [
      rows.map(({ list }) => list),
      rows.map(({ id }) => id),
      // No JSON text has this character, and an array's texts would all have to be escaped.
      rows.map(({ data }) => data).join(SEPARATOR),
      this.#revision,
      rows.map(({ counter }) => counter),
      found.map(({ party }) => party),
      found.map(({ bill }) => bill),
      found.map(({ day }) => day),
      found.map(({ pending }) => pending),
      rows.map(({ list, id }) => isHistory(list, id)),
    ]);
    // Whoever waits for it hears of a failure.
    this.#storing.catch(() => undefined);
    this.#revision += rows.length;
  }
}
