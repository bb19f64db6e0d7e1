/*
 * Tests the fiscal side of the store: the token must not be readable in what the shop shows or
 * stores, and new sales and returns become fiscal documents once. The first tests follow the token
 * through saving, refusal and the opening of older databases; the next ones follow the queue. The
 * last one runs each writing method of the repository against both rules, from a table whose type
 * demands an entry for each method that isn't listed as reading.
 */
import { join } from "node:path";
import { expect, test } from "vitest";
import type { FbrQueueEntry } from "../../../shared/bridge/fbrChannel";
import type { RowChange } from "../../../shared/bridge/storeChannel";
import { FBR_DEFAULTS } from "../../../shared/sale/fbrSettings";
import type { SecretProtection } from "../../protectSecret";
import type { OpenedShop, Repository } from "../engine/types";
import { openTestShop, readList, temporaryFolder } from "../testShop";

/**
 * Passes for a real keyring, so the shop accepts tokens with it.
 */
const secrets: SecretProtection = {
  available: () => true,
  backend: () => "keyring",
  // The stored bytes must differ from the text, or the searches for the readable token would prove
  // nothing. Applied to S, 0x53, this gives 0x06.
  encrypt: (text) => Buffer.from(text).map((byte) => byte ^ 0x55),
};
/**
 * Differs from the one above in the backend's name alone, which is what has to make the shop
 * refuse it.
 */
const plainText: SecretProtection = { ...secrets, backend: () => "basic_text" };

const settings = { ...FBR_DEFAULTS, enabled: true, sellerNTN: "123", token: "SECRET" };

/**
 * Builds a patch with a single record for a single list.
 */
const upsert = (key: string, record: object) => ({ [key]: { upsert: [JSON.stringify(record)] } });
const sale = { id: "S1", status: "completed", total: 100, items: [{ name: "Soap", price: 100, quantity: 1 }] };

test("the token is kept apart, for one registration only, and never shown", () => {
  const database = openTestShop({ secrets });
  const saved = database.fbr.save(settings).settings;
  expect(saved).toMatchObject({ token: "", tokenConfigured: true, sellerNTN: "123" });
  // The address can change without a new token, as it isn't part of the registration.
  expect(database.fbr.save({ ...saved, sellerAddress: "Mall Road" }).settings.tokenConfigured).toBe(true);

  // The NTN is part of the registration: the token of 123 must not be used for 999, so its id goes
  // too.
  const moved = database.fbr.save({ ...saved, sellerNTN: "999" }).settings;
  expect(moved.tokenConfigured).toBe(false);
  expect(moved.credentialId).toBeUndefined();
  // Three ways by which a token could get out: the single value, all entries together, and the log
  // of changes.
  const texts = [database.get<string>("pos_fbr_settings"), database.entries(), readList(database, "pos_activity_log")];
  expect(JSON.stringify(texts)).not.toContain("SECRET");
});

// Four ways to have no usable secret store: none at all, one that keeps plain text, one that
// throws, and one whose result is empty. All must end in the same refusal.
test.each([
  ["nothing", undefined],
  ["plain text", plainText],
  ["a store that fails", { ...secrets, encrypt: () => expect.fail("blocked") }],
  ["a store that answers nothing", { ...secrets, encrypt: () => Buffer.alloc(0) }],
])("with %s as the secret store no token is saved, and nothing else of the write", (_store, store) => {
  const database = openTestShop({ secrets: store });
  expect(() => database.setMany({ biz_name: "Rahat", pos_fbr_settings: JSON.stringify(settings) })).toThrow(
    "Windows credential protection is unavailable.",
  );
  // No key at all may be left, not even the shop's name that was sent along.
  expect(database.keys()).toEqual([]);
});

/**
 * Puts the settings with a readable token straight into their row and registers the key, as the
 * shop's own methods wouldn't do.
 */
const inItsRow = `
  INSERT INTO settings (id, created_at, updated_at, source_key, key, value)
    VALUES ('pos_fbr_settings', 0, 0, 'pos_fbr_settings', 'pos_fbr_settings',
      '${JSON.stringify({ isJson: true, data: settings })}');
  INSERT INTO storage_keys VALUES ('pos_fbr_settings')`;
