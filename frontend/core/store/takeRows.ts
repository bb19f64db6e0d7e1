import type { RowsFromElsewhere } from "../../../shared/bridge/storeChannel";
import { inTurn } from "./performEvent";
import { changedRows } from "./rowPatches";
import { storeCache } from "./storeCache";
import { notifyDataUpdated, readAgain } from "./storeClient";
import { StoredJson } from "./storedJson";

type Row = { id: string | number };

/**
 * Puts records that came from elsewhere into the lists that are held. In turn with the events of this window: a list that
 * changes while its own change is under way would have to be read again whole.
 */
export function takeRows(lists: Readonly<Record<string, RowsFromElsewhere>>): Promise<void> {
  return inTurn(async () => {
    const sentAt = storeCache.tick();
    const overtaken = Object.entries(lists).filter(([key, { rows, removed, inserted, front }]) => {
      const upsert = rows.map((row) => JSON.parse(row) as Row);
      const change = { upsert, remove: removed, front };
      return !storeCache.change(key, sentAt, (held) =>
        StoredJson.ofRows(changedRows(held.rows as readonly Row[], change, inserted)),
      );
    });
    await readAgain(overtaken.map(([key]) => key));
    notifyDataUpdated(Object.keys(lists));
  });
}
