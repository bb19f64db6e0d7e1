/*
 * Sends requests through storeMethods.request as a window would, and compares the answers with
 * what the database holds afterwards. Each test opens a fresh shop whose session is a bare account
 * id or nobody, and sets the scene with direct database writes, which ask for no right. What goes
 * through ask is checked against the rights stored at that moment, so a test can grant one halfway
 * and ask again. Where a write must fail, the entries before and after are often compared as well,
 * since a refusal may leave nothing half written.
 */
import { dirname } from "node:path";
import { expect, test } from "vitest";
import type { StoreOperation, StoreOperations, StoreRequest } from "../../../shared/bridge/storeChannel";
import type { SessionUser } from "../../../shared/records/account";
import type { HostContext } from "../../context";
import { openTestShop } from "../../database/testShop";
import { storeMethods } from "./storeChannel";

/**
 * The database and the context share this moment, so that dated records keep their age: a sale of
 * 2024-01-01 is fourteen months old, one of 2025-03-01 four days.
 */
const NOW = Date.parse("2025-03-05T09:00:00Z");

const admin = { id: "setup-admin-1", name: "Nadia", role: "admin", username: "nadia", passwordHash: "HASH-A" };
/**
 * One account holds its secret in passwordHash, the other in password. Both values start with
 * HASH-, so a single search finds either.
 */
const staff = [
  { id: "u1", name: "Omar", role: "Cashier", username: "omar", status: "Active", passwordHash: "HASH-O" },
  { id: "u2", name: "Zara", role: "Manager", username: "zara", status: "Active", password: "HASH-Z" },
];

/** A shop after its setup, and its channel as the given person's window reaches it. */
function openChannel(userId?: string) {
  const database = openTestShop({ clock: () => NOW });
  const faults: unknown[] = [];
  const context = {
    database,
    dataFolder: dirname(database.file),
    clock: () => NOW,
    session: { user: userId ? ({ id: userId } as SessionUser) : null, pendingAccountId: null },
    log: { info() {}, error: (_message: string, cause: unknown) => faults.push(cause) },
  } as unknown as HostContext;
  // Goes to the database and not through ask, so it works before anybody has signed in.
  database.setMany({
    pos_setup_complete: "true",
    pos_setup_admin: JSON.stringify(admin),
    users_list: JSON.stringify(staff),
  });
  // The cast treats each answer as there at once. While a large import still waits to be written,
  // some come as a promise, and those tests await them.
  const ask = <Op extends StoreOperation>(op: Op, request: StoreOperations[Op]["request"]) =>
    storeMethods.request(context, { op, ...request } as unknown as StoreRequest) as {
      ok: boolean;
      value?: StoreOperations[Op]["value"];
      error?: string;
    };
  return { database, ask, faults, context };
}

test.each([undefined, "u1", "u2"])("nobody but the administrator reads a password (%s)", (userId) => {
  const { ask } = openChannel(userId);
  const answers = [
    ask("get", { key: "users_list" }),
    ask("get", { key: "pos_setup_admin" }),
    ask("preload", { stage: "full" }),
    ask("export", {}),
    ask("get", { key: "pos_activity_log" }),
  ];
  // The reads succeed for everybody. Secrets are taken out of the answer, it isn't refused.
  expect(answers.every(({ ok }) => ok)).toBe(true);
  expect(JSON.stringify(answers)).not.toMatch(/HASH-/);
  // The accounts themselves still come, even without a sign-in. An answer that was simply empty
  // would pass the check above but not this one.
  expect(JSON.stringify(answers.slice(0, 3))).toContain("omar");
});

test("the administrator's export holds every account whole", () => {
  const { value } = openChannel(admin.id).ask("export", {});
  expect(JSON.parse(value?.users_list ?? "")).toEqual(staff);
  expect(JSON.parse(value?.pos_setup_admin ?? "")).toEqual(admin);
});

