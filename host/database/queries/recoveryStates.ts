import type { Database } from "better-sqlite3";

/** What each PC knows of lost administrator passwords, as a text. No screen and no backup of the shop's data reads it. */
export const recoveryStates = (connection: Database) => ({
  find: (machineId: string): string | undefined =>
    connection
      .prepare<[string], string>("SELECT state FROM admin_recovery WHERE machine_id = ?")
      .pluck()
      .get(machineId),
  keep(machineId: string, state: string): void {
    connection.prepare("INSERT OR REPLACE INTO admin_recovery VALUES (?, ?)").run(machineId, state);
  },
});
