import { randomUUID } from "node:crypto";
import { mkdirSync, statSync } from "node:fs";
import { type BackupShop, backupShopOf } from "../../../shared/backup/backupDocument";
import { isInBackup } from "../../../shared/records/storageKeys";
import { Refusal } from "../../../shared/refusal";
import { mediaFolderFor } from "../../backup/backupFolder";
import { runTask } from "../../backup/runTask";
import type { HostContext } from "../../context";
import { removeFolder } from "../../database/media/durableFile";
import { faultReason } from "../../faultReason";

/** They go on in the shop database, which leaves the gap behind them. */
const NUMBERS = ["pos_invoice_counter", "pos_purchase_invoice_counter", "pos_label_codes_from"] as const;

interface About {
  /** When the backup was made. */
  exportedAt: string;
  shop?: BackupShop;
}

/** Makes a shop of its own out of a backup, in a folder that is emptied first, as a restore does on a new PC. */
export const openOldBackup = (
  context: HostContext,
  dataFolder: string,
  from: { path: string; password: string },
): Promise<About> =>
  readInto(dataFolder, from).catch((error: unknown) => {
    throw whyUnreadable(context, error);
  });

async function readInto(dataFolder: string, { path, password }: Parameters<typeof openOldBackup>[2]): Promise<About> {
  removeFolder(dataFolder);
  mkdirSync(dataFolder, { recursive: true });
  const source = { path, password, photoFolder: mediaFolderFor(path) };
  const { content } = await runTask("read", { ...source, dataFolder, id: randomUUID() });
  const document = JSON.parse(content) as {
    data?: Record<string, string>;
    exportedAt?: string;
    shop?: BackupShop;
  };
  const { data, exportedAt } = document;
  if (!data) throw new Refusal("This file is no Kavro POS backup.");
  const shop = backupShopOf(document);
  const values = Object.fromEntries(Object.entries(data).filter(([key]) => isInBackup(key)));
  const notes = {
    ...Object.fromEntries(NUMBERS.map((key) => [key, data[key] || "0"])),
    // No restore of a PC's own shop takes the days of other counters.
    mc_counter_day_closes: data.mc_counter_day_closes || "[]",
  };
  await runTask("restore", { dataFolder, values, beside: { notes, shop }, source });
  return { exportedAt: exportedAt || statSync(path).mtime.toISOString(), shop };
}

/** What somebody can do about a backup that can't be opened: the fault lies in the file, or in this PC's disk. */
function whyUnreadable({ log }: HostContext, error: unknown): Refusal {
  if (error instanceof Refusal) return error;
  if (error instanceof Error && error.name === "EnvelopeClosed") return new Refusal(error.message);
  log.error("An old backup could not be read.", error);
  const reason = faultReason(error);
  if (reason) return new Refusal(`The old backup could not be read, because ${reason}`);
  return new Refusal("This backup file is damaged or incomplete. Choose another one; nothing was brought in.");
}
