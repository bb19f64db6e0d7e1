import { existsSync, mkdirSync, readdirSync, renameSync } from "node:fs";
import { join } from "node:path";
import type { Database } from "better-sqlite3";
import type { StoredRecord } from "../../../../shared/records/common";
import { createActivityLog } from "../../../database/activity/activityLog";
import { childTables } from "../../../database/engine/childRows";
import { type Entity, rowId, tables } from "../../../database/engine/collections";
import type { RepositoryCore } from "../../../database/engine/core";
import { createRows } from "../../../database/engine/rows";
import { statementCache } from "../../../database/engine/statements";
import { inTransaction } from "../../../database/engine/transaction";
import type { OpenedShop } from "../../../database/engine/types";
import { recordTables } from "../../../database/families";
import { LOG_KEY } from "../../../database/families/activity";
import { removeFolder } from "../../../database/media/durableFile";
import { wholePicture } from "../../../database/media/media";
import { ENTITY_KEYS, IMPORT_KEYS, type ImportKey } from "../entities";
import { REGISTRY_KEY } from "../mapping/importRegistry";
import { entityOf, storedShop } from "../storedShop";
import { STAGED_FILE, stagingFolder } from "./staging";

/**
 * A shop with years of old sales takes far longer to write than a cashier can wait for the database. So an import is
 * decided in one short transaction, which notes what is to be done, and then done in many short ones. Whatever comes in
 * between, a closed window or a power cut, the next start goes on where it ended: all of it arrives, or nothing.
 */
type Step =
  /** Removes the records that were there when the import was decided. */
  | { do: "empty"; key: ImportKey; lastRow: number }
  /** Adds the records of a list behind those that it has. */
  | { do: "add"; key: ImportKey; lastRow: number; firstPosition: number }
  /** Changes records of the shop, with or without an entry in the activity log for each. */
  | { do: "change"; lastRow: number; isLogged: boolean };

/** So many records are written while a cashier waits. */
const PIECE = 500;
/** Places between the shop's own records and the imported ones, for what is entered meanwhile. */
const SPARE_PLACES = 1_000;

interface Progress {
  steps: string;
  step: number;
  last_row: number;
}

export const isPending = (connection: Database): boolean =>
  connection.prepare("SELECT 1 FROM sqlite_schema WHERE name = 'import_progress'").get() !== undefined;

/** Notes what is to be taken over. To be called in the transaction that decides the import. */
export function noteTakeOver(
  { importConnection: connection }: OpenedShop,
  { emptied, isLogged }: { emptied: ReadonlySet<ImportKey>; isLogged: boolean },
): void {
  const column = statementCache(connection, (statement) => statement.pluck());
  const lastRow = (table: string) => Number(column(`SELECT max(rowid) FROM ${table}`).get() ?? 0);
  const endOf = (key: ImportKey) =>
    Number(column(`SELECT max(position) FROM main.${tables[entityOf(key)]} WHERE source_key = ?`).get(key) ?? -1);
  const steps: Step[] = [
    ...[...emptied].map((key): Step => ({ do: "empty", key, lastRow: lastRow(`main.${tables[entityOf(key)]}`) })),
    ...IMPORT_KEYS.map((key): Step => {
      // The log is in the order of time.
      const firstPosition = key === LOG_KEY ? 0 : endOf(key) + SPARE_PLACES;
      return { do: "add", key, lastRow: lastRow(`staged.${tables[entityOf(key)]}`), firstPosition };
    }),
    { do: "change", lastRow: lastRow("staged.changes"), isLogged },
  ];
  connection.exec("CREATE TABLE import_progress (steps TEXT, step INTEGER, last_row INTEGER)");
  connection
    .prepare("INSERT INTO import_progress VALUES (?, 0, 0)")
    .run(JSON.stringify(steps.filter((step) => step.lastRow > 0)));
}

export function attachStaged({ importConnection, file }: OpenedShop): void {
  importConnection.prepare("ATTACH ? AS staged").run(join(stagingFolder(file), STAGED_FILE));
}

/** Does what is noted, each time a piece in a transaction of its own, and tells how much of it is done, up to 1. */
export function* takeOver(database: OpenedShop, clock: () => number): Generator<number> {
  const { importConnection: connection } = database;
  if (!isPending(connection)) return;
  const folder = stagingFolder(database.file);
  const progress = connection.prepare("SELECT * FROM import_progress").get() as Progress;
  if (!existsSync(join(folder, STAGED_FILE))) {
    connection.exec("DROP TABLE import_progress");
    throw new Error(`The records of an import are gone from ${folder}.`);
  }
  const steps = JSON.parse(progress.steps) as Step[];
  const total = steps.reduce((sum, { lastRow }) => sum + lastRow, 0);
  const pieces = createPieces(database, clock);
  takePictures(folder, database.media.folder);
  attachStaged(database);
  // Nobody waits while the disk writes. A power cut takes back the last pieces together with the note that they are done.
  connection.pragma("synchronous = NORMAL");
  try {
    let done = steps.slice(0, progress.step).reduce((sum, { lastRow }) => sum + lastRow, 0);
    for (let index = progress.step, last = progress.last_row; index < steps.length; index += 1, last = 0) {
      const step = steps[index] as Step;
      while (last < step.lastRow) {
        const next = Math.min(last + PIECE, step.lastRow);
        inTransaction(connection, () => {
          pieces(step, last, next);
          connection.prepare("UPDATE import_progress SET step = ?, last_row = ?").run(index, next);
        });
        last = next;
        yield (done + last) / total;
      }
      done += step.lastRow;
    }
    inTransaction(connection, () => keepRegistry(connection, clock()));
    connection.pragma("wal_checkpoint(PASSIVE)");
    connection.pragma("synchronous = FULL");
    connection.exec("DROP TABLE import_progress");
    // The categories of the shop's business type are kept a second time.
    const categories = database.get(ENTITY_KEYS.category);
    if (categories) database.set(ENTITY_KEYS.category, categories);
  } finally {
    connection.pragma("synchronous = FULL");
    connection.exec("DETACH staged");
  }
  removeFolder(folder);
}

