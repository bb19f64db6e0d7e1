/*
 * Turns a table's catalog entries into a SourceTable and finds out beforehand whether its rows can
 * be read. openTable collects the pages of its rowsets, finds one record layout for them and runs
 * readRows over them once; rows() later repeats that pass with the same pages and layout. Missing
 * pages refuse the whole database, whereas a layout or record that can't be worked out costs only
 * this table's rows. Warnings and damaged pages gather in the shared MssqlDatabase, whose store
 * must still be open when rows are read.
 */
import { setImmediate as pause } from "node:timers/promises";
import { Refusal } from "../../../../shared/refusal";
import type { SourceRow, SourceTable } from "../importSource";
import { CATALOGS, type Catalogs, countRows, type Id, type PageGroups, rowsetsOf } from "./catalogs";
import { codePageOfCollation } from "./codePages";
import { normalizedType } from "./columnTypes";
import { type PageReference, slotRecords } from "./page";
import { allocationKey, type PageStore } from "./pageStore";
import { type DeclaredColumn, type PhysicalColumns, PLACE_CATALOGS, physicalLayout } from "./physicalColumns";
import { ManualLayoutError, parseRecord, type RecordLayout, recordHeader } from "./record";
import { resolveLayout } from "./resolveLayout";

export interface MssqlDatabase {
  store: PageStore;
  groups: PageGroups;
  catalogs: Catalogs;
  places: PhysicalColumns;
  warnings: string[];
  /** Pages that were warned about. */
  damaged: Set<PageReference>;
  signal: AbortSignal | undefined;
}

const IN_ROW_DATA = 1;
const NOT_NULL = 1;
const SAMPLES = 25;
const ROWS_BETWEEN_REPORTS = 10_000;

/**
 * Reads every row once to see that it can be read. Where it can't, the table is listed without its rows. Undefined for
 * a compressed table, which is left out.
 */
export async function openTable(
  database: MssqlDatabase,
  { id, name }: Catalogs["sysschobjs"][number],
  onRows: (count: number) => void,
): Promise<SourceTable | undefined> {
  const { catalogs, warnings, signal } = database;
  const rowsets = rowsetsOf(catalogs, id);
  if (rowsets.some(({ cmprlevel }) => cmprlevel > 0)) {
    warnings.push(`${name}: compressed table skipped (ROW/PAGE compression unsupported)`);
    return undefined;
  }
  const expectedRows = countRows(rowsets);
  if (!Number.isSafeInteger(expectedRows) || expectedRows < 0) throw new Refusal(`${name}: invalid catalog row count`);
  const declared = declaredColumns(catalogs, id);
  if (rowsets.length === 0 || declared.length === 0) {
    warnings.push(`${name}: skipped, since its description in this file is incomplete`);
    return undefined;
  }
  // Stands outside the try, so missing pages end the import instead of passing for a layout
  // problem of this table.
  const pages = rowsets.flatMap((rowset) => pagesOfRowset(database, name, rowset));

  let layout: RecordLayout = { columns: [] };
  let rowCount = 0;
  let manualReason: string | undefined;
  try {
    // An empty table needs no layout, as the loop below then has no page to use it on.
    if (pages.length > 0) layout = await findLayout(database, rowsets, declared, pages);
    for await (const _ of readRows(database, pages, declared, layout)) {
      if (++rowCount % ROWS_BETWEEN_REPORTS === 0) onRows(rowCount);
    }
  } catch (error) {
    // A cancellation has to leave as such; otherwise it would be noted as a layout that can't be
    // read.
    signal?.throwIfAborted();
    manualReason = (error as Error).message;
    // The catalog's count replaces the one that was broken off, so the mismatch warning below
    // stays silent.
    rowCount = expectedRows;
    warnings.push(`${name}: needsManualLayout; rows withheld: ${manualReason}`);
  }
  if (rowCount !== expectedRows) {
    warnings.push(
      `${name}: ${rowCount} rows found, ${expectedRows} expected; the shop may have sold during the backup`,
    );
  }

  const typeNames = new Map(catalogs.sysscalartypes.map((type) => [type.id, type.name]));
  return {
    name,
    rowCount,
    columns: declared.map((column) => ({
      name: column.name,
      type: normalizedType(column.xtype),
      nullable: column.nullable,
      declaredType: typeNames.get(column.utype) ?? `xtype:${column.xtype}`,
    })),
    needsManualLayout: manualReason !== undefined,
    rows() {
      // Throws at the call itself and not at the first row, as rows() isn't a generator. Otherwise
      // each call starts a new pass.
      if (manualReason !== undefined) throw new ManualLayoutError(`${name}: ${manualReason}`);
      return readRows(database, pages, declared, layout);
    },
  };
}

/**
 * Takes the entries with number 0 in the order of colid. filter makes a new array, so sorting it
 * leaves the catalog as it is. A status of 5 has the lowest bit set, which makes the column not
 * nullable.
 */
