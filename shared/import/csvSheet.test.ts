/*
 * Checks how CSV text becomes an import sheet, first in its parts and then as a whole.
 * `separatorOf` and `csvRows` are tried alone, the latter with a fixed comma, so a wrong guess of
 * the separator can't upset the row cases. The later tests go through `csvSheet`, which guesses
 * the separator, splits the rows and then looks for the row of names.
 */
import { expect, test } from "vitest";
import { csvRows } from "./csvRows";
import { csvSheet, separatorOf } from "./csvSheet";

// Counted outside quotes and not over the whole text: "a;b;c,d" has two semicolons to one comma,
// whatever the five figures below hold. "a,b;c" is a tie, which the comma wins as first in the
// list.
test.each([
  ["a;b;c,d\n1,2,3,4,5", ";"],
  ["a,b;c", ","],
  ['"one, two, three";b', ";"],
  ['"line\nbreak, and ""quotes,"" too"|b', "|"],
  ["a\tb\r\n", "\t"],
  ["Rahat Store, Lahore\n\nItem Name;Rate\nTea;50", ";"],
  ["راحت اسٹور\nنام;قیمت\nچائے;50,5", ";"],
  ["Name", ","],
  ["", ","],
])("the cells of %j are parted by %j", (text, separator) => {
  expect(separatorOf(text)).toBe(separator);
});

// Blank rows are dropped but still counted, so "c" is row 5, while a line break inside quotes
// starts no new row. A quote opens a cell only as its very first character: after 5 or a space it
// is plain text.
test.each([
  ['a,"b ""two"", c",d', ['1: a|b "two", c|d']],
  ['a,"two\r\nlines"\r\nb,c', ["1: a|two\r\nlines", "2: b|c"]],
  ["a\rb\n\n , ,\nc", ["1: a", "2: b", "5: c"]],
  ['  a ," b ","c"d', ["1: a|b|cd"]],
  ['="0300","=""0301""",="', ['1: 0300|0301|="']],
  ['5" pipe, "x"', ['1: 5" pipe|"x"']],
  ["'+Plus,'-5,'Abc", ["1: +Plus|-5|'Abc"]],
  ["", []],
])("the rows of %j, as a spreadsheet program numbers them", (text, rows) => {
  expect(csvRows(text, ",").map(({ number, cells }) => `${number}: ${cells.join("|")}`)).toEqual(rows);
});

test("columns get names of their own, also those that only later rows have", () => {
  const { headers, rows } = csvSheet("", "\uFEFFName,Name,,Price\nSoap,Bar,x,20,extra\nTea");
  expect(headers).toEqual(["Name", "Name (2)", "Column 3", "Price", "Column 5"]);
  expect(rows.map((row) => headers.map((name) => row[name]).join("|"))).toEqual(["Soap|Bar|x|20|extra", "Tea||||"]);
  expect(csvSheet("", "\uFEFF\n")).toMatchObject({ headers: [], rows: [] });
  expect(() => csvSheet("", 'Name\n"Soap')).toThrow("CSV has an unfinished quoted field.");
});

// Row numbers are those of the file, blank lines included; a "sep=" line isn't counted, so Tea is
// in row 2 there.
test.each([
  ["the shop's name above", "Rahat Store, Lahore\n\nItem Name;Rate\nTea;50", ["Item Name", "Rate"], [4]],
  ["a shop's name that could be one of them", "Retail Mart\nItem Name;Rate\nTea;50", ["Item Name", "Rate"], [3]],
  [
    "a title with its day, whose words could be names",
    "PRICE LIST,,,Date:,01-12-2026\nSr,Particulars,Rate\n1,Tea,50",
    ["Sr", "Particulars", "Rate"],
    [3],
  ],
  ["names of which one has a day", "Item,Rate,Stock 31-12-26\nTea,50,4", ["Item", "Rate", "Stock 31-12-26"], [2]],
  ["names in one column", "Name\nTea, black\nMilk", ["Name", "Column 2"], [2, 3]],
  ["a line that tells the separator", 'sep=|\r\nName|Rate\r\n"Tea";|50', ["Name", "Rate"], [2]],
  ["a product below Urdu names", "نام,قیمت,تعداد\nName,Item,50", ["نام", "قیمت", "تعداد"], [2]],
])("finds the names of the columns: %s", (_, text, headers, numbers) => {
  expect(csvSheet("", text)).toMatchObject({ headers, rowNumbers: numbers });
});

// The flag is absent, not false, on a list without doubt. With semicolons, 38.500 raises it until
// a cell such as 98.25 proves a decimal point.
test.each([
  ["Name;Rate\nTea;850,50", true],
  ["Name\tRate\nTea\t850,50", true],
  ["Name;Rate\nTea;1,250", undefined],
  ["Name;Rate\nTea;850\nPhone;38.500", true],
  ["Name;Rate\nTea;Rs. 850\nPhone;Rs. 38.500", true],
  ["Name;Rate\nTea;98.25\nRice;1.250", undefined],
  ["Name|Rate\nRice;1.250", undefined],
  ['Name,Rate\nTea,"850,50"', undefined],
])("a list from a PC with decimal commas is a doubtful one: %j", (text, isDoubtful) => {
  expect(csvSheet("", text).hasDecimalCommas).toBe(isDoubtful);
});

test.each([
  '1,"Tea,50\n2,"Milk",60\n3,"Salt",20',
  '"1","Tea,"50"\n"2","Milk","60"',
  '1,"Tea,"",50\n2,"Milk",60\n3,"a",1',
])("a lost quote doesn't make one cell of several: %j", (text) => {
  // Just the start of the cell is compared, since what follows "Tea," differs from case to case.
  expect(() => csvSheet("", `No,Name,Price\n${text}`)).toThrow('A quotation mark is missing before or behind "Tea,');
});
