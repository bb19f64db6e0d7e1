import type { SalesStats } from "../../shared/bridge/storeChannel";
import { ATTRIBUTE_LISTS, attributeListKey, PROFILE_KEY } from "../../shared/businessTypes";
import { sameId } from "../../shared/ids";
import type { SaleOrder } from "../../shared/records/sale";
import { SALES_KEY } from "../../shared/salesWindow";
import { hasHost } from "./bridge";
import { previewStore } from "./previewStore";
import { storeCache } from "./storeCache";
import type { StoredJson } from "./storedJson";
import { askStore, askStoreAsync } from "./storeRequests";

/** Raised on the window after every change; its detail names the changed keys, or none when any may have changed. */
export const DATA_UPDATED_EVENT = "pos-data-updated";

const ACTIVITY_LOG_KEY = "pos_activity_log";
/** What the host answers for these keys depends on who is signed in. */
const SESSION_KEYS = ["users_list", "pos_setup_admin", "pos_fbr_settings", "pos_audit_actor"];

// Start

let stopListening: (() => void) | undefined;

/**
 * The first step of the start-up: hands the browser's older store over to the host and listens for changes made
 * elsewhere. Fails with the host's sentence; may be tried again.
 */
export async function connectStore(): Promise<void> {
  if (!hasHost()) return;
  try {
    await askStoreAsync("migrate", { entries: previewStore.entries() });
  } catch (error) {
    if (!(error instanceof Error) || !error.message.startsWith("Single PC upgrade is paused")) throw error;
  }
  stopListening?.();
  stopListening = window.posData?.onExternalChange((keys) => void takeOutsideChange(keys));
}

/** Loads every key, so that screens can read while they draw. */
export async function preloadAll(stage = "full"): Promise<void> {
  if (!hasHost()) return;
  for (;;) {
    const sentAt = storeCache.tick();
    const { entries, lazy } = await askStoreAsync("preload", { stage });
    if (storeCache.fill(entries, lazy, sentAt)) return;
  }
}

/** An empty list comes after a lost connection: anything may have changed. */
async function takeOutsideChange(keys: readonly string[]): Promise<void> {
  if (keys.length > 0) return refreshDataKeys(keys);
  const wasLoaded = storeCache.loaded;
  storeCache.dropAll();
  // Where this fails, every read asks the host until the next load.
  if (wasLoaded) await preloadAll().catch(() => undefined);
  raiseDataUpdated();
}

// Events

function raiseDataUpdated(keys?: readonly string[]): void {
  window.dispatchEvent(new CustomEvent(DATA_UPDATED_EVENT, { detail: { keys } }));
}

/** Tells the screens of a change. The host logs most writes, so the activity log has changed as well. */
export function notifyDataUpdated(keys?: readonly string[]): void {
  if (hasHost()) storeCache.drop(ACTIVITY_LOG_KEY);
  raiseDataUpdated(keys);
}

/** Calls back whenever one of the keys may have changed; answers what ends that. */
export function subscribeDataKeys(
  keys: readonly string[],
  changed: () => void,
  target: EventTarget = window,
): () => void {
  const listen = (event: Event) => {
    const named: unknown = (event as CustomEvent<{ keys?: unknown } | null>).detail?.keys;
    if (!Array.isArray(named) || named.some((key) => typeof key !== "string" || keys.includes(key))) changed();
  };
  target.addEventListener(DATA_UPDATED_EVENT, listen);
  return () => target.removeEventListener(DATA_UPDATED_EVENT, listen);
}

// Reading

/** The stored value of a key, as text and parsed, or null. Asks the host only for what is not held. */
export function readStored(key: string): StoredJson | null {
  const held = storeCache.look(key);
  if (held !== undefined) return held;
  const sentAt = storeCache.tick();
  return storeCache.keep(key, hasHost() ? askStore("get", { key }) : previewStore.get(key), sentAt);
}

/** For drawing: the stored value, or the last one seen while the host cannot be asked. */
export function readForDrawing(key: string): StoredJson | null {
  try {
    return readStored(key);
  } catch {
    return storeCache.lastKnown(key);
  }
}

const readsUnderWay = new Map<string, Promise<StoredJson | null>>();

/** Like `readStored`, without blocking the screen. An answer that a write has overtaken is asked for again. */
export async function readStoredAsync(key: string): Promise<StoredJson | null> {
  const held = storeCache.look(key);
  if (held !== undefined) return held;
  if (!hasHost()) return readStored(key);
  const underWay = readsUnderWay.get(key);
  if (underWay) return underWay;
  const read = askUntilCurrent(key).finally(() => readsUnderWay.delete(key));
  readsUnderWay.set(key, read);
  return read;
}

async function askUntilCurrent(key: string): Promise<StoredJson | null> {
  for (;;) {
    const sentAt = storeCache.tick();
    const text = await askStoreAsync("get", { key });
    if (!storeCache.changedSince(key, sentAt)) return storeCache.keep(key, text, sentAt);
    const held = storeCache.look(key);
    if (held !== undefined) return held;
  }
}

export async function getItemAsync(key: string): Promise<string | null> {
  return (await readStoredAsync(key))?.text ?? null;
}

/**
 * The records of a list, parsed once for all screens and the same ones until the list changes: never change them in
 * place. Fails when the stored text is not JSON.
 */
export function sharedRows<Row>(key: string): readonly Row[] {
  return (readStored(key)?.rows ?? []) as readonly Row[];
}

