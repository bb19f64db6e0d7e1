// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import { openScreen } from "../../core/testing/openScreen";
import { BulkDeleteSettings } from "./BulkDeleteSettings";

const OLD = "2026-03-10T05:00:00.000Z";
/**
 * A day after OLD, which makes it the last import.
 */
const NEW = "2026-03-11T05:00:00.000Z";
/**
 * The pack size carries the id, so each row has a name of its own, such as "Rice (11 Kg)".
 */
const variant = (id: number, productId: number, stock: number, importBatch?: string) => ({
  ...{ id, productId, stock, importBatch },
  sku: `S-${id}`,
  barcode: `8960${id}`,
  price: 100,
  status: "Active",
  attributes: { pack_size: `${id} Kg` },
});
/**
 * Rice has one variant from the last import and one without a batch, and the stock of the former
 * is below zero. Variant 31 is not marked as deleted itself, but its product is, so it is not
 * listed.
 */
const stored = {
  pos_products: [
    { id: 1, name: "Rice", category: "Food", importBatch: OLD },
    { id: 2, name: "Soap", category: "Household" },
    { id: 3, name: "Gone", category: "Food", deletedAt: OLD },
  ],
  pos_variants: [variant(11, 1, 5), variant(12, 1, -2, NEW), variant(21, 2, 7), variant(31, 3, 1)],
};

async function openBulkDelete(backup: { ok: boolean; error?: string }) {
  // The given result is spread last, so a test decides whether the backup succeeds and with what
  // error.
  const runBackup = vi.fn(async () => ({ path: "E:\\pos-backup-1.json", sizeBytes: 1, madeAt: 1, ...backup }) as never);
  window.posDesktop = { runBackup };
  // The window is shared by the tests of this file, so the stub is taken away after each one.
  onTestFinished(() => {
    delete window.posDesktop;
  });
  const screen = await openScreen(<BulkDeleteSettings />, { stored });
  const confirm = async (word = "DELETE") => {
    await screen.press("Delete selected");
    await screen.type("Type DELETE", word);
    // The selector keeps to the dialog, since the page behind it has a delete button too.
    await screen.press("Delete", "[role=dialog] button");
  };
  // Deleted records stay in the store with a deletedAt, so the ids without one are what is left.
  const live = (key: "pos_products" | "pos_variants") =>
    (screen.shop.value(key) as { id: number; deletedAt?: string }[]).flatMap(({ id, deletedAt }) =>
      deletedAt ? [] : id,
    );
  return { ...screen, confirm, live };
}

test("what is ticked and shown is deleted, with a word for its stock", async () => {
  const { press, choose, confirm, live, texts, notices, shop, until } = await openBulkDelete({ ok: true });
  expect(texts("tbody td:nth-child(2)")).toEqual(["Rice (11 Kg)", "Rice (12 Kg)", "Soap (21 Kg)"]);
  await press("Select all 3 matching");
  // The soap is still ticked but no longer shown, so it drops out of the selection: 2 of the 3
  // remain.
  await choose("Category", "Food");
  expect(texts("span")).toContain("2 selected of 2 shown");
  // The word in small letters leaves the button disabled, and the question stays open with nothing
  // deleted.
  await confirm("delete");
  expect(live("pos_variants")).toEqual([11, 12, 21, 31]);
  expect(texts("[role=dialog] li")).toEqual(["Rice (11 Kg)", "Rice (12 Kg)"]);
  await press("Cancel", "[role=dialog] button");
  await confirm();
  await until(() => expect(notices).toEqual(["2 products deleted."]));
  // Variant 31 was never marked and still counts here. Rice goes as a product because both its
  // variants went.
  expect([live("pos_variants"), live("pos_products")]).toEqual([[21, 31], [2]]);
  // There is one move and not two: the 5 on hand are written off, the stock of -2 gets none. The
  // productId of a move holds the id of the variant.
  expect(shop.value("pos_stock_moves")).toMatchObject([
    { productId: 11, qty: -5, reason: "Stock written off: bulk delete", user: "Nadia" },
  ]);
  expect(shop.value("backup_history")).toMatchObject([{ name: "pos-backup-1 (before bulk delete)" }]);
});

test("the last import goes by one press", async () => {
  const { press, confirm, live, notices, texts, until } = await openBulkDelete({ ok: true });
  await press("Select last import (1)");
  await press("Delete selected");
  // A single product is asked for by name and not by number.
  expect(texts("[role=dialog] h2")).toEqual(["Delete Rice (12 Kg)?"]);
  // Cancelling keeps the tick, so confirm can open the question again for the same row.
  await press("Cancel", "[role=dialog] button");
  await confirm();
  await until(() => expect(notices).toEqual(["1 product deleted."]));
  // Rice stays as a product because variant 11 is left.
  expect([live("pos_variants"), live("pos_products")]).toEqual([
    [11, 21, 31],
    [1, 2],
  ]);
});

test("without a safety backup nothing is deleted", async () => {
  const { press, confirm, live, texts, until } = await openBulkDelete({ ok: false, error: "The disk is full." });
  await press("Select all 3 matching");
  await confirm();
  await until(() => expect(texts("[role=alert]")).toEqual(["The disk is full."]));
  // All four variants are unmarked, the one of the deleted product included.
  expect(live("pos_variants")).toHaveLength(4);
});
