/*
 * Builds small table files, reads them back through DbfReader or readDbfFiles, and compares names,
 * rows and warnings. Values that can't be read are expected as null, and a file that can't be read
 * as a warning, unless no table is left. The last two tests call the header check and the value
 * functions directly.
 */
import { describe, expect, test } from "vitest";
import { dbfFile, int32 } from "../testing/dbfFile";
import { allRows, sourceFolder } from "../testing/sourceFolder";
import { isDbfHeader } from "./dbfHeader";
import { DbfReader, readDbfFiles } from "./dbfReader";
import { currency, dbfDate, decimalDouble } from "./dbfValues";

/**
 * Currency is stored like this, counted in ten-thousandths: -5n reads as -0.0005 and 12_345n as
 * 1.2345.
 */
const int64 = (value: bigint) => {
  const bytes = Buffer.alloc(8);
  bytes.writeBigInt64LE(value);
  return bytes;
};

test("every kind of field is read, and what can't be is null with a note", async () => {
  const { write } = sourceFolder();
  // SHORT takes two bits of _NullFlags: as a V field bit 0 for its length, and through flags 2 bit
  // 1 for null. So 0b01 means that the last byte, 3, is the length and Tea remains, and 0b10 that
  // the value is null.
  const fields = [
    { name: "CODE", type: "C", length: 8 },
    { name: "RATE", type: "N", length: 9 },
    { name: "SOLD", type: "D", length: 8 },
    { name: "ACTIVE", type: "L", length: 1 },
    { name: "COUNT", type: "I", length: 4 },
    { name: "COST", type: "Y", length: 8 },
    { name: "AT", type: "T", length: 8 },
    { name: "SHORT", type: "V", length: 6, flags: 2 },
    { name: "_NullFlags", type: "0", length: 1 },
  ];
  // 2024-01-01 at the last millisecond before noon, as the old programs' arithmetic leaves it.
  const noon = int32(2_460_311, 43_199_999);
  // Three letters in windows-1256, the code page used where no mark names another.
  const soup = Buffer.from([0xd3, 0xe6, 0x81]);
  const path = write(
    "ITEMS.XLG",
    dbfFile({
      fields,
      version: 0x30,
      records: [
        ["A-17", "    42.50", "20240229", "T", int32(-7), int64(-5n), noon, Buffer.from("Tea  \x03"), Buffer.of(0b01)],
        [soup, "1,250.00", "20230229", "?", int32(1), int64(12_345n), int32(0, 0), "", Buffer.of(0b10)],
        ["GONE"],
      ],
      deleted: [2],
    }),
  );
  const source = await DbfReader.read(path);
  const [table] = source.tables;
  expect(table).toMatchObject({
    name: "ITEMS",
    rowCount: 2,
    deletedRows: 1,
    codePage: "windows-1256",
    file: "ITEMS.XLG",
  });
  // Eight types for nine fields: _NullFlags serves the others and is no column.
  expect(table?.columns.map(({ type }) => type)).toEqual([
    "text",
    "decimal",
    "datetime",
    "bit",
    "int",
    "decimal",
    "datetime",
    "text",
  ]);
  const rows = [
    {
      CODE: "A-17",
      RATE: "42.50",
      SOLD: "2024-02-29",
      ACTIVE: true,
      COUNT: "-7",
      COST: "-0.0005",
      AT: "2024-01-01T12:00:00.000Z",
      SHORT: "Tea",
    },
    { CODE: "سوپ", RATE: null, SOLD: null, ACTIVE: null, COUNT: "1", COST: "1.2345", AT: null, SHORT: null },
  ];
  expect(await allRows(table)).toEqual(rows);
  // A second reading gives the same rows and, as the counts of 1 below show, doesn't count the bad
  // values again.
  expect(await allRows(table)).toEqual(rows);
  expect(source.warnings).toEqual([
    "ITEMS: invalid numeric value (1 rows)",
    "ITEMS: blank/invalid date (1 rows)",
    "ITEMS: blank/invalid datetime (1 rows)",
  ]);
});