test("accounts and rights are the administrator's to change", () => {
  // One write for each operation that can reach accounts or rights. The setMany carries a harmless
  // biz_name along, which must not slip in when the rest is refused.
  const writes = (ask: ReturnType<typeof openChannel>["ask"]) => [
    ask("set", { key: "pos_cashier_perms", value: "{}" }),
    ask("setMany", { entries: { biz_name: '"X"', users_list: "[]" } }),
    ask("patch", { changes: {}, sets: { pos_manager_perms: "{}" } }),
    ask("restore", { entries: { users_list: "[]" } }),
    ask("remove", { key: "users_list" }),
  ];
  const cashier = openChannel("u1");
  const before = cashier.database.entries();
  expect(writes(cashier.ask).map(({ ok }) => ok)).toEqual([false, false, false, false, false]);
  expect(cashier.database.entries()).toEqual(before);
  // The administrator's account lies under pos_setup_admin, so emptying and removing users_list on
  // the way doesn't end the sign-in that the later writes need.
  expect(writes(openChannel(admin.id).ask).map(({ ok }) => ok)).toEqual([true, true, true, true, true]);
});

test.each([undefined, "u1", admin.id])("what the host alone writes is closed to every screen (%s)", (userId) => {
  const { ask, database } = openChannel(userId);
  const before = database.entries();
  const kept = [
    "pos_restore_review_pending",
    "mc_counter_day_closes",
    "mc_customer_purchase_totals",
    "mc_remote_sales",
  ];
  for (const key of kept) {
    // Six ways to write the same key. The setMany adds pos_theme, which anybody may write, to show
    // that an open key doesn't carry a closed one through. The administrator fails too, because
    // checkStoreRequest looks at these keys before it lets that account pass.
    const writes = [
      ask("set", { key, value: "true" }),
      ask("setMany", { entries: { pos_theme: "blue", [key]: "[]" } }),
      ask("patch", { changes: {}, sets: { [key]: "true" } }),
      ask("patch", { changes: { [key]: { upsert: ['{"id":1}'] } }, sets: {} }),
      ask("stage", { batch: "b", changes: { [key]: { upsert: ['{"id":1}'] } } }),
      ask("remove", { key }),
    ];
    // The key is given as the message, so a failure in this loop tells which one it was.
    expect(
      writes.map(({ ok }) => ok),
      key,
    ).toEqual(Array(6).fill(false));
  }
  // A migrate passes checkStoreRequest unasked, as writtenTexts has no case for it. The handling
  // of the operation itself has to leave the key alone.
  if (userId !== admin.id) ask("migrate", { entries: { pos_restore_review_pending: "true" } });
  expect(database.entries()).toEqual(before);
  // A backup that holds some of them is restored without them.
  if (userId === admin.id) {
    // The restore is answered with ok although none of its four keys gets in: such keys are left
    // out and don't fail the backup.
    expect(ask("restore", { entries: Object.fromEntries(kept.map((key) => [key, "true"])) }).ok).toBe(true);
    for (const key of kept) expect(database.get(key), key).toBeNull();
  }
});

test("what only the settings change needs the right to their tab and to save there", () => {
  const settings = {
    pos_tax_rate: "17",
    invoice_prefix: "A-",
    godown_settings: '{"enabled":true}',
    pos_fbr_settings: '{"enabled":false}',
  };
  const { ask, database } = openChannel("u1");
  // A different value has to stand here first. checkSetting lets a text pass that is stored
  // already, so writing 17 over 17 would prove nothing.
  database.set("pos_tax_rate", "5");
  const answers = () => Object.entries(settings).map(([key, value]) => ask("set", { key, value }).ok);
  const before = database.entries();
  expect(answers()).toEqual([false, false, false, false]);
  // The counter alone passes further down. Together with the tax rate the whole patch is refused,
  // so no part of it is kept.
  expect(ask("patch", { changes: {}, sets: { pos_invoice_counter: "7", pos_tax_rate: "17" } }).ok).toBe(false);
  // A removal counts as writing null, which differs from the stored "5" and therefore asks for the
  // tab like any other change.
  expect(ask("remove", { key: "pos_tax_rate" }).error).toContain("Settings: Tax");
  expect(ask("set", { key: "backup_daily_enabled", value: "false" }).error).toContain("Backup");
  expect(database.entries()).toEqual(before);
  expect(ask("patch", { changes: {}, sets: { pos_invoice_counter: "7" } }).ok).toBe(true);

  database.setMany({
    pos_cashier_sidebar: '{"Settings: Tax":true,"Settings: Invoice":true}',
    printer_receipt: "Counter",
  });
  // The two tabs open their own settings and no others. Nothing is stored about Settings:edit yet,
  // and that doesn't stop the saving.
  expect(answers()).toEqual([true, true, false, false]);
  // A receipt's design brings its paper along, and the printers as they are.
  const design = { invoice_template: "stars", printer_receipt: "Counter", printer_paper_size: "A5" };
  // printer_receipt is written back as the "Counter" that was stored above, so checkSetting asks
  // no right for it. With another printer in its place it would have to.
  expect(ask("setMany", { entries: design }).ok).toBe(true);
  // Seeing a tab and saving on it are two rights. The sidebar still shows the tax tab, but this
  // takes the saving away.
  database.set("pos_cashier_features", '{"Settings:edit":false}');
  expect(ask("set", { key: "pos_tax_rate", value: "18" }).error).toContain("cannot edit on Settings");
});

