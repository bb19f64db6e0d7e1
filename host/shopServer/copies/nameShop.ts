import { randomUUID } from "node:crypto";
import { newMark } from "../../../shared/shopServer/restoredShop";
import type { RecordWriter } from "../database/recordWriter";
import type { StoreTurn } from "../database/storeTurn";

/** The shop's own id, which every copy of it has: a counter tells it from another shop by that. */
export const SHOP_ID = "server:shop";

/** Changes whenever the shop was brought back from a copy: what counters have copied since is not to be relied on. */
export const RESTORED = "server:restored";

/**
 * When the backup was made that the shop has come from: the PC which has made it is the shop's own. It is kept as that counter's
 * to which the records have come.
 */
export const FROM_BACKUP = "server:from-backup";

/** Noted when that PC is back: what the server PC was restored with lies in another drawer. */
export const DRAWER_ELSEWHERE = "server:drawer-elsewhere";

/** Gives the shop its id, once. */
export function nameShop(turn: StoreTurn): void {
  if (!turn.value(SHOP_ID)) turn.setValue(SHOP_ID, randomUUID(), "");
}

/** As JSON: the mark that the shop had when that copy was made. What counters with the same mark did since is missing here. */
export const COPIED_FROM = "server:copied-from";

/**
 * From now on each counter looks what the shop lacks, before it relies on it, and goes by no server that has the shop as it
 * was before. `copy` is the mark that is in the copy; there is none where the shop goes on where it was, and `elsewhere` are
 * those that other servers have shown.
 */
export async function markRestored(
  turn: StoreTurn,
  rows: RecordWriter,
  { copy, elsewhere = [] }: { copy?: string; elsewhere?: readonly string[] },
): Promise<void> {
  await rows.finish();
  const [{ now }] = (await turn.query<{ now: Date }>("SELECT now()")) as [{ now: Date }];
  const known = [await storedMark(turn), copy ?? "", ...elsewhere];
  const mark = newMark(now.getTime(), known, randomUUID());
  await rows.set(RESTORED, mark, "");
  await rows.set(COPIED_FROM, JSON.stringify(copy ?? mark), "");
}

/** Also where it was written in this very change. */
export async function storedMark(turn: StoreTurn): Promise<string> {
  const [row] = await turn.query<{ data: string }>("SELECT data FROM records WHERE list = $1 AND id = ''", [RESTORED]);
  return row?.data ?? "";
}
