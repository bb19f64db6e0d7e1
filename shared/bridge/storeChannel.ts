import type { SaleStatus } from "../records/sale";
import type { Push } from "./channel";

/** The records of one list that a row patch changes; records and ids travel as texts. */
export interface RowChange {
  upsert?: string[];
  remove?: string[];
  /** New records go to the head of the list instead of its end. */
  front?: boolean;
}

export interface RowChangeAnswer {
  /** Every upserted record's id, in the order sent. */
  ids: string[];
  /** Those that were not stored before. */
  inserted: string[];
  /** Every upserted record as it is now stored, as a read of the list would show it. */
  rows: string[];
}

/** A large change that was laid aside, and how many records it has. */
export interface StagedBatch {
  batch: string;
  size: number;
}

/** What came into a list from elsewhere. */
export interface RowsFromElsewhere extends RowChangeAnswer {
  removed: string[];
  /** The new records stand at the head of the list. */
  front: boolean;
}

/** Which sales are wanted: all that fit everything that is given. */
export interface SalesCriteria extends SalesFilter {
  ids?: (string | number)[];
  /** Variants, of which a sale holds at least one. */
  productIds?: (string | number)[];
  /** Milliseconds; `to` is excluded. */
  from?: number;
  to?: number;
  /** Paid by Kissan Card, and not marked as paid by the bank. */
  isOwedByBank?: boolean;
  idsOnly?: boolean;
}

/** What lists narrow the sales by. */
export interface SalesFilter {
  /** Business dates, both included. */
  businessFrom?: string;
  businessTo?: string;
  /** As typed into a search box: looked for in the invoice numbers, the total and the goods. */
  search?: string;
  /** Looks for it in the customer's name and phone number too. */
  searchesBuyers?: boolean;
  /** Where nothing fits the search, what has its text anywhere inside does. */
  orWithin?: boolean;
  statuses?: SaleStatus[];
  paymentMethod?: string;
  /** Something was sold above the government's price. */
  isAboveRate?: boolean;
}

/** One page of the sales that fit, the newest first. */
export interface SalesPage {
  /** How many fit. */
  count: number;
  sales: string;
}

/** What the sales that fit come to, in rupees. */
export interface SalesSums {
  /** After returns, like the tax. */
  total: number;
  tax: number;
  discounts: number;
  /** How many have come back, wholly or in part. */
  returned: number;
}

export interface MovesCriteria {
  /** Dates; `to` is excluded. */
  from?: string;
  to?: string;
  productIds?: (string | number)[];
}

export interface SalesStats {
  count: number;
  /** Rupees by customer id. */
  byCustomer: Record<string, number>;
}

/** What a page holds from its start on. */
export interface StartUpData {
  entries: Record<string, string>;
  /** Keys that are asked for when a screen first reads them. */
  lazy: readonly string[];
}

/** The text of a large list as it came: bytes in pieces, each of whole records. */
export type SentList = readonly Uint8Array[];
export type ListPiece = [key: string, piece: Uint8Array];

/** The start-up load in two parts: nobody has to wait for the lists of a large shop to sign in. */
export interface ShopLoad extends StartUpData {
  /** The keys of the lists that follow. */
  following: readonly string[];
  lists: AsyncIterable<ListPiece> | Iterable<ListPiece>;
}

/** The line before a piece of a list on its way to the page: the list's key, and how many bytes follow. */
export type PieceHeading = [key: string, length: number];

/** What a backup says of itself. */
export interface RestoredFrom {
  /** The ISO time at which it was made. */
  exportedAt?: string;
  /** The id of the shared shop that it is of. */
  shopId?: string;
  /** Its own shop's, also where this one keeps its name. */
  shopName?: string;
}

export interface RestoreAnswer {
  /** Keys that this program doesn't know. */
  skipped: string[];
  /** It is another shop's, so backups are not copied to Google Drive any more. */
  copiesEnded?: true;
}

/** Every operation of the store: what is sent and what is answered. Values are always texts. */
export interface StoreOperations {
  get: { request: { key: string }; value: string | null };
  set: { request: { key: string; value: string }; value: undefined };
  setMany: { request: { entries: Record<string, string> }; value: undefined };
  remove: { request: { key: string }; value: undefined };
  keys: { request: object; value: string[] };
  /**
   * Lays a piece of a large change aside. Nothing of it counts before a patch names it. Answers whether the store had any
   * of the records.
   */
  stage: { request: { batch: string; changes: Record<string, RowChange> }; value: boolean };
  patch: {
    /** `staged` takes over what was laid aside: all of it counts from then on, and is written little by little. */
    request: { changes: Record<string, RowChange>; sets: Record<string, string>; staged?: StagedBatch };
    value: Record<string, RowChangeAnswer>;
  };
  restore: { request: { entries: Record<string, string> } & RestoredFrom; value: RestoreAnswer };
  export: { request: object; value: Record<string, string> };
  migrate: { request: { entries: Record<string, string> }; value: boolean };
  preload: { request: { stage: string }; value: { entries: Record<string, string>; lazy: string[] } };
  saveImage: { request: { dataUrl: string }; value: string };
  salesQuery: { request: { key: string } & SalesCriteria; value: string };
  /** Pages count from 1; after the last one comes the last one again. */
  salesPage: { request: { key: string; page: number; pageSize: number } & SalesFilter; value: SalesPage };
  salesSums: { request: { key: string } & SalesFilter; value: SalesSums };
  salesStats: { request: { key: string }; value: SalesStats };
  /** The greatest business date among the bills that this PC has made itself. */
  lastBillDay: { request: { key: string }; value: string | null };
  movesQuery: { request: { key: string } & MovesCriteria; value: string };
}

export type StoreOperation = keyof StoreOperations;
export type StoreRequest<Op extends StoreOperation = StoreOperation> = {
  [Name in Op]: { op: Name } & StoreOperations[Name]["request"];
}[Op];
export type StoreAnswer<Value = unknown> = { ok: true; value?: Value } | { ok: false; error: string; code?: string };

/** The shop's stored data. `request` blocks the screen until the host has answered. */
export interface StoreChannel {
  request(input: StoreRequest): StoreAnswer;
  requestAsync(input: StoreRequest): Promise<StoreAnswer>;
  /** The answer to "preload", sent while it is read. Who speaks to the store without the bridge sends that request. */
  load?(): Promise<StoreAnswer<ShopLoad>>;
  /** Keys that something else than this window's own requests has changed. */
  onExternalChange: Push<string[]>;
  /** The same where only some records of a list have changed, by the list's key: nobody has to read all of it again. */
  onRowsFromElsewhere?: Push<Record<string, RowsFromElsewhere>>;
}
