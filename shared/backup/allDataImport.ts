import type { Customer, Supplier } from "../records/party";
import { isInBackup, isKnownKey } from "../records/storageKeys";
import { Refusal } from "../refusal";
import { normalizeSearch } from "../searchText";
import { assertSameBusiness, type BackupData } from "./backupDocument";

/** Merging adds the records that the shop doesn't have; replacing takes the file's value for each of its keys. */
export type AllDataMode = "merge" | "replace";

/** What becomes of a key of the file, in records. */
export interface AllDataResult {
  key: string;
  imported: number;
  skipped: number;
  /** Always 0: one bad key stops the whole import. */
  failed: number;
}

/** Whether a key is of this program and not of the PC that the file comes from. */
export const isImportable = (key: string): boolean => isKnownKey(key) && isInBackup(key) && key !== "pos_admin_email";

/** Lists that are no records to be added: two that only the host writes, and the shop's keys, which are a setting. */
const NEVER_MERGED = ["pos_fbr_queue", "pos_activity_log", "pos_shortcuts"];

/**
 * Works out what taking over a backup's keys writes, or fails with the sentence that says why nothing is taken. `current`
 * holds this shop's texts of the same keys; `mayTake` tells what whoever imports may change.
 */
export function planAllDataImport(
  current: BackupData,
  incoming: BackupData,
  mode: AllDataMode,
  mayTake: (key: string) => boolean,
): { entries: Record<string, string>; results: AllDataResult[] } {
  if (mode === "replace") assertSameBusiness(current, incoming);
  else if (incoming.pos_products !== undefined || incoming.pos_variants !== undefined) {
    throw new Refusal(
      "To add products, use Data Import → Kavro POS backup. Product IDs cannot be merged across shops.",
    );
  }

  const isTaken = (key: string) =>
    isImportable(key) &&
    mayTake(key) &&
    // Back in its setup, the shop would get a new administrator from whoever comes first.
    (mode === "merge" ? !NEVER_MERGED.includes(key) : key !== "pos_setup_complete");

  const entries: Record<string, string> = {};
  const results = Object.entries(incoming).map(([key, text]): AllDataResult => {
    if (!isTaken(key)) return { key, imported: 0, skipped: 1, failed: 0 };
    const value = readValue(key, text, current[key]);
    if (mode === "replace") {
      entries[key] = text;
      return { key, imported: Array.isArray(value) ? value.length : 1, skipped: 0, failed: 0 };
    }
    // A setting stays as this shop has it.
    if (!Array.isArray(value)) return { key, imported: 0, skipped: 1, failed: 0 };
    const own = ownRows(key, current[key]);
    const added = missingRows(key, own, value);
    if (added.length > 0) entries[key] = JSON.stringify([...own, ...added]);
    return { key, imported: added.length, skipped: value.length - added.length, failed: 0 };
  });
  return { entries, results };
}

/** The value of a text. A cut-off list is none, but a shop's name is text that was never JSON. */
function readValue(key: string, text: string, own = ""): unknown {
  try {
    return JSON.parse(text);
  } catch {
    if (!key.startsWith("biz_") && [text, own].some((each) => /^\s*[[{]/.test(each))) {
      throw new Refusal(`Invalid ${key}. Nothing was imported.`);
    }
    return text;
  }
}

function ownRows(key: string, text = "[]"): unknown[] {
  const rows: unknown = JSON.parse(text);
  if (!Array.isArray(rows)) throw new Refusal(`Invalid existing ${key}. Nothing was imported.`);
  return rows;
}

/** The rows of a file that the shop doesn't have, each once. */
function missingRows(key: string, own: readonly unknown[], rows: readonly unknown[]): unknown[] {
  const known = new Map(own.map((row) => [identityOf(row), row]));
  return rows.filter((row) => {
    if (row === null || Array.isArray(row)) throw new Refusal(`Invalid ${key} record. Nothing was imported.`);
    const identity = identityOf(row);
    const twin = known.get(identity);
    if (twin !== undefined) checkSameParty(key, twin as Customer, row as Customer);
    else known.set(identity, row);
    return twin === undefined;
  });
}

/** What stands on the account of another shop's customer 1 would be owed by this shop's customer 1. */
function checkSameParty(key: string, own: Customer | Supplier, { id, name }: Customer | Supplier): void {
  const party = { pos_customers: "customer", pos_suppliers: "supplier" }[key];
  if (!party || normalizeSearch(own.name) === normalizeSearch(name)) return;
  throw new Refusal(
    `The ${party} with ID ${id} is "${name}" in this file and "${own.name}" in this shop. Accounts cannot be merged across shops. Nothing was imported.`,
  );
}

/** Ids are compared as text; names, which have none, as they are. */
function identityOf(row: unknown): string {
  const { id } = Object(row);
  return id == null ? `value:${JSON.stringify(row)}` : `id:${id}`;
}
