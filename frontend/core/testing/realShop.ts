import { dirname } from "node:path";
import { onTestFinished } from "vitest";
import { storeMethods } from "../../../host/bridge/store/storeChannel";
import type { HostContext } from "../../../host/context";
import type { OpenOptions } from "../../../host/database/open";
import { openTestShop } from "../../../host/database/testShop";
import type { StoreAnswer } from "../../../shared/bridge/storeChannel";
import type { SetupAdmin } from "../../../shared/records/account";
import type { StorageKey } from "../../../shared/records/stored";
import { storedText } from "../../../shared/records/storedText";
import { connectStore, preloadAll } from "../store/loadStore";
import { storeCache } from "../store/storeCache";

/** What a test stores: only the fields that it is about. */
export type StoredForTest = { [Key in StorageKey]?: unknown };

const ADMIN: Partial<SetupAdmin> = { id: "setup-admin-1", name: "Nadia", role: "admin", username: "nadia" };

function textsOf(values: StoredForTest): Record<string, string> {
  return Object.fromEntries(Object.entries(values).map(([key, value]) => [key, storedText(key, value)]));
}

/**
 * A real shop in a folder of its own, gone after the test: the page under test reads and writes it through the host's
 * own channel, with the administrator signed in.
 */
export async function openRealShop(values: StoredForTest = {}, options: OpenOptions = {}) {
  const database = openTestShop({ clock: Date.now, ...options });
  database.setMany(textsOf({ pos_setup_complete: true, pos_setup_admin: ADMIN, ...values }));

  const failures: unknown[] = [];
  const context = {
    database,
    dataFolder: dirname(database.file),
    clock: Date.now,
    session: { user: ADMIN, pendingAccountId: null },
    log: { info: () => undefined, error: (_message: string, cause: unknown) => failures.push(cause) },
  } as unknown as HostContext;
  let push = (_keys: string[]): void => undefined;
  window.posData = {
    request: (input) => storeMethods.request(context, structuredClone(input)) as StoreAnswer,
    requestAsync: async (input) => storeMethods.requestAsync(context, structuredClone(input)),
    onExternalChange: (callback) => {
      push = callback;
      return () => undefined;
    },
  };
  onTestFinished(() => {
    delete window.posData;
    storeCache.unload();
  });
  await connectStore();
  await preloadAll();

  return {
    database,
    /** What the host has noted as faults. */
    failures,
    value: (key: StorageKey): unknown => JSON.parse(database.get(key) ?? "null"),
    text: (key: StorageKey): string | null => database.get(key),
    /** Another program changes the store. */
    changeOutside(changed: StoredForTest): void {
      database.setMany(textsOf(changed));
      push(Object.keys(changed));
    },
    /** From now on nothing can be read, and the page hears of a change. */
    loseStore(key: StorageKey): void {
      database.close();
      push([key]);
    },
    /** From now on nothing can be written, as on a failing disk. */
    stopWrites(stopped = true): void {
      database.importConnection.pragma(`query_only = ${stopped ? "ON" : "OFF"}`);
    },
  };
}

export type RealShop = Awaited<ReturnType<typeof openRealShop>>;
