import { readSetupAdmin, readUserAccounts, SETUP_ADMIN_KEY, USERS_KEY } from "../people/accounts";
import type { ListKey, StoredLists } from "../records/stored";
import { Refusal } from "../refusal";
import { longHistory } from "./longHistory";

/** Storage keys with their stored texts, as a backup holds them. */
export type BackupData = Readonly<Record<string, string>>;

/** Which shop a backup is of, if that has, or had, several PCs. It stands beside the data. */
export interface BackupShop {
  /** The shop's own id, by which its counters know it. */
  id: string;
  /** The counter that has made the backup; none on a PC that took such a shop over for itself. */
  counter?: string;
  /** It is the server PC's own, which has the records of the shop's people too. */
  isServer?: boolean;
  /** Up to when the counter had copied everything, as an ISO time; none while that was still under way. */
  copiedAt?: string;
  /** Of the copy that the shop was last brought back from. Where it comes back next, it is later than that. */
  restored?: string;
  /** The highest bill number of the shop's first series then: the server PC gives the next ones. */
  lastInvoice?: number;
}

/** Which shop a backup's document is of; nothing where it says none, as that of a single PC. */
export function backupShopOf({ shop }: { shop?: Partial<BackupShop> | null }): BackupShop | undefined {
  const id = shop?.id;
  return typeof id === "string" && id ? { ...shop, id } : undefined;
}

/** A backup as it is shown before it makes a shop of this PC. */
export interface BackupSummary {
  data: BackupData;
  /** Where it came from, for people to read. */
  source: string;
  /** The folder of its file; none for a copy from Google Drive. */
  folder?: string;
  /** ISO time, or the empty text. */
  exportedAt: string;
  shop?: BackupShop;
  hasCopies: boolean;
  shopName: string;
  owner: string;
  products: number;
  sales: number;
  customers: number;
}

interface ShopBackup {
  data: BackupData;
  exportedAt: string;
  shop?: BackupShop;
  /** Where it was made, copies of the backups belong into Google Drive. */
  hasCopies: boolean;
}

/** Reads a backup's document. Fails on anything else. */
export function parseShopBackup(text: string): ShopBackup {
  const document = Object(JSON.parse(text));
  const { version, data, exportedAt, hasCopies } = document;
  const isData = typeof data === "object" && data !== null && !Array.isArray(data);
  if (version !== 1 || !isData || Object.values(data).some((value) => typeof value !== "string")) {
    throw new Refusal("Choose a valid Kavro POS backup.");
  }
  return {
    data,
    exportedAt: typeof exportedAt === "string" ? exportedAt : "",
    shop: backupShopOf(document),
    hasCopies: hasCopies === true,
  };
}

/** The same for a screen that shows in place what is wrong. */
export function validateBackup(text: string): ({ ok: true } & ShopBackup) | { ok: false; error: string } {
  try {
    return { ok: true, ...parseShopBackup(text) };
  } catch {
    return { ok: false, error: "Failed to parse backup file — make sure this is a valid POS backup." };
  }
}

export const NO_ADMINISTRATOR = "This backup has no administrator account, so the shop cannot be restored from it.";

/** What a backup would make of this PC, or the sentence that says why it can't. */
export function summarizeBackup(text: string, source: string, folder?: string): BackupSummary | string {
  const backup = validateBackup(text);
  if (!backup.ok) return backup.error;
  const { data, exportedAt, shop, hasCopies } = backup;
  if (!readSetupAdmin(data[SETUP_ADMIN_KEY] ?? null) && readUserAccounts(data[USERS_KEY] ?? null).length === 0) {
    return `${NO_ADMINISTRATOR} One that a counter has made comes back under “Main Server + Counter”.`;
  }
  return {
    data,
    source,
    folder,
    exportedAt,
    shop,
    hasCopies,
    shopName: data.biz_name || "Unnamed shop",
    owner: data.biz_owner ?? "",
    products: count(data.pos_products),
    sales: count(data.pos_completed_orders),
    customers: count(data.pos_customers),
  };
}

/** Deleted records stay in their lists, for past bills. Nobody looks for them among those that a shop has. */
export const isThere = (row: unknown): boolean => !(row as { deletedAt?: unknown } | null)?.deletedAt;

/** How many records a stored list holds, also where the list itself has stayed in the backup's file. */
export function count(text: string | undefined): number {
  try {
    const list: unknown = JSON.parse(text ?? "[]");
    return Array.isArray(list) ? list.filter(isThere).length : (longHistory(text)?.rows ?? 0);
  } catch {
    return 0;
  }
}

/** The records of one list. Fails when something else stands there. */
export function backupRows<Key extends ListKey>(data: BackupData, key: Key): StoredLists[Key][] {
  const rows: unknown = JSON.parse(data[key] ?? "[]");
  if (Array.isArray(rows) && rows.every((row) => typeof row === "object" && row !== null && !Array.isArray(row))) {
    return rows;
  }
  throw new Refusal(`Invalid ${key} records in backup.`);
}

/** Products are described in the terms of one business type, which a shop never changes. */
export function assertSameBusiness(current: BackupData, incoming: BackupData): void {
  if (current.biz_type && current.biz_type === incoming.biz_type) return;
  throw new Refusal("The backup business type must match this shop. Business type is locked after setup.");
}
