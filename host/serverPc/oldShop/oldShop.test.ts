/*
 * Takes an old backup through its whole import on a new server PC. The PC's own store is filled
 * with an old shop just to write the backup, and then emptied. Data prepared beside it is
 * previewed, and cancelled, wrongly opened and damaged backups are tried, before the real one is
 * previewed and imported. Afterwards the test reads the archive, expects a second import to be
 * refused, and pairs the main counter to see its numbers and the maker of the old bill.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { runBackup } from "../../backup/runBackup";
import { openShopDatabase } from "../../database/open";
import { temporaryFolder } from "../../database/testShop";
import { preparedFolder } from "../../shopServer/program/askProgram";
import { openServerPc } from "../../shopServer/testServerPc";

vi.mock("../../backup/runTask", () => import("../../backup/testTasks"));

const PASSWORD = "old-shop";
const bill = {
  ...{ id: "INV-7", cashier: "Bilal", items: [{ cartId: "1", productId: 1, name: "Soap", quantity: 1, price: 140 }] },
  ...{ subtotal: 140, discount: 0, tax: 0, total: 140, paymentMethod: "Cash", status: "completed" },
  // Half an emoji, as a name that was cut.
  ...{ time: "2026-03-09T10:00:00.000Z", businessDate: "2026-03-09", customer: "Ali \ud83d" },
};
/**
 * One record for nearly every list, so that the counts in the preview are easy to check. Of the
 * two held orders one was taken by somebody already, which leaves one to warn about.
 */
const OLD_SHOP = {
  pos_products: [{ id: 1, name: "Soap", status: "Active" }],
  pos_variants: [
    // As an old program's dump writes a yes/no column that no field takes.
    {
      id: 1,
      productId: 1,
      sku: "S",
      barcode: "1",
      price: 140,
      cost: 118,
      stock: 12,
      legacy: { columns: { IsFree: "\0" } },
    },
  ],
  // Before there were ledgers, a party had only its balance.
  pos_customers: [{ id: 1, name: "Ahmed", balance: -500 }],
  pos_brands: ["Lux"],
  pos_held_orders: [{ id: "H1" }, { id: "H2", takenBy: "somebody" }],
  pos_completed_orders: [bill],
  pos_stock_moves: [{ id: "M1", productId: 1, type: "sale", qty: -1, date: "2026-03-09", reason: "INV-7" }],
};

test("an old backup comes into the empty shop once, the rest of it into an archive", async () => {
  const { context, database, chosen, ask, ...steps } = await openServerPc();
  const { dialogs } = context.desktop;
  const texts = Object.entries(OLD_SHOP).map(([key, value]) => [key, JSON.stringify(value)]);
  database.setMany(Object.fromEntries(texts));
  const written = await runBackup(context, {
    ...{ folder: chosen, encrypt: true, password: PASSWORD, keepCount: "3" },
  });
  // An empty list in place of each old one: the shop must come from the backup and not from what
  // was left here.
  database.setMany({ ...Object.fromEntries(texts.map(([key]) => [key, "[]"])), backup_path: chosen });
  await steps.setUpServer();

  // What Data Import has prepared lies beside this PC's own records.
  const prepared = openShopDatabase(preparedFolder(context));
  prepared.set("pos_suppliers", JSON.stringify([{ id: 1, name: "Meadow Traders" }]));
  // Closed before the server is asked, which opens the same file for its preview.
  prepared.close();
  const staged = await ask("server", { op: "legacyPreviewStaged" });
  expect(staged).toMatchObject({ destinationEmpty: true, imported: { suppliers: 1 } });

  // No file has been chosen in the dialog yet, which counts as cancelling and not as a fault.
  expect(await ask("server", { op: "legacyPreview", password: "" })).toEqual({ cancelled: true });
  dialogs.chooseFile = async () => (written.ok ? written.path : null);
  await expect(ask("server", { op: "legacyPreview", password: "wrong" })).rejects.toThrow("The password is wrong");
  const damaged = join(temporaryFolder(), "damaged.json");
  // An empty file, one cut off in the middle, a list that is a number, and JSON without any data.
  // Each has to end in a message that somebody can act on.
  for (const text of ["", '{"data": {"pos_products": "[', '{"data": {"pos_products": 5}}', "[]"]) {
    writeFileSync(damaged, text);
    dialogs.chooseFile = async () => damaged;
    await expect(ask("server", { op: "legacyPreview", password: "" })).rejects.toThrow(
      /damaged|not complete|no Kavro POS backup/,
    );
  }
  dialogs.chooseFile = async () => (written.ok ? written.path : null);
  // This preview takes the place of the staged one, so the import below brings in the backup and
  // not the prepared supplier.
  expect(await ask("server", { op: "legacyPreview", password: PASSWORD })).toMatchObject({
    destinationEmpty: true,
    imported: { products: 1, variants: 1, customers: 1, sales: 1 },
    archived: expect.arrayContaining([{ entity: "stockMoves", count: 1 }]),
    skippedKeys: expect.not.arrayContaining(["users_list"]),
    warnings: ["1 held order is not moved. Enter it again."],
  });
  // Works on the shop that was previewed last and does not read the backup's password again;
  // recoveryPassword is for the copy made beforehand.
  const answer = await ask("server", { op: "legacyImport", password: PASSWORD, recoveryPassword: "kept-apart" });
  expect(answer).toMatchObject({ imported: { sales: 1 }, recoveryFilePath: expect.stringMatching(/\.kvrodb$/) });

  const archive = join(temporaryFolder(), "archive.json");
  dialogs.chooseSaveFile = async () => archive;
  await ask("server", { op: "legacyArchiveExport" });
  expect(JSON.parse(readFileSync(archive, "utf8")).data.pos_stock_moves).toMatchObject([{ id: "M1" }]);

  // The import has cleared the prepared folder and forgotten its preview. Without a new one, the
  // next import would be refused for the lack of a preview and not for the data that is there.
  expect(await ask("server", { op: "legacyPreviewStaged" })).toMatchObject({ destinationEmpty: false });
  const again = ask("server", { op: "legacyImport", password: "", recoveryPassword: "kept-apart" });
  await expect(again).rejects.toThrow("has data already");

  // The main counter goes on behind the numbers that were given since, and the old cash lies in nobody's drawer.
  await steps.pairOwnCounter();
  // The backup may lack these counters, in which case readInto starts them from 0. Numbers above
  // 1,000 show that the gap was left all the same.
  for (const key of ["pos_invoice_counter", "pos_purchase_invoice_counter", "pos_label_codes_from"] as const) {
    await expect.poll(() => Number(database.get(key)), { message: key }).toBeGreaterThan(1_000);
  }
  expect(database.get("pos_brands")).toBe('["Lux"]');
  // The backup is of no shared shop, so moveIn puts its bills under the counter for old ones. That
  // counter is not listed among those that can be paired.
  await expect.poll(() => database.get("pos_completed_orders")).toContain('"counterId":"Old Kavro POS (imported)"');
  expect(await ask("server", { op: "counterList" })).toMatchObject({ counters: [{ name: "Main PC" }] });
});
