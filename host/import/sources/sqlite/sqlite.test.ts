/*
 * Checks the SQLite reader from end to end on real database files, and the mapping of declared
 * types by itself. The files hold odd names and big numbers, rows that are still in a log, and
 * pages overwritten on purpose. The connection that made a file is closed before the reading,
 * except where an open log is what is tested.
 */
import { copyFileSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import Database from "better-sqlite3";
import { expect, test } from "vitest";
import { allRows, sourceFolder } from "../testing/sourceFolder";
import { SqliteReader } from "./sqliteReader";
import { normalizeSqliteType } from "./sqliteTables";

function makeDatabase(path: string, sql: string): Database.Database {
  const database = new Database(path);
  database.exec(sql);
  return database;
}

test("ordinary tables are read with exact numbers, whatever their columns are called", async () => {
  const { folder } = sourceFolder();
  const path = join(folder, "old.db");
  // 9007199254740993 is 2 ** 53 + 1, the first whole number that a double can't hold, so a rounded
  // value would show.
  makeDatabase(
    path,
    `CREATE TABLE "odd ""name""" (id INTEGER PRIMARY KEY, "__proto__" TEXT NOT NULL, big INT, photo BLOB, twice AS (big * 2));
     INSERT INTO "odd ""name""" VALUES (1, 'constructor', 9007199254740993, x'00ff'), (2, 'b', 42, NULL);
     CREATE TABLE keys (code TEXT PRIMARY KEY) WITHOUT ROWID;
     CREATE TABLE loose (code TEXT PRIMARY KEY);
     CREATE VIEW seen AS SELECT 1;
     CREATE VIRTUAL TABLE found USING fts5(word);`,
  ).close();
  const source = await SqliteReader.read(path);
  expect(source.tables.map(({ name, rowCount }) => [name, rowCount])).toEqual([
    ["keys", 0],
    ["loose", 0],
    ['odd "name"', 2],
  ]);
  // The tables come sorted by name. SQLite lets a null into the text key of loose, an ordinary
  // table, but not into that of keys, which has no rowid.
  expect(source.tables.map(({ columns }) => columns[0]?.nullable)).toEqual([false, true, false]);
  expect(source.warnings[0]).toBe('Skipped virtual table "found"; this stage reads ordinary SQLite tables only.');
  const odd = source.tables[2];
  const rows = [];
  for await (const row of odd?.rows() ?? []) rows.push(Object.entries(row));
  expect(rows).toEqual([
    [
      ["id", 1],
      ["__proto__", "constructor"],
      ["big", 9_007_199_254_740_993n],
      ["photo", Buffer.from([0, 255])],
      ["twice", 18_014_398_509_481_986n],
    ],
    [
      ["id", 2],
      ["__proto__", "b"],
      ["big", 42],
      ["photo", null],
      ["twice", 84],
    ],
  ]);

  const pass = odd?.rows()[Symbol.asyncIterator]();
  // One of two rows is taken, so the pass still holds its cursor when the source is closed.
  await pass?.next();
  await source.close();
  await expect(pass?.next()).rejects.toThrow("SQLite source is closed. Open it again before reading rows.");
});

test("a file that is kept with a log is read with its newest rows, and its folder is left as it is", async () => {
  const { folder } = sourceFolder();
  const path = join(folder, "open.db");
  // This connection stays open, as SQLite would move the log into the main file and delete it when
  // the last one closes.
  const program = makeDatabase(
    path,
    "PRAGMA journal_mode = WAL; CREATE TABLE sales (id); INSERT INTO sales VALUES (7)",
  );
  const read = async () => {
    const files = readdirSync(folder);
    const source = await SqliteReader.read(path);
    expect(await allRows(source.tables[0])).toEqual([{ id: 7 }]);
    await source.close();
    expect(readdirSync(folder)).toEqual(files);
  };
  await read();
  // Only the main file is copied, so its header still speaks of a log that isn't there.
  copyFileSync(path, join(folder, "alone.db"));
  const alone = await SqliteReader.read(join(folder, "alone.db"));
  expect(alone.warnings).toEqual([expect.stringContaining("keeps the latest changes in a second file")]);
  await alone.close();
  program.close();
  await read();
});

test("damage is said to be the chosen file's, never the shop's own", async () => {
  const { folder, write } = sourceFolder();
  const path = join(folder, "old.db");
  makeDatabase(
    path,
    // The index is what the rows are counted by.
    `CREATE TABLE sales (note, kind); CREATE INDEX kinds ON sales (kind);
     WITH n AS (SELECT 1 AS i UNION ALL SELECT i + 1 FROM n WHERE i < 2000)
     INSERT INTO sales SELECT printf('%0100d', i), 1 FROM n`,
  ).close();
  const bytes = readFileSync(path);
  const torn = Buffer.from(bytes);
  // A page in the middle of the rows; its cells lie anywhere.
  const page = 4096 * Math.floor(bytes.length / 4096 / 2);
  // The page's kind and its number of cells, in the first five bytes, stay as they were. The cell
  // pointers become 0xffff, far past the end of a page of 4096 bytes.
  torn.fill(0xff, page + 5, page + 200);
  const source = await SqliteReader.read(write("torn.db", torn));
  await expect(allRows(source.tables[0])).rejects.toThrow('Table "sales" is damaged and can\'t be read to its end.');
  await source.close();
  // The first 100 bytes are the file's header, so it's still recognised as SQLite, but the schema
  // behind them is gone.
  const lost = Buffer.from(bytes).fill(0xff, 100, 4096);
  await expect(SqliteReader.read(write("lost.db", lost))).rejects.toThrow(
    "Unable to read SQLite source: the file is damaged",
  );
});

test("declared types become the import's", () => {
  const types = [
    "POINT",
    "varchar(20)",
    "",
    "DOUBLE",
    "BOOLEAN",
    "TIMESTAMP WITH TIME ZONE",
    "DATETIME2",
    "DECIMAL(10,2)",
  ];
  // DATETIME2 isn't taken for a DATETIME, since a space, a bracket or the end must follow the
  // word.
  expect(types.map(normalizeSqliteType)).toEqual([
    "int",
    "text",
    "binary",
    "decimal",
    "bit",
    "datetime",
    "decimal",
    "decimal",
  ]);
});
