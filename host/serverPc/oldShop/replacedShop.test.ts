/*
 * Checks that a shop database can be replaced by an import after the server PC has already
 * connected to it, once because the wrong backup was brought in and once because the database is
 * damaged. Both tests preview first, are refused without confirmation, and then import with it.
 * After that they look at the PC's own lists, which have to follow the new shop without leftovers,
 * doubles or records reported as missing. The PC catches up in the background, so its lists are
 * polled.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { runBackup } from "../../backup/runBackup";
import { storeMethods } from "../../bridge/store/storeChannel";
import { counterOf } from "../../counter/counter";
import { openTestPc } from "../../counter/testCounter";
import { temporaryFolder } from "../../database/testShop";
import { postgresHome } from "../../shopServer/database/postgresHome";
import { serverFolder, stopProgram } from "../../shopServer/program/askProgram";
import { openServerPc } from "../../shopServer/testServerPc";

vi.mock("../../backup/runTask", () => import("../../backup/testTasks"));

const KEPT = "kept-apart";
/**
 * The lists that are emptied before the server is set up and compared afterwards. Their order is
 * also the order in which the patterns below expect the texts.
 */
const LISTS = ["pos_products", "pos_completed_orders", "pos_cash_txns"] as const;

const SOAP = { cartId: "1", productId: 1, name: "Soap", sku: "S", barcode: "1", quantity: 1, price: 140 };
/**
 * The name is worked into the product, the bill and the cash entry, so a leftover of any of the
 * three can be found by searching for it.
 */
const shopOf = (name: string) => ({
  pos_products: [{ id: 1, name: `Soap of ${name}`, status: "Active" }],
  pos_completed_orders: [
    {
      ...{ id: `INV-${name}`, cashier: "Bilal", items: [SOAP], subtotal: 140, discount: 0, tax: 0, total: 140 },
      ...{ paymentMethod: "Cash", status: "completed", time: "2026-03-09T10:00:00.000Z", businessDate: "2026-03-09" },
    },
  ],
  pos_cash_txns: [{ id: `C-${name}`, date: "2026-03-09", direction: "in", method: "cash", head: name, amount: 5 }],
});

test("after a wrong backup the right one takes its place, and nothing of the wrong one stays on the server PC", async () => {
  const { context, database, ask, ...steps } = await openServerPc();
  const backups: Record<string, string> = {};
  // Each round overwrites the lists of the one before and writes to its own folder, so each backup
  // holds just one of the two shops.
  for (const name of ["wrong", "right"]) {
    database.setMany(
      Object.fromEntries(Object.entries(shopOf(name)).map(([key, list]) => [key, JSON.stringify(list)])),
    );
    const folder = join(temporaryFolder(), name);
    const written = await runBackup(context, { folder, encrypt: false, password: "", keepCount: "3" });
    if (written.ok) backups[name] = written.path;
  }
  // Emptied, so that whatever appears in these lists later must have come from the shop.
  database.setMany({ ...Object.fromEntries(LISTS.map((key) => [key, "[]"])), backup_path: temporaryFolder() });
  await steps.setUpServer();
  // The dialog is set anew on each call, since the preview reads whichever file it returns. The
  // import then follows that preview, whose answer is handed back for the checks.
  const bringIn = async (name: string, confirmed?: true) => {
    context.desktop.dialogs.chooseFile = async () => backups[name] ?? null;
    const preview = await ask("server", { op: "legacyPreview", password: "" });
    await ask("server", { op: "legacyImport", password: "", recoveryPassword: KEPT, confirmed });
    return preview;
  };
  const here = () => LISTS.map((key) => database.get(key)).join();

  expect(await bringIn("wrong")).toMatchObject({ destinationEmpty: true });
  await steps.pairOwnCounter();
  await expect.poll(here).toMatch(/Soap of wrong.*INV-wrong.*C-wrong/);
  await ask("server", { op: "stop" });
  // The shop is no longer empty, so an import without confirmation has to fail and leave it
  // standing.
  await expect(bringIn("right")).rejects.toThrow("nobody has worked with it yet");
  expect(await bringIn("right", true)).toMatchObject({ inTheWay: expect.any(String) });
  // The PC changes over by itself, with no start or pairing asked for here. That takes longer than
  // an ordinary transfer, hence the wider time limit.
  await expect.poll(here, { timeout: 30_000 }).toMatch(/Soap of right.*INV-right.*C-right/);
  expect(here()).not.toContain("wrong");
  // Nobody is told that the right shop lacks what the wrong one had.
  expect(await counterOf(context).ask("reviews", {})).toMatchObject({ sales: [], keptApart: [] });

  // Another PC asks to join, and somebody cancels there.
  const till = openTestPc();
  till.database.set("pos_customers", JSON.stringify([{ id: 5, name: "Aslam" }]));
  await ask("server", { op: "start" });
  await ask("server", { op: "counterCreate", name: "Till 1" });
  // The till has a customer whom the shop lacks, so its pairing stops with a question, which
  // nobody answers.
  await expect(steps.pair(till, "Till 1")).rejects.toThrow("“Aslam”");
  await ask("server", { op: "stop" });
  // Till 1 was created but never finished joining, and still the preview says that other PCs must
  // be connected again.
  expect(await bringIn("wrong", true)).toMatchObject({
    inTheWay: expect.stringContaining("Connect the other PCs again"),
  });
  await till.stop();
  till.remove();
});