/**
 * Clears the record of migrations as well, so that the next opening goes through the old table
 * again.
 */
const inTheFirstLayout = `
  DELETE FROM storage_migrations;
  INSERT INTO app_storage VALUES ('pos_fbr_settings', '${JSON.stringify(settings)}', 0)`;

test.each([
  ["in its row", inItsRow],
  ["in the first layout", inTheFirstLayout],
])("a token left readable %s doesn't stop the opening and is not shown", async (_where, left) => {
  const folder = temporaryFolder();
  const first = openTestShop({ secrets: plainText }, folder);
  // The shop is opened first to create the tables, and the old state is then written into them.
  first.importConnection.exec(left);
  first.close();

  // The first opening can't protect the token: it must succeed with a warning and hide the token.
  const unprotected = openTestShop({ secrets: plainText }, folder);
  expect(unprotected.fbr.status().warning).toContain("could not be protected");
  expect(unprotected.get<string>("pos_fbr_settings")).not.toContain("SECRET");
  // The backup is taken while the token is still unprotected, so that both ways out can be tried
  // from the same state: giving the token up, and protecting it.
  const copy = temporaryFolder();
  await unprotected.backup(join(copy, "pos.db"));
  unprotected.close();

  const givenUp = openTestShop({ secrets: plainText }, copy);
  // An empty token leaves nothing to protect, so the warning ends.
  givenUp.set("pos_fbr_settings", JSON.stringify({ ...settings, token: "" }));
  expect(givenUp.fbr.status().warning).toBeUndefined();

  // The same folder again, now with a real store: opening it moves the token without any save.
  const database = openTestShop({ secrets }, folder);
  expect(database.fbr.status()).toMatchObject({ settings: { tokenConfigured: true } });
  expect(database.fbr.status().warning).toBeUndefined();
  expect(JSON.stringify(database.importConnection.prepare("SELECT value FROM settings").all())).not.toContain("SECRET");
});

test("new sales and returns are kept as fiscal documents once, with the settings of their sale", () => {
  const database = openTestShop({ secrets });
  const queue = () => readList(database, "pos_fbr_queue") as FbrQueueEntry[];
  // FBR isn't enabled yet, so this sale stays out of the queue.
  database.patch(upsert("pos_completed_orders", { ...sale, id: "S0" }));
  expect(queue()).toEqual([]);

  database.fbr.save(settings);
  database.patch(upsert("pos_completed_orders", sale));
  // Changes a stored sale, which must not add a second document.
  database.patch(upsert("pos_completed_orders", { ...sale, note: "again" }));
  // Switches FBR off and changes the NTN between the sale and its return. R1 must still follow the
  // settings of S1, while S2 and its return R2 leave nothing.
  database.fbr.save({ ...settings, enabled: false, sellerNTN: "999", token: "" });
  database.patch(upsert("pos_completed_orders", { ...sale, id: "S2" }));
  database.patch(upsert("pos_returns", { id: "R1", originalOrderId: "S1", refundTotal: 100 }));
  database.patch(upsert("pos_returns", { id: "R2", originalOrderId: "S2", refundTotal: 100 }));
  expect(queue().map(({ id, kind, sellerNTN }) => [id, kind, sellerNTN])).toEqual([
    ["S1", "sale", "123"],
    ["R1", "credit_note", "123"],
  ]);

  database.fbr.save({ ...settings, token: "" });
  // With no original bill to refer to, the credit note is kept but marked with an error.
  database.patch(upsert("pos_returns", { id: "R3", originalOrderId: "", refundTotal: 5 }));
  expect(queue().at(-1)?.lastError).toBe("Original fiscal invoice needs review before submission.");
  expect(() => database.remove("pos_fbr_queue")).toThrow("fiscal evidence cannot be removed");
  expect(() => database.set("pos_fbr_queue", "[]")).toThrow("managed by the native fiscal service");
});

