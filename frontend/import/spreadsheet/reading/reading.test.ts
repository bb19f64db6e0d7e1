/*
 * Runs files of many kinds through readSheets and compares the tables that come out: workbooks new
 * and old, CSV in several encodings, JSON, and files that must be refused. Small workbooks are
 * built in memory, and workbookOf puts raw XML into one where a test needs a sheet that says
 * something odd. Some tests go one step further and hand the table to withPackDates, cellCheck or
 * sheetPieces, as what these make of it depends on what the reader kept.
 */
import { CFB, utils, write } from "@e965/xlsx";
import { expect, test } from "vitest";
import { productImportFields } from "../../../../shared/catalogue/import/productFields";
import { cellCheck } from "../../../../shared/import/cells";
import { gridToSheet, type ImportSheet } from "../../../../shared/import/importSheet";
import { type ColumnMapping, SKIP } from "../../../../shared/import/matchColumns";
import { withPackDates } from "../../../../shared/import/packDates";
import { fileText } from "../../../core/text/fileText";
import { savedBySpreadsheet } from "../../testing/savedBySpreadsheet";
import { readSheets } from "./readSheets";
import { addPiece, sheetPieces } from "./sheetPieces";

type Cells = unknown[][];

/**
 * The file is called .xlsx for the old form too: readWorkbook goes by the first four bytes, not by
 * the name.
 */
const workbook = (sheets: Record<string, Cells>, bookType: "xlsx" | "biff8" = "xlsx") => {
  const book = utils.book_new();
  for (const [name, rows] of Object.entries(sheets)) utils.book_append_sheet(book, utils.aoa_to_sheet(rows), name);
  return new File([write(book, { type: "array", bookType })], "goods.xlsx");
};
/**
 * A file that is read after all gives an empty text, in which no expected sentence is found, so
 * the test fails.
 */
const refusalOf = (content: BlobPart, name: string) =>
  readSheets(new File([content], name)).then(
    () => "",
    ({ message }: Error) => message,
  );

// The sheet without cells must vanish, and the "Corner Store" above the names must not become a
// column. The times are fractions of a day: 0.6042 of 1440 minutes is 870, which is 14:30. The
// last one would lose its seconds as a plain time, so textOf takes what the cell shows, 20:20:20.
test.each(["xlsx", "biff8"] as const)("reads what a workbook shows, its dates to the minute (%s)", async (type) => {
  const [sheet, ...others] = await readSheets(
    workbook(
      {
        Empty: [],
        Stock: [
          ["Corner Store"],
          [],
          ["Barcode", "Price", "Price", "", "Until"],
          [12345678901237, 12.34567, true, null, new Date(2026, 3, 3)],
          [],
          ["  ", "=1+1", { t: "n", v: 0.6042, z: "h:mm" }, "Ali", new Date(2026, 3, 3, 0, 1)],
          ["'+Plus", "", { t: "n", v: (20 + 20 / 60 + 20 / 3600) / 24, z: "h:mm:ss" }, "", ""],
        ],
      },
      type,
    ),
  );
  expect(others).toEqual([]);
  // The two counts differ. The row numbers are those that people see in the sheet, 4, 6 and 7. The
  // header's place counts from 0 among rows that hold something: the empty second row is no part
  // of the grid, so the names in row 3 stand at place 1.
  expect(sheet).toMatchObject({
    name: "Stock",
    headers: ["Barcode", "Price", "Price (2)", "Column 4", "Until"],
    rows: [
      { Barcode: "12345678901237", Price: "12.346", "Price (2)": "true", "Column 4": "", Until: "2026-04-03" },
      { Barcode: "", Price: "=1+1", "Price (2)": "14:30", "Column 4": "Ali", Until: "2026-04-03 00:01" },
      { Barcode: "+Plus", Price: "", "Price (2)": "20:20:20" },
    ],
    rowNumbers: [4, 6, 7],
    headerRow: 1,
  });
});

test.each([
  ["a name and a date above", [["Shop"], ["2026", "1"], ["Item Name", "Rate"], ["Tea", "50"]], 2],
  [
    "two texts in the first row are taken for the names",
    [
      ["Shop", "Stock list"],
      ["Name", "Price"],
    ],
    0,
  ],
  [
    "numbers alone are never the names",
    [
      ["1", "2"],
      ["3", "4"],
    ],
    0,
  ],
  ["of equal rows the upper one", [["Shop"], ["Name", "Price"], ["Name", "Price"]], 1],
])("finds the names of the columns: %s", (_, rows, place) => {
  // No named row is handed over, as readWorkbook does, so this is the choice that gridToSheet
  // makes by itself.
  expect(
    gridToSheet(
      "",
      rows.map((cells, index) => ({ number: index + 1, cells })),
    ).headerRow,
  ).toBe(place);
});