test("without a sign-in the store keeps this PC's own preferences and nothing else", () => {
  const { ask, database } = openChannel();
  const bill = { pos_completed_orders: { upsert: ['{"id":"S1"}'] } };
  // Two of these name no key at all. saveImage is turned down by isOpenToAll before it looks at
  // keys, since a check of every key in an empty list would succeed. The empty restore does get
  // through there, and is stopped because each restore asks for the right to import, for which
  // somebody has to be signed in.
  const refused = [
    ask("set", { key: "biz_name", value: "X" }),
    ask("setMany", { entries: { pos_theme: "blue", biz_name: "X" } }),
    ask("patch", { changes: bill, sets: {} }),
    ask("remove", { key: "pos_completed_orders" }),
    ask("restore", { entries: {} }),
    ask("saveImage", { dataUrl: "data:image/png;base64,iVBORw0KGgo=" }),
  ];
  expect(refused.map(({ error }) => error)).toEqual(Array(6).fill("Please sign in first."));
  // Stands apart from the six above because it fails for another reason: sending the shop back to
  // its setup counts as a change of accounts, and that is checked before the sign-in.
  expect(ask("set", { key: "pos_setup_complete", value: "false" }).ok).toBe(false);
  expect(ask("setMany", { entries: { pos_theme: "blue", pos_remembered_username_cashier: "omar" } }).ok).toBe(true);
  expect(ask("remove", { key: "pos_remember_me_cashier" }).ok).toBe(true);
  // Before the setup there is no account to sign in with, so the write that was refused first in
  // the list above must now pass.
  database.setMany({ pos_setup_complete: "false", pos_setup_admin: "null" });
  expect(ask("set", { key: "biz_name", value: "X" }).ok).toBe(true);
});

