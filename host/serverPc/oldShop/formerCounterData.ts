import { join } from "node:path";
import type { StorageKey } from "../../../shared/records/stored";
import { backupPassword } from "../../backup/backupPassword";
import type { HostContext } from "../../context";
import { folderAside, formerPc } from "../../putAside";
import { OF_THE_PC } from "../../shopServer/moving/movedLists";
import { openShopFile } from "../../shopServer/moving/shopFile";

/** Of the PC as it was put aside. One that somebody has chosen here since stands. */
export function printersBefore({ database, dataFolder, log }: HostContext): Record<string, string> {
  const aside = formerPc(dataFolder)?.aside;
  if (!aside) return {};
  const wanted = OF_THE_PC.filter((key) => database.get(key) === null);
  try {
    return textsIn(join(folderAside(dataFolder, aside), "pos.db"), wanted);
  } catch (error) {
    // The shop comes back without them too.
    log.error("The printers of this PC have to be chosen anew.", error);
    return {};
  }
}

/** What only the counter has that this PC was, such as its held orders and the cash with which its day began. */
export function textsIn(file: string, keys: readonly StorageKey[]): Record<string, string> {
  const old = openShopFile(file);
  try {
    const stored = keys.map((key) => [key, old.text(key) ?? ""] as const);
    return Object.fromEntries(stored.filter(([, text]) => text));
  } finally {
    old.close();
  }
}

/** With which the counter that this PC was has encrypted its backups. */
export function formerPassword(context: HostContext): string {
  const aside = formerPc(context.dataFolder)?.aside;
  return aside ? backupPassword({ ...context, dataFolder: folderAside(context.dataFolder, aside) }) : "";
}