// Both rows have two texts, and gridToSheet alone would take the upper one, as the test above
// shows. Read as a file, the known names "Item" and "Rate" must win.
test("a supplier's name and date above his list are no columns, in whichever form it comes", async () => {
  const rows = [
    ["Al-Noor Traders", "Price list"],
    ["Item", "Rate"],
    ["Tap", "90"],
  ];
  // Joining the outer list turns each inner one into a text with commas, which makes these rows a
  // CSV file.
  const files = [new File([rows.join("\n")], "list.csv"), new File([savedBySpreadsheet(rows)], "list.xlsx")];
  for (const file of files) expect(await readSheets(file)).toMatchObject([{ headers: ["Item", "Rate"] }]);
});

// In the lists, "|" parts the cells of a row. The last number is the sheet's row of the first
// article, and so tells how many rows were taken for names: with 4, three rows stand above the
// goods; with 2, the second row is an article or its units and must stay among the rows.
test.each<[string, list: string[], merges: string, headers: string, firstRow: number]>([
  [
    "PRICE over T.P and MRP, below the shop's own name",
    ["Al-Noor Electric||Price list", "Item|PRICE||Stock", "|T.P|MRP", "Tap|60|90|12"],
    "A1:B1 A2:A3 B2:C2 D2:D3",
    "Item|T.P|MRP|Stock",
    4,
  ],
  [
    "three rows of names",
    ["Item|PRICE|||Stock", "|T.P|Retail", "||MRP|Sale Price", "Tap|60|95|90|12"],
    "A1:A3 B1:D1 B2:B3 C2:D2 E1:E3",
    "Item|T.P|MRP|Sale Price|Stock",
    4,
  ],
  [
    "the same names for purchases and sales",
    ["Item|Purchase||Sale", "|Rate|Stock|Rate", "Tap|60|12|90"],
    "A1:A2 B1:C1",
    "Item|Purchase Rate|Stock|Sale Rate",
    3,
  ],
  [
    "what a carton costs, not what it holds",
    ["Item|OUR RATE||MRP", "|Per Pc|Per Ctn", "Tap|60|1440|90"],
    "A1:A2 B1:C1 D1:D2",
    "Item|OUR RATE Per Pc|OUR RATE Per Ctn|MRP",
    3,
  ],
  [
    "names that say nothing alone",
    ["Item|RATE||Stock", "|Purchase|Sale", "Tap|60|90|12"],
    "A1:A2 B1:C1 D1:D2",
    "Item|RATE Purchase|RATE Sale|Stock",
    3,
  ],
  [
    "no name that is known above T.P and MRP but theirs",
    ["Design|PRICE||Left", "|T.P|MRP", "Tap|60|90|12"],
    "A1:A2 B1:C1 D1:D2",
    "Design|T.P|MRP|Left",
    3,
  ],
  [
    "a column without a name below the shop's phone number",
    ["Al-Noor Electric", "Phone|0300 1234567", "|Item|Price", "1|Tap|60"],
    "A1:C1",
    "Column 1|Item|Price",
    4,
  ],
  [
    "units below the names",
    ["Item|PRICE||Stock", "|Rs.|Rs.|pcs", "Tap|60|90|12"],
    "B1:C1",
    "Item|PRICE|Column 3|Stock",
    2,
  ],
  [
    "a first article without figures",
    ["Item|Company||Stock", "Salt|National", "Tap|||12"],
    "B1:C1",
    "Item|Company|Stock",
    2,
  ],
  [
    "a first customer with words that can be names, and a phone number",
    ["Name|Phone|Type|", "Ali|0300-1234567|Retail|Mobile"],
    "A1:A1",
    "Name|Phone|Type|Column 4",
    2,
  ],
  [
    "a first article that is called like a column, and has one figure",
    ["Item|PRICE||Stock", "Salt|Pack|Size|1"],
    "B1:C1",
    "Item|PRICE|Column 3|Stock",
    2,
  ],
])("names over several rows: %s", async (_, list, merges, headers, firstRow) => {
  // Figures become numbers, so that they don't pass for names. An empty part becomes null, which
  // leaves no cell, as below or beside the first cell of a merge. "0300 1234567" is no number
  // because of its space, and stays a text.
  const sheet = utils.aoa_to_sheet(list.map((line) => line.split("|").map((cell) => Number(cell) || cell || null)));
  sheet["!merges"] = merges.split(" ").map((range) => utils.decode_range(range));
  const book = utils.book_new(sheet, "Stock");
  const [read] = await readSheets(new File([write(book, { type: "array", bookType: "xlsx" })], "goods.xlsx"));
  expect(read?.headers.join("|")).toBe(headers);
  expect(read?.rowNumbers[0]).toBe(firstRow);
});

