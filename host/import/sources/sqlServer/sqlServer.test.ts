import { expect, test } from "vitest";
import { i32, i64, mssqlBackup, mssqlPages, record, type TestTable, u16, wide } from "../testing/mssqlFiles";
import { allRows, sourceFolder } from "../testing/sourceFolder";
import { decodeValue } from "./columnTypes";
import { MssqlBakReader } from "./mssqlBakReader";

const column = (name: string, xtype: number, length: number, offset: number, place: number) => ({
  name,
  xtype,
  length,
  offset,
  place,
});

/** Its number was declared after its name and is stored first; one of its rows has moved to another page. */
function items(): TestTable {
  const item = (id: number, price: number, name: string, type = 0) =>
    record({
      fixed: Buffer.concat([i32(id), i64(price * 10_000)]),
      variable: [wide(name), ...(type === 1 ? [Buffer.alloc(10)] : [])],
      columns: 4,
      type,
    });
  return {
    name: "Items",
    columns: [
      column("Name", 231, 100, -1, 2),
      column("Id", 56, 4, 4, 1),
      column("Price", 60, 8, 8, 3),
      column("Note", 231, 90, -2, 4),
    ],
    pages: [
      { records: [item(1, 18, "Chai"), item(2, 0, "stub", 2)], emptySlots: 1 },
      { records: Array.from({ length: 60 }, (_, index) => item(3 + index, 20, "چائے کی پتی")), isTorn: true },
      { records: [item(2, 19, "Chang", 1)] },
      { records: [item(99, 1, "Given up")], isUnused: true },
    ],
    rowCount: 62,
  };
}

test("a backup gives the same rows as the data file, wherever the server stores them", async () => {
  const { write } = sourceFolder();
  const pages = mssqlPages([items()]);
  const newerStart = pages.slice(0, 3).map((page) => Buffer.from(page));
  const sources = [
    await MssqlBakReader.read(write("shop.mdf", Buffer.concat(pages))),
    await MssqlBakReader.read(write("shop.bak", mssqlBackup(pages, newerStart))),
  ];
  for (const source of sources) {
    expect(source.warnings).toEqual([]);
    const [table] = source.tables;
    expect(table).toMatchObject({ name: "Items", rowCount: 62, needsManualLayout: false });
    expect(table?.columns.map(({ name, type, declaredType }) => [name, type, declaredType])).toEqual([
      ["Name", "text", "nvarchar"],
      ["Id", "int", "int"],
      ["Price", "decimal", "xtype:60"],
      ["Note", "text", "nvarchar"],
    ]);
    const rows = await allRows(table);
    expect(rows).toHaveLength(62);
    expect(rows[0]).toEqual({ Name: "Chai", Id: 1, Price: "18.0000", Note: null });
    expect(rows.slice(1, 61)).toEqual(
      Array.from({ length: 60 }, (_, index) => ({ Name: "چائے کی پتی", Id: 3 + index, Price: "20.0000", Note: null })),
    );
    expect(rows[61]).toEqual({ Name: "Chang", Id: 2, Price: "19.0000", Note: null });
    await source.close();
    await source.close();
    await expect(allRows(table)).rejects.toThrow("SQL Server source is closed");
  }
});

test("a file that lacks something is refused in a sentence", async () => {
  const { write } = sourceFolder();
  const pages = mssqlPages([items()]);
  const backup = mssqlBackup(pages);
  const half = mssqlPages([{ ...items(), pageCount: 7 }]);
  const cases: [content: Buffer, message: string][] = [
    [backup.subarray(0, -20_000), "Truncated SQL Server page; require a complete backup"],
    [Buffer.concat(pages).subarray(0, -100), "Truncated SQL Server page; require a complete backup"],
    [Buffer.concat(pages.slice(0, 5)), "Missing sysschobjs catalog"],
    [mssqlBackup(half), "Items: recovered 3 of 7 pages; incomplete/multi-part backup or secondary data file missing"],
    [mssqlBackup(mssqlPages([items()], { objectPages: 4 })), "sysschobjs: recovered 1 of 4 pages"],
    [Buffer.concat([backup, backup]), "Conflicting duplicate pages: multiple backup sets"],
    [Buffer.concat([Buffer.from("MSSQLBAK"), Buffer.alloc(9000, "x")]), "No readable SQL Server pages: encrypted"],
  ];
  for (const [content, message] of cases) {
    await expect(MssqlBakReader.read(write("bad.bak", content)), message).rejects.toThrow(message);
  }
});