/** Pictures are files, named by what they show. */
function takePictures(folder: string, mediaFolder: string): void {
  const pictures = join(folder, "media");
  if (!existsSync(pictures)) return;
  mkdirSync(mediaFolder, { recursive: true });
  for (const name of readdirSync(pictures)) {
    if (!wholePicture(mediaFolder, name)) renameSync(join(pictures, name), join(mediaFolder, name));
  }
}

/** As one text it is too long to be read and written like other settings. */
function keepRegistry(connection: Database, now: number): void {
  connection.prepare("DELETE FROM main.settings WHERE source_key = ?").run(REGISTRY_KEY);
  connection
    .prepare(
      `INSERT INTO main.settings (id, created_at, updated_at, source_key, key, value)
       SELECT @key, @now, @now, @key, @key, value FROM staged.registry`,
    )
    .run({ key: REGISTRY_KEY, now });
  connection.prepare("INSERT OR IGNORE INTO storage_keys (key) VALUES (?)").run(REGISTRY_KEY);
}

function createPieces(database: OpenedShop, clock: () => number) {
  const { importConnection: connection } = database;
  const statement = statementCache(connection);
  const rows = createRows(connection, clock);
  const shop = storedShop(database);
  const register = (key: string) => void statement("INSERT OR IGNORE INTO storage_keys (key) VALUES (?)").run(key);
  // All that the log asks of the store's inner parts.
  const log = createActivityLog({ clock, statement, register } as RepositoryCore);

  function copy(table: string, condition: string, shift: number, [after, last]: [number, number]): void {
    const names = connection
      .prepare(`SELECT name FROM pragma_table_info('${table}', 'staged')`)
      .pluck()
      .all() as string[];
    const values = names.map((name) => (name === "position" ? `position + ${shift}` : name));
    statement(
      `INSERT INTO main.${table} (${names.join(", ")})
       SELECT ${values.join(", ")} FROM staged.${table} WHERE ${condition} ORDER BY rowid`,
    ).run(after, last);
  }

  function add(key: ImportKey, firstPosition: number, piece: [number, number]): void {
    const entity: Entity = entityOf(key);
    const range = "rowid > ? AND rowid <= ?";
    copy(tables[entity], range, firstPosition, piece);
    for (const { name, parent } of childTables(entity)) {
      const isLines = recordTables[entity].lines?.name === name;
      const ofRecords = `${parent} IN (SELECT id FROM staged.${tables[entity]} WHERE ${range})`;
      copy(name, ofRecords, isLines ? 0 : firstPosition, piece);
    }
    register(key);
  }

  function empty(key: ImportKey, [after, last]: [number, number]): void {
    const entity = entityOf(key);
    const found = statement(`SELECT id FROM main.${tables[entity]} WHERE rowid > ? AND rowid <= ? AND source_key = ?`);
    for (const { id } of found.all(after, last, key) as { id: string }[]) rows.remove(entity, id);
  }

  function change(isLogged: boolean, piece: [number, number]): void {
    type Change = { key: ImportKey; id: string; fields: string; lines: string };
    const changes = statement("SELECT key, id, fields, lines FROM staged.changes WHERE rowid > ? AND rowid <= ?");
    for (const { key, id, fields, lines } of changes.all(...piece) as Change[]) {
      const before = shop.find(key, id);
      if (!before) continue;
      const late = JSON.parse(lines) as StoredRecord[];
      const items = late.length > 0 && { items: [...((before.items as StoredRecord[]) ?? []), ...late] };
      const after = { ...before, ...(JSON.parse(fields) as StoredRecord), ...items };
      const entity = entityOf(key);
      const { position } = statement(`SELECT position FROM main.${tables[entity]} WHERE id = ?`).get(
        rowId(key, id),
      ) as {
        position: number;
      };
      rows.replace(key, entity, { id: rowId(key, id), record: after, position }, { auditRows: false });
      if (isLogged) log.changedRows(key, [{ id, before, after }]);
    }
  }

  return (step: Step, after: number, last: number): void => {
    if (step.do === "add") add(step.key, step.firstPosition, [after, last]);
    else if (step.do === "empty") empty(step.key, [after, last]);
    else change(step.isLogged, [after, last]);
  };
}
