import type { Database } from "better-sqlite3";

/** What imports that the shop has taken over have still to write. It changes with every piece; undefined without any. */
export function unwrittenImport(connection: Database): () => string | undefined {
  const staged = connection
    .prepare("SELECT min(place) FROM staged_changes JOIN accepted_batches USING (batch)")
    .pluck();
  const isTakenOver = connection.prepare("SELECT 1 FROM sqlite_schema WHERE name = 'import_progress'");
  return () => {
    const piece = staged.get();
    if (piece !== null) return `Piece ${piece}`;
    if (!isTakenOver.get()) return undefined;
    return connection.prepare("SELECT step || '/' || last_row FROM import_progress").pluck().get() as string;
  };
}
