import { Readable } from "node:stream";
import { setImmediate as othersTurn } from "node:timers/promises";
import SqliteDatabase from "better-sqlite3";
import type { PieceHeading } from "../../../shared/bridge/storeChannel";
import { USERS_KEY } from "../../../shared/people/accounts";
import { LAZY_KEYS } from "../../../shared/records/storageKeys";
import { readableEntries } from "../../access/accountKeys";
import type { HostContext } from "../../context";
import { collections, type Entity } from "../../database/engine/collections";
import { createHistory } from "../../database/engine/history";
import { createRecordReader } from "../../database/engine/records";
import type { ShopDatabase } from "../../database/engine/types";

/**
 * Everything that a page holds from its start on, as of one moment, sent while it is being read: first the answer with
 * what it takes to sign in, then the lists piece by piece, each behind its heading.
 */
export async function* sendShop(context: HostContext): AsyncGenerator<Uint8Array> {
  const { database } = context;
  const following = listKeys(database);
  const entries = readableEntries(context, database.entries(new Set([...LAZY_KEYS, ...following]), true));
  const lists = takeReadAhead(database) ?? startReading(context);
  yield line({ ok: true, value: { entries, lazy: LAZY_KEYS, following } });
  yield* lists;
}

const line = (value: unknown) => Buffer.from(`${JSON.stringify(value)}\n`);

/** The lists that read alike for everybody. Of the categories, screens know only the names. */
function listKeys(database: ShopDatabase): string[] {
  const others = [...LAZY_KEYS, USERS_KEY, "pos_categories"];
  return database.keys().filter((key) => collections.has(key) && !others.includes(key));
}

/** Reads on a connection of its own, for which the shop stays as it is now, whatever is written meanwhile. */
async function* readLists({ database, clock }: HostContext): AsyncGenerator<Uint8Array> {
  const connection = new SqliteDatabase(database.file, { readonly: true });
  try {
    connection.exec("BEGIN; SELECT 1 FROM storage_keys");
    const records = createRecordReader(connection);
    const history = createHistory(connection, clock, () => true, records);
    for (const key of listKeys(database)) {
      const entity = collections.get(key) as Entity;
      for (const piece of records.pieces(entity, history.rowsOf(key, entity, true), true)) {
        yield line([key, piece.length] satisfies PieceHeading);
        yield piece;
        await othersTurn();
      }
    }
  } finally {
    connection.close();
  }
}

/** Reads on without waiting for whoever takes the lists. */
function startReading(context: HostContext): Readable {
  const lists = Readable.from(readLists(context), { highWaterMark: Number.MAX_SAFE_INTEGER });
  // Told to whoever takes them.
  lists.on("error", () => undefined);
  lists.read(0);
  return lists;
}

/** How long the first page may take to ask for what was read ahead. */
const KEPT_FOR = 60_000;

const readAheads = new WeakMap<ShopDatabase, { lists: Readable; version: string }>();

/** Reads the lists while the browser starts, so that they are there when its first page asks. */
export function readShopAhead(context: HostContext): void {
  const { database } = context;
  readAheads.set(database, { lists: startReading(context), version: database.version() });
  setTimeout(() => readAheads.delete(database), KEPT_FOR).unref();
}

/** What was read ahead, unless something has been written since. */
function takeReadAhead(database: ShopDatabase): Readable | undefined {
  const ahead = readAheads.get(database);
  readAheads.delete(database);
  if (!ahead || ahead.version === database.version()) return ahead?.lists;
  ahead.lists.destroy();
  return undefined;
}
