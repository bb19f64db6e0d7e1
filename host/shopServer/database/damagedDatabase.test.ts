/*
 * Feeds start logs to `whyNotStarted` and checks which give a system code and which a
 * `DamagedDatabase`.
 */
import { expect, test } from "vitest";
import { DamagedDatabase, whyNotStarted } from "./damagedDatabase";

const STARTED = "2026-03-14 10:00:00 PKT [71] LOG:  database system was interrupted";

// The first line also contains "lock file", yet gives ENOSPC and not EBUSY: the first matching
// pattern decides.
test.each([
  ['FATAL:  could not write lock file "postmaster.pid": No space left on device', "ENOSPC"],
  ['FATAL:  could not open file "global/pg_control": Permission denied', "EACCES"],
  ['FATAL:  lock file "postmaster.pid" already exists', "EBUSY"],
  ["LOG:  startup process (PID 73) was terminated by signal 9: Killed", "ENOMEM"],
  ["LOG:  startup process (PID 73) was terminated by exception 0xC0000142", "ENOMEM"],
])("what this PC lacks is no damage: %s", (line, code) => {
  // The folder must exist, for its free space is measured: under 32 MB every case would be ENOSPC.
  expect(whyNotStarted("/", `${STARTED}\n${line}\nLOG:  database system is shut down\n`)).toMatchObject({ code });
});

test("the database itself says what is damaged", () => {
  const written = `${STARTED}\n2026-03-14 10:00:01 PKT [73] PANIC:  could not locate a valid checkpoint record\nLOG:  aborting\n`;
  const why = whyNotStarted("/", written);
  expect(why).toBeInstanceOf(DamagedDatabase);
  // The PANIC line is the reason, without its time and number, although "aborting" comes later.
  expect(why?.message).toContain("(could not locate a valid checkpoint record)");
});
