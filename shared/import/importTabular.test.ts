/*
 * Imports small spreadsheets into made-up shop records and checks what comes out. A sheet is
 * written as lines of cells parted by "|", either in the order of the module's fields or below a
 * line of column names, and its columns are matched before it is read. Where one bad row must stop
 * the import, the tests go through `importTabular.plan`; where each row's fate matters, they run
 * `readRecords`, which collects the problems by place. Places count from 0, while the sentences
 * that `plan` throws count from 2. To see whether rows are known again, a test hands the records
 * of a first import, or just their signatures, to a second one.
 */
import { expect, test } from "vitest";
import { atOnce } from "../piecewise";
import type { StoredRecord } from "../records/common";
import type { ReportData } from "../reports/reportData";
import type { ReportFilters } from "../reports/reportFile";
import { customerList } from "../reports/tables/customerTables";
import { csvSheet } from "./csvSheet";
import { importTabular, readRecords } from "./importTabular";
import { assignColumn, matchColumns } from "./matchColumns";
import { matchSheet, moduleFields, type RecordModule } from "./modules";

/**
 * Half past eight in the evening by UTC, but already 15 March in the shop, whose clock is five
 * hours ahead. Openings are therefore dated 2026-03-15 below, and a bill of that day isn't one to
 * come.
 */
const NOW = new Date("2026-03-14T20:30:00Z");
/**
 * Taken from the signature of `plan`, because the module doesn't export its own type of the stored
 * lists.
 */
type Stored = Parameters<typeof importTabular.plan>[1];

/** A spreadsheet with the columns of a sample file. */
function sheet(module: RecordModule, ...lines: string[]) {
  // The fields' keys serve as column names, so the cells of a line must stand in the order of
  // `moduleFields`. Cells that are left off at the end are missing from the row, not empty.
  const columns = moduleFields(module, null).map(({ key }) => key);
  const rows = lines.map((line) => Object.fromEntries(line.split("|").map((cell, place) => [columns[place], cell])));
  return { module, rows, mapping: matchColumns(columns, moduleFields(module, null)), now: NOW };
}
/**
 * No `leftOut` is given, so the first bad row makes this throw. Lists that a test doesn't name
 * stay undefined and are read as empty.
 */
const plan = (module: RecordModule, lines: string[], stored: Record<string, unknown> = {}) =>
  importTabular.plan(sheet(module, ...lines), stored as Stored, NOW);
/** What the shop holds after an import. */
const after = ({ changes = {} }: ReturnType<typeof plan>, key: keyof typeof changes) => ({
  own: changes[key]?.upsert,
});

test("customers come with what they owe, and nobody comes twice", () => {
  // The cells are name, phone, address, balance and ID. "ALI " with 3001234567 is the first Ali
  // again, as the phone's mark joins the number in one form to the name in one form. The phone "0"
  // counts as no number, so Bilal and Sana don't clash.
  const lines = [
    "Ali|0300-1234567|Lahore|1,250.50|",
    "ALI |3001234567|||",
    "Bilal|0||-300|",
    "Sana|0|||",
    "Omar|||0|C-9",
  ];
  // The deleted customer still holds ID 7. New IDs go on from the highest one stored, deleted or
  // not, so Ali gets 8.
  const first = plan("Customers", lines, { own: [{ id: 7, name: "Gone", phone: "03111111111", deletedAt: "x" }] });
  expect(first.answer).toBe(4);
  expect(first.changes?.pos_customers?.upsert).toMatchObject([
    { id: 8, name: "Ali", phone: "0300-1234567", address: "Lahore", status: "Active" },
    { id: 9, name: "Bilal" },
    { id: 10, name: "Sana" },
    { id: 11, name: "Omar", externalId: "C-9" },
  ]);
  // A customer's balance becomes an opening entry: 1,250.50 is a debit, and -300 is a credit of
  // 300. Sana's empty balance and Omar's 0 bring none, so four customers have two entries.
  expect(first.changes?.pos_ledger_txns?.upsert).toMatchObject([
    { id: "import-opening-customer-8", partyId: "8", type: "opening", date: "2026-03-15", debit: 1250.5, credit: 0 },
    { partyId: "9", debit: 0, credit: 300 },
  ]);
  const stored = after(first, "pos_customers");
  // Another `now` makes this a new import. The answer counts stored records whose `importedAt` is
  // the request's moment, plus the added ones: here 0 + 0. With the old NOW below it is 4 + 0.
  const again = importTabular.plan({ ...sheet("Customers", ...lines), now: new Date() }, stored as Stored, NOW);
  expect(again).toEqual({ answer: 0 });
  // The same import, whose answer was lost, says what it has done.
  expect(plan("Customers", lines, stored)).toEqual({ answer: 4 });
});

