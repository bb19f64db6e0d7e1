import type { Database } from "better-sqlite3";

/**
 * Runs the work in one transaction, nested when one is open already. The write lock is taken at once: a transaction that
 * has only read so far can't write any more when another connection has written meanwhile.
 */
export function inTransaction<Result>(connection: Database, work: () => Result): Result {
  return connection.transaction(work).immediate();
}
