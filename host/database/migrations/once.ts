import type { Database } from "better-sqlite3";
import type { RepositoryCore } from "../engine/core";

/** Whether the one-time upgrade or hand-over with this marker has been done. */
export function isDone(connection: Database, marker: string): boolean {
  return connection.prepare("SELECT 1 FROM storage_migrations WHERE id = ?").get(marker) !== undefined;
}

/** Does a one-time change of older data, unless it is done already. Its marker lands together with its changes. */
export function once(core: RepositoryCore, marker: string, change: () => void): boolean {
  return core.transaction(() => {
    if (isDone(core.connection, marker)) return false;
    change();
    core.connection.prepare("INSERT INTO storage_migrations (id) VALUES (?)").run(marker);
    return true;
  });
}
