/*
 * Builds the shop's SQLite tables, columns, indexes and view from the declared lists, and brings
 * tables of earlier layouts up to them. What exists is left alone and only what is missing is
 * added, so a repeated run changes nothing. The business tables must exist before
 * migrateBusinessSchema runs, because it alters them. They also need their storage columns before
 * migrateStorageKeys reads source_key from them. Names and declarations go into the SQL as plain
 * text, since SQLite can't bind them as parameters.
 */
import type { Database } from "better-sqlite3";
import { type Index, indexes } from "./indexes";
import {
  addedColumns,
  businessTables,
  type Column,
  headColumns,
  plainTables,
  purchaseLineColumns,
  saleSearchColumns,
  storageColumns,
} from "./tables";

/** Creates the tables of the first layout that are missing, and their storage columns. */
export function createTables(connection: Database): void {
  for (const [table, columns] of Object.entries(plainTables)) createTable(connection, table, columns);
  for (const [table, columns] of Object.entries(businessTables)) {
    createTable(connection, table, [...headColumns, ...columns, ...storageColumns]);
    // A table that already exists is skipped by the line above, so one without storage columns
    // gets them here. On a new table nothing is missing.
    addColumns(connection, table, storageColumns);
  }
}

/** Adds what later versions need: columns with their first content, further tables, indexes and the FBR view. */
export function migrateBusinessSchema(connection: Database): void {
  // A column and its first content belong together. If filling failed after the column was kept,
  // the next run would find the column present and never fill it.
  connection.transaction(() => {
    for (const [table, columns] of Object.entries(addedColumns)) {
      const added = addColumns(connection, table, columns);
      // Filling depends on the column being new, so later runs don't overwrite the dates of
      // existing sales.
      if (added.includes("business_date")) fillBusinessDates(connection);
      if (added.includes("has_installment")) markInstallments(connection);
    }
    createTable(connection, "purchase_lines", purchaseLineColumns);
    createTable(connection, "sale_search", saleSearchColumns);
    for (const index of indexes) createIndex(connection, index);
    connection.exec(
      "CREATE VIEW IF NOT EXISTS fbr_queue AS SELECT * FROM sales WHERE fbr_status IN ('pending', 'failed')",
    );
  })();
}

/** Rebuilds the key list of an early layout, which counted keys for each shop. */
export function migrateStorageKeys(connection: Database): void {
  if (!columnNames(connection, "storage_keys").includes("shop_id")) return;
  connection.exec("CREATE TABLE storage_keys_repaired (key TEXT PRIMARY KEY)");
  // A key that two shops had becomes one row, at the place where it first appeared.
  connection.exec("INSERT OR IGNORE INTO storage_keys_repaired SELECT key FROM storage_keys ORDER BY rowid");
  for (const table of Object.keys(businessTables)) {
    if (!/^[a-z_]+$/.test(table)) throw new Error("Invalid storage table");
    connection.exec(
      `INSERT OR IGNORE INTO storage_keys_repaired SELECT DISTINCT source_key FROM ${table} WHERE source_key <> ''`,
    );
  }
  // The old table has to go first, because its name must be free for the renaming.
  connection.exec("DROP TABLE storage_keys");
  connection.exec("ALTER TABLE storage_keys_repaired RENAME TO storage_keys");
}

export function createIndex(connection: Database, { name, table, columns, unique, where }: Index): void {
  const kind = unique ? "UNIQUE INDEX" : "INDEX";
  const condition = where ? ` WHERE ${where}` : "";
  connection.exec(`CREATE ${kind} IF NOT EXISTS ${name} ON ${table} (${columns})${condition}`);
}

function createTable(connection: Database, table: string, columns: readonly Column[]): void {
  const declarations = columns.map(([name, declaration]) => `${name} ${declaration}`).join(", ");
  connection.exec(`CREATE TABLE IF NOT EXISTS ${table} (${declarations})`);
}

/**
 * ADD COLUMN fails on a column that exists, hence the comparison with the present names. Returns
 * only the names added now.
 */
function addColumns(connection: Database, table: string, columns: readonly Column[]): string[] {
  const present = columnNames(connection, table);
  const missing = columns.filter(([name]) => !present.includes(name));
  for (const [name, declaration] of missing) connection.exec(`ALTER TABLE ${table} ADD COLUMN ${name} ${declaration}`);
  return missing.map(([name]) => name);
}

function columnNames(connection: Database, table: string): string[] {
  return connection.prepare(`SELECT name FROM pragma_table_info('${table}')`).pluck().all() as string[];
}

/**
 * The payload's own date wins. A missing or empty one falls back to the time in milliseconds, read
 * in this PC's time zone: 1741633200000 is 19:00 UTC on 2025-03-10, but already 2025-03-11 at
 * UTC+5. Without either, the date stays null.
 */
function fillBusinessDates(connection: Database): void {
  connection.exec(
    `UPDATE sales SET business_date = coalesce(
       nullif(payload ->> '$.businessDate', ''),
       date(time / 1000, 'unixepoch', 'localtime'))`,
  );
}

function markInstallments(connection: Database): void {
  // Searches the payload as text, so it matches only an object written without spaces; a null
  // installment leaves 0.
  connection.exec(`UPDATE sales SET has_installment = 1 WHERE instr(payload, '"installment":{') > 0`);
}
