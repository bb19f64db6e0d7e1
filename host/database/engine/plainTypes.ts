import type { BackupShop } from "../../../shared/backup/backupDocument";
import type { FbrStatus } from "../../../shared/bridge/fbrChannel";
import type { FbrConfig } from "../../../shared/sale/fbrSettings";

/** Storage keys and their texts. */
export type Entries = Record<string, string>;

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
