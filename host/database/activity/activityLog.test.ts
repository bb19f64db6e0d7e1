/*
 * Checks what the activity log gains when shop data changes, by running work against a test shop
 * and comparing the entries that appeared. `openLoggedShop` seeds one product with one variant,
 * and its `added` runs the work and returns what the log holds beyond its former length. Data goes
 * in as whole values through `set` or as single records through `patch`, so both ways into the log
 * are exercised. What a test writes outside `added` is its starting point and stays out of the
 * comparison.
 */
import { expect, test } from "vitest";
import type { ActivityEntry } from "../../../shared/records/activity";
import { openTestShop, readList } from "../testShop";

/** A shop with a product, and a look at what a piece of work adds to its log. */
function openLoggedShop() {
  const database = openTestShop();
  const product = { id: 1001, name: "Soap", stock: 10 };
  // The variant names its product by `productId` 1001, while the `productId` 1 of a stock move
  // means this variant. As the two ids differ, a lookup in the wrong table finds no name.
  const variant = { id: 1, productId: 1001, sku: "S-1", price: 50, stock: 10, attributes: { size: "L" } };
  database.setMany({ pos_products: JSON.stringify([product]), pos_variants: JSON.stringify([variant]) });
  const log = () => readList(database, "pos_activity_log") as ActivityEntry[];
  function added(work: () => void): ActivityEntry[] {
    // Cutting at the old length works only while new entries join the end of the list.
    const before = log().length;
    work();
    return log().slice(before);
  }
  // Results for different keys can be spread into one patch; of two for the same key, the later
  // would replace the earlier.
  const upsert = (key: string, ...records: object[]) => ({
    [key]: { upsert: records.map((record) => JSON.stringify(record)) },
  });
  return { database, variant, added, upsert };
}

const actions = (entries: ActivityEntry[]) => entries.map(({ entity, action }) => `${entity} ${action}`);

test("a changed record keeps what changed and what names it", () => {
  const { database, added } = openLoggedShop();
  const customer = { id: 1, name: "Ali", phone: "1", city: "Lahore" };
  database.set("pos_customers", JSON.stringify([customer]));
  // Writing an equal list again adds nothing, for records are matched by id and compared as JSON.
  expect(added(() => database.set("pos_customers", JSON.stringify([customer])))).toEqual([]);
  const [entry, ...others] = added(() => database.set("pos_customers", JSON.stringify([{ ...customer, phone: "2" }])));
  expect(others).toEqual([]);
  expect(entry).toMatchObject({ action: "edited", entity: "pos_customers", entityId: "1", userName: "System" });
  // `city` is left out because it neither changed nor helps to name the customer.
  expect(entry?.metadata).toEqual({
    oldValue: { phone: "1", id: 1, name: "Ali" },
    newValue: { phone: "2", id: 1, name: "Ali" },
  });
});

test("a document speaks for the rows that were written with it", () => {
  const { database, variant, added, upsert } = openLoggedShop();
  const sale = {
    id: "S1",
    status: "completed",
    total: 45,
    items: [{ name: "Soap", price: 50, discount: 5, quantity: 1 }],
  };
  const move = { id: "M1", productId: 1, type: "sale", qty: -1, documentId: "S1" };
  // Three rows are written but only the sale is logged. The variant differs in nothing but
  // `stock`, 10 to 9, and the new move names S1 as its document. The sale's second entry comes
  // from the discount of 5.
  const sold = added(() =>
    database.patch({
      ...upsert("pos_completed_orders", sale),
      ...upsert("pos_variants", { ...variant, stock: 9 }),
      ...upsert("pos_stock_moves", move),
    }),
  );
  expect(actions(sold)).toEqual(["pos_completed_orders created", "pos_completed_orders manual-discount"]);

  // No document is written here, so both rows speak for themselves. `undefined` drops `documentId`
  // from the JSON, and the id M2 makes the move a new row.
  const counted = added(() =>
    database.patch({
      ...upsert("pos_variants", { ...variant, stock: 8, price: 60 }),
      ...upsert("pos_stock_moves", { ...move, id: "M2", documentId: undefined }),
    }),
  );
  expect(actions(counted)).toEqual(["pos_variants quantity-changed", "pos_stock_moves stock-adjusted"]);
  // The variant finds its name straight among the products, the move by way of its variant.
  expect(counted.map(({ context }) => context.productName)).toEqual(["Soap", "Soap"]);

  // The discount isn't told again: the second entry is for a sale that had no earlier state.
  const voided = added(() => database.patch(upsert("pos_completed_orders", { ...sale, status: "cancelled" })));
  expect(actions(voided)).toEqual(["pos_completed_orders sale-voided-or-returned"]);
});

