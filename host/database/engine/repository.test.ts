/*
 * Each test opens its own shop on a fixed clock, writes lists as JSON text the way the screens do,
 * and compares what comes back. The reads go through the shop's own methods, while
 * importConnection looks at or changes the tables underneath, so that stored positions, row counts
 * and columns can be checked apart from the JSON. The cases start with plain round trips and go on
 * to values worked out on reading, refused writes, and records that must outlive a later write,
 * such as closed days and log entries.
 */
import { expect, test } from "vitest";
import { openTestShop, readList } from "../testShop";
import type { OpenedShop } from "./types";

/**
 * With the time held still, rows that bring no dates of their own get the same stamps in every
 * run.
 */
const NOW = Date.parse("2025-06-01T09:00:00Z");
const clock = () => NOW;

const write = (shop: OpenedShop, key: string, value: unknown) => shop.set(key, JSON.stringify(value));
/**
 * The id is taken out of the JSON payload by SQLite, and raw() returns each row as a pair such as
 * ["a", 0]. The table name goes into the SQL text as it is, so pass only fixed names.
 */
const idsAndPositions = (shop: OpenedShop, table: string) =>
  shop.importConnection.prepare(`SELECT payload ->> '$.id', position FROM ${table} ORDER BY position`).raw().all();

/**
 * Quotes and braces in the name must survive the JSON, and the fractions must survive storage. 2.5
 * at 12.5 makes the bill's subtotal of 31.25, and less 0.13 its total of 31.12.
 */
const line = { cartId: "1-", productId: 1, name: 'Rice "5 kg" {A}', quantity: 2.5, price: 12.5, discount: 0.05 };
const bill = {
  id: "S1",
  items: [line],
  subtotal: 31.25,
  discount: 0.13,
  tax: 0,
  total: 31.12,
  time: "2025-05-30T10:00:00Z",
};

/**
 * One small list for each key, chosen for awkward values: half units and negative quantities, a
 * brand that is bare text beside one that is a record, the same id "P1" under two keys, and a note
 * whose text looks like JSON but must come back as text.
 */
const lists: Record<string, unknown[]> = {
  pos_products: [{ id: 1, name: "Rice", status: "Active" }],
  pos_variants: [
    { id: 1, productId: 1, sku: "A", price: 1200, cost: 1000.5, discount: 0, stock: 2.5, lowStockLimit: 1 },
  ],
  pos_purchases: [{ id: "P1", supplierId: 3, total: 200, items: [{ productId: 1, qty: 2, cost: 100 }] }],
  pos_stock_entries: [{ id: "P1", purchasePrice: 3, qty: 2 }],
  pos_completed_orders: [bill],
  pos_ledger_txns: [{ id: "L1", party: "customer", partyId: "7", type: "sale", debit: 150, credit: 50 }],
  pos_cash_txns: [{ id: "C1", direction: "in", amount: 0.07 }],
  pos_stock_moves: [{ id: "M1", productId: 1, type: "sale", qty: -0.125, date: "2025-05-30" }],
  pos_employees: [{ id: "E1", name: "Omar", baseSalary: 30000 }],
  pos_expenses: [{ id: "X1", amount: 12.34 }],
  users_list: [{ id: "u1", username: "omar", passwordHash: "h" }],
  pos_brands: ["Guard", { id: 5, name: "Falak" }],
  pos_sizes: ["XL", "S"],
  pos_colors: [{ id: "black", name: "Black", hex: "#000000" }],
  pos_returns: [{ id: "R1", originalOrderId: "S1", refundTotal: 12.5 }],
  pos_held_orders: [{ id: 1, price: [1, 2], note: '{"$paisa":5}' }],
};

/** Written anew each time: a value of its own, and the option lists of the business type. */
const wholeValues = ["pos_held_orders", "pos_brands", "pos_sizes", "pos_colors"];

test.each(Object.entries(lists))(
  "%s reads back as it was written, and writing it again changes no row",
  (key, list) => {
    const shop = openTestShop({ clock });
    write(shop, key, list);
    expect(readList(shop, key)).toEqual(list);
    expect(JSON.parse(shop.entries()[key] ?? "")).toEqual(list);
    // SQLite counts here every row inserted, updated or deleted through this connection, so the
    // difference around the second write shows how many rows it touched. Comparing the lists alone
    // would not reveal a needless rewrite.
    const changes = shop.importConnection.prepare("SELECT total_changes()").pluck();
    const before = changes.get() as number;
    shop.set(key, shop.get(key) ?? "");
    // Lists kept row by row must find nothing to change, while those in wholeValues are written
    // again and cost two row changes.
    expect((changes.get() as number) - before).toBe(wholeValues.includes(key) ? 2 : 0);
  },
);

