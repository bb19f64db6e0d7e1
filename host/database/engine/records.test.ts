/*
 * Checks that stored records read back as they were written, with amounts in rupees, and that
 * figures in columns win over the record's own text. The last test holds the two conversions from
 * paisa, on bytes and on text, against each other.
 */
import { expect, test } from "vitest";
import { openTestShop, readList } from "../testShop";
import { inRupees } from "./codec";
import { inRupeesBytes } from "./rupeeBytes";

const NOW = Date.parse("2025-06-01T10:00:00+05:00");
const KEY = "pos_completed_orders";

test("a bill reads with the figures and lines of its own rows, and keeps every other character", () => {
  const shop = openTestShop({ clock: () => NOW });
  // The price and discount inside `extra` must stay as they are, since only the line's own are
  // replaced.
  const line = { name: 'چاول 😀 "5 kg" \\', price: 10.5, quantity: 2, extra: { price: 1, discount: 2 } };
  const bill = {
    id: "S1",
    time: "2025-06-01T04:00:00.000Z",
    items: [line, { ...line, discount: 3 }],
    note: "a\n\u2028é",
  };
  shop.set(KEY, JSON.stringify([bill]));
  const figures = { total: 0, subtotal: 0, discount: 0, tax: 0 };
  const items = [{ ...line, discount: 0 }, bill.items[1]];
  // Compares the exact text, so the order of members counts too: figures that the bill lacked come
  // at its end as 0.
  expect(shop.get(KEY)).toBe(JSON.stringify([{ ...bill, items, ...figures }]));

  shop.importConnection.exec(`
    UPDATE sales SET total_paisa = 2105;
    UPDATE sale_lines SET quantity = 0.1, unit_price_paisa = 5 WHERE position = 0;
    UPDATE sale_lines SET position = -1 WHERE position = 1`);
  // The second line now stands at position -1, ahead of the first at 0.
  const [second, first] = items;
  expect(readList(shop, KEY)).toEqual([
    { ...bill, ...figures, total: 21.05, items: [first, { ...second, quantity: 0.1, price: 0.05 }] },
  ]);
});

test("a long list keeps its order", () => {
  const shop = openTestShop();
  // 7 and 1203 share no factor, so each id occurs once, out of order; the list spans three pieces
  // of at most 500 records.
  const ids = Array.from({ length: 1_203 }, (_, index) => (index * 7) % 1_203);
  shop.set("pos_expenses", JSON.stringify(ids.map((id) => ({ id, amount: id / 100 }))));
  expect(readList(shop, "pos_expenses")).toEqual(ids.map((id) => ({ id, amount: id / 100 })));
});

test.each([
  ["0", "5", "50", "55", "100", "105", "-5", "-150", "1234567", "9007199254740991"],
  ["9007199254740993", "1.5", '"5"', '5,"b":1', "{}"],
])("the bytes of amounts turn into the same rupees as their text", (...amounts) => {
  const text = `{"چ":"{\\"$paisa\\":5}","b":{"$pais":1},"c":[${amounts.map((paisa) => `{"$paisa":${paisa}}`)}]}`;
  expect(JSON.parse(String(inRupeesBytes(Buffer.from(text))))).toEqual(JSON.parse(inRupees(text)));
});
