import type { RestoreAnswer, RestoredFrom, SalesStats } from "../../../shared/bridge/storeChannel";
import { ATTRIBUTE_LISTS, attributeListKey, PROFILE_KEY } from "../../../shared/catalogue/businessTypes";
import type { FindableKey } from "../../../shared/events/event";
import { type WholeKey, type WholeValues, wholeValue } from "../../../shared/events/writes";
import { sameId } from "../../../shared/ids";
import type { SaleOrder } from "../../../shared/records/sale";
import { HIDDEN_KEYS, isForAdministrator, PERSONAL_KEYS } from "../../../shared/records/storageKeys";
import type { ListKey, StorageKey, Stored, StoredLists } from "../../../shared/records/stored";
import type { PlainKey } from "../../../shared/settings/settingOf";
import { hasHost } from "../bridge";
import { previewStore } from "./previewStore";
import { storeCache } from "./storeCache";
import type { StoredJson } from "./storedJson";
import { askStore, askStoreAsync, isAnswerLost } from "./storeRequests";
import { wholeTexts } from "./wholeKeys";

/** Raised on the window after every change; its detail names the changed keys, or none when any may have changed. */
export const DATA_UPDATED_EVENT = "pos-data-updated";

const ACTIVITY_LOG_KEY = "pos_activity_log";

// Events

export function raiseDataUpdated(keys?: readonly string[]): void {
  window.dispatchEvent(new CustomEvent(DATA_UPDATED_EVENT, { detail: { keys } }));
}

/** Tells the screens of a change. The host logs most writes, so the activity log has changed as well. */
export function notifyDataUpdated(keys?: readonly string[]): void {
  if (hasHost()) storeCache.drop(ACTIVITY_LOG_KEY);
  raiseDataUpdated(keys);
}

/** Calls back whenever one of the keys may have changed; answers what ends that. */
export function subscribeDataKeys(
  keys: readonly StorageKey[],
  changed: () => void,
  target: EventTarget = window,
): () => void {
  const followed: readonly string[] = keys;
  const listen = (event: Event) => {
    const named: unknown = (event as CustomEvent<{ keys?: unknown } | null>).detail?.keys;
    if (!Array.isArray(named) || named.some((key) => typeof key !== "string" || followed.includes(key))) changed();
  };
  target.addEventListener(DATA_UPDATED_EVENT, listen);
  return () => target.removeEventListener(DATA_UPDATED_EVENT, listen);
}

// Reading

/** Where the keys are noted that are being read. */
let noted: StorageKey[] | undefined;

/** Reads something, and leaves in `keys` which stored keys that took. */
export function notingKeys<Value>(keys: StorageKey[], read: () => Value): Value {
  keys.length = 0;
  noted = keys;
  try {
    return read();
  } finally {
    noted = undefined;
  }
}

/**
 * The stored value of a key, as text and parsed, or null. Asks the host only for what is not held. The shop's settings are
 * read by `getSetting`.
 */
export function readStored<Key extends StorageKey>(key: Key & PlainKey<Key>): StoredJson | null {
  if (noted && !noted.includes(key)) noted.push(key);
  const held = storeCache.look(key);
  if (held !== undefined) return held;
  const sentAt = storeCache.tick();
  return storeCache.keep(key, hasHost() ? askStore("get", { key }) : previewStore.get(key), sentAt);
}

/** For drawing: the stored value, or the last one seen while the host cannot be asked. */
export function readForDrawing<Key extends StorageKey>(key: Key & PlainKey<Key>): StoredJson | null {
  try {
    return readStored<StorageKey>(key);
  } catch {
    return storeCache.lastKnown(key);
  }
}

const readsUnderWay = new Map<string, Promise<StoredJson | null>>();

/** Like `readStored`, without blocking the screen. An answer that a write has overtaken is asked for again. */
export async function readStoredAsync<Key extends StorageKey>(key: Key & PlainKey<Key>): Promise<StoredJson | null> {
  const held = storeCache.look(key);
  if (held !== undefined) return held;
  if (!hasHost()) return readStored<StorageKey>(key);
  const underWay = readsUnderWay.get(key);
  if (underWay) return underWay;
  const read = askUntilCurrent(key).finally(() => readsUnderWay.delete(key));
  readsUnderWay.set(key, read);
  return read;
}

async function askUntilCurrent(key: StorageKey): Promise<StoredJson | null> {
  for (;;) {
    const sentAt = storeCache.tick();
    const text = await askStoreAsync("get", { key });
    if (!storeCache.changedSince(key, sentAt)) return storeCache.keep(key, text, sentAt);
    const held = storeCache.look(key);
    if (held !== undefined) return held;
  }
}

/** The stored text of a key, or null. */
export function getItem<Key extends StorageKey>(key: Key & PlainKey<Key>): string | null {
  return readStored<StorageKey>(key)?.text ?? null;
}

/** Like `getItem`, without blocking the screen. */
export async function getItemAsync<Key extends StorageKey>(key: Key & PlainKey<Key>): Promise<string | null> {
  return (await readStoredAsync<StorageKey>(key))?.text ?? null;
}

/**
 * The records of a list, parsed once for all screens and the same ones until the list changes: never change them in
 * place. Fails when the stored text is not JSON.
 */
export function sharedRows<Key extends ListKey>(key: Key): readonly StoredLists[Key][] {
  return (readStored<ListKey>(key)?.rows ?? []) as readonly StoredLists[Key][];
}

/** Like `sharedRows`, without blocking the screen. */
export async function sharedRowsAsync<Key extends ListKey>(key: Key): Promise<readonly StoredLists[Key][]> {
  return ((await readStoredAsync<ListKey>(key))?.rows ?? []) as readonly StoredLists[Key][];
}

