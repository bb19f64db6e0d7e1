/*
 * Checks that a backup written by one shop can be read and restored, both onto a PC without a shop
 * and over the shop that wrote it. A shop is filled, what can be compared is noted by `contents`,
 * the backup is read back through `readBackup`, and the database is compared with the note after
 * the restore. At setup the path is `restoreSetupBackup`; over a shop in use it is the store
 * channel, with an administrator signed in. Further cases cover which keys stay behind, how photos
 * travel, and the refusal while an import is unfinished.
 */
import { readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import Database from "better-sqlite3";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { longHistory } from "../../shared/backup/longHistory";
import { isInBackup, STORED_KEYS } from "../../shared/records/storageKeys";
import { FBR_DEFAULTS } from "../../shared/sale/fbrSettings";
import { asAdmin } from "../access/testShop";
import { storeMethods } from "../bridge/store/storeChannel";
import type { HostContext } from "../context";
import type { ShopDatabase } from "../database/engine/types";
import { lists } from "../database/families";
import { openTestShop, readList, temporaryFolder } from "../database/testShop";
import { keepPcRole } from "../desktop/pcRole";
import { sessionMethods } from "../signIn/session";
import { backupMethods } from "./backupMethods";
import { leaveHistoriesInFile, openShopWithBackups, photo } from "./testBackups";

// `restoreWithHistories` hands its work to `runTask`, which comes from testTasks here. Vitest
// lifts this call above the imports, so the modules imported above get the replacement too.
vi.mock("./runTask", () => import("./testTasks"));

/**
 * Lists and flags are stored as JSON text, so `{ a: true }` becomes `{ a: "true" }`. Plain
 * settings such as `biz_name` are passed without this, or they would gain quotes.
 */
const json = (values: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)]));

/** A shop with something in every kind of list, whose goods and bills show photos. */
function fill(database: ShopDatabase): void {
  // The quotes, the backslash and the Urdu letters in the name would show any mistake in escaping.
  // Twelve is also the number of rows that a history left in the file must report further down.
  const bills = Array.from({ length: 12 }, (_, index) => ({
    id: `INV-${index}`,
    time: new Date(Date.UTC(2025, 0, 1 + index)).toISOString(),
    customerId: "4",
    total: 150.5,
    status: "completed",
    items: [{ productId: 7, name: 'چاول "1 kg"\\', price: 150.5, quantity: 1, image: photo("rice") }],
  }));
  // Ledger and stock moves are derived from the bills, so each of these histories has twelve rows
  // with ids such as `LT-INV-0` and `SM-INV-0`.
  database.setMany({
    biz_type: "grocery",
    biz_name: "Karachi Corner Store",
    biz_address: "Shop 4\nSaddar",
    invoice_prefix: "INV-",
    ...json({
      pos_products: [
        { id: 3, name: "Rice", category: "Grain", image: photo("rice") },
        { id: 4, name: "Tea", image: photo("tea") },
      ],
      pos_variants: [{ id: 7, productId: 3, sku: "R1", price: 150.5, cost: 100, stock: 8.25, lowStockLimit: 2 }],
      pos_categories: ["Grain", "چائے"],
      pos_customers: [{ id: 4, name: "Ali" }],
      pos_ledger_txns: bills.map(({ id }) => ({
        id: `LT-${id}`,
        party: "customer",
        partyId: "4",
        type: "sale",
        date: "2025-01-01",
        debit: 150.5,
        credit: 0,
      })),
      pos_completed_orders: bills,
      pos_stock_moves: bills.map(({ id }) => ({
        id: `SM-${id}`,
        date: "2025-01-01",
        productId: 7,
        type: "sale",
        qty: -1,
        reason: id,
      })),
      pos_day_closes: [
        { id: "C1", date: "2025-01-01", closedAt: "2025-01-01T20:00:00Z", nextBusinessDate: "2025-01-02" },
      ],
      pos_held_orders: [{ id: "H1", items: [{ image: photo("tea") }] }],
      pos_cashier_perms: { Sales: true },
    }),
  });
}

/**
 * Stops before the closing quote, so that taking out a match leaves `"image":""`, which is still
 * valid JSON.
 */
