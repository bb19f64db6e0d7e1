import { SHOP_SIGNS, type ShopSigns } from "../../../shared/backup/sameShop";
import { backupTexts, documentPieces } from "./readBackupFile";

/** What a backup says of its shop. Nothing else of it is kept, however long it is. */
export function readShopSigns(path: string, password: string): ShopSigns {
  const signs: Record<string, string> = {};
  for (const [key, text] of backupTexts(documentPieces({ path, password, photoFolder: "" }))) {
    if (SHOP_SIGNS.some((sign) => sign === key)) signs[key] = Buffer.concat([...text]).toString();
  }
  return signs;
}
