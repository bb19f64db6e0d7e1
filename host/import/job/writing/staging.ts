import { closeSync, fsyncSync, openSync } from "node:fs";
import { dirname, join } from "node:path";
import Database from "better-sqlite3";
import type { StoredRecord } from "../../../../shared/records/common";
import { childTables } from "../../../database/engine/childRows";
import { rowId, tables } from "../../../database/engine/collections";
import { createRows } from "../../../database/engine/rows";
import type { OpenedShop } from "../../../database/engine/types";
import { recordTables } from "../../../database/families";
import { LOG_KEY } from "../../../database/families/activity";
import { removeFolder } from "../../../database/media/durableFile";
import { createMediaStore } from "../../../database/media/media";
import type { ImportKey } from "../entities";
import type { Fields, ImportedRecord } from "../importProfile";
import { entityOf } from "../storedShop";

/** The tables of records with those of their lines and parts. */
export const shopTables: readonly string[] = [
  ...new Set(
    (Object.keys(tables) as (keyof typeof tables)[]).flatMap((entity) => [
      tables[entity],
      ...childTables(entity).map(({ name }) => name),
    ]),
  ),
];

/** Where an import waits, beside the shop's database: on the same disk, and safe from whoever tidies up. */
export const stagingFolder = (databaseFile: string): string => join(dirname(databaseFile), "import-staging");
export const STAGED_FILE = "records.db";

/**
 * Where the records of an import wait until all of them are ready: tables like the shop's own, in a file beside the
 * shop's data. Nothing of it is seen before it is taken over.
 */
export class Staging {
  readonly connection: Database.Database;
  readonly #file: string;
  readonly #rows: ReturnType<typeof createRows>;
  readonly #media: ReturnType<typeof createMediaStore>;
  readonly #clock: () => number;
  readonly #insertChange: Database.Statement;
  readonly #counts = new Map<ImportKey, number>();

  constructor({ file, importConnection }: OpenedShop, clock: () => number) {
    const folder = stagingFolder(file);
    // Of one that broke off before it was decided.
    removeFolder(folder);
    this.#file = join(folder, STAGED_FILE);
    this.#clock = clock;
    this.#media = createMediaStore(folder);
    this.connection = new Database(this.#file);
    // Until it is finished, the file is worth nothing.
    this.connection.pragma("journal_mode = OFF");
    this.connection.pragma("synchronous = OFF");
    this.connection.pragma("cache_size = -64000");
    const layout = importConnection.prepare("SELECT sql FROM sqlite_schema WHERE type = 'table' AND name = ?").pluck();
    for (const table of shopTables) this.connection.exec(layout.get(table) as string);
    this.connection.exec(`
      CREATE TABLE changes (key TEXT, id TEXT, fields TEXT, lines TEXT);
      CREATE TABLE registry (value TEXT);
      CREATE INDEX sale_lines_sale_idx ON sale_lines (sale_id);
      CREATE INDEX purchase_lines_purchase_idx ON purchase_lines (purchase_id);
      BEGIN`);
    this.#rows = createRows(this.connection, clock);
    this.#insertChange = this.connection.prepare("INSERT INTO changes (key, id, fields, lines) VALUES (?, ?, ?, ?)");
  }

  /** Refuses, like the shop's own tables, what lacks something that every record has. */
  add(key: ImportKey, record: StoredRecord): void {
    const position = key === LOG_KEY ? this.#clock() : (this.#counts.get(key) ?? 0);
    this.#counts.set(key, (this.#counts.get(key) ?? 0) + 1);
    const row = this.#row(key, record, position);
    try {
      this.#rows.insert(key, entityOf(key), row, { auditRows: false });
    } catch (error) {
      // Its first rows may be there already.
      this.#rows.remove(entityOf(key), row.id);
      throw error;
    }
  }

  /** Writes a record that was added anew. */
  replace(key: ImportKey, record: ImportedRecord): void {
    const position = this.connection
      .prepare(`SELECT position FROM ${tables[entityOf(key)]} WHERE id = ?`)
      .pluck()
      .get(rowId(key, record.id)) as number;
    this.#rows.replace(key, entityOf(key), this.#row(key, record, position), { auditRows: false });
  }

  /** Notes what is to be changed of a record that the shop has already, and the lines that a bill gets. */
  change(key: ImportKey, id: unknown, fields: Fields, lines: readonly StoredRecord[] = []): void {
    this.#insertChange.run(key, String(id), JSON.stringify(fields), JSON.stringify(lines));
  }

  /** Makes sure that the file outlives a power cut. */
  finish(registry: string): void {
    // As a setting is stored, so that it only has to be copied.
    this.connection.prepare("INSERT INTO registry VALUES (?)").run(`{"isJson":true,"data":${registry}}`);
    this.connection.exec("COMMIT");
    this.connection.close();
    const file = openSync(this.#file, "r+");
    fsyncSync(file);
    closeSync(file);
  }

  close(): void {
    this.connection.close();
  }

  #row(key: ImportKey, record: StoredRecord, position: number) {
    const kept = recordTables[entityOf(key)].kept?.(record) ?? record;
    const { image } = kept;
    const isPicture = typeof image === "string" && image.startsWith("data:image/");
    return {
      id: rowId(key, record.id),
      record: isPicture ? { ...kept, image: this.#media.save(image) } : kept,
      position,
    };
  }
}
