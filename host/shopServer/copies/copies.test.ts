/*
 * Checks that a copy of the shared shop database holds one consistent moment, and that it goes
 * back whole or not at all. One server sells through ten counters while it is copied, and a
 * second, empty one takes the copy after several damaged ones were refused. The second test brings
 * in goods from an SQL dump, moves them to that same second server, and copies and restores them
 * there. It empties that server first, because the earlier test leaves a restored shop on it.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { SentMapping } from "../../../shared/import/importProtocol";
import type { SaleOrder } from "../../../shared/records/sale";
import { SYSTEM } from "../../database/activity/activityRules";
import { openTestShop, temporaryFolder } from "../../database/testShop";
import { runImport } from "../../import/job/testSource";
import { SqlDumpReader } from "../../import/sources/dumps/sqlDumpReader";
import { sourceFolder } from "../../import/sources/testing/sourceFolder";
import { MAIN_COUNTER } from "../counters/shopCounters";
import { MOVED_LISTS } from "../moving/movedLists";
import { isEmptyShop, moveShop } from "../moving/moveShop";
import { openTestServer, type TestCounter, type TestServer } from "../testServer";
import { copyShop, restoreShop } from "./shopCopy";

const PASSWORD = "kept-apart";
const COUNTERS = 10;

let server: TestServer;
let other: TestServer;
beforeAll(async () => {
  [server, other] = await Promise.all([openTestServer(), openTestServer()]);
});
afterAll(() => Promise.all([server.close(), other.close()]));

/**
 * Text that is easily damaged on the way: Urdu letters, an emoji of two code units, a null
 * character and a line separator, in a file that is read line by line.
 */
const product = { id: 1, name: "نمک 😀 \u0000 \u2028", status: "Active" };
const pack = { id: 1, productId: 1, sku: "S", barcode: "1", price: 10.1, cost: 8, stock: 1000 };

/**
 * Each sale takes one piece, and the counter's name in its id keeps the bills of different
 * counters apart.
 */
function sale(counter: string, number: number): SaleOrder {
  const time = new Date(server.time.now).toISOString();
  const items = [{ cartId: "1", productId: 1, name: "Salt", sku: "S", quantity: 1, price: 10.1 }];
  return {
    ...{ id: `${counter}-${number}`, cashier: counter, items, subtotal: 10.1, discount: 0, tax: 0, total: 10.1 },
    ...{ paymentMethod: "Cash", status: "completed", time, businessDate: time.slice(0, 10) },
  };
}

/** Bills and the stock that they have left. */
async function state({ store }: TestServer) {
  // The count is read as text and has to be made a number before it can be compared with the
  // stock.
  const [{ bills } = { bills: "" }] = await store.query<{ bills: string }>(
    "SELECT count(*) AS bills FROM records WHERE list = 'pos_completed_orders'",
  );
  return { bills: Number(bills), stock: store.list("pos_variants").get("1")?.record.stock };
}

