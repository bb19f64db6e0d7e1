import { expect, test } from "vitest";
import { detectDelimiter, parseCSV, parseCsvRecords, serializeCSV } from "./csv";

test.each([
  ["a;b;c,d\n1,2,3,4,5", ";"],
  ["a,b;c", ","],
  ['"one, two, three";b', ";"],
  ['"line\nbreak, and ""quotes,"" too"|b', "|"],
  ["a\tb\r\n", "\t"],
  ["Name", ","],
  ["", ","],
])("the first record of %j is divided by %j", (text, delimiter) => {
  expect(detectDelimiter(text)).toBe(delimiter);
});

test.each([
  ['a,"b ""two"", c",d', [["a", 'b "two", c', "d"]]],
  [
    'a,"two\r\nlines"\r\nb,c',
    [
      ["a", "two\r\nlines"],
      ["b", "c"],
    ],
  ],
  ["a\rb\n\n , ,\n", [["a"], ["b"]]],
  ['  a ," b ","c"d', [["a", "b", "cd"]]],
  ['5" pipe, "x"', [['5" pipe', '"x"']]],
  ["", []],
])("the records of %j", (text, records) => {
  expect(parseCsvRecords(text, ",")).toEqual(records);
});

test("columns get names of their own, also those that only later rows have", () => {
  expect(parseCSV("\uFEFFName,Name,,Price\nSoap,Bar,x,20,extra\nTea")).toEqual({
    headers: ["Name", "Name (2)", "Column 3", "Price", "Column 5"],
    rows: [
      { Name: "Soap", "Name (2)": "Bar", "Column 3": "x", Price: "20", "Column 5": "extra" },
      { Name: "Tea", "Name (2)": "", "Column 3": "", Price: "", "Column 5": "" },
    ],
  });
  expect(parseCSV("\uFEFF\n")).toEqual({ headers: [], rows: [] });
  expect(() => parseCSV('Name\n"Soap')).toThrow("CSV has an unfinished quoted field.");
});

test.each([
  '1,"Tea,50\n2,"Milk",60\n3,"Salt",20',
  '"1","Tea,"50"\n"2","Milk","60"',
  '1,"Tea,"",50\n2,"Milk",60\n3,"a",1',
])("a lost quote doesn't make one cell of several: %j", (text) => {
  expect(() => parseCSV(`No,Name,Price\n${text}`)).toThrow('A quotation mark is missing before or behind "Tea,');
});

test("what is written reads back as it was", () => {
  const rows = [
    ["Name", "Note"],
    ['5" pipe, steel', "two\nlines"],
    ["چائے", "=1+1"],
  ];
  expect(parseCsvRecords(serializeCSV(rows), ",")).toEqual(rows);
  expect(parseCsvRecords(serializeCSV([["Soap", 1234.5, null, undefined]]), ",")).toEqual([["Soap", "1234.5", "", ""]]);
});
