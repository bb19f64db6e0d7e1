/*
 * Tests the fiscal side of the store through an opened test shop: where the FBR token ends up, and
 * which sales and returns become fiscal documents. Two token protections are used, one that counts
 * as a real secret store and one that doesn't. Shops opened on the same folder share a database,
 * which lets a test close a shop and open it again under the other protection.
 */
import { join } from "node:path";
import { expect, test } from "vitest";
import type { FbrQueueEntry } from "../../shared/bridge/fbrChannel";
import { FBR_DEFAULTS } from "../../shared/fbrSettings";
import type { TokenProtection } from "./fbrCredentials";
import { openTestShop, readList, temporaryFolder } from "./testShop";

/**
 * Claims a real keyring, so tokens are accepted.
 */
const secrets: TokenProtection = {
  available: () => true,
  backend: () => "keyring",
  // Changes each byte, so that a search for the readable token finds it just where it was stored
  // without encryption: the letter S, 0x53, becomes 0x06.
  encrypt: (text) => Buffer.from(text).map((byte) => byte ^ 0x55),
};
/**
 * Still says it is available and still encrypts; the name of the backend alone must be enough to
 * refuse it.
 */
const plainText: TokenProtection = { ...secrets, backend: () => "basic_text" };

const settings = { ...FBR_DEFAULTS, enabled: true, sellerNTN: "123", token: "SECRET" };

/**
 * A patch that carries one record, as JSON text, for one list.
 */
const upsert = (key: string, record: object) => ({ [key]: { upsert: [JSON.stringify(record)] } });
const sale = { id: "S1", status: "completed", total: 100, items: [{ name: "Soap", price: 100, quantity: 1 }] };

test("the token is kept apart, for one registration only, and never shown", () => {
  const database = openTestShop({ secrets });
  const saved = database.fbr.save(settings).settings;
  expect(saved).toMatchObject({ token: "", tokenConfigured: true, sellerNTN: "123" });
  // The saved settings come back with an empty token. Sent again with another address, they keep
  // the token, since the address isn't part of the registration.
  expect(database.fbr.save({ ...saved, sellerAddress: "Mall Road" }).settings.tokenConfigured).toBe(true);

  // Another NTN is another registration, so the token no longer applies.
  const moved = database.fbr.save({ ...saved, sellerNTN: "999" }).settings;
  expect(moved.tokenConfigured).toBe(false);
  expect(moved.credentialId).toBeUndefined();
  const texts = [database.get("pos_fbr_settings"), database.entries(), readList(database, "pos_activity_log")];
  expect(JSON.stringify(texts)).not.toContain("SECRET");
});

test("without a real secret store no token is saved, and nothing else of the write", () => {
  const database = openTestShop({ secrets: plainText });
  expect(() => database.setMany({ biz_name: "Rahat", pos_fbr_settings: JSON.stringify(settings) })).toThrow(
    "Windows credential protection is unavailable.",
  );
  // The shop's name was in the same write and must be gone too.
  expect(database.keys()).toEqual([]);
});

test("a readable token of an earlier version doesn't stop the opening and is not shown", async () => {
  const folder = temporaryFolder();
  const first = openTestShop({ secrets: plainText }, folder);
  // Written through the bare connection, because the shop's own methods would refuse a readable
  // token here.
  first.importConnection.exec(`
    INSERT INTO settings (id, created_at, updated_at, source_key, key, value)
      VALUES ('pos_fbr_settings', 0, 0, 'pos_fbr_settings', 'pos_fbr_settings',
        '${JSON.stringify({ isJson: true, data: settings })}');
    INSERT INTO storage_keys VALUES ('pos_fbr_settings');
  `);
  first.close();

  const unprotected = openTestShop({ secrets: plainText }, folder);
  expect(unprotected.fbr.status().warning).toContain("could not be protected");
  expect(unprotected.get("pos_fbr_settings")).not.toContain("SECRET");
  // The copy still has the readable token. It serves to try giving the token up, while the first
  // folder stays as it is for the last step.
  const copy = temporaryFolder();
  await unprotected.backup(join(copy, "pos.db"));
  unprotected.close();

  const givenUp = openTestShop({ secrets: plainText }, copy);
  // Settings without a token need no protection, so this save succeeds and ends the warning.
  givenUp.set("pos_fbr_settings", JSON.stringify({ ...settings, token: "" }));
  expect(givenUp.fbr.status().warning).toBeUndefined();

  // With a real secret store, opening the shop is enough to move the token out of the settings
  // row.
  const database = openTestShop({ secrets }, folder);
  expect(database.fbr.status()).toMatchObject({ settings: { tokenConfigured: true } });
  expect(database.fbr.status().warning).toBeUndefined();
  expect(JSON.stringify(database.importConnection.prepare("SELECT value FROM settings").all())).not.toContain("SECRET");
});

test("new sales and returns are kept as fiscal documents once, with the settings of their sale", () => {
  const database = openTestShop({ secrets });
  const queue = () => readList(database, "pos_fbr_queue") as FbrQueueEntry[];
  // Saved while FBR is still off, so it leaves no document, and turning FBR on later doesn't fetch
  // it.
  database.patch(upsert("pos_completed_orders", { ...sale, id: "S0" }));
  expect(queue()).toEqual([]);

  database.fbr.save(settings);
  database.patch(upsert("pos_completed_orders", sale));
  // The same id again is a change and not a new sale: S1 stays in the queue once.
  database.patch(upsert("pos_completed_orders", { ...sale, note: "again" }));
  // From here FBR is off and the NTN is another one. S2 gets no document, yet R1 gets a credit
  // note with NTN 123, because its sale has a document. R2 gets none, as its sale has none.
  database.fbr.save({ ...settings, enabled: false, sellerNTN: "999", token: "" });
  database.patch(upsert("pos_completed_orders", { ...sale, id: "S2" }));
  database.patch(upsert("pos_returns", { id: "R1", originalOrderId: "S1", refundTotal: 100 }));
  database.patch(upsert("pos_returns", { id: "R2", originalOrderId: "S2", refundTotal: 100 }));
  expect(queue().map(({ id, kind, sellerNTN }) => [id, kind, sellerNTN])).toEqual([
    ["S1", "sale", "123"],
    ["R1", "credit_note", "123"],
  ]);

  database.fbr.save({ ...settings, token: "" });
  // A return that names no sale is kept all the same, with an error that holds it back.
  database.patch(upsert("pos_returns", { id: "R3", originalOrderId: "", refundTotal: 5 }));
  expect(queue().at(-1)?.lastError).toBe("Original fiscal invoice needs review before submission.");
  expect(() => database.remove("pos_fbr_queue")).toThrow("fiscal evidence cannot be removed");
  expect(() => database.set("pos_fbr_queue", "[]")).toThrow("managed by the native fiscal service");
});

test("a paired counter neither enables FBR nor keeps documents", () => {
  const database = openTestShop({ secrets });
  database.fbr.save(settings);
  // Paired after the settings were enabled, so pairing has to win over them.
  database.fbr.setPaired(true);
  database.patch(upsert("pos_completed_orders", sale));
  expect(database.get("pos_fbr_queue")).toBe("[]");
  expect(() => database.fbr.save(settings)).toThrow("Counter submission is disabled.");
});
