import type { Database } from "better-sqlite3";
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

/** Storage keys and their texts. */
export type Entries = Record<string, string>;

/** Any text that comes from elsewhere, but of the names written in the code only those of stored keys. */
type KeyNamed<Name extends string> = string extends Name ? Name : Name & StorageKey;

/** Pages count from 1. */
export interface PageWanted {
  page: number;
  pageSize: number;
}

/** Called often during long writes; stops them by throwing. */
export type CancelCheck = () => void;

/** The store: texts under storage keys, kept as rows of business tables. Every write is one transaction. */
export interface Repository {
  /** `app` reads as the screens see it: windowed histories, no hidden fields. */
  get<Name extends string>(key: KeyNamed<Name>, app?: boolean): string | null;
  set<Name extends string>(key: KeyNamed<Name>, value: string): void;
  setMany(values: Entries): void;
  /** Sales and stock moves are added at the head instead of replacing the history, of which screens hold only a part. */
  setManyFromApp(values: Entries): void;
  remove<Name extends string>(key: KeyNamed<Name>): void;
  clear(): void;
  keys(): string[];
  entries(portable?: boolean, skip?: ReadonlySet<string>, app?: boolean): Entries;
  /** `merges` brings in the records of another file: bills, cancellations and day closes of any date. */
  patch(changes: Record<string, RowChange>, sets?: Entries, merges?: boolean): Record<string, RowChangeAnswer>;
  querySales(key: string, criteria: SalesCriteria): string;
  queryMoves(key: string, criteria: MovesCriteria): string;
  salesPage(key: string, wanted: SalesFilter & PageWanted): SalesPage;
  salesSums(key: string, filter: SalesFilter): SalesSums;
  salesStats(key: string): SalesStats;
  rows<Key extends ListKey>(key: Key, ids: readonly (string | number)[]): StoredLists[Key][];
  audit(action: string, entity: string, entityId: string, oldValue: unknown, newValue: unknown): void;
  migrate(values: Entries, marker: string): boolean;
  restore(values: Entries): { skipped: string[] };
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
  /** Replaces every data address inside a value by the reference of the stored picture. */
  externalize<Value>(value: Value): Value;
  resetPortableBudget(): void;
  /** Replaces references by the pictures themselves while the budget lasts. */
  toPortable<Value>(value: Value): Value;
}

export interface FbrService {
  setPaired(paired: boolean): void;
  status(): FbrStatus;
  save(settings: FbrConfig): FbrStatus;
}

/** Everything that reads or writes the shop goes through this one object. */
export interface ShopDatabase extends Repository {
  readonly media: MediaStore;
  /** The open connection, for jobs that run several writes in a transaction of their own. */
  readonly importConnection: Database;
  backup(file: string): Promise<void>;
  close(): void;
}
