/*
 * Checks how SQL dumps of several dialects, whole or damaged, turn into tables, rows and warnings.
 * Most tests write a short dump to a file through readDump, have SqlDumpReader read it, and
 * compare what comes out as plain lists. The last ones call StatementSplitter, convertValue and
 * parseCreate directly, without a file. Where a dump is damaged, the tests hold the reader to two
 * things: a record it can't be sure of is left out, and a warning tells of the loss.
 */
import { expect, test } from "vitest";
import { LONGEST_TEXT } from "../importSource";
import { allRows, sourceFolder } from "../testing/sourceFolder";
import { convertValue } from "./literals";
import { parseCreate } from "./parseCreate";
import { SqlDumpReader } from "./sqlDumpReader";
import { StatementSplitter } from "./statementSplitter";

/** The tables of a dump by name: their columns' types, and their rows as lists of values. */
async function readDump(content: string | Buffer) {
  const { write } = sourceFolder();
  // The reader takes a path, since a dump is read from disk in pieces, once to examine it and once
  // to cut it up.
  const source = await SqlDumpReader.read(write("dump.sql", content));
  const tables: Record<string, { types: string; rows: unknown[][] }> = {};
  for (const table of source.tables) {
    // Lists in the order of the columns, so that a comparison also notices columns that changed
    // places.
    const rows = (await allRows(table)).map((row) => table.columns.map(({ name }) => row[name]));
    tables[table.name] = { types: table.columns.map(({ name, type }) => `${name} ${type}`).join(", "), rows };
  }
  // Rows come out of the spool only while they are iterated, so the source is closed after the
  // last table has been collected.
  await source.close();
  return { tables, warnings: source.warnings };
}

test("a MySQL dump is read without the bodies of its routines", async () => {
  const { tables, warnings } = await readDump(`-- mysqldump 10
/*!40101 SET NAMES utf8 */;
CREATE TABLE \`items\` (
  \`id\` int(11) NOT NULL, \`name\` varchar(50) DEFAULT 'a,b;)', \`price\` decimal(10,2), \`is_on\` tinyint(1),
  /*!50705 \`place\` geometry NOT NULL,*/
  PRIMARY KEY (\`id\`), KEY \`by_name\` (\`name\`)
) ENGINE=InnoDB;
INSERT INTO \`items\` VALUES (1,'It\\'s; (good)',12.50,1),(2,'چائے',NULL,/*!50705 0x00,*/0) ON DUPLICATE KEY UPDATE id=1;
DELIMITER ;;
CREATE PROCEDURE add_stock() BEGIN INSERT INTO stock (code, id) VALUES (cod, idprod); END ;;
DELIMITER ;
INSERT IGNORE INTO shop.items (id, note) VALUES (3, _utf8'x');
INSERT INTO items SELECT * FROM others;`);
  // No CREATE TABLE names "note": the INSERT that lists it adds it behind the others, its type
  // comes from 'x', and the rows before it get null. A declared type doesn't convert values, so
  // is_on is a bit that holds 1, and 12.50 stays text to keep its digits.
  expect(tables).toEqual({
    items: {
      types: "id int, name text, price decimal, is_on bit, note text",
      rows: [
        [1, "It's; (good)", "12.50", 1, null],
        [2, "چائے", null, 0, null],
        [3, null, null, null, "x"],
      ],
    },
  });
  expect(warnings).toEqual(["1 statement could not be read and was skipped (INSERT into items is not a VALUES list)."]);
});

