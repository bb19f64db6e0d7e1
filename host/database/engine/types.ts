import type { Database } from "better-sqlite3";
import type {
  MovesCriteria,
  RowChange,
  RowChangeAnswer,
  SalesCriteria,
  SalesFilter,
  SalesPage,
  SalesStats,
  SalesSums,
} from "../../../shared/bridge/storeChannel";
import type { ListKey, StorageKey, StoredLists } from "../../../shared/records/stored";
import type { PlainKey } from "../../../shared/settings/settingOf";
import type { FeedRow } from "../../../shared/shopServer/feed";
import type { SharedActivity } from "../../../shared/shopServer/sharedActivity";
import type { Queries } from "../queries";
import type { ActivityLog, AttributeProfiles, FiscalRecords, RepositoryCore } from "./core";
import type { Amend, Mirrored } from "./mirrorWrites";
import type { CancelCheck, Entries, FbrService, MediaStore, PageWanted, RestoredBeside } from "./plainTypes";
import type { StagedChanges } from "./stagedChanges";

/** Any text that comes from elsewhere, but of the names written in the code only those of stored keys. */
type KeyNamed<Name extends string> = string extends Name ? Name : Name & StorageKey;

/** The same for a whole object: one that names its keys in the code can name only those of stored keys. */
type KeysNamed<Values> = string extends keyof Values
  ? Values
  : { [Key in keyof Values]: Key extends StorageKey ? Values[Key] : never };

/** The store: texts under storage keys, kept as rows of business tables. Every write is one transaction. */
export interface Repository {
  /** `app` reads as the screens see it: windowed histories, no hidden fields. A setting is read by `readSetting`. */
  get<Name extends string>(key: KeyNamed<Name> & PlainKey<Name>, app?: boolean): string | null;
  set<Name extends string>(key: KeyNamed<Name>, value: string): void;
  setMany<Values extends Entries>(values: Values & KeysNamed<Values>): void;
  /** Sales and stock moves are added at the head instead of replacing the history, of which screens hold only a part. */
  setManyFromApp(values: Entries): void;
  remove<Name extends string>(key: KeyNamed<Name>): void;
  keys(): string[];
  entries(skip?: ReadonlySet<string>, app?: boolean): Entries;
  /** `merges` brings in the records of another file: bills, cancellations and day closes of any date. */
  patch<Changes extends Record<string, RowChange>, Sets extends Entries>(
    changes: Changes & KeysNamed<Changes>,
    sets?: Sets & KeysNamed<Sets>,
    merges?: boolean,
  ): Record<string, RowChangeAnswer>;
  /** Changes that are too large to be written while somebody waits. */
  readonly staged: StagedChanges;
  /** Stores copies of the shop server's records, past the shop's rules and the activity log. */
  mirror(feed: readonly FeedRow[], amend: Amend): Mirrored;
  querySales(key: string, criteria: SalesCriteria): string;
  queryMoves(key: string, criteria: MovesCriteria): string;
  salesPage(key: string, wanted: SalesFilter & PageWanted): SalesPage;
  salesSums(key: string, filter: SalesFilter): SalesSums;
  salesStats(key: string): SalesStats;
  lastBillDay(key: string): string | null;
  rows<Key extends ListKey>(key: Key, ids: readonly (string | number)[]): StoredLists[Key][];
  /** Adds to the activity log what went through the shop server. */
  addSharedActivity(entries: readonly SharedActivity[]): void;
  audit(action: string, entity: string, entityId: string, oldValue: unknown, newValue: unknown): void;
  migrate(values: Entries, marker: string): boolean;
  restore(values: Entries, more?: RestoredBeside): { skipped: string[] };
  restoreImport(values: Entries, cancel: CancelCheck, options?: { auditRows?: boolean }): void;
  importEntries(skip: ReadonlySet<string>): Entries;
  readonly fbr: FbrService;
}

/** What brings a whole set of storage keys in or out at once. */
export type WholeSets = Pick<Repository, "migrate" | "restore" | "restoreImport" | "importEntries">;

/** The sister modules, each made over the repository's plain reads and writes. */
export interface RepositoryParts {
  activityLog(core: RepositoryCore): ActivityLog;
  attributeProfiles(core: RepositoryCore): AttributeProfiles;
  fiscalRecords(core: RepositoryCore): FiscalRecords;
  wholeSets(core: RepositoryCore, log: ActivityLog, fiscal: FiscalRecords): WholeSets;
}

/** Everything that reads or writes the shop goes through this one object. */
export interface ShopDatabase extends Repository {
  /** For readers on connections of their own. */
  readonly file: string;
  /** Changes with every write, of this connection and of others. */
  version(): string;
  readonly media: MediaStore;
  readonly queries: Queries;
  /** Runs several writes as one: all of them are stored, or none. */
  transaction<Result>(work: () => Result): Result;
  /** Whoever comes back to the shop after a while may find it closed. */
  isOpen(): boolean;
  backup(file: string): Promise<void>;
  /**
   * For a job that writes for minutes on a connection of its own. What the shop itself would write meanwhile fails at
   * once, instead of keeping everybody waiting before it fails.
   */
  whileAnotherWrites<Result>(job: () => Promise<Result>): Promise<Result>;
  /**
   * Gives the room of removed rows back to the disk while the shop goes on selling. Answers false for a file that can't do
   * that: one that an older version has made is to be written anew once.
   */
  compact(): Promise<boolean>;
  close(): void;
}

/** The shop in the hands of whoever opened it: an import writes past the store, in transactions of its own. */
export interface OpenedShop extends ShopDatabase {
  readonly importConnection: Database;
}
