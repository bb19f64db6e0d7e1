import type { ListKey } from "../../../shared/records/stored";
import { collections } from "../engine/collections";
import type { RepositoryCore } from "../engine/core";
import { parseOrNull, recordsOf } from "../engine/jsonValues";
import { settingsRow } from "./settingsRow";

/** Purchases are looked through on their way. */
const MOVED_APART: readonly string[] = ["pos_purchases"];

/**
 * Turns every list into rows that an older version kept as one value. A counter has one also where the shop server was up to
 * date before it: it has copied a list that it didn't know, and never asks for those records again.
 */
export function moveListsToRows(core: RepositoryCore): void {
  for (const key of collections.keys()) {
    const old = MOVED_APART.includes(key) ? null : settingsRow(core, key as ListKey);
    const moved = recordsOf(old?.value);
    if (!old || moved.length === 0) continue;
    core.statement("DELETE FROM settings WHERE id = ?").run(old.id);
    const ids = new Set(moved.map(({ id }) => String(id)));
    const stored = recordsOf(parseOrNull(core.get(key))).filter(({ id }) => !ids.has(String(id)));
    core.write(key, JSON.stringify([...stored, ...moved]), { auditRows: false });
  }
}