test("a SQL Server script needs no semicolons", async () => {
  // The traps are a GO and an INSERT within a comment, a column called Insert, a text with a line
  // that begins with INSERT, and a procedure whose INSERT must add no row. The backtick in a text
  // must not switch on backslash escapes, which the GO lines prevent; so the backslash behind
  // O'Neil stays.
  const script = `SET ANSI_NULLS ON
GO
CREATE TABLE [dbo].[Items]([Id] [int] NOT NULL, "Price" "money" NULL, [Made] [datetime] NULL,
	[Name] [nvarchar](50) NULL CONSTRAINT [x] DEFAULT (''))
GO
CREATE TABLE Log(
	Insert datetime,
	Id int)
/* INSERT [dbo].[Items] VALUES (0)
GO
*/
SET IDENTITY_INSERT [dbo].[Items] ON
INSERT [dbo].[Items] ([Id], [Price], [Made], [Name]) VALUES (1, $20.00, CAST(0x0000A1B200000000 AS DateTime), N'O''Neil\\')
INSERT [dbo].[Items] ([Id], [Price], [Made], [Name]) VALUES (2, CAST(18.5000 AS Money), CAST(N'2020-01-01' AS Date), N'two
INSERT lines \`')
GO
CREATE PROCEDURE [dbo].[Add] AS
INSERT [dbo].[Items] ([Id]) VALUES (@id)
GO
INSERT [dbo].[Items] ([Id]) VALUES (3)
`.replaceAll("\n", "\r\n");
  // 0x0000A1B200000000 is a count of days and a time: A1B2 is 41394, and that many days after
  // 1900-01-01 is 2013-05-02, at midnight because the last four bytes are zero.
  const expected = {
    Items: {
      types: "Id int, Price decimal, Made datetime, Name text",
      rows: [
        [1, "20.00", "2013-05-02T00:00:00.000", "O'Neil\\"],
        [2, "18.5000", "2020-01-01", "two\r\nINSERT lines `"],
        [3, null, null, null],
      ],
    },
    Log: { types: "Insert datetime, Id int", rows: [] },
  };
  const wide = Buffer.from(`\ufeff${script}`, "utf16le");
  // swap16 works in place, so it gets a copy; without it, both wide entries would be the same
  // big-endian buffer.
  for (const content of [script, wide, Buffer.from(wide).swap16()]) {
    expect(await readDump(content)).toEqual({ tables: expected, warnings: [] });
  }
});

test("a PostgreSQL dump gives the same rows by COPY and by INSERT, but for the numbers' form", async () => {
  const head = `--
-- PostgreSQL database dump
--
CREATE FUNCTION total() RETURNS numeric AS $_$ SELECT 1; INSERT INTO items VALUES (9); $_$ LANGUAGE sql;
CREATE TABLE public.items (id integer NOT NULL, name character varying(20), is_on boolean);
`;
  // The head has PostgreSQL's first line but no last one, so the dump counts as unfinished; for
  // that reason only the tables are compared, not the warnings.
  const copied = await readDump(
    `${head}COPY public.items (id, name, is_on) FROM stdin;\n1\ta\\tb;'\tt\n2\t\\N\tf\n\\.\n\nSELECT 1;\n`,
  );
  const inserted = await readDump(
    `${head}INSERT INTO public.items OVERRIDING SYSTEM VALUE VALUES (1, 'a\tb;''', true);\nINSERT INTO public.items VALUES (2, NULL, false);`,
  );
  const types = "id int, name text, is_on bit";
  // COPY has no quotes to tell a number from a text, so 1 arrives as "1", while t and f become
  // booleans because the column is a bit.
  expect(copied.tables).toEqual({
    items: {
      types,
      rows: [
        ["1", "a\tb;'", true],
        ["2", null, false],
      ],
    },
  });
  expect(inserted.tables).toEqual({
    items: {
      types,
      rows: [
        [1, "a\tb;'", true],
        [2, null, false],
      ],
    },
  });
});

test("rows without a table's description get columns, and one that isn't UTF-8 is read as Western text", async () => {
  // In latin1, é is the single byte E9, which is not valid UTF-8 here, so examineDump falls back
  // to windows-1252.
  const { tables, warnings } = await readDump(
    Buffer.from(
      "INSERT INTO Caf\xe9 VALUES (1, 'th\xe9'), (2, 0xABC, true);\nINSERT INTO caf\xe9 VALUES (3);",
      "latin1",
    ),
  );
  // Both spellings of the name lead to one table, which keeps the first. Each type comes from the
  // first value that isn't null, so column2 stays text although a later row holds bytes there.
  // 0xABC has an odd number of digits and gets a zero in front: 0A BC.
  expect(tables).toEqual({
    Café: {
      types: "column1 int, column2 text, column3 bit",
      rows: [
        [1, "thé", null],
        [2, Buffer.from([0x0a, 0xbc]), true],
        [3, null, null],
      ],
    },
  });
  expect(warnings).toEqual([]);
});

