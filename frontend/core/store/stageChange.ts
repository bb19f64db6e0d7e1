import type { ListChanges, StagedChange } from "../../../shared/events/writes";
import { pieceStarts } from "../../../shared/pieceStarts";
import { hasHost } from "../bridge";
import { othersFirst } from "../inPieces";
import { askStoreAsync } from "./storeRequests";

/** So many records are sent while somebody waits. */
const PIECE = 500;

/**
 * Sends a large change ahead, a piece at a time, so that the event that takes it over keeps nobody waiting. Answers
 * nothing for a small one, which is quicker as it is.
 */
export async function stageChange(changes: ListChanges): Promise<StagedChange | undefined> {
  const lists = Object.entries(changes);
  const size = lists.reduce((sum, [, { upsert = [] }]) => sum + upsert.length, 0);
  if (!hasHost() || size <= PIECE) return undefined;

  const batch = crypto.randomUUID();
  const growing = new Set(Object.keys(changes));
  for (const [key, { upsert = [], front }] of lists) {
    for (const start of pieceStarts(upsert.length, PIECE, front)) {
      const records = upsert.slice(start, start + PIECE).map((record) => JSON.stringify(record));
      if (await askStoreAsync("stage", { batch, changes: { [key]: { upsert: records, front } } })) growing.delete(key);
      await othersFirst();
    }
  }
  return { batch, size, changes, growing };
}