test("reads flat JSON and CSV, whatever the columns are called", async () => {
  // The mark at the start would make JSON.parse fail if it were not taken off. 1.50 comes out as
  // "1.5", since parsing makes it a number, and null as an empty text.
  const json = '\uFEFF[{"__proto__":"x","a":1.50},{"constructor":null,"b":true}]';
  const [records] = await readSheets(new File([json], "goods.JSON"));
  expect(records?.headers).toEqual(["__proto__", "a", "constructor", "b"]);
  // The rows are read through the headers, so that "__proto__" has to be a value of the row itself
  // and not its prototype.
  expect(records?.rows.map((row) => records.headers.map((name) => row[name]))).toEqual([
    ["x", "1.5", "", ""],
    ["", "", "", "true"],
  ]);
  const [table] = await readSheets(new File(["Name;Price\nTea;50"], "goods.csv"));
  expect(table).toMatchObject({ headers: ["Name", "Price"], rows: [{ Name: "Tea", Price: "50" }], rowNumbers: [2] });
});

// Whatever the bytes, one and the same row must come out. The separators differ as well, a
// semicolon, a tab or a comma, so both the letters and the separator have to be found from the
// content.
test.each([
  ["UTF-8", new TextEncoder().encode("Name;Price\nچائے;50")],
  ["UTF-16 without its mark", Buffer.from("Name\tPrice\nچائے\t50", "utf16le")],
  ["the other UTF-16 without its mark", Buffer.from("Name\tPrice\r\nچائے\t50", "utf16le").swap16()],
  ["Excel's Unicode text", Buffer.from("\ufeffName\tPrice\nچائے\t50", "utf16le")],
  [
    "the letters of a PC here",
    Buffer.concat([Buffer.from("Name,Price\n"), Buffer.of(0x8d, 0xc7, 0xc6, 0xff), Buffer.from(",50")]),
  ],
])("reads the goods' names in %s", async (_, bytes) => {
  const [table] = await readSheets(new File([new Uint8Array(bytes)], "goods.csv"));
  expect(table?.rows).toEqual([{ Name: "چائے", Price: "50" }]);
});

// Urdu letters have no zero byte in UTF-16, unlike Latin ones, so only the spaces, the line's end
// and "Tea" bring zeros here. The other two texts hold stray zeros, one in the first line and
// several after it, and must come back unchanged.
test("Urdu names tell UTF-16 too, and zeros further down don't", async () => {
  const textOf = (bytes: Buffer) => fileText(new Blob([new Uint8Array(bytes)]));
  expect(await textOf(Buffer.from("نام – اسٹاک\nTea", "utf16le"))).toBe("نام – اسٹاک\nTea");
  expect(await textOf(Buffer.from("Na\0me\nTea"))).toBe("Na\0me\nTea");
  expect(await textOf(Buffer.from("Name\nT\0e\0a\0"))).toBe("Name\nT\0e\0a\0");
});

