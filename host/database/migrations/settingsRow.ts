import type { ListKey } from "../../../shared/records/stored";
import { unpack } from "../engine/codec";
import type { RepositoryCore } from "../engine/core";

/** A key that an older version stored as one value, now that the repository reads its rows. */
export function settingsRow(core: RepositoryCore, key: ListKey): { id: string; value: unknown } | null {
  const row = core.statement("SELECT id, value FROM settings WHERE source_key = ?").get(key) as
    | { id: string; value: string }
    | undefined;
  return row ? { id: row.id, value: (unpack(row.value) as { data?: unknown }).data } : null;
}
