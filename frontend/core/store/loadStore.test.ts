// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import type { ListPiece, ShopLoad, StoreAnswer } from "../../../shared/bridge/storeChannel";
import { StandInStore } from "../testing/standInStore";
import { preloadAll } from "./loadStore";
import { storeCache } from "./storeCache";
import { getItem, sharedRows } from "./storeClient";

// The cache is one object shared by the whole module, so rows left by one test would otherwise
// answer the reads of the next.
afterEach(() => {
  vi.restoreAllMocks();
  delete window.posData;
  storeCache.unload();
});

/** A host that sends its brands as pieces of bytes behind the rest, once the store's `delay` is over. */
async function openStore() {
  const store = await new StandInStore({}).open();
  storeCache.unload();
  store.stored.set("biz_name", "Rahat").set("pos_brands", '[{"id":1,"name":"چائے"},{"id":2}]');
  const load = async (): Promise<StoreAnswer<ShopLoad>> => {
    const { pos_brands = "", ...entries } = Object.fromEntries(store.stored);
    // Cuts between characters so that no piece can be parsed alone: the brands above give
    // `[{"id":1,"name":"چائے"}`, then `,{"id":2}`, then `]`.
    const pieces = [pos_brands.slice(0, -10), pos_brands.slice(-10, -1), pos_brands.slice(-1)];
    async function* lists(): AsyncGenerator<ListPiece> {
      for (const piece of pieces) yield ["pos_brands", new TextEncoder().encode(piece)];
      // After its last piece the list stays open until `delay` is over, so a test can act while
      // the settings are in and the lists are not.
      await store.delay;
    }
    return { ok: true, value: { entries, lazy: [], following: ["pos_brands"], lists: lists() } };
  };
  if (window.posData) window.posData.load = load;
  return store;
}

test("a list that came in pieces is parsed once", async () => {
  const store = await openStore();
  await preloadAll();
  const rows = sharedRows("pos_brands");
  expect(rows).toEqual([{ id: 1, name: "چائے" }, { id: 2 }]);
  // The same array, not an equal one: a second parse would make new objects and redraw whatever
  // compares by identity.
  expect(sharedRows("pos_brands")).toBe(rows);
  expect(getItem("pos_brands")).toBe('[{"id":1,"name":"چائے"},{"id":2}]');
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
  let settingsAreIn = () => {};
  const settings = new Promise<void>((resolve) => {
    settingsAreIn = resolve;
  });
  const loading = preloadAll("full", settingsAreIn);
  store.changeOutside({ biz_name: "New" });
  await settings;
  expect(getItem("biz_name")).toBe('"New"');
  // `preloadAll` adds the pieces to the cache when the list has ended, so until then this read has
  // to get its two brands in another way.
  expect(sharedRows("pos_brands")).toHaveLength(2);
  // The pieces were cut when the load began and still hold two brands. Adding them over this
  // newer, empty list would bring both back.
  store.changeOutside({ pos_brands: [] });
  arrive();
  await loading;
  expect(sharedRows("pos_brands")).toEqual([]);
});

test("a load that has become out of date is taken to its end all the same, and begun anew", async () => {
  await openStore();
  const ended: boolean[] = [];
  async function* lists(isCurrent: boolean): AsyncGenerator<ListPiece> {
    yield ["pos_brands", new TextEncoder().encode(isCurrent ? '[{"id":2}]' : "[]")];
    // Reached when the reader asks for more after the last piece; a load that was dropped halfway
    // would leave no `false` here.
    ended.push(isCurrent);
  }
  const load = async (): Promise<StoreAnswer<ShopLoad>> => {
    const isCurrent = ended.length > 0;
    // Drops the cache after `preloadAll` has noted its `sentAt`, which makes this first answer out
    // of date and sends the loop round again.
    if (!isCurrent) storeCache.dropAll();
    return { ok: true, value: { entries: {}, lazy: [], following: ["pos_brands"], lists: lists(isCurrent) } };
  };
  if (window.posData) window.posData.load = load;
  await preloadAll();
  expect(ended).toEqual([false, true]);
  expect(sharedRows("pos_brands")).toEqual([{ id: 2 }]);
});

test("a load that fails in the middle leaves no half of a shop behind", async () => {
  await openStore();
  if (window.posData) window.posData.load = async () => ({ ok: false, error: "The disk cannot be read." });
  await expect(preloadAll()).rejects.toThrow("The disk cannot be read.");
  expect(storeCache.loaded).toBe(false);
});

test("lists that don't follow are asked for by whoever reads them", async () => {
  const store = await openStore();
  store.delay = Promise.reject(new Error("The host has ended."));
  // Handles the rejection at once, since the generator awaits `delay` later and until then it
  // would count as unhandled.
  store.delay.catch(() => undefined);
  await expect(preloadAll()).rejects.toThrow("The host has ended.");
  expect(sharedRows("pos_brands")).toHaveLength(2);
  // The settings had been filled in before the list broke off, so reading the brands costs one
  // `get`.
  expect(store.asked("get")).toHaveLength(1);
});
