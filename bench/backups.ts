/*
 * Times a protected backup of a shop that goes on selling, then restores it into an emptied
 * folder, and holds the host's memory against a limit both times. The sales are worked out before
 * the host starts, since the database is opened directly for them and closed again. The restore
 * needs the backup to have run first, because it takes its file from the same folder, which lies
 * beside the shop's own.
 */
import { mkdirSync, readdirSync, rmSync } from "node:fs";
import { dirname, join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { openShopDatabase } from "../host/database/open";
import type { BackupJobResult, ReadBackup } from "../shared/bridge/backupMethods";
import { LARGE, NOW } from "./madeUpShop";
import { median, reportLimit } from "./measure";
import { memoryOf, openStore, startHost, stopHost } from "./runningHost";
import { saleChanges } from "./saving";

const PASSWORD = "made-up-too";
/**
 * With a pause of 20 ms after each, 2,000 sales take at least 40 s, so they outlast a backup that
 * keeps its limit of 30 s.
 */
const SALES = 2_000;
/** Between two sales, as if several tills were at work. */
const PAUSE = 20;

/** A protected backup of the large shop while it sells, and the same shop on a PC that has none. */
export async function measureBackups(folder: string): Promise<void> {
  const backups = join(dirname(folder), "backups");
  await measureBackup(folder, backups);
  await measureRestore(join(dirname(folder), "empty-pc"), backups);
}

async function measureBackup(folder: string, backups: string): Promise<void> {
  const shop = openShopDatabase(folder, { clock: () => NOW });
  const sales = Array.from({ length: SALES }, (_, run) => saleChanges(shop, LARGE, 50_000 + run));
  shop.close();
  const { address, host } = await startHost(folder);
  const { ask, desktop } = await openStore(address);

  let isDone = false;
  const times: number[] = [];
  const sell = async () => {
    for (const changes of sales) {
      if (isDone) return;
      const start = performance.now();
      await ask("patch", { changes, sets: {} });
      times.push(performance.now() - start);
      await pause(PAUSE);
    }
  };
  // Not awaited, so that sales and backup run side by side. The first sale is sent before the
  // backup is asked for, so there is at least one time to report.
  const selling = sell();
  const start = performance.now();
  const options = { folder: backups, encrypt: true, password: PASSWORD, keepCount: "1" };
  const result = await desktop<BackupJobResult>("runBackup", options);
  const seconds = (performance.now() - start) / 1000;
  // Ends the loop before its next sale. The one under way is awaited, so that the host isn't
  // stopped in the middle of it.
  isDone = true;
  await selling;
  if (!result.ok) throw new Error(result.error);
  // Where no peak is told, the present memory takes its place.
  const { now, peak = now } = memoryOf(host);
  await stopHost(host);

  reportLimit("A protected backup, large shop", seconds, 30, "s", `${(result.sizeBytes / 1e6).toFixed(0)} MB`);
  reportLimit("  the host's memory", peak, 500, "MB");
  reportLimit("  a sale meanwhile", median(times), 5, "ms", `${times.length} sales`);
  reportLimit("  the slowest sale", Math.max(...times), 500, "ms");
}

async function measureRestore(emptyPc: string, backups: string): Promise<void> {
  // What an earlier run has restored must be gone, or the PC wouldn't be empty; force lets a
  // missing folder pass.
  rmSync(emptyPc, { recursive: true, force: true });
  mkdirSync(emptyPc);
  const { address, host } = await startHost(emptyPc);
  const { desktop } = await openStore(address);
  // Finding, opening and parsing the file count as part of the restore.
  const start = performance.now();
  const [backup = ""] = readdirSync(backups).filter((name) => name.endsWith(".mrvb"));
  const opened = await desktop<ReadBackup>("readBackup", join(backups, backup), PASSWORD);
  if (!opened.ok) throw new Error(opened.message);
  await desktop("restoreSetupBackup", JSON.parse(opened.content).data, backups);
  const seconds = (performance.now() - start) / 1000;
  const { now, peak = now } = memoryOf(host);
  await stopHost(host);

  reportLimit("Restoring it on an empty PC", seconds, 120, "s");
  reportLimit("  the host's memory", peak, 500, "MB");
}
