/*
 * These tests send patches, which are single records of several lists together with whole values
 * of other keys, and check both the answer and what is stored afterwards. Refusals are tested by
 * comparing all entries before and after, as a patch must be saved completely or not at all. The
 * remaining cases cover where new records are placed, how ids are matched, and lists that are
 * stored as one value instead of rows.
 */
import { expect, test } from "vitest";
import { openTestShop, readList } from "../testShop";

/**
 * Falls on the business day that the sale below carries, so the rules about the open day accept
 * it.
 */
const NOW = Date.parse("2025-06-01T09:00:00Z");
const openShop = () => openTestShop({ clock: () => NOW });

/**
 * A patch carries each record as its own JSON text, not the list as one text.
 */
const rows = (...records: unknown[]) => ({ upsert: records.map((record) => JSON.stringify(record)) });
const ids = (list: { id: unknown }[]) => list.map(({ id }) => id);

const variant = {
  id: 1,
  productId: 1,
  sku: "A",
  barcode: "A",
  price: 100,
  cost: 80,
  discount: 0,
  stock: 5,
  lowStockLimit: 0,
};
const sale = {
  id: "S1",
  items: [{ cartId: "1-", productId: 1, quantity: 1, price: 100, discount: 0 }],
  subtotal: 100,
  discount: 0,
  tax: 0,
  total: 100,
  time: "2025-06-01T08:00:00.000Z",
  businessDate: "2025-06-01",
  status: "completed",
};

test("a sale is saved with all that belongs to it, or not at all", () => {
  const shop = openShop();
  // Opens the day and stores the variant, so that the patch below updates a variant but inserts
  // the sale, the move and the two payments rows.
  shop.setMany({ pos_business_day: '"2025-06-01"', pos_variants: JSON.stringify([variant]) });
  const before = shop.entries();
  const changes = {
    pos_completed_orders: { ...rows(sale), front: true },
    pos_variants: rows({ ...variant, stock: 4 }),
    pos_stock_moves: { ...rows({ id: "M1", productId: 1, type: "sale", qty: -1, documentId: "S1" }), front: true },
    pos_ledger_txns: rows({ id: "L1", party: "customer", partyId: 7, type: "sale", debit: 100, documentId: "S1" }),
    pos_cash_txns: rows({ id: "C1", direction: "in", amount: 100, documentId: "S1" }),
  };

  // The last rule that looks at a patch is that of edited bills; the day closes are checked even later, as they are written.
  const edited = { ...sale, billEdits: [{ id: "E1" }], total: 1 };
  // S0 has to be stored first. Only then is the altered S0 in the next patch an edit of an
  // existing bill.
  shop.patch({ pos_completed_orders: rows({ ...sale, id: "S0" }) });
  const withOldBill = shop.entries();
  const refused = { ...changes, pos_completed_orders: rows(sale, { ...edited, id: "S0" }) };
  expect(() => shop.patch(refused)).toThrow();
  // Whole values are written after the row changes, so the sale and its rows are already in the
  // tables when the day closes are refused. This case therefore proves that they are taken back.
  expect(() => shop.patch(changes, { biz_owner: "Omar", pos_day_closes: '"none"' })).toThrow("Each day close");
  expect(() => shop.patch({ ...changes, pos_fbr_queue: rows({ id: 1 }) })).toThrow("cannot be changed row by row");
  expect(shop.entries()).toEqual(withOldBill);
  // Makes sure that the snapshots do differ when a bill is saved, without which the comparison
  // above would prove nothing.
  expect(before).not.toEqual(withOldBill);

  const answer = shop.patch(changes, { biz_owner: "Omar" });
  // The answer covers the patched lists alone. biz_owner, sent as a whole value, has no entry in
  // it.
  expect(Object.keys(answer)).toEqual(Object.keys(changes));
  expect(answer.pos_completed_orders).toEqual({ ids: ["S1"], inserted: ["S1"], rows: [JSON.stringify(sale)] });
  // Ids are answered as text even where the record has the number 1, and inserted stays empty
  // because the variant was stored before.
  expect(answer.pos_variants).toMatchObject({ ids: ["1"], inserted: [] });
  expect(readList(shop, "pos_variants")).toEqual([{ ...variant, stock: 4 }]);
  // S1 was sent with front, so it stands before the older S0.
  expect(ids(readList(shop, "pos_completed_orders"))).toEqual(["S1", "S0"]);
  expect(shop.get("biz_owner")).toBe("Omar");
});

