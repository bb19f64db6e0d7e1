/*
 * Reads the schema of a SQLite database and puts it into the import's terms. The listing of tables
 * also finds the traits that decide whether a key can be null, and the reading of columns takes
 * such an entry and relies on them. Names are quoted here too, for statements in which they can't
 * be bound as values.
 */
import type Database from "better-sqlite3";
import { Refusal } from "../../../../shared/refusal";
import type { SourceColumn } from "../importSource";

export interface ListedTable {
  name: string;
  type: "table" | "view" | "shadow" | "virtual";
  isWithoutRowid: boolean;
  isStrict: boolean;
}

interface ColumnInfo {
  name: string;
  type: string;
  notnull: bigint;
  pk: bigint;
}

/** All but SQLite's own tables. */
export function listTables(database: Database.Database): ListedTable[] {
  const rows = database
    .prepare<[], { name: string; type: ListedTable["type"]; wr: bigint; strict: bigint }>(
      `SELECT list.name, list.type, list.wr, list.strict FROM sqlite_master
       JOIN pragma_table_list AS list ON list.schema = 'main' AND list.name = sqlite_master.name
       WHERE sqlite_master.type = 'table' AND sqlite_master.name NOT LIKE 'sqlite\\_%' ESCAPE '\\'
       ORDER BY sqlite_master.name`,
    )
    .all();
  return rows.map(({ name, type, wr, strict }) => ({ name, type, isWithoutRowid: wr === 1n, isStrict: strict === 1n }));
}

export function readColumns(database: Database.Database, table: ListedTable): SourceColumn[] {
  // Hidden is 1 for a virtual table's hidden columns; generated ones have 2 or 3 and are kept.
  const columns = database
    .prepare<[string], ColumnInfo>(
      `SELECT name, type, "notnull", pk FROM pragma_table_xinfo(?) WHERE hidden <> 1 ORDER BY cid`,
    )
    .all(table.name);
  // Only a lone key declared as INTEGER stands for the rowid, which is never null though notnull
  // says 0. INTEGER PRIMARY KEY DESC doesn't, and is told by the index that SQLite makes for it.
  const keyIndex = database.prepare("SELECT 1 FROM pragma_index_list(?) WHERE origin = 'pk'").get(table.name);
  const keys = columns.filter(({ pk }) => pk > 0n);
  const rowidAlias =
    !table.isWithoutRowid && !keyIndex && keys.length === 1 && keys[0]?.type.trim().toUpperCase() === "INTEGER"
      ? keys[0]
      : undefined;
  // Elsewhere SQLite lets nulls into a primary key, unless it is declared NOT NULL or stands for
  // the rowid.
  const keysAreFilled = table.isWithoutRowid || table.isStrict;
  return columns.map((column) => ({
    name: column.name,
    declaredType: column.type,
    type: normalizeSqliteType(column.type),
    nullable: column.notnull === 0n && !(keysAreFilled && column.pk > 0n) && column !== rowidAlias,
  }));
}

/** The first four rules are SQLite's own, so that a POINT is a whole number. */
export function normalizeSqliteType(declared: string): SourceColumn["type"] {
  const type = declared.trim().toUpperCase();
  if (type.includes("INT")) return "int";
  if (/CHAR|CLOB|TEXT/.test(type)) return "text";
  if (type === "" || type.includes("BLOB")) return "binary";
  if (/REAL|FLOA|DOUB/.test(type)) return "decimal";
  if (/^(?:BOOL|BOOLEAN|BIT)(?:[\s(]|$)/.test(type)) return "bit";
  if (/^(?:DATE|DATETIME|TIMESTAMP|TIME)(?:[\s(]|$)/.test(type)) return "datetime";
  return "decimal";
}

export function quoted(identifier: string): string {
  if (identifier.includes("\0")) throw new Refusal("Invalid NUL in SQLite identifier");
  return `"${identifier.replaceAll('"', '""')}"`;
}
