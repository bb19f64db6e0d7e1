/*
 * Opens shop folders in various older states and checks what the upgrades leave behind. Helpers
 * write files of the first key table or of the first business tables, the shop is opened on them,
 * and its lists, columns and raw rows are compared with the expected ones. Two things are checked
 * beyond the values: a second opening changes nothing, and a failed one leaves the rows as they
 * were. Raw comparisons read the file through a connection of their own.
 */
import { readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import Database from "better-sqlite3";
import { expect, test } from "vitest";
import { pack } from "./engine/codec";
import { openShopDatabase } from "./open";
import { createTables } from "./schema/schema";
import { businessTables, headColumns } from "./schema/tables";
import { openTestShop, readList, temporaryFolder } from "./testShop";

/**
 * A fixed time makes the dates of migrated entries predictable, such as 2025-03-05 for an opening
 * balance.
 */
const NOW = Date.parse("2025-03-05T09:00:00Z");
const clock = () => NOW;

/** A file of the first layout: every key with its text in one table. */
function writeKeyTable(file: string, values: Record<string, unknown>): void {
  const old = new Database(file);
  old.exec("CREATE TABLE app_storage (key TEXT PRIMARY KEY, value TEXT NOT NULL, updated_at INTEGER NOT NULL)");
  const insert = old.prepare("INSERT INTO app_storage VALUES (?, ?, 0)");
  for (const [key, value] of Object.entries(values)) insert.run(key, JSON.stringify(value));
  old.close();
}

/** Every row of every table, to compare what one opening leaves with what the next one does. */
function contents(folder: string): Record<string, unknown[]> {
  // The table names are read from the file itself, so a table that an opening adds or removes also
  // shows up as a difference.
  const file = new Database(join(folder, "pos.db"), { readonly: true });
  const tables = file
    .prepare("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'")
    .pluck()
    .all() as string[];
  const rows = Object.fromEntries(tables.map((table) => [table, file.prepare(`SELECT * FROM ${table}`).all()]));
  file.close();
  return rows;
}

/**
 * The ids of the upgrades recorded as done, in the order in which the table returns them.
 */
const markers = (folder: string) => contents(folder).storage_migrations?.map((row) => (row as { id: string }).id);

test("a new shop gets its folder, a private file and the present layout", () => {
  const folder = join(temporaryFolder(), "a", "b");
  const database = openTestShop({}, folder);
  // The mask strips the file type from the mode and leaves the permissions: reading and writing
  // for the owner, nothing for others.
  expect(statSync(join(folder, "pos.db")).mode & 0o777).toBe(0o600);
  // SQLite reports incremental vacuuming as 2.
  expect(database.importConnection.pragma("auto_vacuum", { simple: true })).toBe(2);
  expect(database.importConnection.pragma("journal_mode", { simple: true })).toBe("wal");
  expect(database.keys()).toEqual([]);
  database.close();
  // A new shop runs the one-time upgrades on empty tables and records them. The marker legacy_v2
  // is absent because that hand-over is tried only where the older file exists.
  expect(markers(folder)).toEqual([
    "structured_v1",
    "business_fields_v1",
    "customer_opening_side_v1",
    "candela_generated_codes_v1",
    "sale_search_v1",
  ]);
});

// Two sources are combined here: the key table inside pos.db and the separate older file. Both
// have a shop name, and the one from pos.db must survive because it is taken over first. The
// supplier appears only in the older file and must still arrive.
test("the first layouts are taken over once, what is stored already wins", () => {
  const folder = temporaryFolder();
  writeKeyTable(join(folder, "pos.db"), {
    biz_name: "Rahat Store",
    pos_audit_actor: { id: "u1", name: "Nadia" },
    pos_products: [{ id: 1, name: "Soap" }],
    pos_customers: [
      { id: 1, name: "Ali", balance: 500 },
      { id: 2, name: "Sana", balance: -200 },
      { id: 3, name: "Omar", balance: "Rs. 1,20,000.50/-" },
    ],
    // One of a clothes shop, one that another kind of shop starts with, and its own.
    pos_units: ["Piece", "Litre", "Sack"],
  });
  writeKeyTable(join(folder, "merivo.sqlite"), {
    biz_name: "Older name",
    pos_suppliers: [{ id: 7, name: "Karim Traders", balance: 500 }],
  });
  // The bytes are kept to prove at the end that the older file was only read.
  const older = readFileSync(join(folder, "merivo.sqlite"));
  // The next version had the business tables already, but didn't store under their keys yet.
  const file = new Database(join(folder, "pos.db"));
  // The tables are created by hand and left empty, with no marker, so the opening has to cope with
  // tables that exist while the data is still in the key table.
  for (const [table, own] of Object.entries(businessTables)) {
    file.exec(`CREATE TABLE ${table} (${[...headColumns, ...own].map((column) => column.join(" "))})`);
  }
  file.close();

  const database = openTestShop({ clock }, folder);
  expect(readList(database, "biz_name")).toBe("Rahat Store");
  expect(database.get("pos_audit_actor")).toBeNull();
  // A positive balance is a customer's debt and lands on the debit side, a negative one is an
  // advance and lands as credit. For a supplier the sides are swapped. The typed "Rs.
  // 1,20,000.50/-" loses its prefix, suffix and commas and becomes 120,000.5.
  expect(
    readList(database, "pos_ledger_txns").map(({ party, partyId, debit, credit }: Record<string, unknown>) => [
      party,
      partyId,
      debit,
      credit,
    ]),
  ).toEqual([
    ["customer", "1", 500, 0],
    ["customer", "2", 0, 200],
    ["customer", "3", 120_000.5, 0],
    ["supplier", "7", 0, 500],
  ]);
  const units = readList(database, "pos_units");
  // Litre, which came from another kind of shop, is dropped, while the shop's own Sack stays and
  // comes last.
  expect([units.includes("Piece"), units.includes("Litre"), units.at(-1)]).toEqual([true, false, "Sack"]);
  database.close();

  // The second opening runs with a clock one second ahead, so a row written again with a new time
  // would break the comparison.
  const before = contents(folder);
  expect(before.app_storage).toEqual([]);
  openTestShop({ clock: () => NOW + 1000 }, folder).close();
  expect(contents(folder)).toEqual(before);
  expect(readFileSync(join(folder, "merivo.sqlite"))).toEqual(older);
});

/** A file of the first tables: balances in the parties' columns, returns and purchases as single texts. */
function writeFirstTables(folder: string): void {
  const old = new Database(join(folder, "pos.db"));
  createTables(old);
  // The key list is put back to an earlier form, with a shop id beside the key.
  old.exec("DROP TABLE storage_keys; CREATE TABLE storage_keys (shop_id TEXT, key TEXT)");
  const keep = (table: string, key: string, record: Record<string, unknown>, columns: Record<string, unknown>) => {
    // The given columns are spread last, so they can replace the defaults. Settings rely on this
    // for their id and payload.
    const row = {
      id: `${key}:${record.id}`,
      created_at: NOW,
      updated_at: NOW,
      external_id: record.externalId ?? null,
      source_key: key,
      payload: pack(record),
      ...columns,
    };
    const names = Object.keys(row);
    old
      .prepare(`INSERT INTO ${table} (${names}) VALUES (${names.map((name) => `@${name}`)})`)
      .run(row as Record<string, unknown>);
    // Several records share one key, which is registered only with the first of them.
    old
      .prepare("INSERT INTO storage_keys SELECT 'default', ? WHERE ? NOT IN (SELECT key FROM storage_keys)")
      .run(key, key);
  };
  // Puts a whole list into one settings row, packed under data, which is where the upgrades look
  // for it.
  const keepText = (key: string, data: unknown) =>
    keep("settings", key, { id: key }, { id: key, key, payload: "{}", value: pack({ isJson: true, data }) });

  // Ali has 500 rupees and no ledger entry, so one must be created. Sana's 70 rupees are already
  // in the ledger, but on the credit side, so that entry must be turned round and no second one
  // added. Karim's zero needs no entry.
  keep("customers", "pos_customers", { id: 1, name: "Ali" }, { name: "Ali", balance_paisa: 50_000 });
  keep("customers", "pos_customers", { id: 2, name: "Sana" }, { name: "Sana", balance_paisa: 7000 });
  keep("suppliers", "pos_suppliers", { id: 7, name: "Karim" }, { name: "Karim", balance_paisa: 0 });
  const opening = { id: "L1", type: "opening", refNo: "balance-migration", debit: 0, credit: 70 };
  keep("ledger", "pos_ledger_txns", { ...opening, party: "customer", partyId: "2" }, { type: "opening" });
  const soap = { id: 1001, name: "Soap", sku: "S-1", externalId: "candela:tblDefProducts:5" };
  keep("products", "pos_products", soap, { name: "Soap" });
  // One variant has a made-up code and one an edited code. Both lack a barcode and share a serial,
  // so the code repair and the handling of repeated serials are tested on the same rows.
  for (const [id, code] of [
    [1, "IMP-1"],
    [2, "EDITED"],
  ]) {
    const variant = {
      id,
      productId: 1001,
      sku: code,
      barcode: "",
      serial: "SAME",
      externalId: `candela:tblProductItem:${id}`,
    };
    keep("variants", "pos_variants", variant, { product_id: "pos_products:1001", sku: code });
  }
  // The sale is late in the evening by UTC, and its business date is expected to be the following
  // day, 2025-03-02.
  const sale = { id: "S1", time: "2025-03-01T20:30:00Z", total: 100, status: "completed" };
  keep("sales", "pos_completed_orders", sale, { total_paisa: 10_000, time: Date.parse(sale.time) });
  // The second return repeats an id, the third has an empty one and the fourth has none. Each must
  // come out with an id of its own. The refund of 10.005 checks that amounts are not rounded on
  // the way.
  keepText("pos_returns", [
    { id: 5, refundTotal: 12.5, cashRefund: 10.005 },
    { id: 5, refundTotal: 1 },
    { id: "", refundTotal: 2 },
    { refundTotal: 3 },
  ]);
  // The supplier is given by name alone. Soap has two variants, so only its sku decides which is
  // meant, and Salt is not in the catalogue.
  keepText("pos_purchases", [
    {
      id: "P1",
      supplier: "Karim",
      items: [
        { name: "Soap", sku: "EDITED", qty: 2, cost: 4 },
        { name: "Salt", qty: 1 },
      ],
    },
  ]);
  keepText("pos_attendance_records", [
    { id: "att-1", employeeId: "emp-1", date: "2025-03-01", status: "present" },
    { id: "att-1", employeeId: "emp-2", date: "2025-03-01", status: "late" },
  ]);
  // What a counter of an older version has copied of a list that it didn't know.
  keepText("pos_expenses", [{ id: "E1", amount: 40 }]);
  keepText("pos_ledger_txns_note", "kept");
  old.close();
}

test("the first tables are brought to the present ones without losing money or goods", () => {
  const folder = temporaryFolder();
  writeFirstTables(folder);
  const database = openTestShop({ clock }, folder);

  // The existing entry has changed sides and the new one follows it. The match is on the full
  // list, so an extra opening for Sana or Karim would fail.
  expect(readList(database, "pos_ledger_txns")).toMatchObject([
    { id: "L1", debit: 70, credit: 0 },
    { id: "migrated-opening-customer-1", debit: 500, credit: 0, date: "2025-03-05" },
  ]);
  // A repeated id gets a suffix, while a missing one is made from the place in the list: the third
  // return becomes RTN-OLD-3.
  expect(readList(database, "pos_returns")).toEqual([
    { id: 5, refundTotal: 12.5, cashRefund: 10.005 },
    { id: "5-2", refundTotal: 1 },
    { id: "RTN-OLD-3", refundTotal: 2 },
    { id: "RTN-OLD-4", refundTotal: 3 },
  ]);
  expect(readList(database, "pos_purchases")).toMatchObject([
    {
      id: "P1",
      supplierId: 7,
      items: [{ productId: 2, sku: "EDITED" }, { name: "Salt" }],
      needsReview: ["Item needs a unique catalog match: Salt"],
    },
  ]);
  // The first variant takes the product's code twice, the second only as its barcode. Both records
  // still show the serial that was typed.
  expect(readList(database, "pos_variants")).toMatchObject([
    { id: 1, sku: "S-1", barcode: "S-1", serial: "SAME" },
    { id: 2, sku: "EDITED", barcode: "S-1", serial: "SAME" },
  ]);
  expect(readList(database, "pos_attendance_records")).toMatchObject([
    { id: "att-1", employeeId: "emp-1", status: "present" },
    { id: "att-1-2", employeeId: "emp-2", status: "late" },
  ]);
  expect(readList(database, "pos_expenses")).toEqual([{ id: "E1", amount: 40 }]);
  const column = (sql: string) => database.importConnection.prepare(sql).pluck().all();
  // In the column, unlike in the records, only the first variant keeps the serial.
  expect(column("SELECT serial FROM variants ORDER BY id")).toEqual(["SAME", null]);
  expect(column("SELECT business_date FROM sales")).toEqual(["2025-03-02"]);
  expect(column("SELECT name FROM pragma_table_info('customers') WHERE name = 'balance_paisa'")).toEqual([]);
  // The old text of the returns is still in the settings table, but is not offered as a key.
  expect(database.keys()).not.toContain("pos_returns_before_rows");
  expect(column("SELECT count(*) FROM settings WHERE key = 'pos_returns_before_rows'")).toEqual([1]);
  database.close();

  const before = contents(folder);
  const again = openTestShop({ clock: () => NOW + 1000 }, folder);
  expect(contents(folder)).toEqual(before);

  // Both variants were entered with the same serial number, and both can still be changed.
  const [, second] = readList(again, "pos_variants");
  // The record sent back still contains the repeated serial, so saving it must not fail on the
  // variant that already holds it.
  again.patch({ pos_variants: { upsert: [JSON.stringify({ ...second, stock: 3 })] } });
  expect(readList(again, "pos_variants")[1]).toMatchObject({ id: 2, serial: "SAME", stock: 3 });
});

// Each case gives the end of the test's name, a function that prepares the folder, and the reason
// expected in the error.
test.each<[string, (folder: string) => void, string]>([
  [
    "at a stored value",
    (folder) => writeKeyTable(join(folder, "pos.db"), { biz_name: "Rahat", pos_customers: { not: "a list" } }),
    "pos_customers must contain an array",
  ],
  [
    "at a balance that is no amount",
    (folder) => writeKeyTable(join(folder, "pos.db"), { pos_customers: [{ id: 1, name: "Ali", balance: "lots" }] }),
    'The balance "lots" of Ali is no amount.',
  ],
  [
    "at the older file, after the tables and the returns were changed",
    (folder) => {
      // This case fails late: the old tables are sound, and only the separate file cannot be read.
      // The changes already made to pos.db must be undone as well.
      writeFirstTables(folder);
      writeFileSync(join(folder, "merivo.sqlite"), "This is no database, but long enough to be read as one.".repeat(9));
    },
    "file is not a database",
  ],
])("an upgrade that fails %s leaves the file as it was", (_where, prepare, reason) => {
  const folder = temporaryFolder();
  prepare(folder);
  const before = contents(folder);
  // A text given to toThrow needs to be only a part of the message, so a reason may stop before
  // the message does.
  expect(() => openShopDatabase(folder)).toThrow(
    `Database migration failed. Original database was preserved. ${reason}`,
  );
  // Tables created during the failed upgrade would count as a difference too, so the layout has to
  // be rolled back along with the rows.
  expect(contents(folder)).toEqual(before);
});