test("two people with one number are no repeat of each other, and neither loses a debt", () => {
  // Numbers are stored in different writings, one belongs to somebody deleted, and Hina has an ID
  // from an earlier list. Each of these is met by a row below.
  const stored = [
    { id: 1, name: "Ali Raza", phone: "0300-1234567" },
    { id: 2, name: "Omar", phone: "03111111111", deletedAt: "x" },
    { id: 3, name: "Hina", phone: "0333 1234567", externalId: "C-9" },
    { id: 4, name: "Karim Traders", phone: "04235761234" },
  ];
  // Both Karims and "ali  raza" are people the shop has, in other writings of number or name. Hina
  // Khan is known by C-9 although her name has changed. Bilal and Zara bring numbers of others,
  // and Nadia has the number of Sana, who stands just above her in the same list.
  const lines = [
    "Karim Traders|4235761234||900|",
    "Karim Traders|924235761234||900|",
    "ali  raza|3001234567||900|",
    "Bilal|3001234567||900|",
    "Zara|+92 311 1111111||900|",
    "Hina Khan|03331234567||900|C-9",
    "Sana|0345-1234567||900|",
    "Nadia|345 1234567||900|",
    "Bilal|||900|",
  ];
  // `plan` would stop at Bilal. Reading the records directly shows all the problems, and what the
  // good rows bring beside them.
  const { changes, problems } = atOnce(readRecords(sheet("Customers", ...lines), { own: stored } as unknown as Stored));
  expect([...problems]).toEqual([
    [3, "3001234567 is the number of Ali Raza. If this is somebody else, leave the number out"],
    [4, "+92 311 1111111 is the number of Omar, who was deleted. If this is somebody else, leave the number out"],
    [7, "345 1234567 is the number of Sana. If this is somebody else, leave the number out"],
  ]);
  // The second Bilal comes in without a number, as the problem's sentence advises. The refused row
  // above doesn't make him a repeat.
  expect(changes.pos_customers?.upsert).toMatchObject([{ name: "Sana" }, { name: "Bilal", phone: "" }]);
  // Rows that are known or refused add no debt: nine rows of 900 leave two entries.
  expect(changes.pos_ledger_txns?.upsert).toMatchObject([{ debit: 900 }, { debit: 900 }]);
});

/**
 * The two Bilals have no number, and just one has an address. Nobody has a `customerCode` stored,
 * yet the sentences below call ID 2 C002 and ID 5 C005.
 */
const PEOPLE = [
  { id: 1, name: "Ali Raza", phone: "0300-1234567" },
  { id: 2, name: "Bilal", phone: "" },
  { id: 3, name: "Bilal", phone: "", address: "Model Town" },
  { id: 4, name: "Sana", phone: "0", deletedAt: "x" },
  { id: 5, name: "Hina", phone: "0333-1234567" },
];

test("the shop's own list of customers brings nobody again, whatever they have bought since", () => {
  const owed = PEOPLE.map(({ id }) => ({
    id: `L${id}`,
    party: "customer",
    partyId: String(id),
    debit: 1500,
    credit: 0,
  }));
  // The list is made by the shop's own report and read back as CSV, so this also fails if the
  // report's column names and the matching of columns drift apart. Plain joining by commas will do
  // as long as no cell here holds one.
  const data = { customers: PEOPLE, ledger: owed, customerSales: new Map() };
  const { columns, rows } = customerList(data as unknown as ReportData, {} as ReportFilters);
  const list = csvSheet("", [columns, ...rows].map((cells) => cells.join(",")).join("\n"));
  const mapping = matchSheet(list, "Customers", null);
  const request = { module: "Customers", rows: list.rows, mapping, now: NOW } as const;
  const read = atOnce(readRecords(request, { own: PEOPLE } as unknown as Stored));
  expect(read).toEqual({ changes: {}, problems: new Map() });
  // Guards the check above, which an empty list would pass too. Sana was deleted and isn't listed,
  // which leaves four of the five.
  expect(list.rows).toHaveLength(4);
});

