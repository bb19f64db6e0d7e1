/*
 * Plays through the loss of a server PC whose place is taken by a PC that was one of its counters.
 * Two counters sell after the server has closed, and one of them makes an encrypted backup. A new
 * server PC then gets the notes of a PC put aside and imports that backup as its former counter,
 * which has to give it that counter's name, bill, held orders, day openings and printers. The
 * other counter pairs again last and brings its own bill, so the expected list grows from one bill
 * to two.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import type { FormerCounter } from "../../../shared/bridge/lostServerOperations";
import { calendarBusinessDay } from "../../../shared/day/businessDay";
import { saveBackupPassword } from "../../backup/backupPassword";
import { runBackup } from "../../backup/runBackup";
import { openTestPc, pairPc, type TestPc } from "../../counter/testCounter";
import { openShopDatabase } from "../../database/open";
import { temporaryFolder } from "../../database/testShop";
import { folderAside } from "../../putAside";
import { openTestServer } from "../../shopServer/testServer";
import { openServerPc } from "../../shopServer/testServerPc";
import { sessionMethods } from "../../signIn/session";

// Vitest lifts this call above the imports, so modules that load runTask get testTasks from the
// start.
vi.mock("../../backup/runTask", () => import("../../backup/testTasks"));

const OWN = "Counter 1";
const SECRET = "only-the-owner";
const TODAY = calendarBusinessDay(Date.now());
const line = { cartId: "1-", productId: 1, name: "Soap", sku: "S", barcode: "1", quantity: 1, price: 140 };

async function sell(pc: TestPc): Promise<string> {
  // The prefix belongs to the PC, so both counters can sell their number 1 without sharing an id.
  const id = `${pc.database.get<string>("invoice_prefix")}1`;
  const bill = {
    ...{ id, cashier: "Bilal", items: [line], subtotal: 140, discount: 0, tax: 0, total: 140, paymentMethod: "Cash" },
    ...{ status: "completed", time: new Date().toISOString(), businessDate: TODAY, checkoutFingerprint: id },
  };
  await pc.patch({ pos_completed_orders: { upsert: [JSON.stringify(bill)], front: true } });
  return id;
}

test("a counter's PC that became the server PC goes on as that counter, and the others find their shop there", async () => {
  const lost = await openTestServer();
  await lost.fill({
    pos_products: [{ id: 1, name: "Soap", status: "Active" }],
    pos_variants: [{ id: 1, productId: 1, sku: "S", barcode: "1", price: 140, cost: 118, stock: 12 }],
    pos_cashier_perms: { canCompleteSale: true },
  });
  const [till, other] = [openTestPc(), openTestPc()];
  const backups = temporaryFolder();
  for (const [pc, name] of [
    [till, OWN],
    [other, "Counter 2"],
  ] as const) {
    pc.database.set("backup_path", backups);
    await sessionMethods.login(pc.context, { ...(await pairPc(pc, lost, name)), role: "cashier" });
    // Both must have the whole history before the server closes, since nothing can be fetched from
    // it afterwards.
    await expect.poll(() => pc.counter.isBehind("history")).toBe(false);
  }
  await lost.close();
  // Sold with the server gone, each bill lies on its own PC alone: the first can come back through
  // the backup, the second when its PC is paired again.
  const [ofTill, ofOther] = [await sell(till), await sell(other)];
  const held = [{ id: "held", items: [line], time: new Date().toISOString() }];
  const opening = { [TODAY]: "2000" };
  const claims = [{ id: "claim", fault: "Battery" }];
  till.database.setMany({ pos_held_orders: JSON.stringify(held), pos_day_openings: JSON.stringify(opening) });
  till.database.set("pos_warranty_claims", JSON.stringify(claims));
  const written = await runBackup(till.context, { folder: backups, encrypt: true, password: SECRET, keepCount: "3" });
  const shop = till.database.queries.counterWork.note("origin")?.shop;
  await till.stop();

  // The same PC, begun anew. Its owner has connected it already, as if it were a new shop's.
  const { context, ask, database, ...steps } = await openServerPc();
  // With ofFormer, legacyPreview takes the path from here instead of opening a dialog. The shop
  // has to equal the one in the backup, or the import would not treat this PC as that counter.
  const about: Partial<FormerCounter> = { counterId: OWN, shop, backup: written.ok ? written.path : "" };
  writeFileSync(join(context.dataFolder, "former-pc.json"), JSON.stringify({ aside: "till", about }));
  // Nobody at the till knows with which password its backups are made.
  const aside = folderAside(context.dataFolder, "till");
  mkdirSync(aside, { recursive: true });
  // The preview below sends an empty password, so formerPassword has to find this one in the
  // folder put aside.
  saveBackupPassword({ ...context, dataFolder: aside }, SECRET);
  const before = openShopDatabase(aside);
  // printersBefore asks for keys that are still null here: the receipt printer is taken over,
  // while the label printer set below keeps its new value.
  before.setMany({ printer_receipt: "Counter printer", printer_label: "Zebra" });
  before.close();
  database.set("printer_label", "New labels");
  database.set("backup_path", backups);
  await steps.setUpServer();
  await steps.pairOwnCounter();
  await ask("server", { op: "stop" });
  await expect(ask("server", { op: "restore", password: "kept-apart" })).rejects.toThrow("what “Counter 1” has sold");
  await ask("server", { op: "legacyPreview", password: "", ofFormer: true });
  await ask("server", { op: "legacyImport", password: "", recoveryPassword: "kept-apart" });
  await ask("server", { op: "start" });
  await ask("server", { op: "counterCreate", name: "Counter 2" });
  const { counters } = await ask("server", { op: "counterList" });
  // The server's drawer has passed from “Main PC” to “Counter 1”; the other two wait for a PC to
  // be paired.
  expect(counters).toMatchObject([
    { name: OWN, isServer: true, registered: true },
    ...["Main PC", "Counter 2"].map((name) => ({ name, isServer: false, registered: false })),
  ]);
  const state = () => database.queries.counterWork.note("state");
  await expect.poll(state, { timeout: 20_000 }).toMatchObject({ counterId: OWN, isServer: true, shop });
  const bills = () =>
    (JSON.parse(database.get("pos_completed_orders") ?? "[]") as { id: string; counterId?: string }[]).map(
      ({ id, counterId }) => [id, counterId],
    );
  // A PC's own bills carry no counterId in its own store, so undefined means that this bill counts
  // as made here.
  await expect.poll(bills, { timeout: 20_000 }).toEqual([[ofTill, undefined]]);
  expect(database.get("pos_held_orders")).toContain('"held"');
  expect(database.get("pos_day_openings")).toContain("2000");
  expect(database.get("pos_warranty_claims")).toContain("Battery");
  // The printers still stand beside it.
  expect([database.get<string>("printer_receipt"), database.get("printer_label")]).toEqual([
    "Counter printer",
    "New labels",
  ]);

  await expect.poll(() => other.counter.isCutOff, { timeout: 10_000 }).toBe(true);
  await steps.pair(other, "Counter 2");
  await expect.poll(bills, { timeout: 20_000 }).toContainEqual([ofOther, "Counter 2"]);
  // A bill that came both from the backup and from a counter would show up here as a third.
  expect(bills()).toHaveLength(2);
  await other.stop();
  for (const pc of [till, other]) pc.remove();
});