test("a paired counter neither enables FBR nor keeps documents", () => {
  const database = openTestShop({ secrets });
  database.fbr.save(settings);
  // Comes after the save, to show that pairing overrules settings that are already enabled.
  database.fbr.setPaired(true);
  database.patch(upsert("pos_completed_orders", sale));
  expect(database.get("pos_fbr_queue")).toBe("[]");
  expect(() => database.fbr.save(settings)).toThrow("Counter submission is disabled.");
});

/**
 * The methods that need no line in the table below. A name added to the repository but not here
 * makes that table fail to compile. `fbr` has its own tests above.
 */
type Reading =
  | "get"
  | "keys"
  | "entries"
  | "importEntries"
  | "rows"
  | "querySales"
  | "queryMoves"
  | "salesStats"
  | "lastBillDay"
  | "salesPage"
  | "salesSums"
  | "fbr";

/** Every method that writes, tried with new settings and a new sale: another one doesn't compile without its line here. */
const writes: Record<
  Exclude<keyof Repository, Reading>,
  (shop: OpenedShop, settings: string, changes: Record<string, RowChange>) => unknown
> = {
  set: (shop, text) => shop.set("pos_fbr_settings", text),
  setMany: (shop, text) => shop.setMany({ pos_fbr_settings: text }),
  // The single record is already JSON, so brackets around it make the text of a list with one
  // sale.
  setManyFromApp: (shop, text, changes) =>
    shop.setManyFromApp({ pos_fbr_settings: text, pos_completed_orders: `[${changes.pos_completed_orders?.upsert}]` }),
  patch: (shop, text, changes) => shop.patch(changes, { pos_fbr_settings: text }),
  // Has no place for settings, so it brings the sale alone. Accepting a batch isn't enough: the
  // loop goes on until `writeNext` has nothing more to write.
  staged(shop, _text, changes) {
    shop.staged.keep("file", changes);
    shop.staged.accept({ batch: "file", size: 1 });
    while (shop.staged.writeNext());
  },
  migrate(shop, text) {
    // The key is removed first, so that the settings don't count as present when the migration
    // brings its own.
    shop.importConnection.exec("DELETE FROM storage_keys WHERE key = 'pos_fbr_settings'");
    shop.migrate({ pos_fbr_settings: text }, "older");
  },
  restore: (shop, text) => shop.restore({ pos_fbr_settings: text }),
  // Called inside a transaction of the import connection; the last pair of brackets runs it.
  restoreImport: (shop, text) =>
    shop.importConnection.transaction(() => shop.restoreImport({ pos_fbr_settings: text }, () => {}))(),
  // Hands the log settings with a readable token, which is why the payloads of the log are
  // searched below.
  audit: (shop, text) => shop.audit("settings-changed", "settings", "pos_fbr_settings", null, JSON.parse(text)),
  addSharedActivity: (shop) => shop.addSharedActivity([]),
  mirror: (shop, data) => shop.mirror([{ key: "pos_fbr_settings", id: null, data }], (_key, record) => record),
  remove: (shop) => shop.remove("biz_name"),
};

test.each(Object.entries(writes))("%s passes the fiscal side", (method, write) => {
  const folder = temporaryFolder();
  const shop = openTestShop({ secrets }, folder);
  // FBR is on but has no token, so a token found afterwards can come from the tried method alone.
  shop.fbr.save({ ...settings, token: "" });
  write(shop, JSON.stringify(settings), upsert("pos_completed_orders", sale));
  // Reads the tables directly, since the shop's own reading methods would hide a token that was
  // stored by mistake.
  const readable = shop.importConnection
    .prepare("SELECT value FROM settings UNION ALL SELECT payload FROM activity_log")
    .pluck()
    .all();
  expect(JSON.stringify(readable)).not.toContain("SECRET");
  const saved = shop.rows("pos_completed_orders", ["S1"]).map(({ id }) => id);
  // These three methods are given the sale; with the others, none may appear.
  expect(saved).toEqual(["patch", "setManyFromApp", "staged"].includes(method) ? ["S1"] : []);
  // Each stored sale has its document, and where no sale was stored the queue is empty.
  expect(readList(shop, "pos_fbr_queue").map(({ id }: FbrQueueEntry) => id)).toEqual(saved);
});
