/*
 * Runs restores and imports against a test shop and reads the result back through the same store
 * that the screens use. A restore opens its own transaction, skips or refuses what doesn't belong,
 * and leaves one log entry; an import needs a transaction from its caller and can be cancelled
 * between writes. The setup and pairing state put in place before each call decides which rule
 * applies.
 */
import { expect, test } from "vitest";
import { openTestShop, readList } from "../testShop";

/**
 * Turns each value into the JSON text that the store takes. Plain settings such as `biz_type` are
 * passed as they are, without it.
 */
const json = (values: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)]));

const closes = [{ id: "C1", date: "2025-03-04", nextBusinessDate: "2025-03-05" }];

test("a restore writes what belongs to the shop and says what it left out", () => {
  const database = openTestShop();
  database.setMany(json({ pos_day_closes: closes, biz_owner: "Omar" }));
  const logged = readList(database, "pos_activity_log").length;

  const answer = database.restore({
    ...json({
      pos_products: [{ id: 1, name: "Soap" }],
      pos_audit_actor: { id: "u1", name: "Old" },
      pos_fbr_settings: { enabled: true },
      // A backup from before the last day close.
      pos_day_closes: [],
      someone_elses: 1,
    }),
  });
  // Only the unknown key is reported. The actor and the FBR settings are left out without a word,
  // as keys that are never restored.
  expect(answer).toEqual({ skipped: ["someone_elses"] });
  expect(database.keys()).not.toContain("someone_elses");
  expect(database.get("pos_audit_actor")).toBeNull();
  expect(database.get<string>("pos_fbr_settings")).toBeNull();
  expect(readList(database, "pos_products")).toMatchObject([{ id: 1, name: "Soap" }]);
  // An empty list in the backup replaces the stored one, while a key that the backup lacks, such
  // as `biz_owner`, keeps its value.
  expect(readList(database, "pos_day_closes")).toEqual([]);
  expect(readList(database, "biz_owner")).toBe("Omar");

  const log = readList(database, "pos_activity_log");
  // The rows are restored without entries of their own, so the log grows by exactly one, for the
  // restore as a whole.
  expect(log).toHaveLength(logged + 1);
  expect(log.at(-1)).toMatchObject({ action: "restore", metadata: { newValue: { skipped: ["someone_elses"] } } });
});

test("restored records are no longer those which this PC has brought into its shop server", () => {
  const database = openTestShop();
  const { note, keepNote } = database.queries.counterWork;
  // The note "mirrored" survives only while "paired" is set. It is put back at the start of each
  // round, because the restore of an unpaired PC drops it.
  for (const isCounter of [true, false]) {
    keepNote("mirrored", {});
    if (isCounter) keepNote("paired", true);
    else database.queries.counterWork.dropNote("paired");
    database.restore(json({ pos_products: [{ id: 1, name: "Soap" }] }));
    expect(note("mirrored") !== undefined).toBe(isCounter);
  }
});

test("the business type is locked after the setup", () => {
  const database = openTestShop();
  const backup = { biz_type: "pharmacy", biz_name: "Shifa" };
  database.set("biz_type", "grocery");
  // Nothing marks the setup as done yet, so the backup may still turn the grocery into a pharmacy.
  database.restore(backup);
  expect(database.get("biz_type")).toBe("pharmacy");

  database.set("pos_setup_complete", "true");
  // The type is checked before anything is written, so the name in the same backup doesn't get in
  // either.
  expect(() => database.restore({ biz_type: "grocery", biz_name: "Other" })).toThrow("must match this shop");
  expect(database.get("biz_name")).toBe("Shifa");
});

test("an old backup's option lists lose other types' defaults, and its balances become ledger rows", () => {
  const database = openTestShop();
  database.restore({
    biz_type: "grocery",
    ...json({
      pos_units: ["Kg", "Pair", "Crate"],
      pos_products: [{ id: 1, name: "Rice", attributes: { unit: "Crate" } }],
      pos_customers: [{ id: 4, name: "Ali", balance: 250 }],
    }),
  });
  const units = readList(database, "pos_units");
  expect(units).toContain("Crate");
  expect(units).not.toContain("Pair");
  // The balance of 250 is what the customer owes, hence a debit. The party's id 4 is stored as
  // text.
  expect(readList(database, "pos_ledger_txns")).toMatchObject([{ partyId: "4", debit: 250, credit: 0 }]);
});

test("changing the business type and back keeps the lists that the shop made", () => {
  const database = openTestShop();
  database.set("biz_type", "grocery");
  database.set("pos_units", JSON.stringify(["Kg", "Crate"]));
  // The pharmacy shows units of its own, but the grocery's list must be kept aside: the last step
  // expects exactly "Kg" and "Crate" again.
  database.set("biz_type", "pharmacy");
  expect(readList(database, "pos_units")).toContain("Tablet");
  database.set("biz_type", "grocery");
  expect(readList(database, "pos_units")).toEqual(["Kg", "Crate"]);
});

test("an import runs in its own transaction, sees whole categories and stops when told to", () => {
  const database = openTestShop();
  database.set("pos_categories", JSON.stringify(["Shirts"]));
  // `readList` needs nothing but a `get`, so a stub can feed it the entries of an import. Unlike
  // the screens, these see categories as records with ids, not as bare names.
  expect(readList({ get: (key: string) => database.importEntries(new Set())[key] } as never, "pos_categories")).toEqual(
    [{ id: "Shirts", name: "Shirts" }],
  );
  // Even an empty import is refused, since the transaction is checked before the first key.
  expect(() => database.restoreImport({}, () => {})).toThrow("Import writes require an active transaction");

  const run = (cancel: () => void) =>
    database.importConnection
      .transaction(() => database.restoreImport(json({ pos_brands: ["A"], pos_expenses: [] }), cancel))
      .immediate();
  // The first check passes and a later one throws, when the import is already under way. The error
  // leaves the transaction function, which rolls back whatever was written, so the brands must be
  // missing afterwards.
  let checks = 0;
  expect(() =>
    run(() => {
      checks += 1;
      if (checks > 1) throw new Error("Cancelled");
    }),
  ).toThrow("Cancelled");
  expect(database.keys()).not.toContain("pos_brands");
  run(() => {});
  expect(readList(database, "pos_brands")).toEqual(["A"]);
});
