/*
 * Runs the whole upgrade against a real shop server program with a small shop, once straight
 * through and once with interruptions at its weak moments. Both tests open the same shop, send
 * operations as the screens do and compare the totals that the transfer reports with sums worked
 * out by hand. The second one rewinds the kept stage or kills the program, then checks that the
 * next step finds out what really happened.
 */
import { readdirSync, readFileSync, statSync } from "node:fs";
import { dirname, join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { expect, test, vi } from "vitest";
import type { UpgradeStage } from "../../../shared/bridge/upgradeOperations";
import { readList } from "../../database/testShop";
import { askProgram, programProcess } from "../../shopServer/program/askProgram";
import { OWNER, openServerPc } from "../../shopServer/testServerPc";
import { isServerPc, keepUpgradeState, refuseWhileUpgrading, upgradeState } from "../../shopServer/upgradeState";
import { sessionMethods } from "../../signIn/session";

// Vitest lifts this call above the imports, so the code that writes the safety files gets the
// replacement too.
vi.mock("../../backup/runTask", () => import("../../backup/testTasks"));

const soap = { id: 1, name: "Lux Soap", status: "Active", attributes: {} };
/**
 * Stock and price have fractions on purpose: the sums below are in thousandths and hundredths,
 * where a rounding slip would show.
 */
const pack = { id: 1, productId: 1, sku: "LS", barcode: "1", price: 140, cost: 118.35, stock: 12.5, godownStock: 4 };
const bill = (id: string, total: number) => ({
  ...{ id, cashier: "Bilal", items: [{ cartId: "1", productId: 1, name: "Lux Soap", quantity: 1, price: total }] },
  ...{ subtotal: total, discount: 0, tax: 0, total, paymentMethod: "Cash", status: "completed" },
  ...{ time: "2026-03-09T10:00:00.000Z", businessDate: "2026-03-09" },
});
const owed = (id: string, party: string, partyId: number, debit: number, credit: number) => ({
  ...{ id, party, partyId, debit, credit, type: "entry", date: "2026-03-09", refNo: "", description: "" },
});
const SHOP = {
  biz_name: "Karachi Corner Store",
  pos_products: [soap],
  pos_variants: [pack, { ...pack, id: 2, barcode: "2", stock: 3, godownStock: undefined }],
  pos_customers: [{ id: 1, name: "Ahmed" }],
  pos_suppliers: [{ id: 1, name: "Meadow Traders" }],
  pos_completed_orders: [bill("INV-2", 0.1), bill("INV-1", 140.25)],
  pos_ledger_txns: [owed("L1", "customer", 1, 99.99, 0), owed("L2", "supplier", 1, 0, 1000.01)],
  pos_day_closes: [{ id: "D1", date: "2026-03-08", counted: 5 }],
  pos_business_day: "2026-03-09",
  pos_categories: ["Household"],
};
/**
 * Worked out from SHOP: stock 12.5 + 3 = 15.5, so 15500; godown 4 and none, so 4000; sales 0.1 +
 * 140.25 = 140.35, so 14035. The customer's debit of 99.99 gives 9999, and the supplier's credit
 * of 1000.01 counts as positive, 100001.
 */
const SUMS = {
  ...{ stockMilli: "15500", godownMilli: "4000", salesPaisa: "14035" },
  ...{ customersPaisa: "9999", suppliersPaisa: "100001" },
};

async function openShop() {
  const shop = await openServerPc();
  // The shop's name is stored as plain text and everything else as JSON, which is why the business
  // day is later read back with its quotes.
  const texts = Object.entries(SHOP).map(([key, value]) => [key, key === "biz_name" ? value : JSON.stringify(value)]);
  shop.database.setMany(Object.fromEntries(texts));
  return shop;
}

test("a single PC becomes the shop server and its main counter with all that it had", async () => {
  const { context, database, chosen, ask, ...steps } = await openShop();
  // Stands for the saving of a sale. It must be refused from the safety backup on and allowed
  // again once the upgrade is complete.
  const write = () => refuseWhileUpgrading(context, ["pos_completed_orders"]);

  expect(await ask("upgrade", { op: "status" })).toMatchObject({ available: true, stage: "idle" });
  const { stage, backupPath } = await ask("upgrade", { op: "begin" });
  expect(stage).toBe("setup");
  const folder = dirname(backupPath ?? "");
  // The backup lies in a new folder inside the chosen one, not in the chosen one itself.
  expect(dirname(folder)).toBe(chosen);
  // Nobody else on this PC reads the copies.
  if (process.platform !== "win32") expect(statSync(folder).mode & 0o077).toBe(0);
  const shown = readdirSync(folder).filter((name) => !name.startsWith("."));
  expect(shown).toEqual(
    [expect.stringMatching(/^pos-backup-.*mrvb$/), "pos-before-upgrade.db", "RECOVERY-KEY.txt"].sort(),
  );
  // Five groups of five characters after four spaces. The \r is there because the lines of the
  // file end in CRLF.
  expect(readFileSync(join(folder, "RECOVERY-KEY.txt"), "utf8")).toMatch(/^ {4}(\w{5}-){4}\w{5}\r$/m);
  expect(write).toThrow(/^Single PC upgrade is paused/);
  // The pause holds for the shop's records, not for keys such as these two.
  expect(() => refuseWhileUpgrading(context, ["pos_audit_actor", "pos_theme"])).not.toThrow();

  await steps.setUpServer();
  expect(await ask("upgrade", { op: "preview" })).toMatchObject({
    preview: { destinationEmpty: true, imported: { products: 1, variants: 2, sales: 2, ledger: 2, dayCloses: 1 } },
    accounts: [{ id: "u-1", username: "Bilal", role: "cashier" }],
    profile: { biz_name: "Karachi Corner Store" },
    owner: OWNER.username,
  });
  const bilal = { id: "u-1", username: "Bilal", password: "" };
  expect(await ask("upgrade", { op: "permissions", accounts: [bilal] })).toMatchObject({
    permissions: { canCompleteSale: true, canProcessReturn: false },
    settings: { cashierSidebar: { "POS Sales": true, Purchases: false } },
  });
  // The empty password is enough to preview the permissions but not to move the account. The next
  // call shows that this refusal doesn't block another try.
  await expect(steps.transfer([bilal])).rejects.toThrow("at least 6 characters");
  expect(await steps.transfer([{ ...bilal, password: "till-33" }])).toMatchObject({
    stage: "verified",
    verification: { sums: SUMS },
  });
  expect(await ask("upgrade", { op: "commit" })).toMatchObject({ stage: "pairing" });
  // Once committed, the stage is pairing, which cancel doesn't accept: there is no way back after
  // the switch.
  await expect(ask("upgrade", { op: "cancel" })).rejects.toThrow("another step");
  await expect(ask("upgrade", { op: "finish" })).rejects.toThrow("Pair this PC");
  await steps.pairOwnCounter();
  // The choices of the shop's products are there on every counter.
  const { rows } = await askProgram(context, "feed", { part: "shop", after: 0 });
  expect(rows).toContainEqual({ key: "pos_categories", id: null, data: '["Household"]' });
  expect(await ask("upgrade", { op: "finish" })).toMatchObject({ stage: "complete", available: false });

  expect(write).not.toThrow();
  expect(readList(database, "pos_variants")).toMatchObject([{ id: 1, stock: 12.5, externalId: "mc:1" }, { id: 2 }]);
  expect(database.get("pos_business_day")).toBe('"2026-03-09"');
  // The bills reach this PC's own database some time after finish has answered, so this asks again
  // until they are there.
  await expect.poll(() => readList(database, "pos_completed_orders")).toMatchObject([{ id: "INV-2" }, { id: "INV-1" }]);
  expect(await ask("users", { op: "usersList" })).toMatchObject({
    users: [{ username: "owner" }, { username: "bilal", mustChangePassword: true, counterId: "Main PC" }],
  });

  // Whoever has stopped the server can sign in to start it again.
  await ask("server", { op: "stop" });
  // With nobody signed in even a stopped server can't be started, so signing in has to work while
  // it is down.
  sessionMethods.setSession(context, null);
  await expect(ask("server", { op: "start" })).rejects.toThrow("sign in");
  await sessionMethods.login(context, { ...OWNER, role: "admin" });
  await ask("server", { op: "start" });
});

test("what is killed goes on or back, nothing is copied twice, and after a cancel the single PC sells again", async () => {
  const { context, ask, ...steps } = await openShop();
  const isKept = () => ask("upgrade", { op: "status" });
  // Changes the stage alone and leaves the rest, such as moveId, as a PC would find it after dying
  // between two steps.
  const isCutOff = (stage: UpgradeStage) => keepUpgradeState(context, { ...upgradeState(context), stage });

  // In the middle of the safety files.
  isCutOff("preparing");
  expect(await ask("upgrade", { op: "begin" })).toMatchObject({ stage: "setup" });
  await steps.setUpServer();
  await expect(ask("server", { op: "start" })).rejects.toThrow("Confirm the switch");

  // The shop server dies while it copies.
  await ask("upgrade", { op: "preview" });
  // Not awaited, so that the program can be killed during the move. The failure is swallowed
  // because it may or may not come.
  const moving = ask("upgrade", { op: "transfer", accounts: [] }).catch(() => undefined);
  await pause(30);
  programProcess(context)?.kill("SIGKILL");
  await moving;
  // The kill can land before, during or after the copying, so three stages are possible. From
  // transferring, commit only looks up what has arrived and leaves verified or setup; from setup
  // the move is made again; verified needs nothing.
  if ((await isKept()).stage === "transferring") await ask("upgrade", { op: "commit" });
  if ((await isKept()).stage === "setup") await steps.transfer();

  // The whole PC dies before it has heard that everything has arrived.
  isCutOff("transferring");
  // The move had arrived, so this must find it by its id instead of copying again. A second copy
  // would show as doubled sums.
  expect(await ask("upgrade", { op: "transfer", accounts: [] })).toMatchObject({ verification: { sums: SUMS } });
  isCutOff("transferring");
  // Still verified, not pairing: from transferring, commit settles the move but doesn't switch.
  expect(await ask("upgrade", { op: "commit" })).toMatchObject({ stage: "verified" });

  const verified = upgradeState(context);
  expect(await ask("upgrade", { op: "cancel" })).toMatchObject({ stage: "cancelled", available: true });
  // The PC dies before it has noted that the copy was taken back: nobody switches to an empty shop.
  keepUpgradeState(context, verified);
  await expect(ask("upgrade", { op: "commit" })).rejects.toThrow("no longer in the shop database");
  // The copy is already gone, yet cancelling with the same moveId must work a second time.
  expect(await ask("upgrade", { op: "cancel" })).toMatchObject({ stage: "cancelled" });
  expect(() => refuseWhileUpgrading(context, ["pos_completed_orders"])).not.toThrow();
  expect(isServerPc(context)).toBe(false);

  await ask("upgrade", { op: "begin" });
  // Nobody has to remember a password from the first try.
  expect(await ask("server", { op: "owner" })).toEqual({});
  await ask("server", { op: "provision", ...OWNER });
  expect(await steps.transfer()).toMatchObject({ stage: "verified", verification: { sums: SUMS } });
  // A switch that was cut off halfway is completed by a second commit.
  isCutOff("committing");
  expect(await ask("upgrade", { op: "commit" })).toMatchObject({ stage: "pairing" });
});
