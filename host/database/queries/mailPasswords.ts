import type { Database } from "better-sqlite3";

/**
 * The sending account's password lies encrypted in a table of its own: settings are written into the activity log and
 * travel with backups.
 */
export const mailPasswords = (connection: Database) => ({
  find: (sender: string): Buffer | undefined =>
    connection.prepare<[string], Buffer>("SELECT encrypted FROM report_password WHERE sender = ?").pluck().get(sender),
  /** In place of any other. */
  keep(sender: string, encrypted: Uint8Array): void {
    connection.exec("DELETE FROM report_password");
    connection.prepare("INSERT INTO report_password VALUES (?, ?)").run(sender, encrypted);
  },
});