test("a copy is made while ten counters sell, and comes back whole into an empty shop alone", async () => {
  await server.fill({ biz_name: "Karachi Corner Store", pos_products: [product], pos_variants: [pack] });
  const counters: [string, TestCounter][] = [];
  for (let number = 1; number <= COUNTERS; number += 1) {
    const name = `Counter ${number}`;
    counters.push([name, await server.pair(name)]);
  }
  const file = join(temporaryFolder(), "shop.kvrodb");
  let isCopied = false;
  let sold = 0;
  const selling = counters.map(async ([name, counter]) => {
    // Each counter sells until the copy is made, and at least four times, so sales run before,
    // during and after the copying.
    for (let number = 1; !isCopied || number < 5; number += 1) {
      const { results } = await counter.ask("done", { items: [{ kind: "sale", order: sale(name, number) }] });
      expect(results).toMatchObject([{ ok: true }]);
      sold += 1;
    }
  });
  // Waits for more than ten sales, so there are bills to copy when the copying begins.
  await expect.poll(() => sold).toBeGreaterThan(COUNTERS);
  await copyShop(server.store, file, PASSWORD);
  isCopied = true;
  await Promise.all(selling);
  await expect(copyShop(server.store, file, PASSWORD)).rejects.toThrow("Choose a new name");
  expect(readFileSync(file).includes("Karachi")).toBe(false);

  const restore = (path: string, password: string) =>
    restoreShop(other.store, path, password, new AbortController().signal);
  await expect(restore(file, "kept-open")).rejects.toThrow("The password is wrong");
  const changed = readFileSync(file);
  // Flips one bit in the last byte, which belongs to the proof at the end of the file. The head
  // still opens with the password, so the refusal has to come from the proof.
  changed[changed.length - 1] = (changed.at(-1) ?? 0) ^ 1;
  writeFileSync(`${file}.changed`, changed);
  await expect(restore(`${file}.changed`, PASSWORD)).rejects.toThrow("not complete");
  const whole = readFileSync(file);
  const headLength = whole.indexOf("\n");
  // The cuts leave an empty file, part of the head, the head without and with its line end, a few
  // bytes of the body, half of the file, and all but the last byte.
  for (const length of [0, 9, headLength, headLength + 1, headLength + 9, whole.length >> 1, whole.length - 1]) {
    writeFileSync(`${file}.cut`, whole.subarray(0, length));
    await expect(restore(`${file}.cut`, PASSWORD), String(length)).rejects.toThrow("not complete");
  }
  // Lines are handed on before the end of the file proves them, so a refused copy could have left
  // some behind.
  expect(await isEmptyShop(other.store)).toBe(true);

  await restore(file, PASSWORD);
  const { bills, stock } = await state(other);
  // Each bill is there with what it has taken from the stock.
  expect(bills).toBeGreaterThan(COUNTERS);
  // Had the bills and the stock been read at different moments of the selling, this sum would not
  // come out.
  expect(stock).toBe(1000 - bills);
  expect(other.store.list("pos_products").get("1")?.record).toEqual(product);
  expect(await other.shop.people.list()).toHaveLength(1 + COUNTERS);
  await expect(restore(file, PASSWORD)).rejects.toThrow("has data already");

  // The old counters go on with the new server, and a new one gets numbers that nobody has had.
  other.shop.forget();
  const [, known] = counters[0] as [string, TestCounter];
  // Signs in with the registration and secret from the first server, which the copy must have
  // brought along.
  const again = other.connect({ registrationId: known.known.registrationId, secret: known.known.secret });
  const told = await again.ask("counterState", { history: "" });
  expect(told).toMatchObject({ counterId: "Counter 1", restored: expect.any(String) });
  // Those that were printed since the copy are in nobody's list any more.
  const { lastInvoice } = await known.ask("counterState", { history: "" });
  // The first server went on giving out numbers after the copy. The restored one skips more than
  // 900 ahead, so it doesn't give the same ones again.
  expect(told.lastInvoice).toBeGreaterThan(lastInvoice + 900);
  for (const key of ["pos_purchase_invoice_counter", "pos_label_codes_from"]) {
    expect(Number(other.store.value(key)?.text), key).toBeGreaterThan(900);
  }
  const since = await server.pair("Since the copy");
  await other.pair(MAIN_COUNTER);
  const { invoicePrefix } = await (await other.pair("Since the restore")).ask("counterState", { history: "" });
  // One counter joined the old server after the copy, the other the restored one. Neither server
  // knows of the other's, yet their invoices must not share a prefix.
  expect(invoicePrefix).not.toBe((await since.ask("counterState", { history: "" })).invoicePrefix);
  const series = await other.store.query<{ series: number }>("SELECT series FROM registrations");
  // Ten counters came with the copy and two were paired since; no two of them have the same
  // series.
  expect(new Set(series.map((row) => row.series)).size).toBe(COUNTERS + 2);
});

test("a shop whose goods came from an old program's dump comes back, from a backup and from its copy", async () => {
  const { write, folder } = sourceFolder();
  // The doubled backslash leaves \0 in the dump, the null byte with which it writes a bit that is
  // off.
  const dump = `
CREATE TABLE products (id int, name varchar(50), barcode varchar(20), price decimal(10,2), is_free bit(1)) ENGINE=InnoDB;
INSERT INTO products VALUES (1,'Soap','8964000100001',140.00,'\\0'),(2,'Salt','8964000100018',50.00,'\\0');`;
  const from = { sourceTable: "products", idColumn: "id" };
  const mappings: SentMapping[] = [
    { id: "goods", targetEntity: "product", ...from, columns: { name: "name" } },
    {
      ...{ id: "packs", targetEntity: "variant", ...from, references: { productId: "products" } },
      columns: { productId: "id", barcode: "barcode", price: "price" },
    },
  ];
  await runImport(await SqlDumpReader.read(write("old.sql", dump)), folder, { mappings, selected: ["goods", "packs"] });
  const { file, media, ...pc } = openTestShop({}, folder);
  // Makes sure that the null character has reached the PC's database, as the rest of the test
  // would prove little without it.
  expect(pc.get("pos_variants")).toContain("\\u0000");
  // A name that was cut in the middle of an emoji.
  pc.set("pos_completed_orders", JSON.stringify([{ ...sale("INV", 7), customer: "Ali \ud83d" }]));

  await other.empty();
  const accounts = { accounts: [], by: SYSTEM };
  const move = { id: "old", file, pictures: media.folder, counter: MAIN_COUNTER, lists: MOVED_LISTS, values: {} };
  const ending = new AbortController().signal;
  const moved = await moveShop(other.shop, { ...move, ...accounts, exportedAt: new Date().toISOString() }, ending);
  expect(moved.sums).toBeDefined();
  const path = join(temporaryFolder(), "shop.kvrodb");
  await copyShop(other.store, path, PASSWORD);
  // A copy goes only into an empty shop, and what is found afterwards can then come from the copy
  // alone.
  await other.empty();
  await restoreShop(other.store, path, PASSWORD, ending);
  expect(other.store.list("pos_variants").size).toBe(2);
  expect(await state(other)).toMatchObject({ bills: 1 });
});
