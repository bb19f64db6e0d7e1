import type { Database } from "better-sqlite3";

/** What tells of the clock of a PC, and of its work, where no clock can. */
export function madeBills(connection: Database) {
  const between = connection.prepare(
    `SELECT 1 FROM sales
     WHERE source_key = 'pos_completed_orders' AND time > @after AND time < @before AND NOT (time > @from AND time <= @to)
       AND instr(payload, '"mirrored":true') = 0
     LIMIT 1`,
  );
  const last = connection.prepare<[], number | null>("SELECT max(rowid) FROM sales").pluck();
  const lastDay = connection
    .prepare<[], string | null>("SELECT max(business_date) FROM sales WHERE source_key = 'pos_completed_orders'")
    .pluck();
  return {
    /** Whether this PC has made a bill between these moments, but for those of a time in which its clock was ahead. */
    isAnyBetween: (after: number, before: number, wasAhead?: { from: number; to: number } | null): boolean =>
      between.get({ after, before, from: wasAhead?.from ?? 0, to: wasAhead?.to ?? 0 }) !== undefined,
    /** Changes with each new bill. */
    last: () => last.get() ?? 0,
    /** The business date of the shop's latest bill, whichever PC has made it; empty before the first. */
    lastDay: () => lastDay.get() ?? "",
  };
}