test("over a damaged database, a backup made now brings the whole shop back, and the server PC sells on", async () => {
  const { context, database, ask, chosen, ...steps } = await openServerPc();
  await steps.setUpServer();
  await steps.pairOwnCounter();
  const isSent = () => expect.poll(() => database.queries.counterWork.counts()).toEqual({ waiting: 0, refused: 0 });
  // Sells through the store channel, not by writing the list, so that the bill is also queued for
  // the server. It gets the present time and the open business day in place of the fixed date of
  // the template.
  const sell = async (id: string) => {
    const [bill] = shopOf(id).pos_completed_orders;
    const sold = {
      ...bill,
      time: new Date().toISOString(),
      businessDate: JSON.parse(database.get("pos_business_day") ?? ""),
    };
    const upsert = [JSON.stringify({ ...sold, checkoutFingerprint: id })];
    const changes = { pos_completed_orders: { upsert, front: true } };
    expect(await storeMethods.requestAsync(context, { op: "patch", changes, sets: {} })).toMatchObject({ ok: true });
  };
  await sell("1");
  // INV-1 must have reached the server before it stops, so that the damaged database is one that
  // already held a sale.
  await isSent();
  await ask("server", { op: "stop" });
  // The database program has to be down before its file is overwritten, or it could write the file
  // again.
  await stopProgram(context);
  const { data } = postgresHome(serverFolder(context));
  // PostgreSQL reads this control file when it starts and refuses to run if its contents aren't
  // valid, so the whole database is unusable although the other files are intact.
  writeFileSync(join(data, "global/pg_control"), Buffer.alloc(8_192));
  // The till goes on.
  await sell("2");
  // Made after the second sale, which could not reach the server. The backup therefore holds two
  // bills, the number that the import reports below.
  const written = await runBackup(context, {
    folder: chosen,
    encrypt: false,
    password: "",
    keepCount: "3",
  });
  context.desktop.dialogs.chooseFile = async () => (written.ok ? written.path : null);
  database.set("backup_path", chosen);

  const preview = await ask("server", { op: "legacyPreview", password: "" });
  expect(preview).toMatchObject({ destinationEmpty: false, inTheWay: expect.stringContaining("is damaged") });
  const request = { op: "legacyImport", password: "", recoveryPassword: KEPT } as const;
  // Damage alone doesn't allow the import to replace the database; that still takes a
  // confirmation.
  await expect(ask("server", request)).rejects.toThrow("is damaged");
  expect(await ask("server", { ...request, confirmed: true })).toMatchObject({
    imported: { sales: 2 },
    isPutAside: true,
  });

  await ask("server", { op: "start" });
  await sell("3");
  await isSent();
  const { counters } = await ask("server", { op: "counterList" });
  // The PC is still registered as the only counter, without having been paired again.
  expect(counters).toMatchObject([{ name: "Main PC", registered: true }]);
  const bills = () => JSON.parse(database.get("pos_completed_orders") ?? "[]") as { id: string; counterId?: string }[];
  // Each id appears once: INV-1 from the old shop, INV-2 sold while the server was down, and INV-3
  // sold after the new start.
  await expect
    .poll(() =>
      bills()
        .map(({ id }) => id)
        .sort(),
    )
    .toEqual(["INV-1", "INV-2", "INV-3"]);
  // All of it lies in the drawer of this PC.
  expect(bills().filter(({ counterId }) => counterId !== undefined)).toEqual([]);
  // The PC and the restored shop hold the same records, so none is left over for somebody to enter
  // by hand.
  expect(await counterOf(context).ask("reviews", {})).toMatchObject({ keptApart: [] });
});
