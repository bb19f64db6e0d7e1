import type { Database, Statement } from "better-sqlite3";
import type { RowChangeAnswer } from "../../../shared/bridge/storeChannel";
import type { ActivityEntry } from "../../../shared/records/activity";
import type { SharedActivity } from "../../../shared/shopServer/sharedActivity";
import type { Patch } from "./changes";
import type { CancelCheck, Entries, FbrService } from "./plainTypes";

export interface WriteOptions {
  /** Called often during a long write; stops it by throwing. */
  cancel?: CancelCheck;
  /** Whether the activity log records the changed rows; on unless told otherwise. */
  auditRows?: boolean;
}

/** What the repository's own parts work with: one connection, its statements and the plain reads and writes. */
export interface RepositoryCore {
  readonly connection: Database;
  readonly clock: () => number;
  /** The prepared statement of this text, kept for the life of the repository. */
  statement(sql: string): Statement<unknown[], unknown>;
  /** Runs the work in one transaction, nested when one is open already. */
  transaction<Result>(work: () => Result): Result;

  register(key: string): void;
  hasKey(key: string): boolean;

  get(key: string, app?: boolean): string | null;
  entries(skip?: ReadonlySet<string>, app?: boolean): Entries;
  /** One stored record as `get` shows it, or null when it is not stored. The id is the record's own. */
  rowJson(key: string, id: unknown, app?: boolean): string | null;

  /** Writes a whole key. Every write of one leads through here: past the attribute profiles and the fiscal side. */
  write(key: string, text: string, options?: WriteOptions): void;
  /** Stores a text as it is: for the attribute profiles' own keys and for what an older version has left. */
  writeRaw(key: string, text: string, options?: WriteOptions): void;
  /**
   * Writes a list of any length anew, from the texts of its records. Of the activity log only those that it doesn't have:
   * none is ever taken from it.
   */
  writeHistory(key: string, records: Iterable<string>): void;
  /** Fills the columns of every row of a collection anew from its stored record. */
  refreshColumns(key: string): void;
}

/** One record before and after a write; a side that is missing is undefined. */
export interface RecordDifference {
  id: unknown;
  before?: unknown;
  after?: unknown;
}

/** Who the log names: the signed-in person, else the system itself. */
export type Actor = Pick<ActivityEntry, "userId" | "userName" | "userRole">;

/** The audit trail, written in the transaction of the change that it records. */
export interface ActivityLog {
  record(
    action: string,
    entity: string,
    entityId: string,
    oldValue: unknown,
    newValue: unknown,
    /** The record that the entry's context is taken from: the new value, else the old one. */
    source?: unknown,
  ): void;
  changedRows(key: string, changes: RecordDifference[], documents?: ReadonlySet<string>): void;
  changed(key: string, before: unknown, after: unknown): void;
  /** Takes what went through the shop server, each entry once. */
  addShared(entries: readonly SharedActivity[]): void;
  /** Whom it names now. */
  actor(): Actor;
  /** Names somebody else in what is written meanwhile. */
  inNameOf<Result>(actor: Actor, write: () => Result): Result;
  /** Changes of this key are recorded record by record. */
  watches(key: string): boolean;
  /** Changes of this key are recorded as one whole value. */
  tracksSettings(key: string): boolean;
}

/** The option lists that a shop keeps for each business type. */
export interface AttributeProfiles {
  /** The business type and the six option lists. */
  handles(key: string): boolean;
  initialize(): void;
  write(key: string, text: string, options?: WriteOptions): void;
}

/** The shop's fiscal side, which every write and every read of the store passes. */
export interface FiscalRecords {
  initialize(): void;
  /** The text that is stored for a written one: the FBR settings lose their token. */
  toStore(key: string, text: string): string;
  /** The text that is shown for a stored one. */
  toShow(key: string, text: string | null): string | null;
  /** The same for a whole set of keys, to which the fiscal documents are added. */
  allToShow(entries: Entries, skip?: ReadonlySet<string>): Entries;
  /** The documents themselves are evidence: nothing outside the host writes them. */
  refuseWritten(key: string): void;
  refuseRemoved(key: string): void;
  /** Takes the FBR settings over from another store. */
  takeOver(settings: string): void;
  /**
   * Looks at a patch before anything of it is written. What it gives back keeps the new sales and returns as fiscal
   * documents once they are stored.
   */
  watch(patch: Patch): (answers: Readonly<Record<string, RowChangeAnswer>>) => void;
  readonly service: FbrService;
}