test("what a workbook shows for a formula without a result is no number", async () => {
  const errors = ["#NULL!", "#DIV/0!", "#VALUE!", "#REF!", "#NAME?", "#NUM!", "#N/A", "#GETTING_DATA", "#SPILL!"];
  // The cell is written as XML with the error's text as its value, so that newer errors such as
  // #SPILL! can stand in it.
  const cell = (error: string, row: number) =>
    `<row r="${row}"><c r="A${row}" t="str"><v>Tea ${row}</v></c><c r="B${row}" t="e"><v>${error}</v></c></row>`;
  const names = `<row r="1"><c r="A1" t="str"><v>Name</v></c><c r="B1" t="str"><v>Rate</v></c></row>`;
  const rows = errors.map((error, place) => cell(error, place + 2)).join("");
  const bytes = await workbookOf(`<worksheet><sheetData>${names}${rows}</sheetData></worksheet>`);
  const [sheet = { headers: [], rows: [] }] = await readSheets(new File([bytes], "goods.xlsx"));
  expect(sheet.rows.map(({ Rate }) => Rate)).toEqual(errors);

  // Rows without an issue give nothing and are filtered out, so the length is the number of rows
  // that are complained about.
  const issues = (mapping: ColumnMapping) => {
    const issueOf = cellCheck(productImportFields("garments"), mapping);
    return sheet.rows.map((row) => issueOf(row)).filter(Boolean);
  };
  expect(issues({ Name: "name", Rate: "price" })).toEqual(
    errors.map((error) => expect.stringContaining(`"Rate" holds ${error}`)),
  );
  // An error is no more welcome in a text field than in a price. Once the column is skipped, its
  // content doesn't matter.
  expect(issues({ Name: "name", Rate: "category" })).toHaveLength(errors.length);
  expect(issues({ Name: "name", Rate: SKIP })).toEqual([]);
});

test.each(["xlsx", "biff8"] as const)(
  "a percentage is what a workbook shows, whatever number it holds (%s)",
  async (type) => {
    // A "%" in quotes is mere text, so such a cell holds 30 to show 30%. Without quotes the sign
    // multiplies by 100, and the cell holds 0.3. In the fifth format the backslash belongs to the
    // space, not to the sign, so 0.3 counts as 30% there too.
    const formats = ["0%", '0"%"', "0.00%", "0.00", "0\\ %", 'General"%"'];
    const cells = formats.map((z) => ({ t: "n", v: z.includes('"') ? 30 : 0.3, z }));
    const [sheet] = await readSheets(workbook({ Stock: [["A", "B", "C", "D", "E", "F"], cells] }, type));
    expect(sheet?.rows).toEqual([{ A: "30%", B: "30%", C: "30.00%", D: "0.3", E: "30%", F: "30%" }]);
  },
);

test.each(["xlsx", "biff8"] as const)(
  "an expiry is what people see of it, and other dates are whole (%s)",
  async (type) => {
    const names = ["Name", "Batch No", "Expiry", "Mfg", "Bought"];
    // The day in the cell, its format, and the expiry that must come out. "mmm-yy" shows 1935 as
    // Jun-35, which on a pack means 2035. A format with day, month and year gives the date as it
    // is. Of "[$-409]m/d;@" only m/d counts, so the year is not shown and 28-May remains.
    const dates: [day: string, format: string, expiry: string][] = [
      ["2027-05-28", "d-mmm", "28-May"],
      ["2027-05-28", "[$-409]m/d;@", "28-May"],
      ["1935-06-01", "mmm-yy", "2035-06"],
      ["2028-02-01", "mm/yyyy", "2028-02"],
      ["2028-02-01", "d-mmm-yy", "2028-02-01"],
      ["2028-02-01", "yyyy-mm-dd hh:mm", "2028-02-01"],
    ];
    const rows = dates.map(([day, z], place) => {
      // Excel counts days from 30 December 1899, so 2027-05-28 is 46535. Both dates are taken in
      // UTC: a local time would add a fraction of a day.
      const cell = { t: "n", v: (Date.parse(day) - Date.UTC(1899, 11, 30)) / 86_400_000, z };
      // The same cell stands in three columns, so any difference between them comes from what the
      // column is mapped to.
      return [`Syrup ${place}`, "B1", cell, cell, cell];
    });
    const [sheet] = await readSheets(workbook({ Stock: [["Pharmacy"], names, ...rows] }, type));
    if (!sheet) throw new Error("no sheet");
    const mapping = { Name: "name", "Batch No": "attr:batch_no", Expiry: "attr:expiry_date", Mfg: "attr:mfg_date" };
    const seen = withPackDates(sheet, mapping).rows;
    expect(seen.map(({ Expiry }) => Expiry)).toEqual(dates.map(([, , expiry]) => expiry));
    // A day of manufacture follows its format only where no year is shown. 1935-06-01 stays whole,
    // though the cell shows Jun-35. "Bought" is not mapped at all and keeps the full date even
    // under d-mmm.
    expect(seen.map(({ Mfg }) => Mfg)).toEqual(["28-May", "28-May", ...dates.slice(2).map(([day]) => day)]);
    expect(seen.map(({ Bought }) => Bought)).toEqual(dates.map(([day]) => day));
  },
);

