import { fieldsOf, type SheetRow } from "../catalogue/import/productFields";
import { type Answers, shopEvent } from "../events/event";
import type { ListChanges, StagedChange } from "../events/writes";
import { atOnce, type Piecewise } from "../piecewise";
import type { StoredRecord } from "../records/common";
import type { RecordKey } from "../records/stored";
import { Refusal } from "../refusal";
import { completeRecord, ImportEffects } from "./importedRecord";
import type { ColumnMapping } from "./matchColumns";
import type { RecordModule } from "./modules";
import { readNumber } from "./numberText";
import { phoneKey } from "./phoneKey";
import { afterSales, soldSince } from "./preparedChange";
import { type RowValues, tabularRowIssue } from "./recordRowIssue";

/** A spreadsheet of anything but products. */
export interface TabularImport {
  module: RecordModule;
  rows: readonly SheetRow[];
  mapping: ColumnMapping;
  /** The marks of sales that are too old to be among the stored ones that the page knows. */
  olderMarks?: Iterable<string>;
  /** One moment for all records, by which they are found together: the same import is stored once. */
  now: Date;
}

const MODULE_KEYS = {
  Customers: "pos_customers",
  Suppliers: "pos_suppliers",
  Sales: "pos_completed_orders",
  Purchases: "pos_purchases",
  Stock: "pos_stock_entries",
  Ledger: "pos_ledger_txns",
  "Cash Book": "pos_cash_txns",
} as const satisfies Record<RecordModule, RecordKey>;

const questions = (module: RecordModule) =>
  ({
    own: MODULE_KEYS[module],
    variants: "pos_variants",
    customers: "pos_customers",
    suppliers: "pos_suppliers",
  }) as const;
type Stored = Answers<ReturnType<typeof questions>>;

/** What was worked out beforehand, and from which lists. It counts as long as nothing but sales has changed them. */
interface Prepared {
  stored: Stored;
  changes: ListChanges;
  staged?: StagedChange;
}

/**
 * Takes the rows of a spreadsheet into the shop's records: all of them, or none and the sentence that names the row at
 * fault, counted from 2 on. Rows that the shop has already are left out. Answers how many records are new.
 */
export const importTabular = shopEvent({
  asks: ({ module }: TabularImport & { prepared?: Prepared }) => questions(module),

  plan({ prepared, ...request }, stored) {
    const sold = prepared && soldSincePrepared(request.module, prepared.stored, stored);
    const changes = prepared && sold ? prepared.changes : atOnce(importedRecords(request, stored));
    const at = request.now.toISOString();
    const before = storedRows(request.module, stored).filter(({ importedAt }) => importedAt === at).length;
    const added = changes[MODULE_KEYS[request.module]]?.upsert?.length ?? 0;
    return { ...(added > 0 && afterSales(changes, sold, prepared?.staged)), answer: before + added };
  },
});

function soldSincePrepared(module: RecordModule, found: Stored, now: Stored) {
  const hasSameParties = found.customers === now.customers && found.suppliers === now.suppliers;
  const known = new Set(storedRows(module, found));
  const isParty = module === "Customers" || module === "Suppliers";
  // A bill that was sold meanwhile is none that the file could bring again.
  const isNews = (record: StoredRecord) => !known.has(record) && (isParty || marksOf(record).length > 0);
  const isSameList = found.own === now.own || !storedRows(module, now).some(isNews);
  return hasSameParties && isSameList ? soldSince(found.variants ?? [], now.variants ?? []) : undefined;
}

/** The records that an import adds, with what they change of the stock and of accounts. */
export function* importedRecords(request: TabularImport, stored: Stored): Piecewise<ListChanges> {
  const { module, rows, mapping, olderMarks = [], now } = request;
  const { variants = [], customers = [], suppliers = [] } = stored;
  const own = storedRows(module, stored);
  const isParty = module === "Customers" || module === "Suppliers";
  const known = new Set(olderMarks);
  for (const record of own) {
    yield;
    for (const mark of marksOf(record, isParty)) known.add(mark);
  }

  const effects = new ImportEffects({ variants, customers, suppliers }, now);
  const newId = isParty ? partyIds(own) : () => crypto.randomUUID();
  const seen = new Map<string, number>();
  const records: StoredRecord[] = [];
  for (const [index, row] of rows.entries()) {
    yield;
    try {
      const values = fieldsOf(row, mapping);
      const issue = tabularRowIssue(module, values);
      if (issue) throw new Refusal(issue);
      const content = JSON.stringify(Object.entries(values).sort(([a], [b]) => (a < b ? -1 : 1)));
      // The same sale can happen twice a day, but not twice under one number.
      const times = isParty || values.id ? 1 : (seen.get(content) ?? 0) + 1;
      seen.set(content, times);
      const identity = {
        ...(values.id && { externalId: values.id }),
        importSignature: times === 1 ? content : `${content}#${times}`,
      };
      const marks = marksOf({ ...identity, phone: values.phone }, isParty);
      if (marks.some((mark) => known.has(mark))) continue;
      for (const mark of marks) known.add(mark);
      const at = now.toISOString();
      const base = { ...withNumbers(values), id: newId(), ...identity, importedAt: at, createdAt: at, updatedAt: at };
      records.push(completeRecord(module, values, base, effects));
    } catch (failure) {
      throw failure instanceof Refusal ? new Refusal(`Row ${index + 2}: ${failure.message}`) : failure;
    }
  }
  const written = {
    pos_variants: [...effects.stocked.values()],
    pos_stock_moves: effects.moves,
    pos_ledger_txns: effects.ledger,
    [MODULE_KEYS[module]]: records,
  };
  return Object.fromEntries(
    Object.entries(written).flatMap(([key, upsert]) => (upsert.length > 0 ? [[key, { upsert }]] : [])),
  );
}

/** A damaged list must not read as an empty one: everything would be imported again. */
function storedRows(module: RecordModule, { own }: Stored): readonly StoredRecord[] {
  if (own !== undefined && !Array.isArray(own)) {
    throw new Refusal(`Invalid existing ${MODULE_KEYS[module]}. Nothing was imported.`);
  }
  return (own ?? []) as unknown as readonly StoredRecord[];
}

/** By each of these an imported record is known again: two with one in common are the same. */
export function marksOf({ externalId, importSignature, phone }: StoredRecord, isParty = false): string[] {
  const external = String(externalId ?? "").trim();
  return [
    ...(external ? [`external:${external}`] : []),
    ...(importSignature ? [`signature:${importSignature}`] : []),
    ...(isParty && phoneKey(phone) ? [`phone:${phoneKey(phone)}`] : []),
  ];
}

function partyIds(parties: readonly StoredRecord[]): () => number {
  let last = parties.reduce((highest, { id }) => Math.max(highest, Number(id) || 0), 0);
  return () => {
    last += 1;
    if (!Number.isSafeInteger(last)) throw new Refusal("Party IDs need review before importing.");
    return last;
  };
}

const NUMBERS = ["total", "subtotal", "tax", "amount", "balance", "price", "quantity"];

const withNumbers = (values: RowValues): StoredRecord =>
  Object.fromEntries(
    Object.entries(values).map(([key, value]) => [key, NUMBERS.includes(key) ? readNumber(value) : value]),
  );