test("what has happened in the shop is replaced with the right to import, and the log tells", () => {
  const cashier = openChannel("u1");
  const closes = '[{"id":"C1","date":"2025-03-04"}]';
  cashier.database.setMany({
    pos_business_day: '"2025-03-05"',
    pos_day_closes: closes,
    pos_completed_orders: '[{"id":"S1"}]',
    pos_returns: '[{"id":"R1"}]',
    pos_cash_txns: '[{"id":"T1","direction":"in"},{"id":"T2","direction":"in"}]',
  });
  // The order counts when the administrator runs this list, as each write meets what the earlier
  // ones left. The patches show the limits of patchReplacesHistory: removing one bill is already
  // too much (1 > 0), while cash entries may go one at a time, so it takes T1 and T2 together (2 >
  // 1).
  const replace = ({ ask }: typeof cashier) => [
    ask("setMany", { entries: { pos_completed_orders: '[{"id":"S0","businessDate":"2025-03-01"}]' } }),
    ask("patch", { changes: { pos_completed_orders: { remove: ["S1"] } }, sets: {} }),
    ask("patch", { changes: { pos_cash_txns: { remove: ["T1", "T2"] } }, sets: {} }),
    ask("patch", { changes: {}, sets: { pos_returns: "[]" } }),
    ask("patch", { changes: {}, sets: { pos_kissan_settlements: '[{"id":"ks-S1"}]' } }),
    ask("remove", { key: "pos_kissan_settlements" }),
    ask("patch", { changes: { pos_day_closes: { upsert: ['{"id":"C2"}'] } }, sets: {} }),
    ask("set", { key: "pos_business_day", value: '"2025-03-06"' }),
    ask("remove", { key: "pos_cash_txns" }),
    ask("remove", { key: "pos_day_closes" }),
    ask("set", { key: "pos_day_closes", value: "[]" }),
  ];
  const before = cashier.database.entries();
  // All eleven fail with the same words, so it is the right to import that stops them and not some
  // later check of their contents.
  expect(replace(cashier).map(({ error }) => error)).toEqual(
    Array(11).fill("Your role cannot create on Data Import. Ask an administrator to update your permissions."),
  );
  expect(cashier.database.entries()).toEqual(before);

  // Its daily work goes on: a payment is taken back, a bill of the day is marked, the day is closed by who may.
  const closed = { id: "C2", date: "2025-03-05", nextBusinessDate: "2025-03-06", closedAt: "2025-03-05T08:59:00.000Z" };
  // A close writes both keys in the sets of one patch, and there replacesHistory lets them by. Set
  // on their own, as in the list above, they count as replaced history. The new close goes before
  // the older one, and its nextBusinessDate is the new open day.
  const day = { pos_day_closes: JSON.stringify([closed, ...JSON.parse(closes)]), pos_business_day: '"2025-03-06"' };
  const work = {
    pos_cash_txns: { remove: ["T1"] },
    pos_completed_orders: { upsert: ['{"id":"S1","items":[],"status":"void"}'] },
  };
  expect(cashier.ask("patch", { changes: work, sets: {} }).ok).toBe(true);
  // The patch is no import, so the refusal now names the page that closing a day needs. Opening
  // that page is enough for the same patch to pass.
  expect(cashier.ask("patch", { changes: {}, sets: day }).error).toContain("Day Close");
  cashier.database.set("pos_cashier_sidebar", '{"Day Close":true}');
  expect(cashier.ask("patch", { changes: {}, sets: day })).toMatchObject({ ok: true });

  const administrator = openChannel(admin.id);
  administrator.database.setMany({ pos_cash_txns: '[{"id":"T1","direction":"in"}]', pos_day_closes: closes });
  expect(replace(administrator).map(({ ok }) => ok)).toEqual(Array(11).fill(true));
  const log = JSON.parse(administrator.database.get("pos_activity_log") ?? "");
  const cleared = log.filter(({ action }: { action: string }) => action === "history-cleared");
  // Eleven writes leave two such entries. pos_day_closes is removed and then set to an empty list,
  // yet it is told of once.
  expect(cleared.map(({ entity }: { entity: string }) => entity)).toEqual(["pos_cash_txns", "pos_day_closes"]);
});

test.each([undefined, "u1", "u2", admin.id])("only the host writes the activity log (%s)", (userId) => {
  const { ask, database } = openChannel(userId);
  // With this the manager may restore records, as a later test shows. So for u2 it isn't the lack
  // of that right that keeps the forged entry out.
  database.set("pos_manager_sidebar", JSON.stringify({ "Data Import": true }));
  const forged = JSON.stringify([{ id: "forged", userId: admin.id, action: "edited", createdAt: "2025-03-05" }]);
  expect(ask("set", { key: "pos_activity_log", value: forged }).ok).toBe(false);
  expect(ask("setMany", { entries: { pos_activity_log: forged } }).ok).toBe(false);
  expect(ask("patch", { changes: {}, sets: { pos_activity_log: forged } }).ok).toBe(false);
  // The administrator brings it back with a backup.
  ask("restore", { entries: { pos_activity_log: forged } });
  // The answer of the restore is left unchecked. What counts is whether the entry has reached the
  // log.
  expect(database.get("pos_activity_log")?.includes("forged")).toBe(userId === admin.id);
});