// Each case has a title, one line and the start of the expected problem; without a problem, the
// line must add one customer. The sixth cell is the Customer ID. C005 points to Hina and stops an
// Omar without a number, but an Omar whose number differs from hers comes in as somebody new.
test.each<[string, string, string?]>([
  ["a namesake without a number", "Bilal||||", "The shop has Bilal (C002) already. If this is somebody else, write a"],
  ["a namesake who has one now", "ali  raza|||900|", "The shop has Ali Raza (C001) already."],
  ["a number where the shop has none", "Bilal|0345-1234567|||", "The shop has Bilal (C002) already."],
  ["a namesake with another number", "Ali Raza|0345-1234567|||"],
  ["a namesake of somebody deleted", "Sana||||"],
  ["another's Customer ID", "Omar|||||C005", "The shop has Hina (C005) already."],
  ["another's Customer ID, both with a number", "Omar|0345-1234567||||C005"],
  ["a longer name and no Customer ID", "Bilal Model Town||||"],
])("%s in a list of customers", (_, line, issue) => {
  const { changes, problems } = atOnce(readRecords(sheet("Customers", line), { own: PEOPLE } as unknown as Stored));
  expect([...problems.values()]).toEqual(issue ? [expect.stringContaining(issue)] : []);
  const added = changes.pos_customers?.upsert ?? [];
  expect(added).toHaveLength(issue ? 0 : 1);
  // The code of the list is not the shop's.
  for (const customer of added) expect(customer).not.toHaveProperty("customerCode");
});

test("whoever was deleted is named when the same list comes again, and counts as nobody who is there", () => {
  const lines = ["Karim|0423-5700000|||2500|", "Madina||||900|", "Rahat|0423-5700001||||"];
  const first = plan("Suppliers", lines).changes?.pos_suppliers?.upsert as unknown as StoredRecord[];
  // Karim and Madina are deleted after the first import, and Rahat stays. Karim can be found by
  // his number or signature, Madina just by her signature.
  const own = first.map((supplier) => (supplier.name === "Rahat" ? supplier : { ...supplier, deletedAt: "x" }));
  const again = { ...sheet("Suppliers", ...lines), now: new Date() };
  const { changes, problems } = atOnce(readRecords(again, { own } as unknown as Stored));
  // Rahat is passed over silently because one of his marks is on a record that isn't deleted. The
  // other two have marks on deleted records alone, which is refused: else they would count as
  // saved and be nowhere.
  expect(changes).toEqual({});
  expect([...problems.values()]).toEqual(
    ["Karim", "Madina"].map((name) => `${name} was deleted. Add them by hand to have them in the list again`),
  );
});

test("a supplier without a number comes once, and his namesake is named", () => {
  // This supplier has no ID from a list, no signature and no number, so `marksOf` gives nothing
  // for him. Only the comparison of names can find him.
  const own = [{ id: 1, name: "Karim Traders" }];
  const { problems } = atOnce(readRecords(sheet("Suppliers", "Karim Traders||||2500|"), { own } as unknown as Stored));
  expect([...problems.values()]).toEqual([
    "The shop has Karim Traders already. If this is somebody else, write a longer name",
  ]);
});

test("what the shop owes a supplier is a credit", () => {
  // The opposite side from customers: a positive balance of a supplier is what the shop owes, so
  // 2500 stands as a credit.
  const { changes } = plan("Suppliers", ["Karim||||2500|"]);
  expect(changes?.pos_ledger_txns?.upsert).toMatchObject([{ party: "supplier", debit: 0, credit: 2500 }]);
});

test("two equal sales are two sales, a third one is new, and a number counts once", () => {
  const tea = "|500|||2026-03-01|";
  const numbered = "A-1|900|850|50|2026-03-02 14:30|Card";
  const first = plan("Sales", [tea, tea, numbered]);
  const sales = first.changes?.pos_completed_orders?.upsert;
  // A day without a time is stored as noon in the shop, 07:00 by UTC, and 14:30 becomes 09:30. An
  // empty payment method is read as Cash, and amounts left out as 0.
  expect(sales).toMatchObject([
    { total: 500, subtotal: 0, tax: 0, time: "2026-03-01T07:00:00.000Z", paymentMethod: "Cash", items: [] },
    { total: 500 },
    { externalId: "A-1", total: 900, subtotal: 850, time: "2026-03-02T09:30:00.000Z", paymentMethod: "Card" },
  ]);
  const later = new Date();
  // The first two teas use up the two stored signatures, so the third is new. A-1 is known by its
  // number, though total and date differ. That makes one new record.
  const request = { ...sheet("Sales", tea, tea, tea, "A-1|1|||2026-03-05|"), now: later };
  expect(importTabular.plan(request, { own: sales } as Stored, later).answer).toBe(1);
});

