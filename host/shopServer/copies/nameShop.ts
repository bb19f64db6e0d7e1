import { randomUUID } from "node:crypto";
import { newMark } from "../../../shared/shopServer/restoredShop";
import type { RecordWriter } from "../database/recordWriter";
import type { StoreTurn } from "../database/storeTurn";

/** The shop's own id, which every copy of it has: a counter tells it from another shop by that. */
export const SHOP_ID = "server:shop";

/** Changes whenever the shop was brought back from a copy: what counters have copied since is not to be relied on. */
export const RESTORED = "server:restored";

/** Gives the shop its id, once. */
export function nameShop(turn: StoreTurn): void {
  if (!turn.value(SHOP_ID)) turn.setValue(SHOP_ID, randomUUID(), "");
}

/**
 * From now on each counter looks what the shop lacks, before it relies on it, and goes by no server that has the shop as it
 * was before. `elsewhere` is the mark of such another server, if one is known.
 */
export async function markRestored(turn: StoreTurn, rows: RecordWriter, elsewhere = ""): Promise<void> {
  await rows.finish();
  const [known] = await turn.query<{ now: Date; mark: string | null }>(
    "SELECT now(), (SELECT data FROM records WHERE list = $1 AND id = '') AS mark",
    [RESTORED],
  );
  const now = known?.now.getTime() ?? 0;
  await rows.set(RESTORED, newMark(now, [known?.mark ?? "", elsewhere], randomUUID()), "");
}
