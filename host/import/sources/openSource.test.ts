/*
 * Tests how an import is opened: detectHeader, which tells a format from the first bytes, and
 * openSource, which gets files, folders and archives. The inputs are small and built in code,
 * mostly by the testing helpers. Several tests list the scratch folder after a close or a failure
 * and expect it to be empty, since working files may not outlive their source.
 */
import { randomBytes } from "node:crypto";
import { mkdirSync, readdirSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import Database from "better-sqlite3";
import { expect, test } from "vitest";
import { detectHeader } from "./detectFormat";
import { openSource } from "./openSource";
import { rarFile, zipFile } from "./testing/archiveFiles";
import { dbfFile } from "./testing/dbfFile";
import { mssqlPages } from "./testing/mssqlFiles";
import { allRows, sourceFolder } from "./testing/sourceFolder";

/**
 * A whole table with one record, so that it can be detected by its header and also read back as a
 * row.
 */
const table = dbfFile({ fields: [{ name: "CODE", type: "C", length: 4 }], records: [["A-1"]] });

test("a file's first bytes tell its format", () => {
  // CREATE TABLES and XINSERT hold the keywords only within longer words, and an escape character
  // spoils an otherwise good INSERT, so these must stay unknown.
  const cases: [start: string | Buffer, format: string][] = [
    ["SQLite format 3\0", "sqlite"],
    ["TAPE", "mssql-bak"],
    ["MSSQLBAK", "mssql-bak"],
    ["\0\x01\0\0Standard Jet DB\0", "access-mdb"],
    ["\0\x01\0\0Standard ACE DB\0", "access-accdb"],
    ["PK\x03\x04", "zip"],
    [rarFile([]), "rar"],
    [table, "dbf"],
    [mssqlPages([])[0] as Buffer, "mssql-mdf"],
    ["\ufeff-- old shop\ncreate\ttable x (a int)", "sql-dump"],
    ["insert into [dbo].[x] values (1)", "sql-dump"],
    [Buffer.from("\ufeffINSERT x VALUES (1)", "utf16le"), "sql-dump"],
    ["CREATE TABLES, XINSERT y", "unknown"],
    ["INSERT x VALUES ('\x1b')", "unknown"],
    ["", "unknown"],
  ];
  for (const [start, format] of cases) {
    const bytes = typeof start === "string" ? Buffer.from(start) : start;
    expect(detectHeader(bytes).format, JSON.stringify(start.slice(0, 20))).toBe(format);
  }
});

test("a folder gives its tables by their headers, and names what it left out", async () => {
  const { folder, write } = sourceFolder();
  mkdirSync(join(folder, "DATA"));
  write("DATA/ITEMS.XLG", table);
  // The same bytes as ITEMS.XLG, yet this one is expected among the ignored files.
  write("DATA/ITEMS.CDX", table);
  write("notes.txt", "hello");
  // The link must be named and not followed, or else files of /etc would turn up in the exact list
  // below.
  symlinkSync("/etc", join(folder, "link"));
  const source = await openSource(folder);
  expect(source.tables.map(({ name, file }) => [name, file])).toEqual([["ITEMS", join("DATA", "ITEMS.XLG")]]);
  expect(source.ignoredFiles).toEqual([join("DATA", "ITEMS.CDX"), "link (symbolic link)", "notes.txt"]);
  await source.close();

  mkdirSync(join(folder, "empty"));
  await expect(openSource(join(folder, "empty"))).rejects.toThrow("The folder contains no candidate data files.");
  // With a file in it, the refusal has to name what was found.
  writeFileSync(join(folder, "empty", "a.pdf"), "x");
  await expect(openSource(join(folder, "empty"))).rejects.toThrow("Files found: a.pdf.");
});

test("an archive gives the tables in it, or else the first database, and goes with the source", async () => {
  const { folder, scratch, write } = sourceFolder();
  const database = new Database(join(folder, "shop.db"));
  database.exec("CREATE TABLE items (id); INSERT INTO items VALUES (1)");
  const sqlite = database.serialize();
  database.close();

  // The tables win over the database, which is then listed as ignored. The entry torn.dbf has the
  // same data under a checksum that doesn't fit, and must cost a warning and not the whole
  // archive.
  const both = [
    { name: "items.dbf", data: table },
    { name: "shop.db", data: sqlite },
    { name: "torn.dbf", data: table, checksum: 1 },
  ];
  const packed = await openSource(write("old.rar", rarFile(both)));
  expect(packed).toMatchObject({
    format: "dbf",
    ignoredFiles: ["shop.db"],
    warnings: ["torn.dbf: damaged archive entry skipped (ERAR_BAD_DATA)"],
  });
  expect(await allRows(packed.tables[0])).toEqual([{ CODE: "A-1" }]);
  // Closed twice on purpose: the second call must not fail.
  await packed.close();
  await packed.close();

  // Without a table in the archive, the database is opened instead.
  const inner = await openSource(
    write("old.zip", zipFile([{ name: "a/readme.md" }, { name: "a/shop.db", data: sqlite }])),
  );
  expect([inner.format, await allRows(inner.tables[0])]).toEqual(["sqlite", [{ id: 1 }]]);
  await inner.close();
  expect(readdirSync(scratch)).toEqual([]);

  // The inner archive holds a good table, but an archive within an archive isn't searched.
  const nested = write("nested.zip", zipFile([{ name: "old.rar", data: rarFile(both) }]));
  await expect(openSource(nested)).rejects.toThrow("No recognised backup file was found inside this ZIP archive.");
});

test("nonsense behind a right beginning ends in a sentence and leaves nothing behind", async () => {
  const { write, scratch } = sourceFolder();
  const pages = mssqlPages([]);
  // All but txt begin as their format should; random bytes follow where its structures would be.
  const starts = {
    sqlite: Buffer.from("SQLite format 3\0\x10\0\x02\x02\0@  "),
    bak: Buffer.from("TAPE"),
    mdf: Buffer.concat(pages.slice(0, 2)),
    mdb: Buffer.from("\0\x01\0\0Standard Jet DB\0\x01\0\0\0"),
    accdb: Buffer.from("\0\x01\0\0Standard ACE DB\0\x02\0\0\0"),
    zip: Buffer.from("PK\x03\x04"),
    rar: rarFile([]).subarray(0, 20),
    txt: randomBytes(100),
  };
  for (const [name, start] of Object.entries(starts)) {
    const path = write(`bad.${name}`, Buffer.concat([start, randomBytes(100_000)]));
    // Gives the error as a value. A source that opens after all gives undefined, which fails the
    // match below.
    const error = await openSource(path).then(
      () => undefined,
      (refusal: Error) => refusal,
    );
    // A capital and at least ten more characters, as a rough test for a sentence.
    expect(error?.message, name).toMatch(/^[A-Z].{10,}/);
    expect(readdirSync(scratch), name).toEqual([]);
  }
});

test("a cancelled opening ends at once and leaves nothing behind", async () => {
  const { write, scratch } = sourceFolder();
  const path = write("old.zip", zipFile([{ name: "items.dbf", data: table }]));
  const job = new AbortController();
  // Aborts from within the progress report, so the cancelling falls into the extraction each time
  // and needs no timer.
  const opening = openSource(path, (_, message) => message.startsWith("Extracting") && job.abort(), {
    signal: job.signal,
  });
  await expect(opening).rejects.toThrow("aborted");
  expect(readdirSync(scratch)).toEqual([]);

  const shop = write("shop.mdf", Buffer.concat(mssqlPages([])));
  const second = new AbortController();
  const source = await openSource(shop, undefined, { signal: second.signal });
  // An open source keeps one entry here, which shows that the empty list at the end comes from
  // clearing up.
  expect(readdirSync(scratch)).toHaveLength(1);
  // The signal is raised after the opening has finished; together with close it must still leave
  // nothing.
  second.abort();
  await source.close();
  expect(readdirSync(scratch)).toEqual([]);
});
