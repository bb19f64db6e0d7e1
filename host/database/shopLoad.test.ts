/*
 * Checks the load that sends a page its start-up data in pieces. The pieces are joined and
 * unpacked, then compared with the answer to a whole preload request or with an earlier load. The
 * tests also cover writes during a load, the use of data read ahead, and a list that can't be
 * read.
 */
import { expect, test, vi } from "vitest";
import { unpackShop } from "../../frontend/bridge/unpackShop";
import type { StartUpData, StoreAnswer } from "../../shared/bridge/storeChannel";
import type { HostContext } from "../context";
import { readShopAhead } from "./shopLoad";
import { storeMethods } from "./storeChannel";
import { openTestShop } from "./testShop";

const VARIANTS = "pos_variants";

/**
 * Without a role nobody is signed in. The lists hold password hashes, so a test can see whom they
 * reach, and names whose letters take two bytes each in UTF-8, so lengths in characters and in
 * bytes differ.
 */
function openShop(role?: string) {
  const database = openTestShop();
  const admin = { id: "a1", name: "Nadia", role: "admin", username: "nadia", passwordHash: "HASH-A" };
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
  // The clock is a spy whose calls are counted as readings of the shop. Only the parts of the
  // context needed here are filled in, hence the cast.
  const context = {
    database,
    clock: reading,
    session: { user: role ? { ...admin, role } : null, pendingAccountId: null },
    log: { info() {}, error() {} },
  } as unknown as HostContext;
  return { database, context, reading };
}

/** What a page gets, and what happens meanwhile. */
async function load(context: HostContext, meanwhile = () => {}): Promise<StoreAnswer<StartUpData>> {
  const sent: Uint8Array[] = [];
  for await (const piece of storeMethods.load(context)) {
    // Runs once, after the first piece has arrived and before the next is asked for, so a write
    // falls in the middle of the load.
    if (sent.length === 0) meanwhile();
    sent.push(piece);
  }
  return unpackShop(Buffer.concat(sent));
}

function textsOf(answer: StoreAnswer<StartUpData>): Record<string, string> {
  // A failed load throws its own sentence instead of passing for an empty shop.
  if (!answer.ok) throw new Error(answer.error);
  const entries = Object.entries(answer.value?.entries ?? {});
  return Object.fromEntries(entries.map(([key, text]) => [key, Buffer.from(text as Uint8Array).toString()]));
}

test.each([undefined, "admin"])("a page gets in pieces what it would be answered as a whole (%s)", async (role) => {
  const { context } = openShop(role);
  const whole = storeMethods.request(context, { op: "preload", stage: "full" }) as StoreAnswer<StartUpData>;
  const sent = await load(context);
  expect(textsOf(sent)).toEqual(textsOf(whole));
  // Password hashes reach the admin, but not a page where nobody is signed in.
  expect(JSON.stringify(textsOf(sent)).includes("HASH")).toBe(role === "admin");
  expect(sent).toMatchObject({ value: { lazy: ["pos_activity_log", "pos_import_references"] } });
});

test("a load shows one moment of the shop, whatever is written meanwhile", async () => {
  const { context, database } = openShop();
  const before = textsOf(await load(context));
  const write = () => database.setMany({ [VARIANTS]: "[]", pos_customers: "[]", biz_name: "New" });
  // The write happens during this load and yet doesn't show in it; the next load has it.
  expect(textsOf(await load(context, write))).toEqual(before);
  expect(textsOf(await load(context))).toMatchObject({ [VARIANTS]: "[]", pos_customers: "[]", biz_name: "New" });
});

test("what was read ahead is sent, unless something has been written since", async () => {
  const { context, database, reading } = openShop();
  readShopAhead(context);
  await load(context);
  // The load used what was read ahead: the clock was asked once, not twice.
  expect(reading).toHaveBeenCalledTimes(1);

  readShopAhead(context);
  database.set("pos_customers", "[]");
  expect(textsOf(await load(context)).pos_customers).toBe("[]");
  // One call is from before, one from the second reading ahead, and one from the load, which had
  // to read again after the write.
  expect(reading).toHaveBeenCalledTimes(3);
});

test("a list that cannot be read fails the whole load", async () => {
  const { context, database } = openShop();
  // A lone brace isn't valid JSON, so this customer can't be parsed. The page gets a failure, not
  // a shop without customers.
  database.importConnection.exec("UPDATE customers SET payload = '{'");
  expect(await load(context)).toEqual({ ok: false, error: "" });
});