test("rows whose layout is nowhere told are read when one way makes sense, else withheld", async () => {
  const { write } = sourceFolder();
  const row = (id: number, code: string) =>
    record({ fixed: i32(id), variable: [Buffer.from(code), wide("Tea")], columns: 3 });
  const code = column("Code", 175, 10, 0, 0);
  const table: TestTable = {
    name: "Codes",
    columns: [column("Id", 56, 4, 0, 0), code, column("Name", 231, 40, 0, 0)],
    pages: [{ records: [row(1, "A-1"), row(2, "B-22")] }],
    rowCount: 2,
  };
  const odd = {
    ...table,
    name: "Odd",
    columns: [...table.columns.slice(0, 1), { ...code, isNotNull: true }, column("Name", 231, 40, 0, 0)],
  };
  const path = write("old.mdf", Buffer.concat(mssqlPages([table, odd], { hasColumnCatalog: false })));
  const source = await MssqlBakReader.read(path);
  expect(await allRows(source.tables[0])).toEqual([
    { Id: 1, Code: "A-1", Name: "Tea" },
    { Id: 2, Code: "B-22", Name: "Tea" },
  ]);
  expect(source.tables[1]).toMatchObject({ name: "Odd", rowCount: 2, needsManualLayout: true });
  expect(() => source.tables[1]?.rows()).toThrow("Odd: No unique sane fixed/variable layout; needsManualLayout");
  expect(source.warnings).toEqual([
    "Odd: needsManualLayout; rows withheld: No unique sane fixed/variable layout; needsManualLayout",
  ]);
  await source.close();
});

test("values of every type are exact", () => {
  const float = Buffer.alloc(4);
  float.writeFloatLE(0.15);
  const cases: [xtype: number, scale: number, bytes: Buffer, value: unknown][] = [
    [48, 0, Buffer.of(200), 200],
    [52, 0, u16(65_535), -1],
    [127, 0, i64(2n ** 53n + 1n), 2n ** 53n + 1n],
    [127, 0, i64(42), 42],
    [59, 0, float, 0.15],
    [60, 4, i64(-10_000), "-1.0000"],
    [106, 2, Buffer.concat([Buffer.of(1), i32(5)]), "0.05"],
    [108, 0, Buffer.concat([Buffer.of(0), i32(7)]), "-7"],
    [61, 0, i32(300, 0), "1900-01-01T00:00:01.000"],
    [58, 0, u16(1, 90), "1900-01-02T01:30:00.000"],
    [40, 0, Buffer.of(0x5b, 0x95, 0x0a), "1900-01-01"],
    [41, 7, Buffer.concat([i32(450_000_000), Buffer.of(0)]), "00:00:45.0000000"],
    [42, 0, Buffer.of(60, 0, 0, 0x5b, 0x95, 0x0a), "1900-01-01T00:01:00"],
    [36, 0, Buffer.from("00112233445566778899aabbccddeeff", "hex"), "33221100-5544-7766-8899-aabbccddeeff"],
    [175, 0, Buffer.from("AB  "), "AB"],
    [167, 0, Buffer.from("AB  "), "AB  "],
    [35, 0, Buffer.alloc(16), { outOfRow: true }],
  ];
  for (const [xtype, scale, bytes, value] of cases) {
    const declared = { name: "x", xtype, length: bytes.length, scale, nullable: true };
    expect(decodeValue(bytes, declared), `xtype ${xtype}`).toEqual(value);
  }
});