/** A record as it is stored now. */
export async function findRecord<Key extends FindableKey>(
  key: Key,
  id: unknown,
): Promise<StoredLists[Key] | undefined> {
  if (key === "pos_completed_orders") return ((await findSaleAsync(id)) ?? undefined) as StoredLists[Key] | undefined;
  return (await sharedRowsAsync(key)).find((record) => sameId(record.id, id));
}

/** Every key with its text, the whole history included. */
export async function exportDataAsync(): Promise<Record<string, string>> {
  return hasHost() ? askStoreAsync("export", {}) : previewStore.entries();
}

// Writing

/** Marks written keys, and those that the host works out from them, to be read again. */
export function dropWrittenKeys(keys: readonly string[]): void {
  for (const key of keys) for (const dropped of [key, ...keysWorkedOutFrom(key)]) storeCache.drop(dropped);
}

const OPTION_LIST_KEYS = ATTRIBUTE_LISTS.map(attributeListKey);

function keysWorkedOutFrom(key: string): string[] {
  if (key === "biz_type") return [...OPTION_LIST_KEYS, PROFILE_KEY];
  // With other rights somebody sees more or less.
  if (isForAdministrator(key)) return [...HIDDEN_KEYS];
  return OPTION_LIST_KEYS.includes(key) ? [PROFILE_KEY] : [];
}

/** Reads keys that have changed again, then tells the screens, which so find the new values at once. */
export async function refreshDataKeys(keys: readonly string[]): Promise<void> {
  dropWrittenKeys(keys);
  await readAgain(keys);
  notifyDataUpdated([...keys, ...keys.flatMap(keysWorkedOutFrom)]);
}

/** For a write that failed: when only its answer was lost, everybody reads afresh what it may have changed. */
export function freshAfterLoss(keys: readonly string[]) {
  return async (error: unknown): Promise<never> => {
    if (isAnswerLost(error)) await refreshDataKeys(keys);
    throw error;
  };
}

/** What fails here is asked for by the next reader. */
export async function readAgain(keys: readonly string[]): Promise<void> {
  if (!hasHost() || !storeCache.loaded) return;
  await Promise.allSettled(
    keys.filter((key) => !storeCache.isLazy(key)).map((key) => readStoredAsync(key as StorageKey)),
  );
}

/** Writes a whole key. */
export async function setItemAsync<Key extends WholeKey>(key: Key, value: Stored<Key>): Promise<void> {
  await setManyItemsAsync(wholeValue(key, value));
}

/** Writes several keys together: all or none. */
export async function setManyItemsAsync(values: WholeValues): Promise<void> {
  const entries = wholeTexts(values);
  const [first, ...others] = Object.keys(entries);
  if (first === undefined) return;
  if (!hasHost()) writePreview(entries);
  else await storeTexts(first, entries).catch(freshAfterLoss([first, ...others]));
  await refreshDataKeys([first, ...others]);
}

async function storeTexts(first: string, entries: Record<string, string>): Promise<void> {
  if (Object.keys(entries).length > 1) await askStoreAsync("setMany", { entries });
  else await askStoreAsync("set", { key: first, value: entries[first] ?? "" });
}

export function writePreview(entries: Record<string, string>): void {
  for (const [key, value] of Object.entries(entries)) previewStore.set(key, value);
}

export async function removeItemAsync(key: StorageKey): Promise<void> {
  if (hasHost()) await askStoreAsync("remove", { key });
  else previewStore.remove(key);
  storeCache.remove(key);
  notifyDataUpdated([key]);
}

/** Replaces the store by a backup's keys. The window is to be loaded anew afterwards. */
export async function restoreDataAsync(
  entries: Record<string, string>,
  from: RestoredFrom = {},
): Promise<RestoreAnswer> {
  let answer: RestoreAnswer = { skipped: [] };
  if (hasHost()) answer = await askStoreAsync("restore", { entries, ...from });
  else writePreview(entries);
  storeCache.unload();
  raiseDataUpdated();
  return answer;
}

/** After somebody signed in or out: reads again what the host answers by person. The caller tells the screens. */
export async function refreshSessionData(): Promise<void> {
  if (!hasHost() || !storeCache.loaded) return;
  for (const key of PERSONAL_KEYS) storeCache.drop(key);
  await readAgain(PERSONAL_KEYS);
}

// Sales

const isMissing = (id: unknown) => id === undefined || id === null || id === "";

/** A sale by its invoice number, also one from before the held days. */
export function findSale(id: unknown): SaleOrder | null {
  const held = sharedRows("pos_completed_orders").find((sale) => sameId(sale.id, id));
  if (held || !hasHost() || isMissing(id)) return held ?? null;
  return firstSale(askStore("salesQuery", { key: "pos_completed_orders", ids: [String(id)] }));
}

/** The sale as it is stored now. */
export async function findSaleAsync(id: unknown): Promise<SaleOrder | null> {
  if (isMissing(id)) return null;
  if (!hasHost()) return findSale(id);
  return firstSale(await askStoreAsync("salesQuery", { key: "pos_completed_orders", ids: [String(id)] }));
}

const firstSale = (answer: string): SaleOrder | null => (JSON.parse(answer) as SaleOrder[])[0] ?? null;

/** How many sales there ever were, and what each customer bought in rupees. */
export async function salesStats(): Promise<SalesStats> {
  if (hasHost()) return askStoreAsync("salesStats", { key: "pos_completed_orders" });
  const sales = sharedRows("pos_completed_orders");
  const byCustomer: Record<string, number> = {};
  for (const { customerId, total } of sales) {
    if (customerId) byCustomer[customerId] = (byCustomer[customerId] ?? 0) + (total ?? 0);
  }
  return { count: sales.length, byCustomer };
}
