import { useSyncExternalStore } from "react";
import { isLongAgo, validBusinessDate } from "../../../shared/day/businessDay";
import { hasHost } from "../bridge";
import { storeCache } from "./storeCache";
import { readStored, subscribeDataKeys } from "./storeClient";
import { askStore, askStoreAsync } from "./storeRequests";

const KEY = "pos_completed_orders";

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

const followSales = (changed: () => void) => subscribeDataKeys([KEY], changed);

function lastSeenBillDay(): string | null {
  try {
    return lastBillDay();
  } catch {
    return last?.day ?? null;
  }
}

/** The same for drawing: the first bill after a holiday changes the shop's date. */
export const useLastBillDay = (): string | null => useSyncExternalStore(followSales, lastSeenBillDay);

/** The same as it is stored now, without blocking the screen. */
export const lastBillDayAsync = async (): Promise<string | null> =>
  isNeeded() ? askStoreAsync("lastBillDay", { key: KEY }) : null;