/** Like `sharedRows`, without blocking the screen. */
export async function sharedRowsAsync<Row>(key: string): Promise<readonly Row[]> {
  return ((await readStoredAsync(key))?.rows ?? []) as readonly Row[];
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
  return OPTION_LIST_KEYS.includes(key) ? [PROFILE_KEY] : [];
}

function settleWrite(keys: readonly string[]): void {
  dropWrittenKeys(keys);
  notifyDataUpdated(keys);
}

function settleRemoval(key: string): void {
  storeCache.remove(key);
  notifyDataUpdated([key]);
}

/** Reads keys that have changed again, then tells the screens, which so find the new values at once. */
export async function refreshDataKeys(keys: readonly string[]): Promise<void> {
  dropWrittenKeys(keys);
  if (hasHost() && storeCache.loaded) {
    await Promise.allSettled(keys.filter((key) => !storeCache.isLazy(key)).map(readStoredAsync));
  }
  notifyDataUpdated(keys);
}

/** Writes a key. Never the sales or stock moves: the screens hold 90 days of them, patch their rows instead. */
export async function setItemAsync(key: string, value: unknown): Promise<void> {
  await setManyItemsAsync({ [key]: value });
}

/** Writes several keys together: all or none. */
export async function setManyItemsAsync(values: Record<string, unknown>): Promise<void> {
  const entries = asTexts(values);
  const [first, ...others] = Object.keys(entries);
  if (first === undefined) return;
  if (!hasHost()) writePreview(entries);
  else if (others.length > 0) await askStoreAsync("setMany", { entries });
  else await askStoreAsync("set", { key: first, value: entries[first] ?? "" });
  await refreshDataKeys([first, ...others]);
}

/** Writes several keys together and blocks the screen meanwhile. */
export function setManyItems(values: Record<string, unknown>): void {
  const entries = asTexts(values);
  if (hasHost()) askStore("setMany", { entries });
  else writePreview(entries);
  settleWrite(Object.keys(entries));
}

function asTexts(values: Record<string, unknown>): Record<string, string> {
  return Object.fromEntries(Object.entries(values).map(([key, value]) => [key, String(value)]));
}

function writePreview(entries: Record<string, string>): void {
  for (const [key, value] of Object.entries(entries)) previewStore.set(key, value);
}

export async function removeItemAsync(key: string): Promise<void> {
  if (hasHost()) await askStoreAsync("remove", { key });
  else previewStore.remove(key);
  settleRemoval(key);
}

/** Replaces the store by a backup's keys. The window is to be loaded anew afterwards. */
export async function restoreDataAsync(entries: Record<string, string>): Promise<{ skipped: string[] }> {
  let skipped: string[] = [];
  if (hasHost()) skipped = (await askStoreAsync("restore", { entries })).skipped;
  else writePreview(entries);
  storeCache.unload();
  raiseDataUpdated();
  return { skipped };
}

/** After somebody signed in or out: reads again what the host answers by person. The caller tells the screens. */
export async function refreshSessionData(): Promise<void> {
  if (!hasHost() || !storeCache.loaded) return;
  for (const key of SESSION_KEYS) storeCache.drop(key);
  await Promise.allSettled(SESSION_KEYS.map(readStoredAsync));
}

/** The store in the shape of a browser's key-value store. Reads are quick; writes block the screen. */
export const dataStore = {
  get length(): number {
    return storedKeys().length;
  },
  key: (index: number): string | null => storedKeys()[index] ?? null,
  getItem: (key: string): string | null => readStored(key)?.text ?? null,
  setItem(key: string, value: unknown): void {
    if (hasHost()) askStore("set", { key, value: String(value) });
    else previewStore.set(key, String(value));
    settleWrite([key]);
  },
  removeItem(key: string): void {
    if (hasHost()) askStore("remove", { key });
    else previewStore.remove(key);
    settleRemoval(key);
  },
  clear(): void {
    if (hasHost()) askStore("clear", {});
    else previewStore.clear();
    storeCache.clear();
    notifyDataUpdated();
  },
};

function storedKeys(): string[] {
  return hasHost() ? askStore("keys", {}) : previewStore.keys();
}

// Sales

const isMissing = (id: unknown) => id === undefined || id === null || id === "";

/** A sale by its invoice number, also one from before the held days. */
export function findSale(id: unknown): SaleOrder | null {
  const held = sharedRows<SaleOrder>(SALES_KEY).find((sale) => sameId(sale.id, id));
  if (held || !hasHost() || isMissing(id)) return held ?? null;
  return firstSale(askStore("salesQuery", { key: SALES_KEY, ids: [String(id)] }));
}

/** The sale as it is stored now. */
export async function findSaleAsync(id: unknown): Promise<SaleOrder | null> {
  if (isMissing(id)) return null;
  if (!hasHost()) return findSale(id);
  return firstSale(await askStoreAsync("salesQuery", { key: SALES_KEY, ids: [String(id)] }));
}

const firstSale = (answer: string): SaleOrder | null => (JSON.parse(answer) as SaleOrder[])[0] ?? null;

/** How many sales there ever were, and what each customer bought in rupees. */
export function salesStats(): SalesStats {
  if (hasHost()) return askStore("salesStats", { key: SALES_KEY });
  const sales = sharedRows<SaleOrder>(SALES_KEY);
  const byCustomer: Record<string, number> = {};
  for (const { customerId, total } of sales) {
    if (customerId) byCustomer[customerId] = (byCustomer[customerId] ?? 0) + (total ?? 0);
  }
  return { count: sales.length, byCustomer };
}
