import { type BackupData, backupRows, isThere } from "../../../shared/backup/backupDocument";
import { longHistory } from "../../../shared/backup/longHistory";
import { isSameShop } from "../../../shared/backup/sameShop";
import { SETUP_ADMIN_KEY } from "../../../shared/people/accounts";
import type { ListKey } from "../../../shared/records/stored";

/** A line of the comparison: what it is about, and how it stands in this shop and in the backup. */
export interface ComparedRow {
  title: string;
  current: string;
  backup: string;
}

const textOf = (key: string) => (data: BackupData) => data[key] || "—";

/** A list that is too long for one text is only counted. */
const countOf = (key: ListKey) => (data: BackupData) => {
  try {
    return String(longHistory(data[key])?.rows ?? backupRows(data, key).filter(isThere).length);
  } catch {
    return "Invalid";
  }
};

function administrator(data: BackupData): string {
  const stored = data[SETUP_ADMIN_KEY];
  if (!stored) return "Not provided";
  try {
    return JSON.parse(stored)?.username || "—";
  } catch {
    return "Invalid";
  }
}

const ROWS: readonly [title: string, read: (data: BackupData) => string][] = [
  ["Shop name", textOf("biz_name")],
  ["Owner", textOf("biz_owner")],
  ["Phone", textOf("biz_phone")],
  ["Address", textOf("biz_address")],
  ["Currency", textOf("biz_currency")],
  ["Business type", textOf("biz_type")],
  ["Administrator", administrator],
  ["Other users", countOf("users_list")],
  ["Products", countOf("pos_products")],
  ["Customers", countOf("pos_customers")],
  ["Suppliers", countOf("pos_suppliers")],
  ["Sales", countOf("pos_completed_orders")],
];

/** This shop and a backup side by side. */
export const comparedRows = (current: BackupData, backup: BackupData): ComparedRow[] =>
  ROWS.map(([title, read]) => ({ title, current: read(current), backup: read(backup) }));

/** What somebody types who puts another shop's data in the place of this one's; nothing where it is the same shop. */
export const nameToConfirm = (current: BackupData, backup: BackupData): string | undefined =>
  isSameShop(current, backup) ? undefined : backup.biz_name || "Unnamed shop";
