/*
 * Runs whole imports of made-up tables through mappings such as people make by hand, and checks
 * both the summary and the lists that the shop holds afterwards. Tests that read lists open the
 * shop over the folder that runImport is given. A second run over the same folder meets what the
 * first one left, which the tests of repeating and restoring build on.
 */
import { expect, test } from "vitest";
import type { ImportEntity, SentMapping } from "../../../shared/import/importProtocol";
import { openTestShop, readList, temporaryFolder } from "../../database/testShop";
import { LONGEST_TEXT } from "../sources/importSource";
import { madeUpSource, madeUpTable, runImport } from "./testSource";

/**
 * The id comes from the entity alone, so two mappings to the same entity would share one unless
 * `more`, which is spread last, brings another.
 */
const mapped = (
  sourceTable: string,
  targetEntity: ImportEntity,
  idColumn: string,
  columns: Record<string, string>,
  more: Partial<SentMapping> = {},
): SentMapping => ({ id: `manual-${targetEntity}`, sourceTable, targetEntity, idColumn, columns, ...more });

/**
 * Products is mapped twice, so that one row can become both a product and its variant. A reference
 * names the source table whose rows the value points to, not a list of the shop.
 */
const MAPPINGS = [
  mapped("Categories", "category", "CategoryID", { name: "CategoryName" }, { required: ["name"] }),
  mapped("Customers", "customer", "CustomerID", { name: "Name", balance: "Owes" }, { required: ["name"] }),
  mapped(
    "Products",
    "product",
    "ProductID",
    { name: "ProductName", category: "CategoryID" },
    {
      references: { category: "Categories" },
    },
  ),
  mapped(
    "Products",
    "variant",
    "ProductID",
    { productId: "ProductID", price: "UnitPrice", stock: "UnitsInStock" },
    {
      references: { productId: "Products" },
    },
  ),
  mapped(
    "Accounts",
    "ledger",
    "Id",
    { partyId: "Customer", amount: "Amount", date: "Day" },
    {
      references: { partyId: "Customers" },
    },
  ),
];
const selected = MAPPINGS.map(({ id }) => id ?? "");

test("a text as long as a book is left out, and its row comes without it", async () => {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  // One character above the limit is the shortest text that must be left out.
  const endless = "x".repeat(LONGEST_TEXT + 1);
  const source = madeUpSource([madeUpTable("Products", "ProductID ProductName Note", [[1, "Chai", endless]])]);
  const mappings = [mapped("Products", "product", "ProductID", { name: "ProductName" })];
  const { summary } = await runImport(source, folder, { mappings, selected: ["manual-product"] });
  const reason = "The text in Note has more than 10 million characters and was left out";
  expect(summary).toMatchObject({ imported: 1, issues: [{ table: "Products", row: 1, reason, count: 1 }] });
  // The column stays in the kept row with null, so the record still shows that there was a Note.
  expect(readList(shop, "pos_products")).toMatchObject([{ name: "Chai", legacy: { columns: { Note: null } } }]);
});

/**
 * Product 1 is sound, 2 and 3 have no readable price, and 4 has no readable stock. CHOPS owes 99
 * by its own row but 75 by Accounts, which shows which of the two counts. Each call makes a new
 * source, so no two runs share one.
 */
const northwind = () =>
  madeUpSource([
    madeUpTable("Categories", "CategoryID CategoryName", [[1, "Beverages"]]),
    madeUpTable("Products", "ProductID ProductName CategoryID UnitPrice UnitsInStock discount __proto__ Picture", [
      [1, "Chai", 1, "18.0000", 39, "ask the boss", "polluted", new Uint8Array(5_000)],
      [2, "Chang", 1, "cheap", 17, null, null, null],
      [3, "Syrup", 1, "dear", 13, null, null, null],
      [4, "Tofu", 1, "23.25", "a box", null, null, null],
    ]),
    madeUpTable("Customers", "CustomerID Name Owes", [
      ["ALFKI", "Maria Anders", "250.50"],
      ["ANATR", "Ana Trujillo", "-40"],
      ["CHOPS", "Yang Wang", "99"],
    ]),
    madeUpTable("Accounts", "Id Customer Amount Day", [[1, "CHOPS", "75", "2024-02-03T10:00:00.000"]]),
  ]);