test("a list keeps its order, and stored rows their places", () => {
  const shop = openTestShop({ clock });
  // Saves customers in the given order, checks that they read back so, and returns the stored
  // positions in list order.
  const save = (...ids: string[]) => {
    write(
      shop,
      "pos_customers",
      ids.map((id) => ({ id, name: `Customer ${id}` })),
    );
    expect(readList(shop, "pos_customers").map(({ id }: { id: string }) => id)).toEqual(ids);
    return idsAndPositions(shop, "customers").map((row) => (row as [string, number])[1]);
  };
  expect(save("a", "b")).toEqual([0, 1]);
  // New rows take places around the stored ones, so that "a" and "b" stay at 0 and 1. "new" goes
  // one below the lowest, "last" one above the highest, and "x" and "y" split the gap between into
  // thirds.
  expect(save("new", "a", "x", "y", "b", "last")).toEqual([-1, 0, 1 / 3, 2 / 3, 1, 2]);
  // Removing neighbours does not renumber: "y" stays at 2/3.
  expect(save("a", "y", "b")).toEqual([0, 2 / 3, 1]);
  // "b" stood at 1 and "a" at 0, so their old places cannot give the new order. The list ends up
  // at 0 and 1 again.
  expect(save("b", "a")).toEqual([0, 1]);
  expect(save()).toEqual([]);
  // An empty list is still a stored key, unlike one that was removed.
  expect(shop.keys()).toContain("pos_customers");
});

test("what columns and the ledger say counts, whatever a record holds", () => {
  const shop = openTestShop({ clock });
  write(shop, "pos_customers", [
    { id: 7, name: "Ali", balance: 500 },
    { id: 8, name: "Sana" },
  ]);
  write(shop, "pos_ledger_txns", [
    { id: 1, party: "customer", partyId: 7, type: "sale", debit: 300, credit: 100 },
    { id: 2, party: "supplier", partyId: 7, type: "purchase", amount: -20 },
  ]);
  // The balance is worked out from the ledger as credit less debit: 100 - 300 = -200. The 500 sent
  // with the customer is ignored, the supplier's row does not count although it has the same
  // partyId, and a customer without ledger rows gets 0.
  expect(readList(shop, "pos_customers")).toEqual([
    { id: 7, name: "Ali", balance: -200 },
    { id: 8, name: "Sana", balance: 0 },
  ]);

  write(shop, "pos_variants", [{ id: 1, price: 9, attributes: { price: 9, stock: 4 }, stock: 4 }]);
  // Changes the columns behind the payload's back. The read must then show 250 paisa as 2.5 and
  // the new stock, yet leave alone the fields of the same names inside attributes.
  shop.importConnection.exec("UPDATE prices SET price_paisa = 250; UPDATE stock SET quantity = 2.5");
  expect(readList(shop, "pos_variants")[0]).toMatchObject({
    price: 2.5,
    stock: 2.5,
    attributes: { price: 9, stock: 4 },
  });
});

test("categories are names to the screens and keep their records", () => {
  const shop = openTestShop({ clock });
  write(shop, "pos_categories", [{ id: 4, name: "Shirts", externalId: "x4" }]);
  // The screens send bare names. "Shirts" must find its stored record by name, and the repeated
  // name must not become a second category.
  write(shop, "pos_categories", ["Shirts", "Shirts", "Jeans"]);
  expect(readList(shop, "pos_categories")).toEqual(["Shirts", "Jeans"]);
  // The record view shows what the names hide: "Shirts" still has its id, now as text, and its
  // externalId, while the new "Jeans" uses its name as id.
  expect(JSON.parse(shop.importEntries(new Set()).pos_categories ?? "")).toEqual([
    { id: "4", name: "Shirts", externalId: "x4" },
    { id: "Jeans", name: "Jeans" },
  ]);
});

test("a setting is text or JSON, and a key is there until it is removed", () => {
  const shop = openTestShop({ clock });
  shop.setMany<Record<string, string>>({
    biz_name: "hello",
    pos_options: '{ "a": [1, null], "price": "12.50" }',
    pos_empty: "",
  });
  // Text that is not JSON comes back untouched. JSON comes back without its spaces, and the price
  // sent as the text "12.50" as the number 12.5.
  expect(shop.entries()).toMatchObject({
    biz_name: "hello",
    pos_options: '{"a":[1,null],"price":12.5}',
    pos_empty: "",
  });
  shop.remove("biz_name");
  // Removal takes away both the value and the key, so a read gives null.
  expect([shop.get("biz_name"), shop.keys().includes("biz_name")]).toEqual([null, false]);
  expect(() => shop.remove("pos_activity_log")).toThrow("Activity history cannot be deleted.");
});