test("rows that replace others count as new ones, and texts of several lines are whole", async () => {
  const { tables, warnings } = await readDump(
    String.raw`PRAGMA foreign_keys=OFF;
BEGIN TRANSACTION;
CREATE TABLE "goods" (id INTEGER, name TEXT DEFAULT '~');
REPLACE INTO goods VALUES (1,'C:\new');
REPLACE LOW_PRIORITY INTO goods VALUES (2,replace('Rice\n5 kg','\n',char(10)));
INSERT OR REPLACE INTO goods VALUES (3,replace(replace('چائے, (1)\r\n''2''','\r',char(13)),'\n',char(10)));
INSERT INTO goods VALUES (4,unistr('چائے\u000aabcd \\ \u0686 \ud83d\ude00'));
COMMIT;`.replace("~", "`"),
  );
  expect(tables.goods?.rows).toEqual([
    [1, "C:\\new"],
    [2, "Rice\n5 kg"],
    [3, "چائے, (1)\r\n'2'"],
    [4, "چائے\nabcd \\ چ 😀"],
  ]);
  expect(warnings).toEqual([]);
  // A dump of nothing else is one too, and a letter about replacing isn't.
  expect((await readDump("REPLACE INTO `goods` VALUES (1,'Tea');")).tables.goods?.rows).toEqual([[1, "Tea"]]);
  await expect(readDump("Please replace the till.")).rejects.toThrow("not a SQL dump");
});

const breaksOff = (place: string) => [expect.stringContaining(`The file breaks off ${place}. `)];

// Cut values such as 12 or 1033 could be the start of longer ones, so their records are dropped.
// Likewise "so" may be half a name, so that case names no table. With the lost quote, the text of
// Bo runs on to the quote before Cem, and the one behind Cem opens a text that never ends.
test.each([
  ["in a value", "INSERT INTO sold VALUES (1,129.99),(2,12", [[1, "129.99"]], 'in the table "sold"'],
  ["between two records", "INSERT INTO sold VALUES (1,129.99),", [[1, "129.99"]], 'in the table "sold"'],
  ["before the values", "INSERT INTO sold VALUES (1,2);\nINSERT INTO sold (id, pri", [[1, 2]], 'in the table "sold"'],
  [
    "at a quote that was lost",
    "INSERT INTO sold VALUES (1,'Ali'),(2,'Bo);\nINSERT INTO sold VALUES (3,'Cem');",
    [[1, "Ali"]],
    'in the table "sold"',
  ],
  ["in rows", "COPY sold FROM stdin;\n10332\t5\n1033", [["10332", "5"]], 'in the table "sold"'],
  ["between two rows", "COPY sold FROM stdin;\n10332\t5\n", [["10332", "5"]], 'in the table "sold"'],
  ["in a table's name", "INSERT INTO sold VALUES (1,2);\nINSERT INTO so", [[1, 2]], "in the middle of a statement"],
  [
    "in another text",
    "INSERT INTO sold VALUES (1,2);\nCOMMENT ON TABLE sold IS 'what",
    [[1, 2]],
    "in the middle of a statement",
  ],
])("a dump that breaks off %s loses that record alone, and says where", async (_, end, rows, place) => {
  // The table is declared whole in front, so that the break falls in what follows it.
  const { tables, warnings } = await readDump(`CREATE TABLE sold (id int, price text);\n${end}`);
  expect(tables.sold?.rows).toEqual(rows);
  expect(warnings).toEqual(breaksOff(place));
});

test.each(["-- PostgreSQL database dump\n\n", "-- MySQL dump 10.13  Distrib 8.0.36, for Win64 (x86_64)\n--\n"])(
  "a dump without its program's last line is incomplete: %s",
  async (head) => {
    const begun = `${head}CREATE TABLE sold (id int);\nINSERT INTO sold VALUES (1);\n`;
    expect((await readDump(begun)).warnings).toEqual(breaksOff("between two statements"));
    // The last line is looked for near the end of the file, and each program has its own wording.
    const end = head.includes("MySQL") ? "Dump completed on 2026-12-31" : "PostgreSQL database dump complete";
    expect((await readDump(`${begun}\n-- ${end}\n`)).warnings).toEqual([]);
  },
);

test("a dump that breaks off in a table's description has the columns before", async () => {
  const { tables, warnings } = await readDump("CREATE TABLE sold (id int, price decimal(10,2), na");
  // "na" may be part of a longer name, so it gives no column.
  expect(tables).toEqual({ sold: { types: "id int, price decimal", rows: [] } });
  expect(warnings).toEqual(breaksOff('in the table "sold"'));
});

