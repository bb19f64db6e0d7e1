import type { Database } from "better-sqlite3";
import type { RepositoryCore } from "../engine/core";
import { skipNumbersSince } from "../engine/nextNumbers";

const MARKER = "copied_at_";

/** Notes in a copy of the shop's file when it was made: whoever undoes an import puts it in the place of that file. */
export function noteCopied(copy: Database, now: number): void {
  copy.prepare("INSERT INTO storage_migrations (id) VALUES (?)").run(`${MARKER}${now}`);
}

/** The bills that were printed since a copy was made are on paper, but not in it: their numbers are not given again. */
export function goOnAfterCopy(core: RepositoryCore): void {
  const isCopied = `id GLOB '${MARKER}*'`;
  const marker = core.statement(`SELECT id FROM storage_migrations WHERE ${isCopied}`).get() as
    | { id: string }
    | undefined;
  if (!marker) return;
  skipNumbersSince(core, Number(marker.id.slice(MARKER.length)));
  core.statement(`DELETE FROM storage_migrations WHERE ${isCopied}`).run();
}
