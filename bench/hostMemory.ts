/*
 * Measures the memory of a host process after a full load and again after 200 sales sent one by
 * one, and holds the later value against the limit. The sales are worked out from the database,
 * which is closed before the host starts on the same folder.
 */
import { openShopDatabase } from "../host/database/open";
import { LARGE, NOW } from "./madeUpShop";
import { reportLimit } from "./measure";
import { memoryOf, openStore, startHost, stopHost } from "./runningHost";
import { saleChanges } from "./saving";

const SALES = 200;

/** What the host holds after its screens have loaded everything and sold for a while. */
export async function measureHostMemory(folder: string): Promise<void> {
  const shop = openShopDatabase(folder, { clock: () => NOW });
  const sales = Array.from({ length: SALES }, (_, run) => saleChanges(shop, LARGE, 1_000 + run));
  shop.close();

  const { address, host } = await startHost(folder);
  const { load, ask } = await openStore(address);
  await load();
  const loaded = memoryOf(host);
  for (const changes of sales) await ask("patch", { changes, sets: {} });
  // The peak goes into the details only; where none is told, the present value takes its place.
  const { now, peak = now } = memoryOf(host);
  await stopHost(host);
  const details = `${loaded.now.toFixed(0)} after the load, ${peak.toFixed(0)} at most`;
  reportLimit(`The host's memory after ${SALES} sales`, now, 400, "MB", details);
}
