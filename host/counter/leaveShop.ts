import { sharedKeys } from "../../shared/records/storageKeys";
import type { StorageKey } from "../../shared/records/stored";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { forgetShop, wasOfShop } from "../database/place";
import { SHARED_SETTINGS } from "../shopServer/sharedSettings";
import { SHARED_LISTS, SHARED_VALUES } from "./counterWrites";
import { emptyLists } from "./mirror";
import { saveSafetyBackup } from "./saveSafetyBackup";

/** Everything that came with the shop, and what says nothing without it. */
const OF_THE_SHOP: readonly StorageKey[] = [
  ...SHARED_LISTS,
  ...SHARED_VALUES,
  ...SHARED_SETTINGS,
  ...sharedKeys("for each counter", "at the server", "own since the start"),
  ...(["invoice_prefix", "pos_invoice_counter", "pos_day_openings"] as const),
  ...(["pos_held_orders", "mc_remote_sales", "mc_goods_of", "mc_lost_counts"] as const),
];

const FORGOTTEN =
  "The shop server has come back without this PC, which may have the only copy of its latest bills. Choose “Additional Counter” and connect it once more; afterwards it can be used otherwise.";

/**
 * Somebody uses a PC that was a counter for another purpose: what it has copied of its shop goes, once the shop has
 * everything that was done here, and a safety backup of it lies on this PC. It can be interrupted at any moment.
 */
export async function leaveShop(context: HostContext): Promise<void> {
  const { database, push } = context;
  const { note, counts, keepNote, dropNote, forgetWork, forgetAccounts } = database.queries.counterWork;
  // Another PC can have taken its place before anything was copied.
  if (!wasOfShop(database.queries.counterWork)) return;
  if (note("forgotten")) throw new Refusal(FORGOTTEN);
  const { waiting } = counts();
  if (waiting > 0) {
    const sales = waiting === 1 ? "1 sale of this PC has" : `${waiting} sales of this PC have`;
    throw new Refusal(
      `${sales} not reached the shop server yet. Choose “Additional Counter” and connect this PC to its shop once more; afterwards it can be used otherwise.`,
    );
  }
  await saveSafetyBackup(context, "before leaving the shop");
  forgetWork();
  await emptyLists(database, OF_THE_SHOP);
  database.transaction(() => {
    forgetAccounts();
    forgetShop(database.queries.counterWork);
    for (const name of ["keptApart", "shop"] as const) dropNote(name);
    keepNote("backupTimes", []);
  });
  push("posData.onExternalChange", []);
}
