/*
 * Binds the query groups of this folder to one open connection, so that callers pass only their
 * own values. The tables must stand before this runs: `madeBills` prepares its statements at once,
 * and preparing fails where `sales` is missing.
 */
import type { Database } from "better-sqlite3";
import { activityLogQueries } from "./activityLog";
import { counterWork } from "./counterWork";
import { customerCredit } from "./customerCredit";
import { lowStock } from "./lowStock";
import { madeBills } from "./madeBills";
import { mailPasswords } from "./mailPasswords";
import { recoveryStates } from "./recoveryStates";
import { reportLetters } from "./reportLetters";
import { unwrittenImport } from "./unwrittenImport";

/** What the host's areas ask beside the shop's stored lists. */
export const createQueries = (connection: Database) => ({
  activityLog: activityLogQueries(connection),
  counterWork: counterWork(connection),
  customerCredit: customerCredit(connection),
  lowStock: lowStock(connection),
  madeBills: madeBills(connection),
  mailPasswords: mailPasswords(connection),
  recoveryStates: recoveryStates(connection),
  reportLetters: reportLetters(connection),
  unwrittenImport: unwrittenImport(connection),
});

/**
 * Follows from the object above, so a group added there is typed here without a second list.
 */
export type Queries = ReturnType<typeof createQueries>;
