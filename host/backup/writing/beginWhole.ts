import type { Database } from "better-sqlite3";
import { unwrittenImport } from "../../database/queries/unwrittenImport";

const PAUSE = 100;
/** An import that has stopped, for want of space, must not keep the shop without backups. */
const PATIENCE = 30_000;

const sleep = () => void Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE);

/** Begins to read the shop as it is now. Half of a large import is no backup: it is waited for as long as it goes on. */
export function beginWhole(connection: Database, pause = sleep): void {
  const unwritten = unwrittenImport(connection);
  let last: string | undefined;
  let since = 0;
  while (true) {
    connection.exec("BEGIN");
    const now = unwritten();
    if (now !== last) [last, since] = [now, performance.now()];
    if (now === undefined || performance.now() - since > PATIENCE) return;
    connection.exec("COMMIT");
    pause();
  }
}