test("a completed audit is one entry, which says what came out", () => {
  const { database, variant, added, upsert } = openLoggedShop();
  const entry = (productId: number, physicalCount: number | null) => ({ productId, systemStock: 10, physicalCount });
  const audit = { id: "A1", ref: "SA-1", name: "June", status: "draft", entries: { 1: entry(1, null) } };
  database.patch(upsert("pos_stock_audits", audit));
  // Against a system stock of 10, a count of 8 is short, 10 matches, 11 is over and null wasn't
  // counted: 3 counted, 1 short, 1 over. The draft holds a single null, hence its zeros.
  const entries = { 1: entry(1, 8), 2: entry(2, 10), 3: entry(3, 11), 4: entry(4, null) };
  // The draft exists already, so completing it is an edit. `godownStock` may change along with
  // `stock` without an entry for the variant, and the move is tied to the audit by `externalId`.
  const completed = added(() =>
    database.patch({
      ...upsert("pos_stock_audits", { ...audit, status: "completed", entries }),
      ...upsert("pos_variants", { ...variant, stock: 8, godownStock: 2 }),
      ...upsert("pos_stock_moves", { id: "SM-1", productId: 1, type: "audit", qty: -2, externalId: "A1" }),
    }),
  );
  expect(actions(completed)).toEqual(["pos_stock_audits edited"]);
  const told = { id: "A1", ref: "SA-1", name: "June" };
  expect(completed[0]?.metadata).toEqual({
    oldValue: { ...told, status: "draft", itemsCounted: 0, short: 0, over: 0 },
    newValue: { ...told, status: "completed", itemsCounted: 3, short: 1, over: 1 },
  });
});

test("a completed audit speaks for goods and movements that are written later, too", () => {
  const { database, variant, added, upsert } = openLoggedShop();
  const audit = { id: "A1", status: "completed", entries: {} };
  const move = { id: "SM-1", productId: 1, type: "audit", qty: -2, externalId: "A1" };
  const completed = added(() => {
    database.staged.keep("count", { ...upsert("pos_variants", { ...variant, stock: 8 }) });
    database.staged.keep("count", { ...upsert("pos_stock_moves", move) });
    database.staged.accept({ batch: "count", size: 2 }, upsert("pos_stock_audits", audit));
    database.patch(upsert("pos_stock_audits", audit));
    // The loop needs no body, as `writeNext` does the work and its result says whether to go on.
    // It runs inside `added`, so an entry for a late row would be noticed.
    while (database.staged.writeNext());
  });
  expect(actions(completed)).toEqual(["pos_stock_audits created"]);
  // Shows that the kept stock did arrive, so the single entry above isn't due to a row that was
  // never written.
  expect(readList(database, "pos_variants")).toMatchObject([{ stock: 8 }]);
});

test("no secret reaches the log", () => {
  const { database, added } = openLoggedShop();
  const entries = added(() => {
    // `passwordHash` is caught by a part of its name, `PIN` only as the whole name in either case,
    // so a field like `shipping` would stay.
    database.set("users_list", JSON.stringify([{ id: "u1", name: "Omar", passwordHash: "SECRET-1", PIN: "SECRET-2" }]));
    // Nested values are searched, too, and the list under `privateKey` is replaced as a whole.
    database.set("pos_daily_email", JSON.stringify({ smtp: { privateKey: ["SECRET-3"], appPassword: "SECRET-4" } }));
    database.audit("universal-import", "dbf", "", null, { source: { apiToken: "SECRET-5" } });
  });
  expect(actions(entries)).toEqual(["settings settings-changed", "settings settings-changed", "dbf universal-import"]);
  expect(JSON.stringify(entries)).not.toContain("SECRET");
  expect(JSON.stringify(entries)).toContain("[redacted]");
});

test("a changed setting says its name, and an account whose it is", () => {
  const { database, added } = openLoggedShop();
  const account = { id: "58e655b1", name: "Hashim", role: "Cashier", passwordHash: "h" };
  database.setMany({ biz_currency: "PKR", users_list: JSON.stringify([account, { id: "u2", name: "Zara" }]) });
  const entries = added(() => {
    database.set("biz_currency", "USD");
    // The whole list is written, yet only the account with the new role gets an entry. Its
    // `passwordHash` is equal on both sides and so doesn't appear, not even redacted.
    database.set(
      "users_list",
      JSON.stringify([
        { ...account, role: "Manager" },
        { id: "u2", name: "Zara" },
      ]),
    );
  });
  expect(entries.map(({ metadata }) => metadata)).toEqual([
    { oldValue: { currency: "PKR" }, newValue: { currency: "USD" } },
    {
      oldValue: { role: "Cashier", id: "58e655b1", name: "Hashim" },
      newValue: { role: "Manager", id: "58e655b1", name: "Hashim" },
    },
  ]);
});

test("signing in and out names who did the work between", () => {
  const { database, added } = openLoggedShop();
  const entries = added(() => {
    database.set("pos_audit_actor", JSON.stringify({ id: "u1", name: "Omar", role: "cashier" }));
    database.set("biz_name", "Rahat");
    database.set("pos_audit_actor", "null");
    database.set("biz_name", "Rahat Store");
  });
  // The login bears the new name already and the logout bears it still; only what follows belongs
  // to the system.
  expect(entries.map(({ action, userName, userRole }) => [action, userName, userRole])).toEqual([
    ["login", "Omar", "cashier"],
    ["settings-changed", "Omar", "cashier"],
    ["logout", "Omar", "cashier"],
    ["settings-changed", "System", "unknown"],
  ]);
});

test("the opening cash of a day is recorded though it is no list", () => {
  const { database, added } = openLoggedShop();
  database.set("pos_day_openings", JSON.stringify({ "2025-03-04": "500" }));
  // The value is an object keyed by day, so it is compared as one record: the first day is equal,
  // the second is new. There was a value before, hence `edited`.
  const [entry] = added(() =>
    database.set("pos_day_openings", JSON.stringify({ "2025-03-04": "500", "2025-03-05": "700" })),
  );
  expect(entry).toMatchObject({ action: "edited", metadata: { newValue: { "2025-03-05": "700" } } });
});
