/*
 * Checks how Access databases become import sources, with small files that accessFile builds from
 * raw cell bytes. Tests of whole files write them to a folder and go through AccessReader.read;
 * others call the value, table and attachment functions directly. Opening a file already yields
 * tables and some warnings, but damaged cells are noticed only when allRows reads the rows, so the
 * order of reading and checking warnings matters.
 */
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import MDBReader from "mdb-reader";
import { expect, test } from "vitest";
import { accessFile, calculated, currency, long, ucs2 } from "../testing/accessFile";
import { allRows, sourceFolder } from "../testing/sourceFolder";
import { AccessReader } from "./accessReader";
import { toSourceValue } from "./accessValues";
import { createAttachmentArchive } from "./attachmentArchive";
import { attachmentImage } from "./attachments";
import { openAccessTable } from "./openAccessTable";

test("a table is read the same each time, also where some of its values are damaged", async () => {
  const { write } = sourceFolder();
  const lostMemo = Buffer.concat([long(0x4000_0005), long(0x00ff_ff00), long(0)]);
  // Row 1 has a complex value and row 2 a memo that can't be fetched; both must end as null
  // without losing the row. A column named __proto__ is there because a plain assignment under
  // that name would set an object's prototype instead of a field.
  const items = {
    name: "Items",
    columns: [
      ["Id", "long"],
      ["Suppliers", "complex"],
      ["Name", "text"],
      ["Owed", "currency"],
      ["Note", "memo"],
      ["__proto__", "text"],
    ] as [string, "long"][],
    rows: [
      [long(1), long(7), ucs2("چائے"), currency(-5), null, ucs2("x")],
      [long(2), null, null, currency(18), lostMemo, null],
    ],
  };
  const ring = { name: "Ring", columns: items.columns, rows: [], isRing: true };
  // Linked tables of both kinds are counted in one warning. The table ~TMPCLP1 has the same rows
  // as Items, yet gives neither a table nor a warning.
  const path = write(
    "shop.mdb",
    accessFile([items, ring, { ...items, name: "~TMPCLP1" }], { linked: ["A"], byOdbc: ["B"] }),
  );
  const source = await AccessReader.read(path);
  expect(source.tables.map(({ name }) => name)).toEqual(["Items"]);
  expect(source.warnings).toEqual([
    "Skipped 2 linked tables (A, B); their data lives in another file.",
    expect.stringMatching(/^Table "Items" has attachment columns; /),
    'Skipped table "Ring": The file is damaged: its pages run in a circle.',
  ]);
  const [table] = source.tables;
  expect(table?.columns.map(({ type }) => type)).toEqual(["int", "text", "text", "decimal", "text", "text"]);
  const expected = [
    { Id: 1, Suppliers: null, Name: "چائے", Owed: "-5.0000", Note: null },
    { Id: 2, Suppliers: null, Name: null, Owed: "18.0000", Note: null },
  ];
  expect(await allRows(table)).toMatchObject(expected);
  expect(await allRows(table)).toMatchObject(expected);
  // The first three warnings came from opening the file. Reading the rows twice adds just one for
  // each damaged column, not one for each pass.
  expect(source.warnings.slice(3)).toEqual(
    ["Suppliers", "Note"].map(
      (column) => `Table "Items": column "${column}" can't be read in some rows and is left empty there.`,
    ),
  );
});

