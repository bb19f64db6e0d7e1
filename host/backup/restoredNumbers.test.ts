/*
 * Checks that no invoice, purchase or label number is given twice, even though a restore takes the
 * shop back to an older state. `work` gives numbers from what the database holds, as the screens
 * do, and fails on the first repeat. Each test works before the backup and again after it,
 * restores, and then works on. The numbers on paper live in the closure of `openPaperwork`,
 * outside any database, so one `work` has to serve a whole test, across all its PCs.
 */
import { expect, test, vi } from "vitest";
import { UsedCodes } from "../../shared/catalogue/productCodes";
import { lastPurchaseNumber, nextPurchaseNumber } from "../../shared/events/purchaseNumber";
import type { Variant } from "../../shared/records/product";
import type { Purchase } from "../../shared/records/purchase";
import { nextInvoice } from "../../shared/sale/invoiceNumber";
import { readSetting } from "../../shared/settings/settingOf";
import { asAdmin } from "../access/testShop";
import { storeMethods } from "../bridge/store/storeChannel";
import type { HostContext } from "../context";
import { openTestShop, readList, temporaryFolder } from "../database/testShop";
import { sessionMethods } from "../signIn/session";
import { backupMethods } from "./backupMethods";
import { openShopWithBackups } from "./testBackups";

vi.mock("./runTask", () => import("./testTasks"));

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/** Sells, buys and labels as the screens do. What stands on paper afterwards is given only once. */
function openPaperwork() {
  const paper = new Set<string>();
  const note = (number: string) => {
    expect(paper).not.toContain(number);
    paper.add(number);
  };
  return function work({ database }: HostContext, times = 3) {
    for (let time = 0; time < times; time += 1) {
      // Read anew in each round, so that the numbers follow whatever a restore has just left in
      // the database.
      const counter = database.get("pos_invoice_counter");
      const invoice = nextInvoice(counter, readSetting("invoice_start_num", database.get), 0);
      const prefix = readSetting("invoice_prefix", database.get);
      note(`${prefix}${invoice}`);
      // There is no list before the first purchase, nor after a test has removed it.
      const purchases = (readList(database, "pos_purchases") ?? []) as unknown as Purchase[];
      const bought = nextPurchaseNumber(
        lastPurchaseNumber(purchases),
        Number(database.get("pos_purchase_invoice_counter")),
      );
      note(`purchase ${bought}`);
      const variants = readList(database, "pos_variants") as unknown as Variant[];
      // Both the codes in use and the stored starting point go into the next label code. After a
      // restore the codes given since the backup are missing from the variants.
      const codes = variants.flatMap(({ sku, barcode }) => [sku, barcode]);
      const code = new UsedCodes(codes, Number(database.get("pos_label_codes_from"))).nextBase();
      note(`label ${code}`);
      const bill = { id: `${prefix}${invoice}`, time: "2026-03-14T10:00:00.000Z", total: 5, items: [] };
      // The two counters mean different things: that of invoices holds the next number, that of
      // purchases the last one given. After invoice 5 and purchase 5 they stand at 6 and 5.
      database.patch(
        {
          pos_completed_orders: { upsert: [JSON.stringify(bill)], front: true },
          pos_purchases: { upsert: [JSON.stringify({ id: `P${bought}`, invoice: String(bought), items: [] })] },
          pos_variants: { upsert: [JSON.stringify({ id: Number(code), productId: 1, sku: code, barcode: code })] },
        },
        { pos_invoice_counter: String(invoice + 1), pos_purchase_invoice_counter: String(bought) },
      );
    }
  };
}

async function openWorkedShop(stored: Record<string, string> = {}) {
  const shop = await openShopWithBackups();
  await sessionMethods.login(shop.context, asAdmin);
  // `work` reads the variants without a fallback, so at least one has to be stored first.
  const maker = { id: 1, productId: 1, sku: "8964000123456", barcode: "8964000123456" };
  shop.context.database.setMany({ pos_variants: JSON.stringify([maker]), ...stored });
  const work = openPaperwork();
  // These three rounds are in the backup, which is why three bills are expected after a restore.
  work(shop.context);
  const { path } = await shop.backUp();
  const read = async () => {
    const answer = await backupMethods.readBackup(shop.context, path, "");
    if (!answer.ok) throw new Error(answer.message);
    return JSON.parse(answer.content) as { data: Record<string, string>; exportedAt: string };
  };
  return { ...shop, work, read };
}

test("no number is given again after a restore on the same PC, however often", async () => {
  const { context, time, work, read } = await openWorkedShop();
  const { database } = context;
  // A minute, a day and no time at all: on the same PC, numbers must not depend on the clock
  // having moved on.
  for (const later of [MINUTE, DAY, 0]) {
    time.now += later;
    // Each pass gives three more numbers that the backup does not know. The restore takes their
    // bills away but must leave the counter where it stands.
    work(context);
    const counter = database.get("pos_invoice_counter");
    const { data, exportedAt } = await read();
    expect(storeMethods.request(context, { op: "restore", entries: data, exportedAt })).toMatchObject({ ok: true });
    expect(readList(database, "pos_completed_orders")).toHaveLength(3);
    // This PC knows what it has given: there is no gap.
    expect(database.get("pos_invoice_counter")).toBe(counter);
  }
  work(context);
});

test("no number is given again after a restore on a new PC, and on the next one", async () => {
  const { context, time, work, read } = await openWorkedShop();
  // Thirty more rounds exist only on paper and on the old PC; a new PC has no way to read them
  // from the backup.
  work(context, 30);
  const { data, exportedAt } = await read();
  for (let place = 0; place < 2; place += 1) {
    time.now += DAY;
    const dataFolder = temporaryFolder();
    // Both new PCs start from the same data with a database of their own. The second cannot know
    // what the first has given; its clock is a day further on.
    const pc = { ...context, dataFolder, database: openTestShop({ clock: context.clock }, dataFolder) };
    await backupMethods.restoreSetupBackup(pc, data, undefined, exportedAt);
    work(pc, 30);
  }
});

test.each<[string, { backup: Record<string, string>; pc: Record<string, string> }]>([
  [
    "has another prefix",
    { backup: { invoice_prefix: "A-" }, pc: { invoice_prefix: "INV-", pos_invoice_counter: "90" } },
  ],
  [
    "has gone on further than this PC",
    {
      backup: { pos_invoice_counter: "700", pos_purchase_invoice_counter: "700" },
      pc: { pos_invoice_counter: "5", pos_purchase_invoice_counter: "5" },
    },
  ],
])("nobody knows how far the numbers went of a backup that %s", async (_, { backup, pc }) => {
  const { context, time, work, read } = await openWorkedShop(backup);
  const { data, exportedAt } = await read();
  work(context, 30);
  // Takes away the records from which this PC could tell how far it had come, and then sets its
  // counters by hand. In the second case the backup says 700 while this PC claims 5.
  for (const key of ["pos_purchases", "pos_completed_orders"]) context.database.remove(key);
  context.database.setMany(pc);
  time.now += DAY;
  expect(storeMethods.request(context, { op: "restore", entries: data, exportedAt })).toMatchObject({ ok: true });
  // Fails if any number from before the backup, or from the thirty rounds after it, comes up
  // again.
  work(context);
});
