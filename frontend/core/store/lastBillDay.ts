import { useSyncExternalStore } from "react";
import { isLongAgo, laterConfirmed, validBusinessDate } from "../../../shared/day/businessDay";
import type { Stored } from "../../../shared/records/stored";
import { hasHost } from "../bridge";
import { storeCache } from "./storeCache";
import { readStored, subscribeDataKeys } from "./storeClient";
import { askStore, askStoreAsync } from "./storeRequests";

const KEY = "pos_completed_orders";
const ANSWER = "pos_date_answer";

/** Nobody has to ask for it in a shop that closes its days. */
function isNeeded(): boolean {
  const openDay = readStored("pos_business_day")?.value;
  return hasHost() && validBusinessDate(openDay) && isLongAgo(openDay, Date.now());
}

let last: { day: string | null; sales: unknown } | undefined;

/**
 * The greatest business date among the bills of this PC, also of those that the screens don't hold; null where nothing
 * depends on it.
 */
export function lastBillDay(): string | null {
  if (!isNeeded()) return null;
  const sales = storeCache.lastKnown(KEY);
  if (!last || last.sales !== sales) last = { day: askStore("lastBillDay", { key: KEY }), sales };
  return last.day;
}

/** That day, or a later one of which somebody has said that this PC shows it rightly: the shop's date goes on from there. */
function orConfirmed(billDay: string | null): string | null {
  const answer = readStored(ANSWER)?.value as Stored<typeof ANSWER> | undefined;
  return laterConfirmed(billDay, answer?.isRight ? answer.day : undefined, Date.now());
}

export const lastCertainDay = (): string | null => (isNeeded() ? orConfirmed(lastBillDay()) : null);

const follow = (changed: () => void) => subscribeDataKeys([KEY, ANSWER], changed);

function lastSeenDay(): string | null {
  try {
    return lastCertainDay();
  } catch {
    return last?.day ?? null;
  }
}

/** The same for drawing: the first bill after a holiday changes the shop's date, or the answer before it. */
export const useLastCertainDay = (): string | null => useSyncExternalStore(follow, lastSeenDay);

/** The same as it is stored now, without blocking the screen. */
export const lastCertainDayAsync = async (): Promise<string | null> =>
  isNeeded() ? orConfirmed(await askStoreAsync("lastBillDay", { key: KEY })) : null;