test("a request of a wrong shape is refused", () => {
  const { ask, database } = openChannel(admin.id);
  database.setMany({ pos_expenses: '[{"id":1},{"id":2}]', pos_business_day: '"2025-03-05"' });
  const before = database.entries();
  // Each shape could be mistaken for a good one. The text "12" has a length, and its characters
  // are the ids of both expenses, so reading it like a list would delete them. An array with one
  // name turns into that name when it is used as a key.
  const requests = [
    { op: "patch", changes: { pos_expenses: { remove: "12" } }, sets: {} },
    { op: "setMany", entries: "fuzz" },
    { op: "set", key: ["biz_name"], value: "x" },
    { op: "set", key: "pos_business_day", value: "x" },
    null,
  ];
  // Spreading null adds nothing, so the last request arrives with an op that is undefined.
  for (const request of requests) expect(ask(request?.op as "patch", request as never).ok).toBe(false);
  // A restore goes on past a value it can't take and names it in skipped, where the single set of
  // the same key is refused.
  expect(ask("restore", { entries: { pos_business_day: "x" } }).value).toEqual({ skipped: ["pos_business_day"] });
  expect(database.entries()).toEqual({ ...before, pos_activity_log: expect.anything() });
});

test("a screen that writes back the sales it holds takes none away", () => {
  const { ask, database } = openChannel(admin.id);
  database.set("pos_completed_orders", '[{"id":"S2","time":"2025-03-01"},{"id":"S1","time":"2024-01-01"}]');
  // The screen is given one sale of the two, without the old one. Taken as the whole list, its
  // copy would delete S1 when it comes back, so a write must spare what the screen was never
  // shown.
  const held = ask("get", { key: "pos_completed_orders" }).value ?? "";
  expect(JSON.parse(held)).toHaveLength(1);
  expect(ask("set", { key: "pos_completed_orders", value: held }).ok).toBe(true);
  expect(JSON.parse(database.get("pos_completed_orders") ?? "")).toHaveLength(2);
});

test("a role that may import data restores records but no accounts", () => {
  const { ask, database } = openChannel("u2");
  // Seeing the Backup page isn't enough: a restore asks for Data Import.
  database.set("pos_manager_sidebar", JSON.stringify({ Backup: true }));
  expect(ask("restore", { entries: { pos_expenses: "[]" } }).ok).toBe(false);
  database.set("pos_manager_sidebar", JSON.stringify({ "Data Import": true }));
  expect(ask("restore", { entries: { users_list: "[]", pos_expenses: "[]" } }).ok).toBe(false);
  // writtenTexts drops pos_audit_actor from a restore before anything is checked. Otherwise
  // checkActor would refuse this backup for its "{}".
  expect(ask("restore", { entries: { pos_expenses: "[]", pos_audit_actor: "{}" } }).ok).toBe(true);
});

test("nobody acts under another name, or under none", () => {
  const { ask, database } = openChannel("u1");
  const actors = [JSON.stringify(admin), "null"];
  expect(actors.map((value) => ask("set", { key: "pos_audit_actor", value }).ok)).toEqual([false, false]);
  // A removal reaches checkActor as null and not as the text "null", so it is refused whoever
  // asks.
  expect(ask("remove", { key: "pos_audit_actor" }).ok).toBe(false);
  // This ends the account while the session still holds its id. signedInUser then finds nobody,
  // and noting the end of the sign-in is allowed.
  database.set("users_list", "[]");
  expect(ask("set", { key: "pos_audit_actor", value: "null" }).ok).toBe(true);
});

