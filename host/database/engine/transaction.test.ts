/*
 * Puts two promises of a store write to the test on SQLite itself: a patch that runs out of room
 * leaves nothing behind, and a patch holds the write lock from its start. Both patch the same kind
 * of sale, which touches five lists. The first raises a page limit step by step until the sale
 * fits; the second lets another connection try to write in the middle.
 */
import { expect, test } from "vitest";
import { openTestShop, readList, temporaryFolder } from "../testShop";

const NOW = Date.parse("2025-06-01T09:00:00Z");

/** What one sale writes. */
const sale = (id: string) => {
  const rows = (record: object) => ({ upsert: [JSON.stringify(record)] });
  const items = Array.from({ length: 40 }, (_, index) => ({ productId: index, name: "Basmati rice", quantity: 1 }));
  return {
    pos_completed_orders: rows({ id, items, total: 100 }),
    pos_variants: rows({ id: 1, productId: 1, sku: "A", stock: 4 }),
    pos_stock_moves: rows({ id, type: "sale", qty: -1 }),
    pos_ledger_txns: rows({ id, party: "customer", partyId: 7, type: "sale", debit: 100 }),
    pos_cash_txns: rows({ id, direction: "in", amount: 100 }),
  };
};

test("wherever the disk runs full, a sale is saved whole or not at all", () => {
  const shop = openTestShop({ clock: () => NOW });
  const { importConnection: connection } = shop;
  shop.patch(sale("S1"), { biz_owner: "Omar" });
  const before = shop.entries();
  const size = connection.pragma("page_count", { simple: true }) as number;

  let room = 0;
  const save = () => shop.patch(sale("S2"), { biz_owner: "Nadia" });
  const isRefused = () => {
    // The limit is the size before the sale plus `room`: at 200 pages and a room of 3, the write
    // fails when it needs page 204.
    connection.pragma(`max_page_count = ${size + room}`);
    try {
      save();
      return false;
    } catch (error) {
      // Any other error fails this expectation, which throws out of the loop instead of counting
      // as a refusal.
      expect(error).toHaveProperty("code", "SQLITE_FULL");
      return true;
    }
  };
  while (isRefused()) {
    expect(shop.entries()).toEqual(before);
    room += 1;
  }
  // At least two limits were refused, so the disk ran full at more than one point of the write.
  expect(room).toBeGreaterThan(1);
  expect(readList(shop, "pos_cash_txns")).toHaveLength(2);
  expect(shop.get("biz_owner")).toBe("Nadia");
});

test("a write that reads first is not lost to another connection's write", () => {
  const folder = temporaryFolder();
  const other = openTestShop({}, folder);
  // Both connections run on this one thread, so waiting for the lock could only block its holder.
  other.importConnection.pragma("busy_timeout = 0");
  let refusals = 0;
  // The clock is asked at the start of a write and between its reads and its rows.
  const clock = () => {
    try {
      other.set("biz_phone", String(refusals));
    } catch {
      refusals += 1;
    }
    return NOW;
  };
  const shop = openTestShop({ clock }, folder);
  // Refusals from opening the shop don't count, only those during the patch.
  refusals = 0;
  shop.patch(sale("S1"), { biz_owner: "Omar" });
  expect(refusals).toBeGreaterThan(1);
  expect(readList(other, "pos_completed_orders")).toMatchObject([{ id: "S1" }]);
});