test("new records go to the head or to the end, in the order sent; stored ones stay in place", () => {
  const shop = openShop();
  const move = (id: unknown, qty = 1) => ({ id, type: "audit", qty });
  const stored = () => readList(shop, "pos_stock_moves");
  // The list is empty, so "a" gets position 0 and 7 gets position 1.
  shop.patch({ pos_stock_moves: rows(move("a"), move(7)) });
  // Only "x" and "y" are new. They start at the lowest position less two, which gives -2 and -1.
  // The text "7" matches the stored number 7, whose record is replaced while it stays at position
  // 1.
  shop.patch({ pos_stock_moves: { ...rows(move("x"), move("7", 2), move("y")), front: true } });
  expect(stored()).toEqual([move("x"), move("y"), move("a"), move("7", 2)]);
  // An id that is not stored is passed over without an error. "z" goes behind the highest
  // position, even though the record holding it leaves in the same patch.
  shop.patch({ pos_stock_moves: { ...rows(move("z")), remove: ["x", "7", "never there"] } });
  expect(ids(stored())).toEqual(["y", "a", "z"]);
});

test("a record that comes as it is stored changes nothing and is answered all the same", () => {
  const shop = openShop();
  shop.patch({ pos_completed_orders: rows(sale) });
  const before = shop.entries();
  const answer = shop.patch({ pos_completed_orders: rows(sale) });
  // The unchanged bill is not written, yet its id and row are returned, so the sender gets an
  // answer for every record. It does not count as inserted.
  expect(answer.pos_completed_orders).toEqual({ ids: ["S1"], inserted: [], rows: [JSON.stringify(sale)] });
  expect(shop.entries()).toEqual(before);
});

test("a bill that loses a line loses its row", () => {
  const shop = openShop();
  const second = { ...sale.items[0], cartId: "2-" };
  shop.patch({ pos_completed_orders: rows({ ...sale, items: [...sale.items, second] }) });
  // The remaining line moves from the second place to the first and overwrites that row. Line rows
  // from position 1 on are then deleted, because one item is left. The third argument makes this a
  // merge, which skips the guards for cancellations and returns.
  shop.patch({ pos_completed_orders: rows({ ...sale, items: [second] }) }, {}, true);
  expect(readList(shop, "pos_completed_orders")).toEqual([{ ...sale, items: [second] }]);
});

test("lists without rows of their own are patched alike", () => {
  const shop = openShop();
  const first = { id: 1, amount: "2.50" };
  const answer = shop.patch({ pos_godown_moves: { ...rows(first), front: true } });
  // The record passes through the stored form before it is answered, which turns the text "2.50"
  // into the number 2.5.
  expect(answer.pos_godown_moves).toEqual({ ids: ["1"], inserted: ["1"], rows: ['{"id":1,"amount":2.5}'] });
  // "1" finds the stored number 1 and replaces that record whole, so its amount is gone
  // afterwards. Front applies only to the new record 2.
  shop.patch({ pos_godown_moves: { ...rows({ id: 2 }, { id: "1", note: "x" }), front: true } });
  expect(readList(shop, "pos_godown_moves")).toEqual([{ id: 2 }, { id: "1", note: "x" }]);
  shop.patch({ pos_godown_moves: { remove: ["2"] } });
  expect(ids(readList(shop, "pos_godown_moves"))).toEqual(["1"]);
});

test.each([
  ["pos_activity_log", rows({ id: 1 }), "pos_activity_log cannot be changed row by row"],
  ["users_list", rows({ id: 1 }), "users_list cannot be changed row by row"],
  ["pos_account_heads", rows({ id: 1 }), "pos_account_heads cannot be changed row by row"],
  ["pos_expenses", rows({ amount: 1 }), "Rows of pos_expenses need an id"],
  ["pos_expenses", rows(["x"]), "Rows of pos_expenses need an id"],
  ["pos_expenses", rows({ id: 1 }, { id: "1" }), "pos_expenses: the same row was sent twice"],
  ["pos_expenses", rows({ id: 1, image: "blob:x" }), "Temporary image URL cannot be saved."],
])("%s: a change that cannot be is refused (%#)", (key, change, message) => {
  const shop = openShop();
  // An object instead of an array: a value without records in it cannot be patched by id.
  shop.set("pos_account_heads", '{"a":1}');
  const before = shop.entries();
  // The cash row is valid and comes first, so the comparison below would show it if it stayed
  // behind.
  expect(() => shop.patch({ pos_cash_txns: rows({ id: 1, direction: "in" }), [key]: change })).toThrow(message);
  expect(shop.entries()).toEqual(before);
});

test("a refused patch leaves nothing in a transaction that goes on", () => {
  const shop = openShop();
  // The refusal is caught inside the outer transaction, which then commits. The patch must undo
  // its own work and leave the earlier biz_owner alone.
  shop.importConnection.transaction(() => {
    shop.set("biz_owner", "Omar");
    const changes = { pos_cash_txns: rows({ id: 1, direction: "in" }), pos_expenses: rows({ amount: 1 }) };
    expect(() => shop.patch(changes)).toThrow("need an id");
  })();
  // null shows that not even the key of the cash list was registered.
  expect([shop.get("biz_owner"), shop.get("pos_cash_txns")]).toEqual(["Omar", null]);
});
