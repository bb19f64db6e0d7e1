import { fieldsOf, type SheetRow } from "../catalogue/import/productFields";
import { localDay, recordDay } from "../day/businessDay";
import { businessDays } from "../day/businessDays";
import { type Answers, shopEvent } from "../events/event";
import { afterSales, soldSince } from "../events/preparedChange";
import type { ListChanges, StagedChange } from "../events/writes";
import { atOnce, type Piecewise } from "../piecewise";
import type { StoredRecord } from "../records/common";
import type { RecordKey } from "../records/stored";
import { Refusal } from "../refusal";
import { normalizeSearch } from "../searchText";
import { cellCheck, dayOf, isNumberKind } from "./cells";
import { shownText } from "./csvRows";
import { completeRecord, ImportEffects } from "./importedRecord";
import { KnownPeople, listedPhone } from "./knownPeople";
import { KnownRows, rowSignatures } from "./knownRows";
import type { ColumnMapping, ImportField } from "./matchColumns";
import { misreadFields } from "./misreadDates";
import { moduleFields, type RecordModule } from "./modules";
import { readNumber } from "./numberText";
import { type RowValues, tabularRowIssue } from "./recordRowIssue";
import { SaidBeside } from "./saidBeside";

/** A spreadsheet of anything but products. */
export interface TabularImport {
  module: RecordModule;
  rows: readonly SheetRow[];
  mapping: ColumnMapping;
  /** Whether the list has commas before decimals: 1,250 can be either there. */
  hasDecimalCommas?: boolean;
  /** The marks of sales that are too old to be among the stored ones that the page knows. */
  olderMarks?: Iterable<string>;
  /** The places of rows whose problems somebody has seen. Any other bad row stops the import. */
  leftOut?: ReadonlySet<number>;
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
    openDay: "pos_business_day",
    closes: "pos_day_closes",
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

/** The records that an import adds, with what they change of the stock and of accounts. Fails with its first bad row. */
export function* importedRecords(request: TabularImport, stored: Stored): Piecewise<ListChanges> {
  const { changes, problems } = yield* readRecords(request, stored);
  const [news] = [...problems].filter(([place]) => !request.leftOut?.has(place));
  if (news) throw new Refusal(`Row ${news[0] + 2}: ${news[1]}`);
  return changes;
}

/** What the good rows of a spreadsheet bring, and what is wrong with the others, by their places. */
export function* readRecords(
  request: TabularImport,
  stored: Stored,
): Piecewise<{ changes: ListChanges; problems: Map<number, string> }> {
  const { module, rows, mapping, olderMarks = [], leftOut, now } = request;
  const { variants = [], customers = [], suppliers = [] } = stored;
  const own = storedRows(module, stored);
  const isParty = module === "Customers" || module === "Suppliers";
  const storedMarks = new Set(olderMarks);
  const listedMarks = new Set<string>();
  for (const record of own) {
    yield;
    for (const mark of marksOf(record, isParty)) {
      storedMarks.add(mark);
      if (!record.deletedAt) listedMarks.add(mark);
    }
  }

  const effects = new ImportEffects({ variants, customers, suppliers }, now);
  const newId = isParty ? partyIds(own) : () => crypto.randomUUID();
  const at = now.toISOString();
  const records: StoredRecord[] = [];
  const problems = new Map<number, string>();
  const fields = moduleFields(module, null);
  const cellIssue = cellCheck(fields, mapping, request.hasDecimalCommas, misreadFields(fields, mapping, rows));
  const beside = new SaidBeside(rows, mapping);
  const isToCome = daysToCome(stored, now);
  const signatureOf = rowSignatures(isParty);
  const known = new KnownRows(storedMarks, request, fields, isParty);
  const people = isParty ? new KnownPeople(own, module) : undefined;
  for (const [place, row] of rows.entries()) {
    yield;
    try {
      const written = fieldsOf(row, mapping);
      // It only tells who is meant: a new customer gets the shop's next one.
      const { customerCode: _, ...values } = written;
      const issue = cellIssue(row) || tabularRowIssue(module, values);
      if (issue) throw new Refusal(issue);
      if (isParty) beside.checkBalance(row, values.balance, module === "Customers" ? "customer" : "supplier");
      const identity = { ...(values.id && { externalId: values.id }), importSignature: signatureOf(values) };
      const marks = marksOf({ ...values, ...identity }, isParty);
      // Else people who were deleted to be imported once more would count as saved, and be nowhere.
      if (isParty && marks.some((mark) => storedMarks.has(mark)) && !marks.some((mark) => listedMarks.has(mark))) {
        throw new Refusal(`${values.name} was deleted. Add them by hand to have them in the list again`);
      }
      if (known.has(row, marks) || people?.has(written) || leftOut?.has(place)) continue;
      people?.take(written);
      const base = {
        ...asKept(values, fields),
        id: newId(),
        ...identity,
        importedAt: at,
        createdAt: at,
        updatedAt: at,
      };
      const record = completeRecord(module, values, base, effects);
      if (module === "Ledger") beside.checkName(row, values, effects);
      if (HAPPENED.has(module) && isToCome(recordDay(record))) {
        throw new Refusal(`${recordDay(record)} is still to come. Check whether day and month are the right way round`);
      }
      records.push(record);
      known.add(marks);
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure;
      problems.set(place, failure.message);
    }
  }
  const written = {
    pos_variants: [...effects.stocked.values()],
    pos_stock_moves: effects.moves,
    pos_ledger_txns: effects.ledger,
    [MODULE_KEYS[module]]: records,
  };
  const filled = Object.entries(written).filter(([, upsert]) => upsert.length > 0);
  return { changes: Object.fromEntries(filled.map(([key, upsert]) => [key, { upsert }])), problems };
}

/** What moves money on its day, and so can't have happened on one that is still to come. */
const HAPPENED: ReadonlySet<RecordModule> = new Set(["Sales", "Purchases", "Cash Book"]);

/** Tells which days are still to come. Where the clock stands before the open business day, that is today. */
function daysToCome({ openDay, closes }: Stored, now: Date): (day: string) => boolean {
  const { open } = businessDays({ openDay, closes }, now.getTime());
  return (day) => day > localDay(now) && day > open;
}

/** A damaged list must not read as an empty one: everything would be imported again. */
function storedRows(module: RecordModule, { own }: Stored): readonly StoredRecord[] {
  if (own !== undefined && !Array.isArray(own)) {
    throw new Refusal(`Invalid existing ${MODULE_KEYS[module]}. Nothing was imported.`);
  }
  return (own ?? []) as unknown as readonly StoredRecord[];
}

/** By each of these an imported record is known again: two with one in common are the same. */
export function marksOf({ externalId, importSignature, phone, name }: StoredRecord, isParty = false): string[] {
  // Some came in as ="101" once.
  const external = shownText(String(externalId ?? "").trim());
  const number = isParty && listedPhone(phone);
  return [
    ...(external ? [`external:${external}`] : []),
    ...(importSignature ? [`signature:${importSignature}`] : []),
    // A family can have one phone, and each of them an account.
    ...(number ? [`phone:${number} ${normalizeSearch(name)}`] : []),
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

const asKept = (values: RowValues, fields: readonly ImportField[]): StoredRecord =>
  Object.fromEntries(
    Object.entries(values).map(([key, value = ""]) => {
      const kind = fields.find((field) => field.key === key)?.kind;
      if (isNumberKind(kind)) return [key, readNumber(value)];
      return [key, kind === "day" ? dayOf(value) : value];
    }),
  );
