import type { RepositoryCore } from "../engine/core";
import { recordsOf } from "../engine/jsonValues";
import { settingsRow } from "./settingsRow";

const KEY = "pos_attendance_records";

/** Turns the attendance that an older version kept as one text into rows. */
export function moveAttendanceToRows(core: RepositoryCore): void {
  const old = settingsRow(core, KEY);
  if (!old) return;
  core.statement("DELETE FROM settings WHERE id = ?").run(old.id);
  core.write(KEY, JSON.stringify(recordsOf(old.value)), { auditRows: false });
}
