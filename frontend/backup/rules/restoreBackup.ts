/*
 * Checks a backup and works out what of it may go in, secures the present state, hands the rest to
 * the store and has the page loaded anew. Every step that can refuse comes before the data is
 * replaced, so a failure up to then leaves the shop as it was.
 */
import { parseShopBackup } from "../../../shared/backup/backupDocument";
import { BEFORE_RESTORE } from "../../../shared/backup/backupHistory";
import { isShopDetail, settingsRestoreEntries } from "../../../shared/backup/restoreEntries";
import { isInBackup } from "../../../shared/records/storageKeys";
import { showToast } from "../../core/showToast";
import { restoreDataAsync } from "../../core/store/storeClient";
import { currentData } from "./currentData";
import { sayCopiesEnded, startAnew } from "./startAnew";
import { takeSafetyBackup } from "./takeSafetyBackup";

/**
 * Brings a backup back into this shop, with this shop's details and people or with the backup's, and loads the page anew.
 * Fails with the sentence for why nothing was restored.
 */
export async function restoreBackup(text: string, keepShop = true): Promise<void> {
  const { data, exportedAt, shop } = parseShopBackup(text);
  const current = await currentData((key) => isShopDetail(key) || key === "pos_setup_complete");
  const entries = Object.entries(settingsRestoreEntries(current, data, keepShop));
  // The `true` lets a failed safety backup throw, which ends the restore here.
  await takeSafetyBackup(BEFORE_RESTORE, true);
  const ofShop = entries.filter(([key]) => isInBackup(key) && key !== "pos_admin_email");
  const from = { exportedAt, shopId: shop?.id, shopName: data.biz_name };
  const answer = await restoreDataAsync(Object.fromEntries(ofShop), from);
  const { skipped, copiesEnded } = answer;
  // Must come before `startAnew`: it raises the shared waiting time from 2.5 to 10 seconds, which
  // `startAnew` reads when it sets its timer.
  sayCopiesEnded(answer);
  if (skipped.length > 0) showToast.warning(skippedKeys(skipped.length));
  startAnew(skipped.length > 0 || copiesEnded === true);
}

function skippedKeys(count: number): string {
  const [keys, were, was] = count === 1 ? ["key", "wasn't", "was"] : ["keys", "weren't", "were"];
  return `Restore finished, but ${count} ${keys} in the file ${were} recognized as belonging to this app and ${was} skipped.`;
}