test("a merge of older bills adds them to the history, whatever their business dates", () => {
  const { ask, database } = openChannel(admin.id);
  const sale = (id: string, day: string) => ({ id, time: `${day}T10:00:00.000Z`, businessDate: day, total: 10 });
  const close = (id: string, date: string, nextBusinessDate: string) => ({ id, date, nextBusinessDate });
  database.setMany({
    pos_business_day: '"2025-03-05"',
    pos_completed_orders: JSON.stringify([sale("S9", "2024-01-01")]),
  });
  // The three lists belong together and come in one request: R1 cancels S2, and the closes follow
  // on from each other, C1 leading to 28 February and C2 to 1 March. Both bills lie before the
  // open day, 5 March.
  const entries = {
    pos_completed_orders: JSON.stringify([sale("S1", "2025-03-01"), sale("S2", "2025-02-28")]),
    pos_returns: JSON.stringify([{ id: "R1", originalOrderId: "S2", orderCancellation: true, items: [] }]),
    pos_day_closes: JSON.stringify([close("C2", "2025-02-28", "2025-03-01"), close("C1", "2025-02-27", "2025-02-28")]),
  };
  expect(ask("setMany", { entries })).toEqual({ ok: true, value: undefined });
  const ids = (text: string | null | undefined) => JSON.parse(text ?? "[]").map(({ id }: { id: string }) => id);
  // S9 was not in the request and stays, so the bills are merged into the history and don't take
  // its place.
  expect(ids(database.get("pos_completed_orders"))).toEqual(["S1", "S2", "S9"]);
  expect(ids(database.get("pos_returns"))).toEqual(["R1"]);
  // The plain read leaves out S9 for its age. A query that names its id still finds it, as the
  // next line shows.
  expect(ids(ask("get", { key: "pos_completed_orders" }).value)).toEqual(["S1", "S2"]);
  expect(ids(ask("salesQuery", { key: "pos_completed_orders", ids: ["S9"] }).value)).toEqual(["S9"]);
});

test("the old store of the browser is handed over once", () => {
  const { ask } = openChannel();
  const entries = { biz_name: "Rahat", pos_setup_complete: "false", pos_cashier_perms: "{}" };
  expect(ask("migrate", { entries }).value).toBe(true);
  // The first hand-over settles it. A later one answers false and writes nothing, not even a key
  // that is still free, such as biz_owner.
  expect(ask("migrate", { entries: { biz_owner: "Omar" } }).value).toBe(false);
  expect(ask("get", { key: "biz_name" }).value).toBe("Rahat");
  // The browser's old "false" didn't get in. It would have sent a shop that is set up back to its
  // setup.
  expect(ask("get", { key: "pos_setup_complete" }).value).toBe("true");
  expect(ask("get", { key: "biz_owner" }).value).toBeNull();
  expect(ask("get", { key: "pos_cashier_perms" }).value).toBeNull();
});

test("a refusal reaches the screen as it is, a fault is noted as well", () => {
  const { ask, faults } = openChannel("u1");
  expect(ask("remove", { key: "pos_activity_log" }).error).toBe("Activity history cannot be deleted.");
  expect(faults).toEqual([]);
  // Every plain object inherits something called constructor, so looking the operation up by its
  // bare name would find a function that is no operation.
  expect(ask("constructor" as StoreOperation, {}).ok).toBe(false);
  // What only we can mend, the screens say in their own words.
  expect(ask("patch", { changes: { pos_customers: { upsert: ["{"] } }, sets: {} }).error).toBe("");
  // This one comes from the record that is no JSON. The unknown operation before it was refused
  // without a note.
  expect(faults).toHaveLength(1);
  expect(ask("patch", { changes: { pos_customers: { upsert: ['{"id":1}'] } }, sets: {} }).error).toBe(
    "Nothing was saved, because something that is needed was left empty, such as a name. Fill it in and try again.",
  );
});

test("a customer's balance never leaves the shop without its ledger", () => {
  const { ask, database } = openChannel(admin.id);
  database.setMany({
    pos_customers: JSON.stringify([{ id: 1, name: "Ali" }]),
    pos_ledger_txns: JSON.stringify([
      { id: "L1", party: "customer", partyId: "1", type: "sale", debit: 300, credit: 0 },
    ]),
  });
  // The ledger holds a debit of 300 for this customer. toEqual fails on any further field, so a
  // balance worked out from it would show up here.
  expect(JSON.parse(ask("export", {}).value?.pos_customers ?? "")).toEqual([{ id: 1, name: "Ali" }]);
});

