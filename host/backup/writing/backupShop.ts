import type { Database } from "better-sqlite3";
import type { BackupShop } from "../../../shared/backup/backupDocument";
import { FAR_BEHIND } from "../../../shared/shopServer/feed";
import type { CounterState } from "../../../shared/shopServer/operations";
import { copiedUpTo, isOriginNoted, originHere, wasCounter } from "../../database/place";
import { counterWork } from "../../database/queries/counterWork";

/** Of which shared shop the records of a PC are, as its backups say it; nothing in the shop of a single PC. */
export function backupShop(connection: Database): BackupShop | undefined {
  const notes = counterWork(connection);
  const { note } = notes;
  // What a server PC has brought in lies here as a single PC has it, until it becomes its counter.
  if (!wasCounter(notes) && !isOriginNoted(notes)) return note("shop");
  // An older version has noted less.
  const state: Partial<CounterState> = note("state") ?? {};
  const { shop, counterId, isServer, lastOfFirst, revisions, now } = state;
  // The server can have become another shop's since the records here were copied.
  const origin = originHere(notes);
  const id = origin?.shop;
  if (!id) return note("shop");
  const isWhole =
    revisions &&
    (["shop", "history"] as const).every((part) => {
      const here = copiedUpTo(notes, part);
      return here !== undefined && revisions[part] - here <= FAR_BEHIND;
    });
  const restored = (id === shop && state.restored) || origin?.restored;
  return {
    id,
    ...(restored && { restored }),
    ...(counterId && { counter: counterId, isServer }),
    ...(lastOfFirst && { lastInvoice: lastOfFirst }),
    ...(isWhole && now && { copiedAt: new Date(now).toISOString() }),
  };
}
