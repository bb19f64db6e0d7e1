import type { BackupData } from "../../../shared/backup/backupDocument";
import type { LongHistory } from "../../../shared/backup/longHistory";
import { isShopDetail } from "../../../shared/backup/restoreEntries";
import { hasHost } from "../../core/bridge";
import { salesStats } from "../../core/store/storeClient";
import { currentData } from "../rules/currentData";

const SALES = "pos_completed_orders";
const LISTS = ["pos_products", "pos_customers", "pos_suppliers"];

/** What a backup is compared with. Of the sales only the number is asked for: no page has room for all of them. */
export async function currentShop(): Promise<BackupData> {
  const shop = await currentData((key) => isShopDetail(key) || LISTS.includes(key) || (key === SALES && !hasHost()));
  if (!hasHost()) return shop;
  const { count } = await salesStats();
  return { ...shop, [SALES]: JSON.stringify({ inFile: "", rows: count } satisfies LongHistory) };
}