/** What a list brings, and which rows are refused, where others came in before with these signatures. */
function comeAgain(
  module: RecordModule,
  lines: string[],
  signatures: string[] = [],
  idColumn?: string,
  more: Record<string, unknown> = {},
) {
  // The first line holds the column names, unlike in `sheet`, so these tests also cover how names
  // of other programs are matched.
  const [headers = [], ...cells] = lines.map((line) => line.split("|"));
  const rows = cells.map((row) => Object.fromEntries(headers.map((name, place) => [name, row[place]])));
  const found = matchSheet({ headers, rows }, module, null);
  const mapping = idColumn ? assignColumn(found, "id", idColumn) : found;
  // Stands for records of an earlier import of which nothing but the signature is left to know
  // them by. Supplier 1 is there so that purchases can name one; `more` can replace any of these
  // lists.
  const own = signatures.map((importSignature, id) => ({ id, importSignature }));
  const stored = { own, suppliers: [{ id: 1 }], ...more } as unknown as Stored;
  const { changes, problems } = atOnce(readRecords({ module, rows, mapping, now: NOW }, stored));
  const added = Object.values(changes).flatMap(
    ({ upsert = [] }) => upsert as readonly unknown[] as readonly StoredRecord[],
  );
  // Leaves out what a row brings besides its own record, such as the opening entry of a customer
  // with a balance.
  const records = added.filter(({ importSignature }) => importSignature);
  return { added: records.map(({ total, phone }) => total ?? phone), problems: [...problems] };
}

test("a growing list of bills that came in before without their dates doubles none of them", () => {
  const bills = ["Bill Date|Total", "2025-03-01|500", "2025-03-02|700", "2025-03-03|500", "2025-03-04|500"];
  // Signatures as they were made when only the total was read. An equal row gets "#2", so two
  // bills of 500 are stored. Of the three in the list, those at places 0 and 2 may be these and
  // are refused; the third must be new, as is the 700.
  const once = '[["total","500"]]';
  expect(comeAgain("Sales", bills, [once, `${once}#2`])).toEqual({
    added: [700, 500],
    problems: [0, 2].map((place) => [place, expect.stringContaining("fill in its Order ID")]),
  });
  const bought = ["Invoice Date|Supplier ID|Total", "2025-03-01|1|500"];
  expect(comeAgain("Purchases", bought, ['[["supplierId","1"],["total","500"]]']).problems).toHaveLength(1);
});

const KHATA = "Name|Balance|Dr/Cr|Remarks";
const LEDGER = "Party ID|Customer|Supplier|Date|Amount|Type|Party";
/**
 * A customer and a supplier share ID 7, so an entry finds its account only by party and ID
 * together.
 */
const PEOPLE_HERE = { customers: [{ id: 7, name: "Ali Raza" }], suppliers: [{ id: 7, name: "Karim" }] };
// The problems stand in the order of the rows, undefined for a good one, and good rows at the end
// are left off. In the case of days taken for months, 25/01/2026 can't be read and no other date
// has a day above 12, so 2026-02-01 may be turned round. 2026-02-02 reads the same either way and
// passes. One 2026-01-25 in the column settles it, and 2026-02-01 passes too.
test.each<[string, RecordModule, string[], (string | undefined)[], Record<string, unknown>?]>([
  [
    "an advance is no debt",
    "Customers",
    [KHATA, "Ali|700|Cr|Cr", "Sana|900|Dr|old", "Omar|-50|Cr|", "Hina|60||"],
    ["The balance is 700 Cr, which is an advance: write -700"],
  ],
  [
    "nor one that a supplier has got",
    "Suppliers",
    [KHATA, "Ali|1,700|Cr|", "Sana|900|dr.|"],
    [undefined, "The balance is 900 dr., which is an advance: write -900"],
  ],
  [
    "an entry stands on the account of whom it names",
    "Ledger",
    [
      LEDGER,
      "7|ali raza||2026-03-01|5|in|customer",
      "7|Sana||2026-03-01|5|in|customer",
      "7||Karim|2026-03-01|5|in|supplier",
    ],
    [undefined, "Party ID 7 is Ali Raza here, not Sana"],
    PEOPLE_HERE,
  ],
  [
    "no bill is of a day to come",
    "Sales",
    ["Bill Date|Total", "2026-03-15 23:00|500", "2026-03-16|500"],
    [undefined, expect.stringContaining("2026-03-16 is still to come")],
  ],
  ["nor money", "Cash Book", ["Date|Amount|Type", "2026-05-02|5|in"], [expect.stringContaining("still to come")]],
  [
    "a clock that stands still makes no day one to come",
    "Sales",
    ["Bill Date|Total", "2026-03-16|500", "2026-03-21|500"],
    [undefined, expect.stringContaining("2026-03-21 is still to come")],
    { openDay: "2026-03-20" },
  ],
  [
    "days that were taken for months are refused",
    "Sales",
    ["Bill Date|Total", "2026-02-01|500", "25/01/2026|500", "2026-02-02|500"],
    [
      '"Bill Date" holds 2026-02-01, or is it 2026-01-02? Write all its dates year first',
      expect.stringContaining("must be a date"),
    ],
  ],
  [
    "but not where a day above 12 was read",
    "Sales",
    ["Bill Date|Total", "2026-02-01|500", "25/01/2026|500", "2026-01-25|500"],
    [undefined, expect.stringContaining("must be a date")],
  ],
])("%s", (_, module, lines, issues, more) => {
  const { problems } = comeAgain(module, lines, [], undefined, more);
  // Compares the whole list of problems, so a good row that is refused fails the test as well.
  expect(problems).toEqual(issues.flatMap((issue, place) => (issue ? [[place, issue]] : [])));
});

