import { expect, test, vi } from "vitest";
import { calendarBusinessDay } from "../../../shared/day/businessDay";
import { runBackup } from "../../backup/runBackup";
import { readList } from "../../database/testShop";
import { openServerPc } from "../../shopServer/testServerPc";

vi.mock("../../backup/runTask", () => import("../../backup/testTasks"));

const bill = (id: string, daysAgo: number) => {
  const at = new Date(Date.now() - daysAgo * 24 * 3_600_000);
  return {
    ...{ id, cashier: "Bilal", subtotal: 140, discount: 0, tax: 0, total: 140, paymentMethod: "Cash" },
    items: [{ cartId: "1", productId: 1, name: "Soap", sku: "S", barcode: "1", quantity: 1, price: 140 }],
    ...{ status: "completed", time: at.toISOString(), businessDate: calendarBusinessDay(at), checkoutFingerprint: id },
  };
};

test("what a server PC sells after its own records were brought in comes into the shop with its counter", async () => {
  const { database, chosen, ask, ...steps } = await openServerPc();
  const old = bill("INV-1", 9);
  database.setMany({
    backup_path: chosen,
    pos_products: JSON.stringify([{ id: 1, name: "Soap", status: "Active" }]),
    pos_variants: JSON.stringify([{ id: 1, productId: 1, sku: "S", barcode: "1", price: 140, cost: 118, stock: 12 }]),
    pos_completed_orders: JSON.stringify([old]),
  });
  await steps.setUpServer();
  await ask("server", { op: "legacyPreviewStaged" });
  await ask("server", { op: "legacyImport", password: "", recoveryPassword: "kept-apart" });
  database.set("pos_completed_orders", JSON.stringify([bill("INV-2", 0), old]));

  await steps.pairOwnCounter();
  await expect
    .poll(() =>
      readList(database, "pos_completed_orders")
        .map(({ id }: { id: string }) => id)
        .sort(),
    )
    .toEqual(["INV-1", "INV-2"]);
  await expect.poll(() => database.queries.counterWork.counts()).toEqual({ waiting: 0, refused: 0 });
  expect(database.rows("pos_completed_orders", ["INV-1"])).toMatchObject([{ mirrored: true }]);
  // Its cash lies in the drawer of this PC.
  const [sold] = database.rows("pos_completed_orders", ["INV-2"]);
  expect(sold).not.toHaveProperty("mirrored");
  await expect.poll(() => readList(database, "pos_variants")).toMatchObject([{ stock: 11 }]);
});

test("what was brought in on trial stays out of the shop that takes its place", async () => {
  const { context, database, chosen, ask, ...steps } = await openServerPc();
  const shopOf = (name: string) => ({
    pos_products: JSON.stringify([{ id: 1, name, status: "Active" }]),
    pos_completed_orders: JSON.stringify([bill(`INV-${name}`, 0)]),
  });
  database.setMany(shopOf("Soap"));
  const written = await runBackup(context, { folder: chosen, encrypt: false, password: "", keepCount: "3" });
  context.desktop.dialogs.chooseFile = async () => (written.ok ? written.path : null);
  database.setMany({ ...shopOf("Trial"), backup_path: chosen });
  await steps.setUpServer();
  const bringIn = { op: "legacyImport", password: "", recoveryPassword: "kept-apart", confirmed: true } as const;
  await ask("server", { op: "legacyPreviewStaged" });
  await ask("server", bringIn);
  await ask("server", { op: "legacyPreview", password: "" });
  await ask("server", bringIn);
  await expect(steps.pairOwnCounter()).rejects.toThrow("“Trial” of this PC is not in the shop database");
});
