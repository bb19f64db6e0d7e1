/*
 * Checks that reopening a shop with an older layout brings its tables up to date and keeps their
 * rows. Each test turns a current shop back by SQL, lowers user_version, closes it and opens the
 * same folder again. That number decides which steps run, so it must fit the tables left behind.
 */
import { expect, test } from "vitest";
import { openTestShop, temporaryFolder } from "../testShop";

test("a shop from before the steps keeps what its tables hold", () => {
  const folder = temporaryFolder();
  const older = openTestShop({}, folder);
  older.queries.recoveryStates.keep("pc-1", "{}");
  const counterTables = ["counter_notes", "counter_queue", "counter_commands", "counter_accounts"];
  // These tables must be gone before version 0 is set: some steps create them without IF NOT
  // EXISTS, and later ones add columns that would already be there. The recovery table stays, to
  // show that its step accepts an existing one.
  for (const table of ["report_letters", ...counterTables, "staged_changes", "accepted_batches"]) {
    older.importConnection.exec(`DROP TABLE ${table}`);
  }
  older.importConnection.pragma("user_version = 0");
  older.close();

  const { queries } = openTestShop({}, folder);
  expect(queries.recoveryStates.find("pc-1")).toBe("{}");
  expect(queries.reportLetters.waiting(0)).toEqual([]);
});

test("what a counter has sent and given up before stays so", () => {
  const folder = temporaryFolder();
  const older = openTestShop({}, folder);
  // Undoes what the steps after the sixth did, so that reopening begins with the rebuilding of
  // counter_commands.
  older.importConnection.exec(`
    INSERT INTO report_letters (id, report, date, address, subject, text, made, state)
      VALUES ('l-1', '2026-03-10', '2026-03-10', 'owner@example.com', '', '', 5, 'sent');
    ALTER TABLE report_letters DROP COLUMN first;
    ALTER TABLE report_letters DROP COLUMN total;
    ALTER TABLE report_letters DROP COLUMN profit;
    ALTER TABLE report_letters DROP COLUMN postponed;
    ALTER TABLE report_letters DROP COLUMN due;
    ALTER TABLE accepted_batches DROP COLUMN documents;
    DROP TABLE counter_commands;
    CREATE TABLE counter_commands (
      method TEXT PRIMARY KEY, request_id TEXT NOT NULL, command TEXT NOT NULL, sent_at INTEGER NOT NULL, outcome TEXT
    );
    INSERT INTO counter_commands VALUES
      ('r-1', 'r-1', '{"to":"customer"}', 5, NULL),
      ('customer', 'r-2', '{"to":"customer"}', 6, '{"refusal":"No."}'),
      ('stock', 'r-3', '{"to":"stock"}', 7, NULL);
    PRAGMA user_version = 6;`);
  older.close();

  const { counterWork, reportLetters } = openTestShop({}, folder).queries;
  // The old letter is still known, but its new sum columns are empty, so there are no sums to
  // tell.
  expect([reportLetters.knows("2026-03-10"), reportLetters.toldSums("2026-03-10", "owner@example.com")]).toEqual([
    true,
    undefined,
  ]);
  // Row r-1 had its request id as its method, which marks it as given up. Its real method comes
  // back from the command's "to".
  expect(counterWork.withdrawn()).toEqual([
    { method: "customer", requestId: "r-1", command: { to: "customer" }, sentAt: 5 },
  ]);
  expect(counterWork.pending()).toMatchObject([
    { method: "customer", requestId: "r-2", outcome: { refusal: "No." } },
    { method: "stock", requestId: "r-3" },
  ]);

  // One of each kind can wait, however many were given up.
  const next = { method: "customer", requestId: "r-4", command: { to: "customer" }, sentAt: 8 } as never;
  // r-2 still holds the customer's place although it has an outcome, because the unique index
  // covers every row that isn't withdrawn.
  expect(() => counterWork.keepCommand(next)).toThrow("UNIQUE");
  counterWork.withdraw("r-2");
  counterWork.keepCommand(next);
  // Withdrawn are now r-1 and r-2; pending are r-3 and r-4.
  expect([counterWork.withdrawn(), counterWork.pending()]).toMatchObject([{ length: 2 }, { length: 2 }]);
});
