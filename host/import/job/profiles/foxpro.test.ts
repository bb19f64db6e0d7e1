/*
 * Runs a small made-up FoxPro counter through the whole import and checks what reaches the shop.
 * The rows of the fixture depend on each other: accounts point to groups and salesmen, sales to
 * accounts, and lines to sales and items, so a changed value can move several expectations. The
 * expected numbers follow from the opening balances, movements and discounts in the fixture. A
 * table of written times then checks the clock reading by itself.
 */
import { expect, test } from "vitest";
import { importEventSchema } from "../../../../shared/import/importProtocol";
import { openTestShop, readList, temporaryFolder } from "../../../database/testShop";
import { madeUpSource, madeUpTable, runImport } from "../testSource";
import { clockTime } from "./foxproSales";

/**
 * This code page together with the FNAMEU column brings the warning about Urdu text. The file date
 * stands in for the missing date of sale 2.
 */
const WINDOWS = { codePage: "windows-1252", fileDate: "2023-09-09T08:00:00.000Z" };

/** A counter in Urdu and English: renamed item table, a walk-in account, a code that the items have lost. */
const counterSale = () =>
  madeUpSource(
    [
      madeUpTable(
        "ITEMS",
        "FCODE FNAME FNAMEU RATE PRATE STOCK RNCODE STAX",
        [
          ["A1", "Rice", "چاول", "250.00", "200.00", "12.5", "R1", null],
          ["A2", "Oil", "", ".50", "300.00", "3", "R9", "17"],
        ],
        WINDOWS,
      ),
      madeUpTable("RANGE", "RNCODE RNNAME", [["R1", "Grocery"]]),
      madeUpTable("ACCO", "ACODE DESC MASTER MAST ADDR1 ADDR2 SMAN OBAL OBDATE", [
        ["D", "DEBTORS", "D", true, null, null, null, "0", null],
        ["D1", "Ahmed Raza", "D", false, "Main Bazar", "Lahore", "S1", "1000.00", "2023-01-01T00:00:00.000Z"],
        ["D2", "WALK-IN CUSTOMER", "D", false, null, null, null, "0", null],
        ["D3", "Fatima", "D", false, null, null, null, "0", null],
        ["V1", "Karim Traders", "V", false, null, null, null, "-800.00", null],
      ]),
      madeUpTable("MAST", "MASTER DESC", [
        ["D", "SUNDRY DEBTORS"],
        ["V", "Vendors"],
      ]),
      madeUpTable("CFLOW", "ACODE DEBIT CREDIT HEAD", [
        ["D1", "500", "200", "x"],
        ["D1", "five", "0", "x"],
      ]),
      madeUpTable("SMAN", "SMAN SNAME", [["S1", "Bilal"]]),
      madeUpTable(
        "NINV",
        "INV_NO DATE TIME N_AMT TOTDI S_AMT ACODE PARTY SMAN CCR",
        [
          ["1", "2023-05-01T00:00:00.000Z", "2:05 PM", "1000.00", "30.00", null, "D1", "Ahmed", "S1", "CASH"],
          ["2", null, "25:10", "55.00", null, null, "D2", "", null, ""],
        ],
        WINDOWS,
      ),
      madeUpTable("INVOICE", "INV_NO SRNO FCODE QTY RATE DISC DAMT SLPU AMT DATE", [
        ["1", "1", "A1", "4", "250.00", "0", "30.00", "SL", null, null],
        ["2", "1", "X9", "1", "55.00", "10", "0", "sl ", null, null],
        ["7", "1", "A1", "10", "200.00", "0", "0", "PU", "2000.00", "2023-04-01"],
      ]),
      madeUpTable("NPUR", "INV_NO ACODE SINV", [["7", "V1", "KT-55"]]),
      madeUpTable("OWN", "COMPANY CADR", [
        ["Rahat Store", "Mall Road"],
        ["راحت", null],
      ]),
    ],
    { format: "dbf" },
  );