test("a name that is merged over its sizes is that of each, and a quantity isn't", async () => {
  const sheet = utils.aoa_to_sheet([
    ["Brand", "Item", "Size", "Stock"],
    ["Tapal", "Tea", "95g", 24],
    [null, null, "190g"],
    [null, "Coffee", "50g", 6],
    ["Prices can change"],
  ]);
  // Tapal goes on for two rows and Tea for one. The 24 is merged as well, but repeating it would
  // double the stock, so the 190g row has none. The last merge reaches down to row 9, yet rows 6
  // to 9 hold no text and must not turn into articles.
  sheet["!merges"] = ["A2:A4", "B2:B3", "D2:D3", "A5:D9"].map((range) => utils.decode_range(range));
  const bytes = write({ SheetNames: ["List"], Sheets: { List: sheet } }, { type: "array", bookType: "xlsx" });
  const [list] = await readSheets(new File([bytes], "list.xlsx"));
  expect(list?.rows.map((row) => Object.values(row).join("|"))).toEqual([
    "Tapal|Tea|95g|24",
    "Tapal|Tea|190g|",
    "Tapal|Coffee|50g|6",
    "Prices can change|||",
  ]);
});

test("names over two rows give each article its own expiry", async () => {
  const expiring = (day: string) => ({
    t: "n",
    v: (Date.parse(day) - Date.UTC(1899, 11, 30)) / 86_400_000,
    z: "mmm-yy",
  });
  const names = [
    ["Name", "Expiry", "PRICE"],
    [null, null, "T.P", "MRP"],
  ];
  // The two articles have different months, so an expiry taken from the row above or below would
  // be noticed, although two rows of names shift the goods down.
  const rows = [
    ["Syrup", expiring("2028-05-01"), 60, 90],
    ["Drops", expiring("1935-06-01"), 60, 90],
  ];
  const [sheet] = await readSheets(workbook({ Stock: [...names, ...rows] }));
  const dated = sheet && withPackDates(sheet, { Expiry: "attr:expiry_date" });
  expect(dated?.rows.map(({ Expiry }) => Expiry)).toEqual(["2028-05", "2035-06"]);
});

// The whole column decides. 05/28 is May 2028 beside 5/2028 and 11-27, but stays as written beside
// 05/12, which can be a day. Jun-28 in that same column is still read, as its month is a word.
test.each([
  [
    ["05/28", "5/2028", "11-27"],
    ["2028-05", "2028-05", "2027-11"],
  ],
  [
    ["MAY 2028", "Sept-28", "11.2027", "05 28"],
    ["2028-05", "2028-09", "2027-11", "2028-05"],
  ],
  [["28/05"], ["28/05"]],
  // Days without their year: of 05/28 nobody can tell.
  [
    ["05/28", "05/12", "Jun-28"],
    ["05/28", "05/12", "2028-06"],
  ],
])("expiries of %j in a text file are %j", (written, expiries) => {
  const rows = written.map((text) => ({ Expiry: text, Mfg: text }));
  const mapping = { Expiry: "attr:expiry_date", Mfg: "attr:mfg_date" };
  const sheet = { name: "", headers: ["Expiry", "Mfg"], rows, rowNumbers: rows.map((_, place) => place + 2) };
  // The same texts stand under Mfg and must come back untouched: only the expiry is read as a
  // month and year.
  expect(withPackDates(sheet, mapping).rows).toEqual(rows.map(({ Mfg }, place) => ({ Expiry: expiries[place], Mfg })));
});

test("an old workbook's errors are errors, too", async () => {
  const book = utils.book_new();
  // The cell holds the code 42, not a text. The table must show #N/A, which is why errorText goes
  // by the shown text and not by the value.
  const sheet = utils.aoa_to_sheet([
    ["Name", "Rate"],
    ["Tea", { t: "e", v: 42 }],
  ]);
  utils.book_append_sheet(book, sheet, "Stock");
  const file = new File([write(book, { type: "array", bookType: "biff8" })], "goods.xls");
  expect((await readSheets(file))[0]?.rows).toEqual([{ Name: "Tea", Rate: "#N/A" }]);
});

