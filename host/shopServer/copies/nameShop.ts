import { randomUUID } from "node:crypto";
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

/** From now on each counter looks what the shop lacks, before it relies on it. */
export const markRestored = (rows: RecordWriter): Promise<void> => rows.set(RESTORED, randomUUID(), "");