test("bills that came in with their dates are known, also when more of their columns are used", () => {
  const bills = ["Bill No|Time|Total", "7|2025-03-01|500"];
  // This signature knows nothing of the bill's number, which is read now. The bill must still be
  // found, or using one more column would bring the old list in twice.
  const before = '[["time","2025-03-01"],["total","500"]]';
  expect(comeAgain("Sales", bills, [before], "Bill No")).toEqual({ added: [], problems: [] });
});

test("people who came in before without their numbers stay known, one row each", () => {
  // The stored signature holds just the name Ali and stands for one person. The first Ali is taken
  // for him, and the second, with another number, is new.
  const people = ["Name|Cell No|Dues", "Ali|0300-1234567|500", "Ali|0300-7654321|900", "Sana|0301-1234567|0"];
  expect(comeAgain("Customers", people, ['[["name","Ali"]]'])).toEqual({
    added: ["0300-7654321", "0301-1234567"],
    problems: [],
  });
});

test("a bill whose number came in as a formula is known by it", () => {
  // Some IDs were stored with the formula around them. `marksOf` takes the shown text of the ID,
  // so ="7" and 7 give the same mark.
  const own = [{ id: 1, externalId: '="7"' }];
  expect(plan("Sales", ["7|500|||2025-03-01|"], { own })).toEqual({ answer: 0 });
});

test("a second bill with the same number is no repeat of the first, unless all of it is", () => {
  // The second row equals the first entirely and is passed over without a word. The third has the
  // same number with another date and total, so it is refused instead of being lost silently.
  const bills = ["Order ID|Date|Total", "7|2025-03-01|500", "7|2025-03-01|500", "7|2026-03-01|900"];
  const { problems } = comeAgain("Sales", bills);
  expect(problems).toEqual([[2, "Another row above has the same Order ID"]]);
});

test("stock adds up over the rows, and no more lies in the godown than there is", () => {
  const variants = [{ id: 12, sku: "T", stock: 10, godownStock: 4 }];
  // The two rows add to the same variant: 10 + 5 + 2.5 = 17.5, in one changed record. The godown's
  // 4 stay as they are, while moves and stock entries are kept one for each row.
  const { changes } = plan("Stock", ["|12|5|20||", "|12|2.5|||"], { variants });
  expect(changes?.pos_variants?.upsert).toEqual([expect.objectContaining({ id: 12, stock: 17.5, godownStock: 4 })]);
  expect(changes?.pos_stock_moves?.upsert).toMatchObject([{ productId: 12, qty: 5 }, { qty: 2.5 }]);
  expect(changes?.pos_stock_entries?.upsert).toMatchObject([
    { productId: 12, qty: 5, purchasePrice: 20 },
    { qty: 2.5 },
  ]);
});

