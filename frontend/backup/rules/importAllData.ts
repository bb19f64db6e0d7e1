import { type AllDataMode, type AllDataResult, planAllDataImport } from "../../../shared/backup/allDataImport";
import { type BackupData, backupRows } from "../../../shared/backup/backupDocument";
import type { RestoredFrom } from "../../../shared/bridge/storeChannel";
import { LAZY_KEYS } from "../../../shared/records/storageKeys";
import type { ListKey, StoredLists } from "../../../shared/records/stored";
import { hasHost } from "../../core/bridge";
import { queryMoves } from "../../core/store/historyQueries";
import { inTurn } from "../../core/store/performEvent";
import { refreshDataKeys, restoreDataAsync, writePreview } from "../../core/store/storeClient";
import { askStoreAsync } from "../../core/store/storeRequests";
import { currentData } from "./currentData";
import { sayCopiesEnded } from "./startAnew";
import { takeSafetyBackup } from "./takeSafetyBackup";

/**
 * Takes over the keys of a backup's document, all or none. Answers what became of each. Who has replaced something calls
 * `startAnew` once that was seen.
 */
export async function importAllData(
  incoming: BackupData,
  mode: AllDataMode,
  mayTake: (key: string) => boolean,
  { exportedAt, shopId }: RestoredFrom = {},
): Promise<AllDataResult[]> {
  await takeSafetyBackup("before all data import", true);
  return inTurn(async () => {
    const current = {
      ...(await currentData((key) => Object.hasOwn(incoming, key) && !LAZY_KEYS.includes(key))),
      ...(mode === "merge" && hasHost() && (await olderTwins(incoming))),
    };
    const { entries, results } = planAllDataImport(current, incoming, mode, mayTake);
    if (mode === "replace") {
      sayCopiesEnded(await restoreDataAsync(entries, { exportedAt, shopId }));
    } else {
      if (hasHost()) await askStoreAsync("setMany", { entries });
      else writePreview(entries);
      await refreshDataKeys(Object.keys(entries));
    }
    return results;
  });
}

/**
 * Of sales and stock movements this page holds the last 90 days alone, and what it sends of them is added to the others.
 * So those are asked for that the file may hold as well, however old they are.
 */
async function olderTwins(incoming: BackupData): Promise<BackupData> {
  const sales = readableRows(incoming, "pos_completed_orders");
  const moves = readableRows(incoming, "pos_stock_moves");
  return {
    pos_completed_orders: await askStoreAsync("salesQuery", {
      key: "pos_completed_orders",
      ids: sales.map(({ id }) => id),
    }),
    pos_stock_moves: JSON.stringify(await queryMoves({ productIds: moves.map(({ productId }) => productId) })),
  };
}

/** What is wrong with a list is for the plan to say. */
function readableRows<Key extends ListKey>(data: BackupData, key: Key): StoredLists[Key][] {
  try {
    return backupRows(data, key);
  } catch {
    return [];
  }
}