describe("memos", () => {
  const memoTable = (version: number, ...blocks: number[]) =>
    dbfFile({
      version,
      fields: [{ name: "NOTE", type: "M", length: 10 }],
      records: blocks.map((block) => [String(block).padStart(10)]),
    });
  const notes = async (files: [name: string, content: Buffer][]) => {
    const { write } = sourceFolder();
    // Writes all files but passes on only the first, the table: the reader has to find the memos
    // beside it, even as SALES.FPT for sales.dbf.
    const [path = ""] = files.map(([name, content]) => write(name, content));
    const source = await DbfReader.read(path);
    return { notes: (await allRows(source.tables[0])).map(({ NOTE }) => NOTE), warnings: source.warnings };
  };

  test("of FoxPro, in blocks with their length", async () => {
    // Blocks of 64 bytes, as byte 6 says. Block 1 holds five characters, of which the trailing
    // space is dropped. Block 2 claims 5,000 bytes in a file of 256 and block 99 lies behind its
    // end: those are the 2 damaged rows. Block 0 means no memo and isn't counted.
    const memos = Buffer.alloc(4 * 64);
    memos.writeUInt16BE(64, 6);
    memos.writeUInt32BE(5, 64 + 4);
    memos.write("Paid ", 64 + 8);
    memos.writeUInt32BE(5_000, 128 + 4);
    const read = await notes([
      ["sales.dbf", memoTable(0xf5, 1, 2, 0, 99)],
      ["SALES.FPT", memos],
    ]);
    expect(read).toEqual({ notes: ["Paid", null, null, null], warnings: ["SALES: damaged memo value (2 rows)"] });
  });

  test("of dBase III up to their mark, also one across two blocks, and of dBase IV with their length", async () => {
    const old = Buffer.alloc(3 * 512, "x");
    // The mark takes bytes 1023 and 1024, across the border of two 512-byte blocks. Memo 1 runs
    // from 512 to 1022, which is 511 characters; memo 2 starts on the mark's second half, finds no
    // whole mark and is null.
    old.write("\x1a\x1a", 1023, "latin1");
    const third = await notes([
      ["old.dbf", memoTable(0x83, 1, 2)],
      ["old.dbt", old],
    ]);
    expect(third.notes).toEqual(["x".repeat(511), null]);

    const newer = Buffer.alloc(3 * 1024);
    newer.writeUInt16LE(1024, 20);
    // These four bytes announce a length, which counts the 8 bytes of the head too: 12 leaves
    // Rice. Block 2 lacks them and is read up to its mark.
    newer.set([0xff, 0xff, 8, 0], 1024);
    newer.writeUInt32LE(8 + 4, 1024 + 4);
    newer.write("Rice and more", 1024 + 8);
    newer.write("Bare\x1a\x1a", 2048, "latin1");
    const fourth = await notes([
      ["new.dbf", memoTable(0x8b, 1, 2)],
      ["new.dbt", newer],
    ]);
    expect(fourth).toEqual({ notes: ["Rice", "Bare"], warnings: [] });
  });

  test("are null when their file is missing", async () => {
    const { notes: read, warnings } = await notes([["lone.dbf", memoTable(0x83, 1)]]);
    expect(read).toEqual([null]);
    expect(warnings).toEqual(["LONE: memo companion missing; memo values will be null"]);
  });
});

test("tables that end early or are none are told, the others read, and a code page can be forced on all", async () => {
  const { folder, write } = sourceFolder();
  const table = dbfFile({
    fields: [{ name: "N", type: "C", length: 3 }],
    records: [["\xe9"], ["b"], ["c"]],
    codePageMark: 0x7e,
  });
  // A record is 4 bytes, a deletion mark and three characters. Of the 12 bytes of records the
  // second file keeps 7: one whole record and a torn one.
  const paths = [write("T.DBF", table), write("T.XLG", table.subarray(0, -5)), write("X.DBF", Buffer.from("no table"))];
  const source = await readDbfFiles(paths, folder, undefined, { encoding: "windows-1252" });
  expect(source.tables.map(({ name, rowCount }) => [name, rowCount])).toEqual([
    ["T", 3],
    ["T_2", 1],
  ]);
  expect((await allRows(source.tables[0]))[0]).toEqual({ N: "é" });
  expect(source.warnings).toEqual([
    "T_2: truncated; 2 incomplete/missing records preserved in report",
    "X.DBF: table unreadable: Invalid DBF header",
  ]);
  expect(source.rawFiles?.map(({ name }) => name)).toEqual(["T.DBF", "T.XLG", "X.DBF"]);
  // With X.DBF alone no table remains, so the warning becomes the error.
  await expect(readDbfFiles(paths.slice(2), folder)).rejects.toThrow(
    "DBF files were found but could not be read. X.DBF: table unreadable: Invalid DBF header",
  );
});

