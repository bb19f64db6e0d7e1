/*
 * Checks the start-up load from end to end: storeMethods.load sends bytes, inSmallParts cuts them
 * up, and the frontend's own unpackShop puts them together again. Each test compares the result
 * with what the shop held at a certain moment. The clock is a spy, because its calls tell how many
 * times the lists were really read.
 */
import { Readable } from "node:stream";
import { expect, test, vi } from "vitest";
import { unpackShop } from "../../../frontend/bridge/unpackShop";
import type { StartUpData, StoreAnswer } from "../../../shared/bridge/storeChannel";
import { Refusal } from "../../../shared/refusal";
import type { HostContext } from "../../context";
import { openTestShop } from "../../database/testShop";
import { readShopAhead } from "./shopLoad";
import { storeMethods } from "./storeChannel";

const VARIANTS = "pos_variants";

function openShop(role?: string) {
  const database = openTestShop();
  const admin = { id: "a1", name: "Nadia", role: "admin", username: "nadia", passwordHash: "HASH-A" };
  // A name here takes 8 bytes for 4 letters, and the 1,100 variants come to over 50,000 bytes, so
  // cuts of 999 bytes fall in the middle of records.
  database.setMany({
    pos_setup_complete: "true",
    pos_setup_admin: JSON.stringify(admin),
    users_list: JSON.stringify([{ id: "u1", name: "Omar", role: "Cashier", passwordHash: "HASH-O" }]),
    pos_categories: '["Tea","چاول"]',
    pos_stock_moves: "[]",
    [VARIANTS]: JSON.stringify(Array.from({ length: 1_100 }, (_, id) => ({ id, name: "چاول", price: 10.5, stock: 5 }))),
    pos_customers: '[{"id":1,"name":"Ali"}]',
  });
  // Which stock moves are read depends on the day.
  const reading = vi.fn(Date.now);
  const context = {
    database,
    clock: reading,
    session: { user: role ? { ...admin, role } : null, pendingAccountId: null },
    log: { info() {}, error() {} },
  } as unknown as HostContext;
  return { database, context, reading };
}

/** What a page gets, and what happens meanwhile. */
async function load(context: HostContext, meanwhile = () => {}) {
  const sent = Readable.toWeb(Readable.from(inSmallParts(context, meanwhile)));
  const answer = await unpackShop(sent as ReadableStream<Uint8Array>);
  if (!answer.ok || !answer.value) throw new Error("The settings did not come.");
  const { lazy, following, entries, lists } = answer.value;
  const texts: Record<string, string> = {};
  // Each piece becomes text by itself, so one that ended inside a letter of two bytes would spoil
  // the comparison.
  for await (const [key, piece] of lists) texts[key] = (texts[key] ?? "") + Buffer.from(piece);
  // The lists announced in the first answer must be the ones that came, in whatever order.
  expect(Object.keys(texts).sort()).toEqual([...following].sort());
  return { entries: { ...entries, ...texts }, lazy };
}

/** The network cuts where it likes. */
async function* inSmallParts(context: HostContext, meanwhile: () => void) {
  let isFirst = true;
  for await (const piece of storeMethods.load(context)) {
    // The first piece is the answer line. By then sendShop has started reading the lists but has
    // handed out none, which is the moment when a write could mix old and new.
    if (isFirst) meanwhile();
    isFirst = false;
    for (let at = 0; at < piece.length; at += 999) yield new Uint8Array(piece.subarray(at, at + 999));
  }
}

test.each([undefined, "admin"])("a page gets in pieces what it would be answered as a whole (%s)", async (role) => {
  const { context } = openShop(role);
  const whole = storeMethods.request(context, { op: "preload", stage: "full" }) as StoreAnswer<StartUpData>;
  const sent = await load(context);
  expect(whole).toEqual({ ok: true, value: sent });
  // Without a sign-in the accounts come stripped of their hashes, so this also guards the pieces
  // against saying more than the whole answer.
  expect(JSON.stringify(sent).includes("HASH")).toBe(role === "admin");
  expect(sent.lazy).toEqual(expect.arrayContaining(["pos_activity_log", "pos_salary_records"]));
});

test("a load shows one moment of the shop, whatever is written meanwhile", async () => {
  const { context, database } = openShop();
  const before = await load(context);
  const write = () => database.setMany({ [VARIANTS]: "[]", pos_customers: "[]", biz_name: "New" });
  expect(await load(context, write)).toEqual(before);
  expect((await load(context)).entries).toMatchObject({ [VARIANTS]: "[]", pos_customers: "[]", biz_name: "New" });
});

test("what was read ahead is sent, unless something has been written since", async () => {
  const { context, database, reading } = openShop();
  readShopAhead(context);
  await load(context);
  expect(reading).toHaveBeenCalledTimes(1);

  readShopAhead(context);
  database.set("pos_customers", "[]");
  expect((await load(context)).entries.pos_customers).toBe("[]");
  // One call was counted above. The second belongs to the reading ahead that the write made stale,
  // the third to the load that had to read anew.
  expect(reading).toHaveBeenCalledTimes(3);
});

test("a list that cannot be read fails the whole load", async () => {
  const { context, database } = openShop();
  // Written straight into the table, past the store's own methods. The error travels in the stream
  // of lists, so it shows once they are taken, after the answer line has gone out.
  database.importConnection.exec("UPDATE customers SET payload = '{'");
  await expect(load(context)).rejects.toEqual(new Refusal(""));
});