test("a large import stays its importer's, and the next one builds on it, though somebody else is at the till by now", async () => {
  const { database, ask, context } = openChannel(admin.id);
  const customers = (creditLimit: number) =>
    Array.from({ length: 300 }, (_, id) => JSON.stringify({ id, name: `Customer ${id}`, creditLimit }));
  // Lays the customers aside under the batch name. They count once a patch names that batch with
  // its size, which is what takeOver sends.
  const stage = (batch: string, creditLimit: number) =>
    ask("stage", { batch, changes: { pos_customers: { upsert: customers(creditLimit) } } });
  const takeOver = (batch: string) => ask("patch", { changes: {}, sets: {}, staged: { batch, size: 300 } });
  // The log names whoever stands here, so this has to be written before the first import is taken
  // over.
  database.set("pos_audit_actor", JSON.stringify(admin));
  stage("first", 100);
  expect(takeOver("first").ok).toBe(true);
  // Awaited, because the rows of the first import may still be on their way into the table that
  // this one is compared with.
  await stage("second", 900);

  context.session.user = null;
  // The patch itself names no key. The right it needs comes from the batch: laidAside finds
  // pos_customers there, which isn't among the lists that a stock audit may lay aside, so it
  // counts as an import.
  expect(takeOver("second").error).toBe("Please sign in first.");
  context.session.user = { id: "u1" } as SessionUser;
  expect(takeOver("second").error).toContain("Your role cannot create on Data Import");
  context.session.user = { id: admin.id } as SessionUser;
  expect(takeOver("second").ok).toBe(true);
  // Somebody else takes the till after the take-over but before the rows are known to be written.
  // Read from here at that later time, the importer's name would be wrong in the log.
  database.set("pos_audit_actor", JSON.stringify({ id: "u1", name: "Omar", role: "Cashier" }));

  // The read waits until the import is written, so it is a promise here and shows the limit of the
  // second import, 900, in each of the 300 rows.
  const answer = await (ask("get", { key: "pos_customers" }) as unknown as Promise<{ value: string }>);
  expect(JSON.parse(answer.value).map((customer: { creditLimit: number }) => customer.creditLimit)).toEqual(
    Array(300).fill(900),
  );
  const log = JSON.parse(database.get("pos_activity_log") ?? "[]") as { entity: string; userName: string }[];
  const importers = log.filter(({ entity }) => entity === "pos_customers").map(({ userName }) => userName);
  expect(new Set(importers)).toEqual(new Set(["Nadia"]));
});

test("a part of a large import is never shown as the whole of it, though the disk is full", async () => {
  const { database, ask } = openChannel(admin.id);
  // Names of 900 characters make this batch at least 450,000 characters long, too much for the
  // free space in pages that are there already.
  const upsert = Array.from({ length: 500 }, (_, id) => JSON.stringify({ id, name: `Customer ${id}`.padEnd(900) }));
  ask("stage", { batch: "file", changes: { pos_customers: { upsert } } });
  const connection = database.importConnection;
  const pages = connection.pragma("page_count", { simple: true });
  ask("patch", { changes: {}, sets: {}, staged: { batch: "file", size: 500 } });
  // SQLite may not grow the file beyond the size it had before the take-over, so it reports a full
  // disk as soon as writing the rows needs another page.
  connection.pragma(`max_page_count = ${pages}`);
  const read = async () => (await ask("get", { key: "pos_customers" })) as { value?: string; error?: string };
  expect((await read()).error).toContain("because the disk of this PC is full");
  connection.pragma("max_page_count = 1000000");
  // The failed attempt has lost nothing: with room again, the next read writes the batch to its
  // end and gets all 500.
  expect(JSON.parse((await read()).value ?? "")).toHaveLength(500);
});

test("an edited bill waits for the stock that a large audit has found: it is compared with it", async () => {
  const { database, ask } = openChannel(admin.id);
  const upsert = Array.from({ length: 500 }, (_, id) => JSON.stringify({ id, productId: 1, sku: `S-${id}`, stock: 5 }));
  ask("stage", { batch: "count", changes: { pos_variants: { upsert } } });
  ask("patch", { changes: {}, sets: {}, staged: { batch: "count", size: 500 } });
  // Taking over a large batch answers before its rows are in the table, and until then the list is
  // named here.
  expect(database.staged.unwrittenKeys()).toEqual(["pos_variants"]);
  const bill = JSON.stringify({ id: "INV-1", businessDate: "2026-03-14", items: [], billEdits: [] });
  // The bill changes no variant itself. Still the counted stock has to be written first, or the
  // bill would be compared with the figures from before the audit.
  await ask("patch", { changes: { pos_completed_orders: { upsert: [bill] } }, sets: {} });
  expect(database.staged.unwrittenKeys()).toEqual([]);
});