function declaredColumns({ syscolpars }: Catalogs, table: number): (DeclaredColumn & { utype: number })[] {
  return syscolpars
    .filter(({ id, number }) => id === table && number === 0)
    .sort((a, b) => a.colid - b.colid)
    .map(({ colid, name, xtype, utype, length, scale, collationid, status }) => ({
      colid,
      name,
      xtype,
      utype,
      length,
      scale,
      nullable: !(status & NOT_NULL),
      codePage: codePageOfCollation(collationid),
    }));
}

/** Tables that a part of these descriptions is missing of would come with a part of their columns, or not at all. */
export function checkCatalogsAreWhole(database: Pick<MssqlDatabase, "catalogs" | "groups">): void {
  const { catalogs } = database;
  const known = Object.entries(CATALOGS).map(([name, { objId }]) => ({ name, id: objId }));
  const others = catalogs.sysschobjs.filter(({ name }) => PLACE_CATALOGS.includes(name));
  for (const { name, id } of [...known, ...others]) {
    // Called for the Refusal it throws when pages are missing; the list of pages is dropped.
    for (const rowset of rowsetsOf(catalogs, id)) pagesOfRowset(database, name, rowset);
  }
}

function pagesOfRowset(
  { catalogs, groups }: Pick<MssqlDatabase, "catalogs" | "groups">,
  name: string,
  { rowsetid, rcrows }: Catalogs["sysrowsets"][number],
): PageReference[] {
  // A plain number never equals a bigint under ===. Both ids are declared bigint in CATALOGS, so
  // they are decoded alike.
  const units = catalogs.sysallocunits.filter(({ type, ownerid }) => type === IN_ROW_DATA && ownerid === rowsetid);
  if (units.length === 0 && rcrows > 0) {
    throw new Refusal(`${name}: missing allocation units; require all backup parts/data files`);
  }
  return units.flatMap(({ auid, pcdata }) => {
    const pages = pagesOfUnit(groups, auid);
    // More pages than counted are accepted; only fewer mean that a part is missing. The < also
    // works between a number and a bigint.
    if (pages.length < pcdata) {
      throw new Refusal(
        `${name}: recovered ${pages.length} of ${pcdata} pages; incomplete/multi-part backup or secondary data file ` +
          "missing. Provide all parts as a complete backup",
      );
    }
    return pages;
  });
}

function pagesOfUnit(groups: PageGroups, auid: Id): PageReference[] {
  // A unit's id has the index number from bit 48 up and an object number in the 32 bits from bit
  // 16. 72057594043105280 gives index 256 and object 79, the pair that groups is keyed by; this
  // object number isn't the table's own id.
  const objId = Number((BigInt(auid) >> 16n) & 0xffff_ffffn);
  const indexId = Number(BigInt(auid) >> 48n);
  const pages = groups.get(allocationKey(objId, indexId)) ?? [];
  // Tables that come from SQL Server 2000 have their rows on pages of index 0.
  return indexId === 1 ? [...pages, ...(groups.get(allocationKey(objId, 0)) ?? [])] : pages;
}

async function findLayout(
  { places, store, signal }: MssqlDatabase,
  rowsets: Catalogs["sysrowsets"],
  declared: readonly DeclaredColumn[],
  pages: readonly PageReference[],
): Promise<RecordLayout> {
  const stored = rowsets.map(({ rowsetid }) => places.get(String(rowsetid)));
  // Once one rowset has stored places, all must have them and agree, because the table is read
  // with a single layout. A rowset without them counts as different.
  if (stored.some(Boolean)) {
    const [first, ...others] = stored.map((columns) => columns && physicalLayout(columns, declared));
    const areAlike = others.every((layout) => JSON.stringify(layout) === JSON.stringify(first));
    if (first && areAlike) return first;
    throw new ManualLayoutError("Partition physical layouts differ; explicit override required");
  }
  const samples: Buffer[] = [];
  for (const page of pages) {
    if (samples.length >= SAMPLES) break;
    samples.push(
      ...slotRecords(store.read(page), () => undefined).filter((record) => recordHeader(record, declared.length)),
    );
  }
  return resolveLayout(declared, samples.slice(0, SAMPLES), signal);
}

async function* readRows(
  { store, warnings, damaged, signal }: MssqlDatabase,
  pages: readonly PageReference[],
  declared: readonly DeclaredColumn[],
  layout: RecordLayout,
): AsyncGenerator<SourceRow> {
  const names = declared.map(({ name }) => name);
  for (const page of pages) {
    const onInvalid = (message: string) => {
      // One for each page: a damaged one can have hundreds, and every pass meets them again.
      if (damaged.has(page)) return;
      // A Set tells objects by identity. This works since the page lists hold the very references
      // from groups, the same ones in each pass.
      damaged.add(page);
      warnings.push(`File ${page.fileId}: ${message}; slot skipped`);
    };
    for (const record of slotRecords(store.read(page), onInvalid)) {
      signal?.throwIfAborted();
      // Asked for each record, since the consumer may close the source between two rows.
      store.assertOpen();
      // An error from here isn't caught: it ends the pass, and during the check openTable then
      // withholds the rows.
      const row = parseRecord(record, names, layout);
      if (row) yield row;
    }
    await pause();
  }
}