test("rows that a half copied file has as zeros are left out and told, and so are those that its head doesn't count", async () => {
  const { folder, write } = sourceFolder();
  const fields = [{ name: "NAME", type: "C", length: 3 }];
  const table = dbfFile({ fields, records: [["Ali"], ["Bo"], ["Cem"], ["Dar"]] });
  const copied = Buffer.from(table).fill(0, table.length - 8);
  const uncounted = Buffer.from(table);
  // Sets the count of records in the head to 1, with four in the file.
  uncounted.writeUInt32LE(1, 4);
  const source = await readDbfFiles([write("COPIED.DBF", copied), write("OPEN.DBF", uncounted)], folder);
  expect(source.tables.map(({ rowCount }) => rowCount)).toEqual([2, 1]);
  expect(await allRows(source.tables[0])).toEqual([{ NAME: "Ali" }, { NAME: "Bo" }]);
  expect(source.warnings).toEqual([
    expect.stringContaining("COPIED: the file is damaged: 2 rows are empty"),
    expect.stringContaining("OPEN: 3 rows behind the 1 that the table counts"),
  ]);
});

test("two columns of one name are both read", async () => {
  const { write } = sourceFolder();
  const fields = ["RATE", "RATE", "RATE_2"].map((name) => ({ name, type: "N", length: 3 }));
  const source = await DbfReader.read(write("ITEMS.DBF", dbfFile({ fields, records: [["1", "2", "3"]] })));
  // RATE_2 is taken by the third column from the start, so the second RATE becomes RATE_3.
  expect(await allRows(source.tables[0])).toEqual([{ RATE: "1", RATE_3: "2", RATE_2: "3" }]);
});

test("a header is one of a table only with a real date and fields that fit the records", () => {
  const good = dbfFile({ fields: [{ name: "A", type: "C", length: 5 }], records: [] });
  const changed = (position: number, value: number) => {
    const bytes = Buffer.from(good);
    bytes[position] = value;
    return bytes;
  };
  expect(isDbfHeader(good)).toBe(true);
  // The head is 65 bytes long: 32, one field of 32 and the end mark. A file of 64 can't hold it.
  expect(isDbfHeader(good, 64)).toBe(false);
  const wrong: [position: number, value: number][] = [
    [0, 0x04], // version
    [1, 123], // 29 February of a common year
    [2, 13], // month
    [10, 5], // a record shorter than its fields
    [43, 0x58], // a type of field that there isn't
    [64, 0x20], // no end of the fields
  ];
  for (const [position, value] of wrong) expect(isDbfHeader(changed(position, value)), String(position)).toBe(false);
});

test("numbers keep every digit", () => {
  // JavaScript itself would print 1.5e-7 and 1e+21 with exponents.
  expect([0.1, 1.5e-7, 1e21, -0, Number.NaN].map(decimalDouble)).toEqual([
    "0.1",
    "0.00000015",
    `1${"0".repeat(21)}`,
    "0",
    null,
  ]);
  expect([0n, -1n, 9_223_372_036_854_775_807n].map((value) => currency(int64(value)))).toEqual([
    "0.0000",
    "-0.0001",
    "922337203685477.5807",
  ]);
  expect(["20240431", "2024043", "", "20240430"].map(dbfDate)).toEqual([undefined, undefined, undefined, "2024-04-30"]);
});
