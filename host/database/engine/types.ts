import type { Database } from "better-sqlite3";
import type { BackupShop } from "../../../shared/backup/backupDocument";
import type { FbrStatus } from "../../../shared/bridge/fbrChannel";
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
import type { FbrConfig } from "../../../shared/sale/fbrSettings";
import type { PlainKey } from "../../../shared/settings/settingOf";
import type { FeedRow } from "../../../shared/shopServer/feed";
import type { SharedActivity } from "../../../shared/shopServer/sharedActivity";
import type { Queries } from "../queries";
import type { Amend, Mirrored } from "./mirrorWrites";
import type { StagedChanges } from "./stagedChanges";

/** Storage keys and their texts. */
export type Entries = Record<string, string>;

/** Any text that comes from elsewhere, but of the names written in the code only those of stored keys. */
type KeyNamed<Name extends string> = string extends Name ? Name : Name & StorageKey;

/** The same for a whole object: one that names its keys in the code can name only those of stored keys. */
type KeysNamed<Values> = string extends keyof Values
  ? Values
  : { [Key in keyof Values]: Key extends StorageKey ? Values[Key] : never };

/** Pages count from 1. */
export interface PageWanted {
  page: number;
  pageSize: number;
}

/** Called often during long writes; stops them by throwing. */
export type CancelCheck = () => void;

export interface RestoredBeside {
  /** Lists that are too long for one text: the texts of their records, one by one. */
  histories?: Iterable<[key: string, records: Iterable<string>]>;
  /** What this PC notes of the restore, also under keys that no backup may write. */
  notes?: Entries;
  /** When the backup was made, as an ISO time: the shop's numbers go on behind those that were given since. */
  exportedAt?: string;
  /** Of a shop that has, or had, several PCs: which one it is from now on. */
  shop?: BackupShop;
}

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

export interface MediaStore {
  /** Where the pictures lie; backups copy it. */
  readonly folder: string;
  /** Stores the picture of a data address and answers its `pos-media://image/…` reference. */
  save(dataUrl: string): string;
  /** The file behind a reference, or nothing when it is gone. Refuses a text that is no reference. */
  resolve(reference: string): string | null;
  /** Whether the picture is there as it was stored. */
  isWhole(reference: string): boolean;
  /** The picture itself as a data address; nothing when it is gone or damaged. */
  read(reference: string): string | null;
  /** Replaces every data address inside a value by the reference of the stored picture. */
  externalize<Value>(value: Value): Value;
}

export interface FbrService {
  /** On a counter whose sales the server PC reports. */
  setPaired(paired: boolean): void;
  /** Keeps the documents of what the shop server has done for this PC's own counter. */
  keepShared(done: { saleId?: string; returnId?: string }): void;
  status(): FbrStatus;
  save(settings: FbrConfig): FbrStatus;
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