const NOT_PARSED = "Failed to parse file. Make sure it is a valid CSV or JSON.";
// Half a package has the four bytes of a ZIP file and passes the first check in readWorkbook. The
// search for its end then runs out of bytes and throws, and the user must get a sentence instead
// of that error. The names without end are 601 columns, above the limit of 500.
test.each([
  [
    "a text that is called a workbook",
    "Name,Price",
    "x.xlsx",
    "Open it in Excel, save it as an Excel workbook (.xlsx)",
  ],
  ["half a package", "PK\u0003\u0004", "x.xlsx", "Failed to read the Excel file."],
  ["records in records", '[{"a":{"b":1}}]', "x.json", NOT_PARSED],
  ["a list of numbers", "[1]", "x.json", NOT_PARSED],
  ["a quote without an end", 'Name\n"Tea', "x.csv", NOT_PARSED],
  ["nothing", "", "x.csv", "No columns detected in file."],
  ["an empty list", "[]", "x.json", "No columns detected in file."],
  ["names without end", `${"x,".repeat(600)}x\n1`, "x.csv", "This file has more than 500 columns."],
])("refuses %s", async (_, content, name, sentence) => {
  expect(await refusalOf(content, name)).toContain(sentence);
});

/** A workbook whose only sheet is this text. */
async function workbookOf(sheet: string): Promise<Uint8Array<ArrayBuffer>> {
  // CFB opens ZIP packages as well, so the sheet of a real workbook can be exchanged while the
  // parts around it stay valid. The size counts characters, which equals the bytes only for plain
  // ASCII, so keep the XML to that.
  const zip = CFB.read(new Uint8Array(await workbook({ Stock: [["Name"]] }).arrayBuffer()), { type: "array" });
  const entry = CFB.find(zip, "/xl/worksheets/sheet1.xml");
  if (entry) Object.assign(entry, { content: new TextEncoder().encode(sheet), size: sheet.length });
  return new Uint8Array(CFB.write(zip, { type: "array", fileType: "zip" }) as ArrayBuffer);
}

test("a sheet that claims a million rows has those that say something, and of a formula its last result", async () => {
  // Row 9 has a formula with a saved result, which is taken, and one without, which gives an empty
  // text. The cell in the very last row has a style but no value, so that row is dropped. The
  // article keeps its number, 9.
  const bytes = await workbookOf(`<worksheet><dimension ref="A1:XFD1048576"/><sheetData>
    <row r="1"><c r="A1" t="str"><v>Name</v></c><c r="B1" t="str"><v>Price</v></c></row>
    <row r="9"><c r="A9" t="str"><f>1+1</f><v>Tea</v></c><c r="B9"><f>HYPERLINK("x")</f></c></row>
    <row r="1048576"><c r="XFD1048576" s="0"/></row></sheetData></worksheet>`);
  const [sheet] = await readSheets(new File([bytes], "goods.xlsx"));
  expect(sheet).toMatchObject({ headers: ["Name", "Price"], rows: [{ Name: "Tea", Price: "" }], rowNumbers: [9] });
});

test("large tables reach the page in pieces", async () => {
  const rows = Array.from({ length: 25_000 }, (_, place) => [`Tea ${place}`, String(place)]);
  const sheets = await readSheets(workbook({ Stock: [["Name", "Qty"], ...rows], Staff: [["Name"], ["Ali"]] }));
  // Two columns make 10,000 rows a piece, so the 25,000 rows take three pieces and the staff a
  // fourth. The clone stands for the way from the worker to the page, where messages are copied.
  const pieces = [...sheetPieces(structuredClone(sheets))];
  expect(pieces).toHaveLength(4);
  const joined: ImportSheet[] = [];
  for (const piece of pieces) addPiece(joined, piece);
  expect(joined).toEqual(sheets);
});

test("a package that unpacks to gigabytes stays closed", async () => {
  const bytes = await workbookOf("");
  // Finds the first entry in the package's list of files. 24 bytes into it stands the unpacked
  // size, which unpackedSize adds up. It is set to 2 GiB, above the 500 MiB allowed, while the
  // content stays tiny: the refusal must rest on the list alone, before anything is unpacked.
  const entry = bytes.findIndex((_, at) => [0x50, 0x4b, 1, 2].every((byte, offset) => bytes[at + offset] === byte));
  new DataView(bytes.buffer).setUint32(entry + 24, 2 ** 31, true);
  expect(await refusalOf(bytes, "x.xlsx")).toContain("too large once it is unpacked");
});
