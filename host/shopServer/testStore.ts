/*
 * Gives tests a shop store on a real, running PostgreSQL in a temporary folder of its own. Opening
 * starts the database server, creates the database and opens the store on it. Whoever opens it
 * must close it, as nothing here does so by itself.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import type { StoredRecord } from "../../shared/records/common";
import { storedText } from "../../shared/records/storedText";
import { MAIN_COUNTER } from "./counters/shopCounters";
import { BuiltInPostgres } from "./database/builtInPostgres";
import { createDatabase } from "./database/createDatabase";
import { postgresHome } from "./database/postgresHome";
import { ShopStore } from "./database/shopStore";
import { newSecret } from "./people/secrets";

/** The records of a shop server in a real PostgreSQL. */
export async function openTestStore() {
  const folder = mkdtempSync(join(tmpdir(), "shop-server-"));
  const home = postgresHome(folder);
  const postgres = new BuiltInPostgres(home, newSecret(), "-c fsync=off");
  // start() answers what createDatabase needs to reach the server, so the server runs before the
  // database "shop" is made.
  const config = await createDatabase(await postgres.start(), "shop");
  const { store } = await ShopStore.open(config);
  return {
    folder,
    config,
    store,

    /** Stores whole keys as the shop's. */
    fill(values: Record<string, unknown>, counter = MAIN_COUNTER): Promise<void> {
      return store.change(async (turn) => {
        for (const [key, value] of Object.entries(values)) {
          // Only the first element decides. An empty list has none, so it is stored as one value,
          // like a setting.
          if (Array.isArray(value) && value[0]?.id !== undefined) {
            for (const record of value as StoredRecord[]) turn.put(key, record, { counter });
          } else turn.setValue(key, storedText(key, value), counter);
        }
      });
    },

    async close(): Promise<void> {
      // The store lets go of its connections before the server stops, and the files go last.
      await store.close();
      await postgres.stop();
      rmSync(folder, { recursive: true, force: true });
      if (home.runAs) rmSync(dirname(home.data), { recursive: true, force: true });
    },
  };
}
