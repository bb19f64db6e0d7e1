import { setTimeout as pause } from "node:timers/promises";
import type { Database } from "better-sqlite3";

const INCREMENTAL = 2;
const PAGES_A_STEP = 100;

/** Gives free pages back to the disk, step by step, where the file was made for that. */
export async function compactFile(connection: Database): Promise<boolean> {
  const read = (pragma: string) => connection.pragma(pragma, { simple: true }) as number;
  if (read("auto_vacuum") !== INCREMENTAL) return false;
  while (read("freelist_count") > 0) {
    const start = performance.now();
    connection.pragma(`incremental_vacuum(${PAGES_A_STEP})`);
    // As long as the step took, so that sales have half of the time.
    await pause(performance.now() - start);
  }
  connection.pragma("wal_checkpoint(TRUNCATE)");
  return true;
}

/** Writes the whole file anew, after which it can be compacted in steps. Nobody else can write meanwhile. */
export function rewriteFile(connection: Database): void {
  connection.pragma("auto_vacuum = INCREMENTAL");
  connection.exec("VACUUM");
  connection.pragma("wal_checkpoint(TRUNCATE)");
}
