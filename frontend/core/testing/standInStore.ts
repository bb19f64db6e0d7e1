/*
 * Keeps JSON texts by key in memory and answers the store client's requests from them through
 * `window.posData`. Every request is logged and worked out at once; an asynchronous answer is then
 * held back until `delay` settles. Reads pass by a waiting refusal, while the next write uses it
 * up and changes nothing. `open` must be awaited first, since it puts the bridge in place and
 * loads the client, which hands over the callback that `changeOutside` calls.
 */
import type { RowChange, StoreAnswer, StoreRequest } from "../../../shared/bridge/storeChannel";
import { connectStore, preloadAll } from "../store/loadStore";

type Row = { id: string | number };
type Answer = { value: unknown; refusal?: string };

/** A host for tests that keeps the store in memory, answers like the real one and remembers what it was asked. */
export class StandInStore {
  readonly stored: Map<string, string>;
  readonly requests: StoreRequest[] = [];
  /** The sentence with which the next write is refused. */
  refusal = "";
  /** While this is pending, asynchronous answers, already worked out, are on their way. */
  delay: Promise<unknown> = Promise.resolve();
  #push: (keys: string[]) => void = () => undefined;

  constructor(
    values: Record<string, unknown>,
    readonly lazy: readonly string[] = [],
  ) {
    this.stored = new Map(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)]));
  }

  /** Puts it on the window and loads the client from it. */
  async open(): Promise<this> {
    window.posData = {
      request: (input) => this.#answer(input),
      requestAsync: async (input) => {
        // Worked out before the wait, so requests take effect in the order they were sent, and a
        // change made during the delay does not alter this answer.
        const answer = this.#answer(input);
        await this.delay;
        return answer;
      },
      onExternalChange: (callback) => {
        this.#push = callback;
        return () => undefined;
      },
    };
    await connectStore();
    await preloadAll();
    // Loading the client sends requests too; they are dropped so that a test counts only its own.
    this.requests.length = 0;
    return this;
  }

  /** Another program changes the store. */
  changeOutside(values: Record<string, unknown>, announced = Object.keys(values)): void {
    // The texts are replaced before the push, because the client may read as soon as it is told.
    for (const [key, value] of Object.entries(values)) this.stored.set(key, JSON.stringify(value));
    this.#push(announced);
  }

  value(key: string): unknown {
    return JSON.parse(this.stored.get(key) ?? "null");
  }

  asked(op: StoreRequest["op"]): StoreRequest[] {
    return this.requests.filter((request) => request.op === op);
  }

  #answer(input: StoreRequest): StoreAnswer {
    this.requests.push(input);
    const { value, refusal } = this.#run(input);
    return refusal ? { ok: false, error: refusal } : { ok: true, value };
  }

  #run(input: StoreRequest): Answer {
    const { stored } = this;
    switch (input.op) {
      case "get":
        return { value: stored.get(input.key) ?? null };
      case "keys":
        return { value: [...stored.keys()] };
      case "preload":
      case "export": {
        // A preload leaves out the lazy keys and only names them in `lazy`; an export holds
        // everything.
        const entries = [...stored].filter(([key]) => input.op === "export" || !this.lazy.includes(key));
        const all = Object.fromEntries(entries);
        return { value: input.op === "export" ? all : { entries: all, lazy: this.lazy } };
      }
      case "salesQuery": {
        // Without `ids` all rows match, with an empty list none do. Ids are compared as text, so 7
        // and "7" are the same.
        const sales = ((this.value(input.key) ?? []) as Row[]).filter(
          ({ id }) => !input.ids || input.ids.map(String).includes(String(id)),
        );
        return { value: JSON.stringify(input.idsOnly ? sales.map(({ id }) => id) : sales) };
      }
      case "movesQuery":
        return { value: stored.get(input.key) ?? "[]" };
    }
    const refusal = this.refusal;
    // Cleared before answering, so one refusal stops one write and a second try goes through.
    this.refusal = "";
    return refusal ? { value: undefined, refusal } : { value: this.#write(input) };
  }

  #write(input: StoreRequest): unknown {
    const { stored } = this;
    switch (input.op) {
      case "set":
        stored.set(input.key, input.value);
        break;
      case "remove":
        stored.delete(input.key);
        break;
      case "setMany":
      case "restore":
        for (const [key, value] of Object.entries(input.entries)) stored.set(key, value);
        return { skipped: [] };
      case "patch":
        for (const [key, value] of Object.entries(input.sets)) stored.set(key, value);
        return Object.fromEntries(
          Object.entries(input.changes).map(([key, change]) => [key, this.#changeRows(key, change)]),
        );
    }
  }

  #changeRows(key: string, { upsert = [], remove = [], front }: RowChange) {
    // Removal comes first: an id both removed and upserted counts as new and loses its old place.
    const rows = ((this.value(key) ?? []) as Row[]).filter(({ id }) => !remove.includes(String(id)));
    const inserted: string[] = [];
    const added: Row[] = [];
    for (const text of upsert) {
      const row: Row = JSON.parse(text);
      const place = rows.findIndex(({ id }) => String(id) === String(row.id));
      // A known record is replaced where it stands; only new ones are affected by `front`.
      if (place >= 0) rows[place] = row;
      else {
        added.push(row);
        inserted.push(String(row.id));
      }
    }
    // With rows 1 and 2, upserting 3 gives 3, 1, 2 with `front` and 1, 2, 3 without it.
    this.stored.set(key, JSON.stringify(front ? [...added, ...rows] : [...rows, ...added]));
    return { ids: upsert.map((text) => String(JSON.parse(text).id)), inserted, rows: upsert };
  }
}
