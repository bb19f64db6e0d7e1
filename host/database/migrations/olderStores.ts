import { existsSync } from "node:fs";
import { join } from "node:path";
import Database from "better-sqlite3";
import type { StorageKey } from "../../../shared/records/stored";
import type { RepositoryCore } from "../engine/core";
import type { Entries } from "../engine/plainTypes";
import type { Repository } from "../engine/types";
import { isDone } from "./once";

/** Fiscal evidence, and settings whose token could not be protected: both are kept as the older version left them. */
const KEPT_AS_THEY_ARE: readonly StorageKey[] = ["pos_fbr_queue", "pos_fbr_settings"];

/** Takes over what the first versions stored: every key with its text in one table, there or in a file of its own. */
export function takeOverOlderStores(core: RepositoryCore, repository: Repository, folder: string): void {
  function takeOver(entries: Entries, marker: string): void {
    if (!repository.migrate(entries, marker)) return;
    for (const key of KEPT_AS_THEY_ARE) {
      const text = entries[key];
      if (text !== undefined && !core.hasKey(key)) core.writeRaw(key, text);
    }
  }

  takeOver(entriesOf(core.connection), "structured_v1");
  const olderFile = join(folder, "merivo.sqlite");
  if (!isDone(core.connection, "legacy_v2") && existsSync(olderFile)) takeOver(readOlderFile(olderFile), "legacy_v2");
}

function entriesOf(connection: Database.Database): Entries {
  const rows = connection.prepare<[], { key: string; value: string }>("SELECT key, value FROM app_storage").all();
  return Object.fromEntries(rows.map(({ key, value }) => [key, value]));
}

function readOlderFile(file: string): Entries {
  const older = new Database(file, { readonly: true, fileMustExist: true });
  try {
    return entriesOf(older);
  } finally {
    older.close();
  }
}
