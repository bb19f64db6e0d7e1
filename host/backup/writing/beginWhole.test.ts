/*
 * Checks that a backup's reader waits until an accepted import of 600 customers is written
 * completely, and then sees all of them.
 */
import Database from "better-sqlite3";
import { expect, onTestFinished, test } from "vitest";
import { openTestShop } from "../../database/testShop";
import { beginWhole } from "./beginWhole";

test("no backup has half of a large import", () => {
  const shop = openTestShop();
  const upsert = Array.from({ length: 600 }, (_, id) => JSON.stringify({ id, name: `Customer ${id}` }));
  shop.staged.keep("file", { pos_customers: { upsert } });
  shop.staged.accept({ batch: "file", size: 600 });

  const reader = new Database(shop.file, { readonly: true });
  onTestFinished(() => void reader.close());
  // The pause writes the next part instead of sleeping; it runs between two read transactions, so
  // the following one sees that progress.
  beginWhole(reader, () => void shop.staged.writeNext());
  expect(reader.prepare("SELECT count(*) FROM customers").pluck().get()).toBe(600);
});
