// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import type { StartUpData, StoreAnswer } from "../../../shared/bridge/storeChannel";
import { StandInStore } from "../testing/standInStore";
import { preloadAll } from "./loadStore";
import { storeCache } from "./storeCache";
import { dataStore, sharedRows } from "./storeClient";

afterEach(() => {
  vi.restoreAllMocks();
  delete window.posData;
  storeCache.clear();
});

/** A host that sends its lists as bytes. */
async function openStore() {
  const store = await new StandInStore({}).open();
  storeCache.unload();
  store.stored.set("biz_name", "Rahat").set("pos_brands", '[{"id":1,"name":"چائے"}]');
  const load = async (): Promise<StoreAnswer<StartUpData>> => {
    const entries = [...store.stored].map(([key, text]) => [key, new TextEncoder().encode(text)]);
    await store.delay;
    return { ok: true, value: { entries: Object.fromEntries(entries), lazy: [] } };
  };
  if (window.posData) window.posData.load = load;
  return store;
}

test("a list that came as bytes is decoded when it is first read, and parsed once", async () => {
  const store = await openStore();
  const decode = vi.spyOn(TextDecoder.prototype, "decode");
  await preloadAll();
  expect(decode).not.toHaveBeenCalled();
  const rows = sharedRows("pos_brands");
  expect(rows).toEqual([{ id: 1, name: "چائے" }]);
  expect(sharedRows("pos_brands")).toBe(rows);
  expect(decode).toHaveBeenCalledTimes(1);
  expect(dataStore.getItem("pos_brands")).toBe('[{"id":1,"name":"چائے"}]');
  expect(store.requests).toEqual([]);

  // After a lost connection all of it comes again, and what is the same stays the same.
  storeCache.dropAll();
  await preloadAll();
  expect(sharedRows("pos_brands")).toBe(rows);
});

test("a load never brings back what was written while it was on its way", async () => {
  const store = await openStore();
  let arrive = () => {};
  store.delay = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const loading = preloadAll();
  dataStore.setItem("biz_name", "New");
  arrive();
  await loading;
  expect(dataStore.getItem("biz_name")).toBe("New");
});

test("a load that fails in the middle leaves no half of a shop behind", async () => {
  await openStore();
  if (window.posData) window.posData.load = async () => ({ ok: false, error: "The disk cannot be read." });
  await expect(preloadAll()).rejects.toThrow("The disk cannot be read.");
  expect(storeCache.loaded).toBe(false);
});
