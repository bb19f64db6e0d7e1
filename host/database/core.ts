import type { Database, Statement } from "better-sqlite3";
import type { CancelCheck, Entries, Repository } from "./types";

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
  entries(portable?: boolean, skip?: ReadonlySet<string>, app?: boolean): Entries;
  /** One stored record as `get` shows it, or null when it is not stored. The id is the record's own. */
  rowJson(key: string, id: unknown, app?: boolean): string | null;

  /** Writes a whole key; the business type and the option lists go through the attribute profiles. */
  write(key: string, text: string, options?: WriteOptions): void;
  /** The same without the attribute profiles, which write their keys through this. */
  writeRaw(key: string, text: string, options?: WriteOptions): void;
  /** Fills the columns of every row of a collection anew from its stored record. */
  refreshColumns(key: string): void;
}

/** One record before and after a write; a side that is missing is undefined. */
export interface RecordDifference {
  id: unknown;
  before?: unknown;
  after?: unknown;
}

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

/** What brings a whole set of storage keys in or out at once. */
export type WholeSets = Pick<Repository, "migrate" | "restore" | "restoreImport" | "importEntries">;

/** The sister modules, each made over the repository's plain reads and writes. */
export interface RepositoryParts {
  activityLog(core: RepositoryCore): ActivityLog;
  attributeProfiles(core: RepositoryCore): AttributeProfiles;
  wholeSets(core: RepositoryCore, log: ActivityLog): WholeSets;
}
