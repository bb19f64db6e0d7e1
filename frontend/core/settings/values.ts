import type { WholeKey } from "../../../shared/events/writes";
import type { SettingKey } from "../../../shared/records/storageKeys";
import type { StorageKey, Stored } from "../../../shared/records/stored";
import type { StoredTexts } from "../../../shared/records/storedValues";
import { readSetting } from "../../../shared/settings/settingOf";
import { readForDrawing, setItemAsync } from "../store/storeClient";

type KeyOf<Value, Key extends StorageKey> = { [Each in Key]: Stored<Each> extends Value ? Each : never }[Key];

/** A setting of the shop, whatever of it was ever stored. */
export function getSetting<Key extends SettingKey>(key: Key): Stored<Key> {
  return readSetting(key, (name) => readForDrawing(name)?.text);
}

/** A text that this PC keeps for itself. An emptied one reads as the fallback. */
export function text(key: Exclude<keyof StoredTexts, SettingKey>, fallback = ""): string {
  return readForDrawing(key)?.text || fallback;
}

export function flag(key: Exclude<KeyOf<boolean, StorageKey>, SettingKey>, whenUnset: boolean): boolean {
  const stored = readForDrawing(key)?.text;
  return whenUnset ? stored !== "false" : stored === "true";
}

/** A stored record. All readers share it: change a copy. What is missing or unreadable reads as the fallback. */
export function readJson<Key extends Exclude<StorageKey, keyof StoredTexts | SettingKey>, Fallback>(
  key: Key,
  fallback: Fallback,
): Stored<Key> | Fallback {
  try {
    return (readForDrawing<StorageKey>(key)?.value ?? fallback) as Stored<Key> | Fallback;
  } catch {
    return fallback;
  }
}

/** A stored list, parsed once for all readers. What is missing or unreadable reads as empty. */
export function readList<Key extends KeyOf<readonly unknown[], StorageKey>>(key: Key): Stored<Key> {
  const stored: unknown = readJson(key, []);
  return (Array.isArray(stored) ? stored : []) as unknown as Stored<Key>;
}

export function writeList<Key extends KeyOf<readonly unknown[], WholeKey>>(key: Key, rows: Stored<Key>): Promise<void> {
  return setItemAsync(key, rows);
}