test("a refused write leaves nothing of itself", () => {
  const shop = openTestShop({ clock });
  write(shop, "pos_expenses", [{ id: 1, amount: 5 }]);
  const before = shop.entries();
  // Each case holds a key, the value sent and a part of the expected message. Several put a good
  // row before the bad one, so that a write that stops halfway would show.
  const refused: [string, unknown, string][] = [
    ["pos_expenses", { id: 1 }, "pos_expenses must contain an array"],
    ["pos_expenses", [{ id: 2 }, 5], "Invalid row in pos_expenses"],
    ["pos_expenses", [{ id: 2 }, { id: 3, amount: "1,000" }], "Money must be decimal text"],
    ["pos_expenses", [{ id: 2 }, { id: 3, image: "blob:1" }], "Temporary image URL cannot be saved."],
    ["pos_customers", [{ id: 1, name: "Ali" }, { id: 2 }], "NOT NULL"],
  ];
  for (const [key, value, message] of refused) {
    // biz_owner is good by itself and travels in the same call. It must vanish with the refused
    // key, whichever of the two is written first.
    expect(() => shop.setMany({ biz_owner: "Omar", [key]: JSON.stringify(value) }), message).toThrow(message);
    expect(shop.entries()).toEqual(before);
  }
});

test("closed days stay closed, but another shop's or an older backup's days replace them", () => {
  const shop = openTestShop({ clock });
  // A total added up by a screen need not be a whole number of paisa.
  const closes = [
    { id: "2", date: "2025-05-02", total: 0.1 + 0.2 },
    { id: "1", date: "2025-05-01" },
  ];
  write(shop, "pos_day_closes", closes);
  // Puts a new day in front of the given ones, which is allowed as long as all the stored days
  // follow unchanged.
  const add = (...list: unknown[]) => JSON.stringify([{ id: "3", date: "2025-05-03" }, ...list]);
  const closed = "Closed days cannot be edited or deleted.";
  // The list leaves out day "1", which counts as deleting it. The next lines try an altered total,
  // an empty list among a patch's whole values, and a removal by id.
  expect(() => shop.set("pos_day_closes", add(closes[0]))).toThrow(closed);
  expect(() => shop.setMany({ pos_day_closes: add(closes[0], { ...closes[1], total: 1 }) })).toThrow(closed);
  expect(() => shop.patch({}, { pos_day_closes: "[]" })).toThrow(closed);
  expect(() => shop.patch({ pos_day_closes: { remove: ["1"] } })).toThrow(closed);
  // Both closed days are there unchanged, but id "1" comes twice, which is refused with a message
  // of its own.
  expect(() => shop.set("pos_day_closes", add(...closes, { id: "1" }))).toThrow("must be saved once, with its own id");
  shop.set("pos_day_closes", add(...closes));
  expect(readList(shop, "pos_day_closes")).toHaveLength(3);
  // Restoring replaces the list outright, so three days may become one here.
  shop.restore({ pos_day_closes: JSON.stringify([closes[1]]) });
  expect(readList(shop, "pos_day_closes")).toEqual([closes[1]]);
});

test("the activity log only grows", () => {
  const shop = openTestShop({ clock });
  write(shop, "pos_expenses", [{ id: 1, amount: 5 }]);
  const [entry] = readList(shop, "pos_activity_log");
  // The list sent lacks the entry that saving the expense has logged. It is added to the log
  // instead of replacing it, which makes two.
  write(shop, "pos_activity_log", [{ id: "older", action: "login" }]);
  expect(readList(shop, "pos_activity_log")).toHaveLength(2);
  expect(() => write(shop, "pos_activity_log", [{ ...entry, userName: "Nobody" }])).toThrow("cannot be edited");
});

test("what an import kept of a sale's source is hidden from the screens and survives their writes", () => {
  const shop = openTestShop({ clock });
  // The extra data sits on the bill and on its line, since both levels have to be hidden and kept.
  const imported = { ...bill, legacy: { till: 4 }, items: [{ ...line, id: 1, legacy: { row: 9 } }] };
  shop.restore({ pos_completed_orders: JSON.stringify([imported]) });
  expect(readList(shop, "pos_completed_orders")).toEqual([imported]);

  // The second argument asks for the screens' view, which leaves out legacy. Without it, as in the
  // read above, the record comes whole.
  const shown = JSON.parse(shop.get("pos_completed_orders", true) ?? "");
  expect(shown).toEqual([{ ...bill, items: [{ ...line, id: 1 }] }]);
  const returned = { ...shown[0], status: "fully_returned" };
  // The screen sends back a bill that lacks legacy, and the answer lacks it too. What is missing
  // here must not be taken as deleted.
  const answer = shop.patch({ pos_completed_orders: { upsert: [JSON.stringify(returned)] } });
  expect(JSON.parse(answer.pos_completed_orders?.rows[0] ?? "")).toEqual(returned);
  write(shop, "pos_completed_orders", [{ ...returned, cashier: "Ali" }]);
  // After a patch and a write of the whole list, the new status and cashier stand beside both
  // legacy parts.
  expect(readList(shop, "pos_completed_orders")).toEqual([{ ...imported, status: "fully_returned", cashier: "Ali" }]);
});
