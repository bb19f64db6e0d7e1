import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import type { OpenedShop, ShopDatabase } from "./engine/types";
import { type OpenOptions, openShopDatabase } from "./open";

/** For tests: an empty folder that is gone after the test. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "shop-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/** For tests: a shop on a real file, a new one unless a folder is given. */
export function openTestShop(options: OpenOptions = {}, folder = temporaryFolder()): OpenedShop {
  const database = openShopDatabase(folder, options);
  // No test outlives the PC: only that would need every write on the disk.
  database.importConnection.pragma("synchronous = OFF");
  onTestFinished(() => {
    if (database.isOpen()) database.close();
  });
  return database;
}

export const readList = (database: ShopDatabase, key: string) => JSON.parse(database.get(key) ?? "null");