test("what Access calculates is read as what its properties say, and what doesn't fit is left empty", async () => {
  const { write } = sourceFolder();
  // The third entry marks a calculated column, and the fourth the type of its result where that
  // differs from the column's own: Monthly is stored as a date, but its 5 makes it currency.
  // Likewise 12 gives memo, 6 float and 16 numeric.
  const columns = [
    ["Rate", "currency"],
    ["Price", "currency", true],
    ["Label", "text", true],
    ["Note", "memo", true],
    ["Sold", "date", true],
    ["IsDear", "boolean", true],
    ["Monthly", "date", true, 5],
    ["Remark", "text", true, 12],
    ["Share", "numeric", true, 6],
    ["Exact", "currency", true, 16],
    ["Broken", "long", true, 5],
  ] as [string, "currency", boolean?, number?][];
  // Behind the mark FF FE, text takes one byte a character until a zero byte switches to two. So
  // 86 06 is read as U+0686, the last letter of "Tea چ".
  const short = Buffer.from("\xff\xfeTea \0\x86\x06", "latin1");
  const note = calculated(ucs2("چائے"));
  // The top bit says that the text follows right behind the memo's 12-byte header; the bits below
  // hold its length.
  const longNote = Buffer.concat([long(0x8000_0000 + note.length), Buffer.alloc(8), note]);
  // Access counts days from 1899-12-30: day 45,657 is 2024-12-31, and the half is noon.
  const day = Buffer.from(Float64Array.of(45_657.5).buffer);
  const decimal = (scale: number, sign: number, high: number, low: number) =>
    calculated(Buffer.concat([Buffer.of(14, 0, scale, sign), long(high), long(low), long(0)]));
  const row = [
    currency(100),
    calculated(currency(-118.5)),
    calculated(short),
    longNote,
    calculated(day),
    calculated(Buffer.of(255)),
    calculated(currency(83_333.3333)),
    longNote,
    calculated(Buffer.from(Float32Array.of(0.15).buffer)),
    decimal(6, 0x80, 0, 12_300),
    calculated(long(7)),
  ];
  const none = new Array(columns.length - 1).fill(null);
  // Index 8 of the list without Rate is Exact. Its high word counts 2^64 and its low word 1, so 1
  // and 5 make 18446744073709551621, which scale 2 turns into 184467440737095516.21: more digits
  // than a JavaScript number can hold.
  const second = [currency(1), ...none.with(8, decimal(2, 0, 1, 5))];
  const items = { name: "Items", columns, rows: [row, second] };
  const source = await AccessReader.read(write("shop.accdb", accessFile([items], { version: 3 })));
  const [table] = source.tables;
  expect(table?.columns.map(({ declaredType }) => declaredType)).toEqual(
    "currency currency text memo datetime boolean currency memo float numeric currency".split(" "),
  );
  expect(await allRows(table)).toEqual([
    {
      Rate: "100.0000",
      Price: "-118.5000",
      Label: "Tea چ",
      Note: "چائے",
      Sold: "2024-12-31T12:00:00.000",
      IsDear: true,
      Monthly: "83333.3333",
      Remark: "چائے",
      Share: 0.15,
      Exact: "-0.012300",
      Broken: null,
    },
    {
      ...Object.fromEntries(columns.map(([name]) => [name, null])),
      Rate: "1.0000",
      Exact: "184467440737095516.21",
    },
  ]);
  // Broken is declared as currency, which takes eight bytes, but its cell holds the four of a
  // long.
  expect(source.warnings).toEqual([
    'Table "Items": column "Broken" can\'t be read in some rows and is left empty there.',
  ]);
});

test("a locked file's calculated columns, which can't be told from others by their values, are left empty", async () => {
  const columns = [
    ["Name", "text"],
    ["Label", "text"],
  ] as [string, "text"][];
  // Label is declared as plain text although its value is wrapped like a calculated one. Named in
  // the lost set, it is left empty instead of showing the wrapper's bytes as text.
  const items = { name: "Items", columns, rows: [[ucs2("Tea"), calculated(ucs2("Tea, green"))]] };
  const warnings: string[] = [];
  const table = openAccessTable(new MDBReader(accessFile([items])), "Items", warnings, { lost: new Set(["Label"]) });
  expect(await allRows(table)).toEqual([{ Name: "Tea", Label: null }]);
  expect(warnings).toEqual(['Table "Items": the calculated column "Label" can\'t be read and is left empty.']);
});