test("what is booked out of an account is owed, what comes in is paid", () => {
  // An account can be named by its ID, as 7 is, or by its code in any case, as c003 is. C001 finds
  // customer 6, who has no code stored.
  const customers = [{ id: 6 }, { id: 7, customerCode: "C003" }];
  const stored = { customers, suppliers: [{ id: 3, externalId: "S-9", name: "Karim" }] };
  const rows = ["|Customer|7|2026-03-01||1,500|OUT|", "|customer|c003|2026-03-02||500|in|"];
  const { changes } = plan("Ledger", [...rows, "|customer|C001|2026-03-02||5|in|"], stored);
  // The amount carries the sign of the entry: 1500 out is a debit and stays positive, 500 in is a
  // credit and becomes -500.
  expect(changes?.pos_ledger_txns?.upsert).toMatchObject([
    { party: "customer", partyId: "7", debit: 1500, credit: 0, amount: 1500, type: "opening" },
    { partyId: "7", debit: 0, credit: 500, amount: -500 },
    { partyId: "6" },
  ]);
  // The supplier is found by S-9, the ID from an earlier list, but the purchase keeps the shop's
  // own ID 3 and the stored name. Of the time, just the day is kept.
  const bought = plan("Purchases", ["P-1|S-9|800|2026-03-15 14:30|"], stored).changes?.pos_purchases?.upsert;
  expect(bought).toMatchObject([
    { supplierId: 3, supplier: "Karim", invoice: "P-1", totalCost: 800, date: "2026-03-15" },
  ]);
  // Rent doesn't become the head, which is Other here. "Out" is understood in spite of its
  // capital.
  const paid = plan("Cash Book", ["|2026-03-01|Rent|900|Out|"]).changes?.pos_cash_txns?.upsert;
  expect(paid).toMatchObject([{ direction: "out", head: "Other", method: "cash", amount: 900 }]);
});

// Row numbers count the line of names as row 1, so a problem in the second line of cells is in row
// 3. A deleted variant counts as not found, and so does a customer's ID where a supplier is meant.
// A stored list that is no array is refused without a row, since reading it as empty would import
// everything again. The highest safe integer as an ID leaves no next one to give.
test.each<[string, RecordModule, string[], Record<string, unknown>?]>([
  [
    "Row 3: Supplier ID was not found: 2.",
    "Purchases",
    ["P|1|5|2026-03-15|", "P-2|2|5|2026-03-15|"],
    { suppliers: [{ id: 1 }] },
  ],
  ["Row 2: Variant ID was not found: 1.", "Stock", ["|1|5|||"], { variants: [{ id: 1, deletedAt: "x" }] }],
  ["Row 2: Party ID was not found: 1.", "Ledger", ["|supplier|1|2026-03-01||5|in|"], { customers: [{ id: 1 }] }],
  ["Row 2: Invalid stock quantity.", "Stock", ["|1|0.0004|||"], { variants: [{ id: 1, stock: 0 }] }],
  ["Invalid existing pos_customers. Nothing was imported.", "Customers", ["Ali||||"], { own: {} }],
  ["Row 2: Party IDs need review", "Customers", ["Ali||||"], { own: [{ id: Number.MAX_SAFE_INTEGER }] }],
  ['Row 2: "Total" is empty', "Sales", ["|||||"]],
  ['Row 2: "balance" must be a number, not "0x10"', "Customers", ["Ali|||0x10|"]],
  ['Row 2: "phone" holds 9.23001E+11, cut short by Excel', "Customers", ["Ali|9.23001E+11|||"]],
  ['Row 2: "phone" holds 3001234567.00, shown as an amount', "Customers", ["Ali|3001234567.00|||"]],
  ['Row 2: "total" must be a number of 0 or more, not "-5"', "Sales", ["|-5||||"]],
  ['Row 2: "date" must be a date, written year first', "Cash Book", ["|2026-02-30||5|in|"]],
  ['Row 2: "time" must be a date, written year first', "Sales", ["|5|||2026-04-03 24:00|"]],
  ['Row 2: "time" must be a date, written year first', "Sales", ["|5|||2026-04-03Z|"]],
  ["Row 2: Type must be in or out.", "Cash Book", ["|2026-03-01||5||"]],
  ['Row 2: "type" must be in or out, not "Cr"', "Cash Book", ["|2026-03-01||5|Cr|"]],
  ['Row 2: "party" must be customer or supplier, not "bank"', "Ledger", ["|bank|1|2026-03-01||5|in|"]],
  ["Row 2: Stock records need a local Variant ID", "Stock", ["||5|||"]],
])("%s (%s)", (sentence, module, lines, stored) => {
  // A string given to `toThrow` needs to be only a part of the message, so the cases can leave off
  // the end of a sentence.
  expect(() => plan(module, lines, stored)).toThrow(sentence);
});