test("a FoxPro counter comes with its goods, its accounts as they stand, and its sales", async () => {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  const { said, preview, summary } = await runImport(counterSale(), folder, { applyShopProfile: true });

  // The one invalid amount is the debit "five" in CFLOW; the other movement of D1 still counts.
  expect(preview).toMatchObject({
    profile: "FoxPro Counter Sale",
    shopPreview: { name: "Rahat Store", address: "Mall Road", nameUrdu: "راحت" },
    warnings: [expect.stringContaining("Check View sample"), "CFLOW: 1 invalid balance amounts kept in raw archive"],
  });
  // What crosses to the screens is what they expect.
  for (const event of said) expect(importEventSchema.parse({ ...event, jobId: preview?.jobId })).toMatchObject(event);
  const choices = preview?.tables.flatMap(({ mappings = [] }) => mappings) ?? [];
  // Just D1 is left for an opening balance: D is the group's own row, D2 is a walk-in account, and
  // D3 stands at zero.
  expect(choices.find(({ id }) => id === "ACCO:opening:customer")).toMatchObject({ rows: 1, needs: ["ACCO:customer"] });
  // The customers are D1 and D3. The placeholder is for X9, which is sold on invoice 2 but missing
  // from ITEMS.
  expect(summary).toMatchObject({
    byEntity: { product: 2, variant: 2, customer: 2, supplier: 1, ledger: 2, sale: 2, saleLine: 2, purchase: 1 },
    placeholders: 1,
  });

  const [ahmed, fatima, ...others] = readList(shop, "pos_customers");
  expect(others).toEqual([]);
  // D1 opens with 1000 and moves by 500 less 200, which makes 1300 owed. The customer record shows
  // a debt as a negative balance, while the ledger entry below has it as a debit.
  expect(ahmed).toMatchObject({ name: "Ahmed Raza", address: "Main Bazar Lahore", salesman: "Bilal", balance: -1300 });
  expect(fatima.balance).toBe(0);
  const [karim] = readList(shop, "pos_suppliers");
  // The old books hold -800 for V1, a credit. The mapping turns the sign for suppliers, so what
  // the shop owes is 800 here.
  expect(karim.balance).toBe(800);
  expect(readList(shop, "pos_ledger_txns")).toMatchObject([
    { party: "customer", type: "opening", amount: 1300, debit: 1300, credit: 0, date: "2023-01-01" },
    { party: "supplier", type: "opening", amount: -800, debit: 0, credit: 800 },
  ]);

  const [rice, oil, unknown] = readList(shop, "pos_variants");
  // The rate ".50" has no leading zero and must still be read as 0.5.
  expect([rice, oil, unknown]).toMatchObject([
    { sku: "A1", barcode: "A1", price: 250, stock: 12.5 },
    { price: 0.5, stock: 3 },
    { sku: "X9", status: "Inactive" },
  ]);
  const [first, second] = readList(shop, "pos_completed_orders");
  // The total is 1000 less 30. The line's discount of 30 over 4 units is 7.5 for one, so 250
  // becomes 242.5.
  expect(first).toMatchObject({
    invoiceNo: "1",
    time: "2023-05-01T14:05:00+05:00",
    customerId: String(ahmed.id),
    subtotal: 1000,
    discount: 30,
    total: 970,
    paymentMethod: "CASH",
    salesman: "Bilal",
    items: [{ name: "Rice", originalPrice: 250, discount: 7.5, price: 242.5, quantity: 4 }],
  });
  // The old bills don't tell what the goods had cost. With 0, all of the price would be profit.
  expect(first.items[0]).not.toHaveProperty("cost");
  // With no date and the impossible time 25:10, the sale falls on midnight of the file's day. Ten
  // percent off 55 gives 49.5, which differs from the invoice total of 55. Its line is marked "sl
  // " and still counts as a sale.
  expect(second).toMatchObject({
    time: "2023-09-09T00:00:00+05:00",
    paymentMethod: "Imported",
    items: [{ name: "Unknown item X9", price: 49.5 }],
    legacyFlags: ["invalidSourceDate", "invoiceTotalMismatch"],
  });
  // D2 is a walk-in account, so the sale names no customer.
  expect(second.customerId).toBeUndefined();
  // The invoice number and the supplier come from the NPUR row with the same INV_NO, 7.
  expect(readList(shop, "pos_stock_entries")).toMatchObject([
    { productName: "Rice", sku: "A1", qty: 10, invoice: "KT-55", supplier: "Karim Traders", date: "2023-04-01" },
  ]);
  expect([shop.get("biz_name"), shop.get("biz_address")]).toEqual(["Rahat Store", "Mall Road"]);

  // The folder is the same, so this run meets the records that the first one left.
  expect((await runImport(counterSale(), folder)).summary).toMatchObject({ byEntity: {} });
});

// An hour of 12 counts as 0 before PM adds 12, hence 00:30 for 12:30 AM. "25:10" has the form of a
// time but fails the range check, while "noon" and null do not match the form at all.
test.each([
  ["2:05 PM", "14:05:00"],
  ["12:30 AM", "00:30:00"],
  ["9:07:30", "09:07:30"],
  ["25:10", "00:00:00"],
  ["noon", "00:00:00"],
  [null, "00:00:00"],
])("the time %s is %s", (written, time) => expect(clockTime(written)).toBe(time));
