import type { SentList, ShopLoad } from "../../../shared/bridge/storeChannel";
import type { Piecewise } from "../../../shared/piecewise";
import { hasHost } from "../bridge";
import { inPieces, othersFirst } from "../inPieces";
import { previewStore } from "./previewStore";
import { storeCache } from "./storeCache";
import { raiseDataUpdated, refreshDataKeys } from "./storeClient";
import { askForShop, askStoreAsync } from "./storeRequests";
import { takeRows } from "./takeRows";

let stopListening: (() => void)[] = [];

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
  for (const stop of stopListening) stop();
  stopListening = [
    window.posData?.onExternalChange((keys) => keepTrack(takeOutsideChange(keys))),
    window.posData?.onRowsFromElsewhere?.((lists) => keepTrack(takeRows(lists))),
  ].filter((stop) => stop !== undefined);
}

/**
 * Loads every key, so that screens can read while they draw. `settingsAreIn` is called once all but the large lists is
 * there.
 */
export async function preloadAll(stage = "full", settingsAreIn = () => {}): Promise<void> {
  if (!hasHost()) return;
  for (;;) {
    const sentAt = storeCache.tick();
    const { lists, following, ...settings } = await askForShop(stage);
    const isCurrent = storeCache.fill(settings, following, sentAt);
    if (isCurrent) settingsAreIn();
    // Also when it is out of date: an answer that nobody takes to its end keeps a connection to the host busy.
    const sent = await collected(lists);
    if (!isCurrent || !storeCache.add(sent, sentAt)) continue;
    // A text that can't be parsed is for whoever reads it.
    inPieces(parseLists(following)).catch(() => undefined);
    return;
  }
}

/** Takes what comes a piece at a time: meanwhile the first screen is drawn, and somebody signs in. */
async function collected(lists: ShopLoad["lists"]): Promise<Record<string, SentList>> {
  const pieces: Record<string, Uint8Array[]> = {};
  for await (const [key, piece] of lists) {
    pieces[key] ??= [];
    pieces[key].push(piece);
    await othersFirst();
  }
  return pieces;
}

function* parseLists(keys: readonly string[]): Piecewise<void> {
  for (const key of keys) {
    for (let list = storeCache.look(key); list && !list.parsed; list = storeCache.look(key)) {
      list.parseOn();
      yield;
    }
  }
}

/** What the host has told of and this window is still taking over. */
const underWay = new Set<Promise<void>>();

function keepTrack(work: Promise<void>): void {
  underWay.add(work);
  void work.finally(() => underWay.delete(work));
}

/** Waits until the screens show everything that the host has told of so far. */
export async function newsTaken(): Promise<void> {
  await Promise.allSettled(underWay);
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