test("a table is read to its last row, whatever its count says, and a file in use asks to close its program", async () => {
  const { write } = sourceFolder();
  const columns = [["Id", "integer"]] as [string, "integer"][];
  const rows = Array.from({ length: 501 }, (_, index) => [long(index + 1).subarray(0, 2)]);
  // Own leaves its single row uncounted, so a reader that went by the count would take the table
  // for empty.
  const tables = [
    { name: "Bills", columns, rows, uncounted: 1 },
    { name: "Own", columns, rows: rows.slice(0, 1), uncounted: 1 },
  ];
  const path = write("shop.mdb", accessFile(tables));
  expect((await AccessReader.read(path)).warnings).toEqual([]);
  // Access keeps such a lock file beside a database that is open. Its name differs from shop.mdb
  // in case, and must be recognized all the same.
  write("Shop.ldb", "");
  const { tables: found, warnings } = await AccessReader.read(path);
  expect(found.map(({ rowCount }) => rowCount)).toEqual([501, 1]);
  expect((await allRows(found[0])).at(-1)).toEqual({ Id: 501 });
  expect(warnings).toEqual([expect.stringContaining("Close the program, then choose the file again.")]);
});

test("a file that is protected in an older way says how to open it", async () => {
  const { write } = sourceFolder();
  const file = accessFile([], { version: 2 });
  file.writeUInt32LE(7, 0x3e);
  // The newer encryption is the library's affair; this one uses AES through the older interface.
  file.writeUInt32LE(0x0002_0003, 0x29b);
  file.writeUInt32LE(0x24, 0x29f);
  await expect(AccessReader.read(write("old.accdb", file))).rejects.toThrow(
    /protected in a way .* take its password off/,
  );
});

test("dates keep their year, and short numbers their digits", () => {
  // The year that comes out is one less than the text's, 2024 for 2025, and the nine decimals of
  // the seconds shrink to three.
  expect(toSourceValue("2025.12.31 20:00:00.500000000", "datetimextended")).toBe("2024-12-31T20:00:00.500");
  expect(toSourceValue(new Date(Number.NaN), "datetime")).toBeNull();
  // As a double, the 32-bit 0.15 is 0.15000000596046448; the digits that the short format never
  // held must not appear.
  expect(toSourceValue(Math.fround(0.15), "float")).toBe(0.15);
});

const photo = { name: "tea.jpg", type: "jpg", data: Buffer.from("\xff\xd8\xff photo", "latin1") };
const letter = { name: "letter.pdf", type: "pdf", data: Buffer.from("%PDF") };

test("the first picture among a cell's files is the product's", () => {
  expect(attachmentImage([letter, photo])).toBe(`data:image/jpeg;base64,${photo.data.toString("base64")}`);
  expect(attachmentImage([letter])).toBeNull();
});

test("the files of a database are kept once each, with where they were, until the import fails", () => {
  const { folder } = sourceFolder();
  const directory = join(folder, "import.db.attachments");
  const archive = createAttachmentArchive(directory);
  archive.add("Items", 1, "Photo", [photo, letter]);
  archive.add("Items", 1, "Photo", [photo]);
  archive.add("Items", 2, "Photo", [photo]);
  // Three entries remain of four files: the photo given twice for row 1 counts once, but again for
  // row 2. The folder also holds three files, though these are the photo, the letter and
  // manifest.json, since equal contents are stored once.
  expect(archive.publish()).toEqual({ path: directory, count: 3 });
  expect(readdirSync(directory)).toHaveLength(3);
  const manifest = JSON.parse(readFileSync(join(directory, "manifest.json"), "utf8"));
  expect(manifest[2]).toMatchObject({
    table: "Items",
    row: 2,
    column: "Photo",
    name: "tea.jpg",
    type: "jpg",
    bytes: 9,
  });
  expect(readFileSync(join(directory, manifest[2].file))).toEqual(photo.data);
  // Has to work after publish too, because decideImport publishes within its transaction, and a
  // commit that fails then still leads to a rollback.
  archive.rollback();
  expect(readdirSync(folder)).toEqual([]);

  const tooLarge = { ...photo, data: new Uint8Array(50 * 1024 ** 2 + 1) };
  expect(() => archive.add("Items", 3, "Photo", [tooLarge])).toThrow("Attachments exceed import limits");
  // With nothing added, publish answers null and makes no folder, and decideImport then adds no
  // warning.
  expect(createAttachmentArchive(directory).publish()).toBeNull();
  expect(existsSync(directory)).toBe(false);
});
