import { expect, test } from "vitest";
import { openTestShop, temporaryFolder } from "../testShop";

test("a shop from before the steps keeps what its tables hold", () => {
  const folder = temporaryFolder();
  const older = openTestShop({}, folder);
  older.queries.recoveryStates.keep("pc-1", "{}");
  const counterTables = ["counter_notes", "counter_queue", "counter_commands", "counter_accounts"];
  for (const table of ["report_letters", ...counterTables, "staged_changes", "accepted_batches"]) {
    older.importConnection.exec(`DROP TABLE ${table}`);
  }
  older.importConnection.pragma("user_version = 0");
  older.close();

  const { queries } = openTestShop({}, folder);
  expect(queries.recoveryStates.find("pc-1")).toBe("{}");
  expect(queries.reportLetters.waiting()).toEqual([]);
});
