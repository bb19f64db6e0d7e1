import type { BackupData } from "../../../shared/backup/backupDocument";
import type { StorageKey } from "../../../shared/records/stored";
import { hasHost } from "../../core/bridge";
import { previewStore } from "../../core/store/previewStore";
import { getItemAsync } from "../../core/store/storeClient";
import { askStoreAsync } from "../../core/store/storeRequests";

/** This shop's stored texts in the form of a backup's data, under the wanted keys alone: no page has room for all of it. */
export async function currentData(isWanted: (key: string) => boolean): Promise<BackupData> {
  const keys = hasHost() ? await askStoreAsync("keys", {}) : previewStore.keys();
  const texts = keys.filter(isWanted).map(async (key) => [key, (await getItemAsync(key as StorageKey)) ?? ""]);
  return Object.fromEntries(await Promise.all(texts));
}
