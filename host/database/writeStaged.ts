import { setTimeout as pause } from "node:timers/promises";
import type { StoreRequest } from "../../shared/bridge/storeChannel";
import type { HostContext } from "../context";
import type { ShopDatabase } from "./engine/types";

/** Lets the requests of the screens through between two pieces. */
const PAUSE = 10;

/** Faults that somebody can mend. No other may keep a shop closed. */
const PASSES = /^SQLITE_(?:FULL|BUSY)/;

const underWay = new WeakMap<ShopDatabase, Promise<void>>();

/**
 * Writes what is left of the large changes that the shop has taken over, while everything else goes on. Fails when the
 * disk has no room for it: nobody may then take a part of a list for the whole.
 */
export async function writeStaged(context: HostContext): Promise<void> {
  const { database } = context;
  if (!database.isOpen() || database.staged.unwrittenKeys().length === 0) return;
  const writing = underWay.get(database) ?? writeAll(context).finally(() => underWay.delete(database));
  underWay.set(database, writing);
  await writing;
}

async function writeAll({ database, log }: HostContext): Promise<void> {
  try {
    while (database.isOpen() && database.staged.writeNext()) await pause(PAUSE);
  } catch (error) {
    // Whoever reads these lists next tries again, and so does the next start.
    log.error("A part of a large change is not written yet.", error);
    if (PASSES.test(String((error as NodeJS.ErrnoException).code))) throw error;
  }
}

/** Whether a request reads or replaces a whole list of which a part is still to be written. */
export function needsUnwritten({ database }: HostContext, request: StoreRequest): boolean {
  const keys = wholeKeys(request);
  if (keys?.length === 0) return false;
  return database.staged.unwrittenKeys().some((key) => !keys || keys.includes(key));
}

/** The keys that a request needs as a whole; undefined for all of them. */
function wholeKeys(request: StoreRequest): string[] | undefined {
  switch (request.op) {
    case "get":
    case "set":
    case "remove":
      return [request.key];
    case "setMany":
      return Object.keys(request.entries);
    case "patch": {
      const changed = Object.keys(request.changes).filter((key) => request.changes[key]?.remove?.length);
      // An edited bill is compared with the stock as it is stored.
      const isBillEdited = request.changes.pos_completed_orders?.upsert?.some((bill) => bill.includes('"billEdits":'));
      return isBillEdited ? [...changed, "pos_variants"] : changed;
    }
    case "stage":
      return Object.keys(request.changes);
    case "salesPage":
    case "salesSums":
    case "salesStats":
    case "lastBillDay":
    case "movesQuery":
      return [request.key];
    case "salesQuery":
      // A bill is looked up while a customer waits.
      return request.ids ? [] : [request.key];
    case "restore":
    case "export":
    case "migrate":
    case "preload":
      return undefined;
    default:
      return [];
  }
}