test("a text whose closing quote was lost doesn't take in the records behind it", async () => {
  // 'Bo,' closes right before Lahore, and a word that touches a quote gives the loss away. The
  // quotes then pair up wrongly through the third record until 'Neil' closes, so the next
  // semicolon ends the statement and the fourth record is read normally.
  const { tables, warnings } = await readDump(
    "INSERT INTO `people` VALUES (1,'Ali'),(2,'Bo,'Lahore');\nINSERT INTO `people` VALUES (3,'O\\'Neil');\n" +
      "INSERT INTO `people` VALUES (4,'Dar');",
  );
  expect(tables.people?.rows).toEqual([
    [1, "Ali"],
    [4, "Dar"],
  ]);
  expect(warnings).toEqual([
    expect.stringContaining("(INSERT into people is damaged, and its records behind that are missing)"),
  ]);
});

test("a lost quote between lines of records is seen, whichever quote it was", async () => {
  const lines = [
    "(1,'2004-12-08','Shipped','47159.11')",
    "(2,'2003-03-27','Paid','25833.14')",
    "(3,NULL,'Open','1.00')",
  ];
  const text = `INSERT INTO \`paid\` VALUES ${lines.join(",\n")};\nINSERT INTO \`paid\` VALUES (4,NULL,'Open','2.00');\n`;
  const whole = (await readDump(text)).tables.paid?.rows;
  // Takes out one quote at a time. Rows may go missing, but one that remains must equal a row of
  // the undamaged text, and there must be a warning each time. The text around the quote serves as
  // the message, to show which one failed.
  for (const { index } of text.matchAll(/'/g)) {
    const { tables, warnings } = await readDump(text.slice(0, index) + text.slice(index + 1));
    for (const row of tables.paid?.rows ?? []) expect(whole, text.slice(index - 12, index + 12)).toContainEqual(row);
    expect(warnings, text.slice(index - 12, index + 12)).not.toEqual([]);
  }
});

test("zeros where a copy was interrupted or a disk is damaged are no values", async () => {
  const gap = "\0".repeat(70);
  // A file whose first 64 KB aren't text is no dump.
  const start = `CREATE TABLE sold (id int, name text);\n-- ${"=".repeat(65_536)}\n`;
  // The gaps lie in a quoted value, between statements and in a COPY line. The records they touch
  // go, their neighbours stay, and one warning covers them all.
  const inside = `${start}INSERT INTO sold VALUES (1,'Ali'),(2,'B${gap}');\nINSERT INTO sold VALUES (3,'Cem');\n${gap};
COPY debts FROM stdin;\n7\t100\n8\t2${gap}\n9\t300\n\\.\n`;
  const { tables, warnings } = await readDump(inside);
  expect(tables.sold?.rows).toEqual([
    [1, "Ali"],
    [3, "Cem"],
  ]);
  expect(tables.debts?.rows).toEqual([
    ["7", "100"],
    ["9", "300"],
  ]);
  expect(warnings).toEqual([expect.stringContaining("a part of the file is empty")]);
  expect((await readDump(`${start}INSERT INTO sold VALUES (1,'Ali');\n${gap}`)).warnings).toEqual(
    breaksOff("between two statements"),
  );
});

test("rows that leave out the column by which SQL Server numbers them get its numbers", async () => {
  // Numbers start at 10 and go up by 5: 10, 15, then 40 is given, so the count goes on at 45. A
  // record may have four values, or two without the numbered and the computed column. Three fit
  // neither, and since that lost row may have had a number, later rows get null instead of a
  // guess.
  const { tables, warnings } = await readDump(`CREATE TABLE jobs (
   job_id smallint IDENTITY(10,5) PRIMARY KEY CLUSTERED, job_desc varchar(50) NOT NULL, min_lvl tinyint, both AS (job_id * 2))
GO
insert jobs values ('New Hire', 10)
insert jobs (job_desc) values ('Cashier')
insert jobs values (40, 'Whole', 11, 80)
insert jobs values ('Next', 12)
insert jobs values ('Too', 'many', 12)
insert jobs values ('Nobody knows', 13)
`);
  expect(tables.jobs?.rows).toEqual([
    [10, "New Hire", 10, null],
    [15, "Cashier", null, null],
    [40, "Whole", 11, 80],
    [45, "Next", 12, null],
    [null, "Nobody knows", 13, null],
  ]);
  expect(warnings).toEqual([
    "1 statement could not be read and was skipped (the values for jobs don't match its columns).",
  ]);
});

test("a record with more or fewer values than columns is left out, in a COPY block alone", async () => {
  // One line is left out of each COPY block, and the INSERT with one value for two names is
  // refused: four losses, with each distinct reason given once.
  const { tables, warnings } = await readDump(`CREATE TABLE sold (id int, "price (Rs, net)" int, qty int);
CREATE TABLE packs (qty int, doubled int GENERATED ALWAYS AS (qty * 2) STORED);
COPY packs FROM stdin;\n5\n6\t1\n7\n\\.
COPY sold (id, "price (Rs, net)", qty) FROM stdin;\n10332\t12\t5\n1033\n\\.
COPY sold FROM stdin;\n10334\t13\t6\n1033\t1\n\\.
INSERT INTO sold (id, qty) VALUES (10335, 7);\nINSERT INTO sold (id, qty) VALUES (1033);`);
  expect(tables.sold?.rows).toEqual([
    ["10332", "12", "5"],
    ["10334", "13", "6"],
    [10335, null, 7],
  ]);
  expect(tables.packs?.rows).toEqual([
    ["5", null],
    ["7", null],
  ]);
  expect(warnings).toEqual([
    "4 statements could not be read and were skipped (the values for packs don't match its columns; the values for sold don't match its columns).",
  ]);
});

test("statements are cut alike, wherever the pieces of the text end", () => {
  const text = `/* a; */ INSERT INTO a VALUES (1, 'x;''\n;');\nCOPY b FROM stdin;\n1;\n2\n\\.\nSELECT 'never closed;\n`;
  const dump = { hasBackslashes: false, hasGoLines: false, hasBatches: false };
  const whole = [...new StatementSplitter(dump).push(text, true)];
  expect(whole).toEqual([
    { statement: "INSERT INTO a VALUES (1, 'x;''\n;')" },
    { header: "COPY b FROM stdin;", lines: ["1;", "2"] },
    { statement: "SELECT 'never closed;", endsIn: "quotes" },
  ]);
  const splitter = new StatementSplitter(dump);
  // Splitting behind each newline puts the first cut inside a quoted text, so the splitter has to
  // remember the open quote from one push to the next.
  const lines = text.split(/(?<=\n)/);
  const cut = lines.flatMap((line, index) => [...splitter.push(line, index === lines.length - 1)]);
  const statements = (items: typeof whole) => items.filter((item) => "statement" in item);
  expect(statements(cut)).toEqual(statements(whole));
  // A COPY block may arrive in several items when the text comes in pieces, so only its lines are
  // compared, joined together.
  expect(cut.flatMap((item) => ("lines" in item ? item.lines : []))).toEqual(["1;", "2"]);
});

test("a text that the import will leave out is not read to its end", () => {
  // The two quotes take the literal just past the limit of four characters for each allowed one,
  // so a filler that is one character too long comes back in its place.
  const value = convertValue(`'${"x".repeat(4 * LONGEST_TEXT)}'`, false);
  expect(String(value)).toHaveLength(LONGEST_TEXT + 1);
});

test("literals and declared types", () => {
  // 9007199254740993 is 2^53 + 1, which a number can't hold exactly, hence the bigint. The E
  // prefix turns on escapes even where the dialect has none, and calls that aren't understood stay
  // as written, including a prefix such as _utf8 before a quote.
  const values: [literal: string, value: unknown][] = [
    ["007", 7],
    ["9007199254740993", 9_007_199_254_740_993n],
    ["-1.5e3", "-1.5e3"],
    ["E'a\\tb'", "a\tb"],
    ["'a\\tb'", "a\\tb"],
    ["DEFAULT", null],
    ["CAST(NULL AS Date)", null],
    ["CAST(12.50 AS Decimal(18, 2))", "12.50"],
    ["X'0f'", Buffer.of(15)],
    ["now()", "now()"],
    ["to_date('1.2', _utf8'D.M')", "to_date('1.2', _utf8'D.M')"],
  ];
  for (const [literal, value] of values) expect(convertValue(literal, false), literal).toEqual(value);

  const created = parseCreate(
    'CREATE TABLE IF NOT EXISTS "a b" (`key` int unsigned PRIMARY KEY, rate DECIMAL (10,2) NOT NULL, x double precision, UNIQUE (x))',
    false,
  );
  // A primary key is not nullable even without NOT NULL, and UNIQUE (x) is a constraint that must
  // not become a fourth column.
  expect(created).toMatchObject({
    name: "a b",
    columns: [
      { name: "key", declaredType: "int", nullable: false },
      { name: "rate", declaredType: "DECIMAL (10,2)", nullable: false },
      { name: "x", declaredType: "double", nullable: true },
    ],
  });
});