test("tables that people have mapped themselves become goods, and customers who owe what they owed", async () => {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  const { preview, summary } = await runImport(northwind(), folder, { mappings: MAPPINGS, selected });

  expect(preview?.profile).toBe("Manual column mapping");
  // Rows 2 to 4 fail as variants only, hence four products and one variant. "cheap" and "dear" are
  // counted as one issue, which keeps the row and the text of the first.
  expect(summary).toMatchObject({
    byEntity: { category: 1, product: 4, variant: 1, customer: 3, ledger: 1 },
    issues: [
      { table: "Products", row: 2, reason: 'Invalid decimal money value in UnitPrice: "cheap"', count: 2 },
      { table: "Products", row: 4, reason: 'Invalid quantity in UnitsInStock: "a box"', count: 1 },
    ],
  });
  const [chai] = readList(shop, "pos_products");
  // The category is stored by name: CategoryID 1 is looked up in Categories and gives "Beverages".
  // A column that no mapping uses is kept under `legacy`.
  expect(chai).toMatchObject({
    name: "Chai",
    category: "Beverages",
    legacy: { columns: { DISCOUNT: "ask the boss" } },
  });
  expect(chai.legacy.columns).not.toHaveProperty("Picture");
  // A fresh object inherits from the prototype that plain objects share, so a property set there
  // would show up here.
  expect(({} as Record<string, unknown>).polluted).toBeUndefined();
  const [variant] = readList(shop, "pos_variants");
  // No mapping gives a sku, so one is made from the variant's new id. The text "18.0000" has
  // become the number 18.
  expect(variant).toMatchObject({ productId: chai.id, price: 18, stock: 39, sku: `IMP-${variant.id}` });
  // What customers owe reads as a negative balance.
  expect(readList(shop, "pos_customers")).toMatchObject([{ balance: -250.5 }, { balance: 40 }, { balance: -75 }]);
  expect(readList(shop, "pos_categories")).toEqual(["Beverages"]);

  // The rows are known from the first run, so nothing is imported and no debt is booked twice:
  // CHOPS stays at -75 and doesn't go to -150.
  const again = await runImport(northwind(), folder, { mappings: MAPPINGS, selected });
  expect(again.summary).toMatchObject({ byEntity: {} });
  expect(readList(shop, "pos_customers")).toMatchObject([{ balance: -250.5 }, { balance: 40 }, { balance: -75 }]);
});

test("a commit without any mapping is refused", async () => {
  // "x" names no mapping, so the selection comes out empty. The refusal arrives as the job's last
  // message, not as a thrown error.
  const { last } = await runImport(northwind(), temporaryFolder(), { selected: ["x"] });
  expect(last).toEqual({ type: "error", error: "Map a source table before importing" });
});

test("a restored shop gets back what it has lost, and no record takes another one's place", async () => {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  const chosen = { mappings: MAPPINGS, selected };
  await runImport(northwind(), folder, chosen);
  const [maria] = readList(shop, "pos_customers");
  // A backup from before the import knows nothing of it, and leaves the register of imported rows as it is.
  shop.restore({ pos_customers: "[]", pos_variants: "[]", pos_ledger_txns: "[]" });
  // The new record sits on the id that Maria had, so the register now leads to somebody else's
  // record.
  shop.set("pos_customers", JSON.stringify([{ id: maria.id, name: "Made by hand" }]));

  const { summary } = await runImport(northwind(), folder, chosen);
  // Only the emptied lists are filled again; categories and products are still there and are not
  // counted.
  expect(summary).toMatchObject({ byEntity: { customer: 3, variant: 1, ledger: 1 } });
  const customers = readList(shop, "pos_customers");
  expect(customers).toMatchObject([
    { id: maria.id, name: "Made by hand", balance: 0 },
    { name: "Maria Anders", balance: -250.5 },
    { balance: 40 },
    { balance: -75 },
  ]);
  // Maria has been given a new id, since her old one is taken.
  expect(new Set(customers.map(({ id }: { id: number }) => id)).size).toBe(4);
});