const PHOTOS = /pos-media:[^"]*/g;

/** They go on behind those that were given since. */
const NUMBERS = ["pos_invoice_counter", "pos_purchase_invoice_counter", "pos_label_codes_from"];

/** What travels with a backup: of bills not the photos of their lines. The log only grows. */
function contents({ entries }: ShopDatabase) {
  // The defaults let this work on a database that has stored neither a log nor bills.
  const {
    pos_activity_log: log = "[]",
    pos_setup_complete: _,
    pos_completed_orders: bills = "",
    ...others
  } = entries();
  // Bills come back without their photos, so the references are taken out on both sides of a
  // comparison.
  const all = { ...others, pos_completed_orders: bills.replace(PHOTOS, "") };
  // An empty list counts the same as one that is not stored, so it makes no difference which of
  // the two a restore leaves behind. The log is only counted, because its entries in a backup name
  // photos differently.
  return {
    kept: Object.fromEntries(
      Object.entries(all).filter(
        ([key, text]) => isInBackup(key) && !NUMBERS.includes(key) && !["[]", "{}"].includes(text),
      ),
    ),
    log: JSON.parse(log).length as number,
  };
}

function indexesOf({ file }: ShopDatabase): unknown[] {
  // Reads the schema from the file itself on a connection of its own, which is closed when the
  // test ends, also if it fails. Ordering by name makes the order in which indexes were created
  // irrelevant.
  const connection = new Database(file, { readonly: true });
  onTestFinished(() => void connection.close());
  return connection.prepare("SELECT name FROM sqlite_master WHERE type = 'index' ORDER BY name").all();
}

/** A filled shop with its backup, and its administrator signed in. */
async function openSavedShop() {
  // The sign-in has to come before any restore over this shop: the log entry of the restore is
  // expected to carry the administrator's name.
  const { context, backUp } = await openShopWithBackups();
  fill(context.database);
  await sessionMethods.login(context, asAdmin);
  const { path } = await backUp();
  return { context, backUp, path, before: contents(context.database) };
}

/** A PC on which nobody has set up a shop. */
function emptyPc(context: HostContext): HostContext {
  // Folder, database and session are new, while the rest of the context, such as the clock, is
  // shared with the old PC.
  const dataFolder = temporaryFolder();
  return {
    ...context,
    dataFolder,
    database: openTestShop({}, dataFolder),
    session: { user: null, pendingAccountId: null },
  };
}

/**
 * A refusal is thrown with its code, so a file that cannot be opened fails here and not in some
 * later comparison.
 */
async function read(context: HostContext, path: string, password = "") {
  const answer = await backupMethods.readBackup(context, path, password);
  if (!answer.ok) throw new Error(answer.code);
  return JSON.parse(answer.content).data as Record<string, string>;
}

// The second column runs at the start of each case. With `leaveHistoriesInFile` the values read
// from a backup only stand for the long histories, which sends the restore through
// `restoreWithHistories`.
describe.each([
  ["whole", () => {}],
  ["whose histories stay in the file", leaveHistoriesInFile],
])("a backup %s", (_, prepare) => {
  test.each([
    ["plain", ""],
    ["protected", "open-sesame"],
  ])("brings the shop back on an empty PC: %s", async (_, password) => {
    prepare();
    const { context, backUp } = await openShopWithBackups();
    fill(context.database);
    const before = contents(context.database);
    const { path } = await backUp({ encrypt: password !== "", password });

    const pc = emptyPc(context);
    const data = await read(pc, path, password);
    // Makes sure that the case takes the path it is named after: text that holds the bills
    // themselves gives no `longHistory`, text that stands for them gives the 12 rows.
    const isLong = longHistory(data.pos_completed_orders);
    expect(isLong?.rows).toBe(prepare === leaveHistoriesInFile ? 12 : undefined);
    // The folder around the backup is passed along, and is expected as `backup_path` afterwards.
    await backupMethods.restoreSetupBackup(pc, data, join(path, ".."));

    const after = contents(pc.database);
    expect(after.kept).toEqual(before.kept);
    // The restore adds one entry of its own.
    expect(after.log).toBe(before.log + 1);
    // Rows could come back complete and still have lost an index, which no comparison of values
    // would show.
    expect(indexesOf(pc.database)).toEqual(indexesOf(context.database));
    expect(readdirSync(pc.database.media.folder).sort()).toEqual(readdirSync(context.database.media.folder).sort());
    expect(pc.database.get("backup_path")).toBe(join(path, ".."));
    expect(backupMethods.restoreReviewStatus(pc)).toMatchObject({ pending: true });
  });

  test("replaces everything that the shop has entered since, also where the backup had nothing", async () => {
    prepare();
    const { context, path, before } = await openSavedShop();
    const { database } = context;

    // Noted after the backup was written. It must survive, since a restore over a shop keeps this
    // PC's log and not that of the backup.
    const log = readList(database, "pos_activity_log");
    const [close] = readList(database, "pos_day_closes");
    // Four kinds of change have to be undone: a list that the backup lacks, bills that were
    // replaced, a second close for the same date, and customers that were emptied.
    database.setMany(
      json({
        pos_expenses: [{ id: "E1", amount: 50 }],
        pos_completed_orders: [{ id: "INV-99", time: "2025-02-01T00:00:00Z", total: 1, items: [] }],
        pos_day_closes: [{ ...close, id: "C2" }, close],
        pos_customers: [],
      }),
    );
    const data = await read(context, path);
    // The flag is set to "false" on purpose: a shop in use must stay set up whatever the entries
    // say. `requestAsync` is awaited because histories in the file are restored by a task.
    const answer = await storeMethods.requestAsync(context, {
      op: "restore",
      entries: { ...data, pos_setup_complete: "false" },
    });
    expect(answer).toEqual({ ok: true, value: { skipped: [] } });
    expect(contents(database).kept).toEqual(before.kept);
    expect(readList(database, "pos_expenses")).toEqual([]);
    // This PC's log still refers to photos, which a backup's log does not. Finding it unchanged
    // below therefore proves that it was not swapped for the backup's.
    expect(JSON.stringify(log)).toMatch(PHOTOS);
    expect(readList(database, "pos_activity_log").slice(0, log.length)).toEqual(log);
    expect(database.get("pos_setup_complete")).toBe("true");
    expect(readList(database, "pos_activity_log").at(-1)).toMatchObject({ action: "restore", userName: "Ayesha Khan" });
  });
});

/** What belongs to the old PC: its printers, its backups and its look. What the shop's other PCs have done comes anew. */
const STAYS_BEHIND = [
  ...["pos_date_answer", "pos_audit_actor", "pos_fbr_settings", "pos_restore_review_pending"],
  ...["mc_remote_sales", "mc_goods_of", "mc_lost_counts", "mc_counter_day_closes", "mc_customer_purchase_totals"],
  ...["printer_receipt", "printer_label", "printer_label_asked", "backup_folder_confirmed", "backup_history"],
  ...["backup_daily_enabled", "backup_daily_time", "backup_daily_times"],
  ...["backup_weekly_enabled", "backup_weekly_days", "backup_weekly_time", "backup_weekly_times"],
  ...["backup_monthly_enabled", "backup_monthly_date", "backup_monthly_time", "backup_monthly_times"],
  ...["pos_theme", "pos_dark", "pos_textsize", "pos_sidebar_groups", "pos_quickstart_hidden"],
  "pos_remembered_username",
];

test("whatever is stored comes back on an empty PC, but for what belongs to the old one", async () => {
  const { context, backUp } = await openShopWithBackups();
  const { database } = context;
  const keys = Object.keys(STORED_KEYS);
  // One record with the fields that the various lists ask for, so that it can stand in each of
  // them.
  const record = {
    id: "1",
    name: "1",
    type: "sale",
    direction: "in",
    date: "2026-03-10",
    time: "2026-03-10T04:00:00Z",
  };
  const values = Object.fromEntries(keys.map((key) => [key, key in lists ? [record] : 5_000]));
  // The documents for FBR are made of the bills.
  database.fbr.save({ ...FBR_DEFAULTS, enabled: true });
  // Goes in as a patch after FBR has been enabled, so that the document for this bill is made by
  // the database and not by the test.
  database.patch({ pos_completed_orders: { upsert: [JSON.stringify(record)] } });
  const texts = Object.entries(json({ ...values, pos_business_day: "2026-03-10" }));
  // Fills only what is still empty, so that values which the shop has made itself are not
  // overwritten.
  database.setMany(Object.fromEntries(texts.filter(([key]) => !database.get(key))));
  const before = database.entries();
  // Guards the comparison below: `isBack` reads a missing value as empty text, so a key that is
  // absent on both sides would pass as restored.
  expect(keys.filter((key) => !before[key])).toEqual([]);
  const { path } = await backUp();

  const pc = emptyPc(context);
  // What several PCs had, a single one takes over as its own.
  keepPcRole(pc, "server");
  await backupMethods.restoreSetupBackup(pc, await read(pc, path), join(path, ".."));
  const after = pc.database.entries();
  const isBack = (key: string) => {
    // Numbers have to come back higher: a counter at 5000 must be above 5000 afterwards. For the
    // log, the closing bracket is cut off, since `[{"a":1}` is the beginning of
    // `[{"a":1},{"b":2}]`.
    const [stored = "", restored = ""] = [before[key], after[key]];
    if (NUMBERS.includes(key)) return Number(restored) > Number(stored);
    // The log has grown since.
    return key === "pos_activity_log" ? restored.startsWith(stored.slice(0, -1)) : restored === stored;
  };
  // Compares both ways: it fails if a further key stays behind, and also if one from the list
  // comes back.
  expect(keys.filter((key) => !isBack(key)).sort()).toEqual(STAYS_BEHIND.sort());
});

test("a photo is in a backup for its product, and not once more for each sale", async () => {
  const { context, path } = await openSavedShop();
  const { pos_products: products, pos_completed_orders: bills, pos_activity_log: log } = await read(context, path);
  // The photo itself is carried by the product alone. The log has a short mark of eight hex digits
  // in its place, and the bills have nothing.
  expect([products, bills, log].map((text) => text?.includes(photo("rice")))).toEqual([true, false, false]);
  expect(log).toMatch(/"image":"photo [0-9a-f]{8}"/);
  expect([bills, log].join()).not.toMatch(PHOTOS);
  // Only the copy in the backup goes without; the shop's own bill keeps its reference.
  expect(readList(context.database, "pos_completed_orders")[0]?.items[0]?.image).toMatch(PHOTOS);
});

test("a shop without its photos gets everything back from last night's backup", async () => {
  const { context, backUp, path, before } = await openSavedShop();
  const { database } = context;
  const photos = readdirSync(database.media.folder).sort();
  // Products, twelve bills and a held order share two photos, and each photo is stored once.
  expect(photos).toHaveLength(2);
  rmSync(database.media.folder, { recursive: true });

  const data = await read(context, path);
  // A backup is still written when the photo files are gone. It counts them as lost and gives the
  // product an empty image instead of a reference that leads nowhere.
  const withoutPhotos = await backUp();
  expect(withoutPhotos.lostPhotos).toBe(2);
  expect((await read(context, withoutPhotos.path)).pos_products).toContain('"name":"Tea","image":""');
  // The histories are part of the text here, so the restore is complete when the call returns and
  // nothing is awaited.
  storeMethods.request(context, { op: "restore", entries: data });
  expect(contents(database).kept).toEqual(before.kept);
  expect(readdirSync(database.media.folder).sort()).toEqual(photos);
});

test("nothing is restored while an import still adds its records", async () => {
  const { context } = await openShopWithBackups();
  const { database } = context;
  const connection = new Database(database.file);
  // Plants the progress row of an unfinished import, which `restoreBackup` finds through
  // `unwrittenImport`.
  connection.exec(
    "CREATE TABLE import_progress (steps, step, last_row); INSERT INTO import_progress VALUES ('[]', 0, 5)",
  );
  await sessionMethods.login(context, asAdmin);
  const restore = () => storeMethods.request(context, { op: "restore", entries: { biz_name: "Old" } });
  expect(await restore()).toMatchObject({ ok: false, error: expect.stringContaining("still adding its records") });
  // Without the table no import is pending, and the very same request goes through.
  connection.exec("DROP TABLE import_progress");
  connection.close();
  expect(await restore()).toMatchObject({ ok: true });
});