test("replacing empties the chosen lists alone, and nothing while others still refer to them", async () => {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  shop.setMany({
    pos_customers: JSON.stringify([{ id: 5, name: "Old" }]),
    pos_ledger_txns: JSON.stringify([
      { id: "L1", party: "customer", partyId: "5", type: "sale", debit: 10, credit: 0 },
    ]),
    pos_products: JSON.stringify([{ id: 1, name: "Kept" }]),
  });
  const replace = (...ids: string[]) =>
    runImport(northwind(), folder, { mappings: MAPPINGS, selected: ids, mode: "replace" });
  // The old entry L1 refers to customer 5, and would point to nobody if the customers alone were
  // emptied.
  expect((await replace("manual-customer")).last).toEqual({
    type: "error",
    error: "Replacing customers also requires ledger to preserve references. Select its mapping or use Merge.",
  });
  // Three customers and the one row of Accounts make four.
  expect((await replace("manual-customer", "manual-ledger")).summary?.imported).toBe(4);
  expect(readList(shop, "pos_customers")).toHaveLength(3);
  // Accounts has a single row, so two entries come on top of it: as many as there are customers
  // with a balance but no row there.
  expect(readList(shop, "pos_ledger_txns")).toHaveLength(3);
  expect(readList(shop, "pos_products")).toMatchObject([{ name: "Kept" }]);
});

test("an old number never stands for one of the shop's own goods, accounts or categories", async () => {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  // The shop's own records have the id 1, the very number that the old tables use for their rows
  // and references.
  shop.setMany({
    pos_products: JSON.stringify([{ id: 1, name: "Own sugar", category: "Own" }]),
    pos_variants: JSON.stringify([{ id: 1, productId: 1, sku: "OWN", price: 100, stock: 5 }]),
    pos_customers: JSON.stringify([{ id: 1, name: "Own customer" }]),
  });
  const source = madeUpSource([
    madeUpTable("Goods", "Id Name Kind", [[1, "Ghee", 1]]),
    madeUpTable("Prices", "Id Item Price", [[1, 1, "620"]]),
    madeUpTable("Debts", "Id Account Amount Day", [[1, 1, "9000", "2024-02-03"]]),
  ]);
  const goods = mapped("Goods", "product", "Id", { name: "Name", category: "Kind" });
  const price = mapped("Prices", "price", "Id", { variantId: "Item", price: "Price" }, { required: ["variantId"] });
  const debt = mapped("Debts", "ledger", "Id", { partyId: "Account", amount: "Amount", date: "Day" });
  const take = (...mappings: SentMapping[]) =>
    runImport(source, folder, { mappings, selected: mappings.map(({ id }) => id ?? "") });

  // Without a table the 1 in Item could only be taken for a number of the shop, so the import is
  // refused.
  expect((await take(goods, price)).last).toEqual({
    type: "error",
    error: "In the table mapping of Prices (price), choose the table that variantId refers to.",
  });
  // partyId isn't listed as required, and this message also offers to leave it empty, which the
  // one for variantId doesn't.
  expect((await take(debt)).last).toEqual({
    type: "error",
    error:
      'In the table mapping of Debts (ledger), choose the table that partyId refers to, or "Leave empty" under "partyId".',
  });
  // Goods are no accounts, and products have no price.
  const wrong = await take(
    goods,
    { ...price, references: { variantId: "Goods" } },
    { ...debt, references: { partyId: "Goods" } },
  );
  // Row 1 of Goods has become a product, but neither a variant nor a customer. Both references
  // therefore find nothing, and their rows are skipped.
  expect(wrong.summary).toMatchObject({ byEntity: { product: 1 }, skippedByEntity: { price: 1, ledger: 1 } });
  // Neither the price of 620 nor the debt of 9000 has reached the shop's own records with the id
  // 1.
  expect(readList(shop, "pos_variants")).toMatchObject([{ sku: "OWN", price: 100 }]);
  expect(readList(shop, "pos_customers")).toMatchObject([{ balance: 0 }]);
  // Kind has no table to refer to, so its 1 stays as the text "1" and doesn't become the category
  // "Own".
  expect(readList(shop, "pos_products")).toMatchObject([{ name: "Own sugar" }, { name: "Ghee", category: "1" }]);
});
