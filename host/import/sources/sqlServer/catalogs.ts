/*
 * Reads the system tables of a SQL Server database straight from its pages; they tell which tables
 * there are, with their columns and pages. readCatalogs walks CATALOGS, whose column lists
 * asColumns turns into physical columns, and readCatalog parses the records page by page under
 * that layout. The pages are looked up in groups, which must be complete before the first call.
 * Rows are named after the lists in CATALOGS, so the Catalogs type has to match those.
 */
import { setImmediate as pause } from "node:timers/promises";
import { Refusal } from "../../../../shared/refusal";
import type { PhysicalColumn } from "./columnTypes";
import { type PageReference, slotRecords } from "./page";
import { allocationKey, type PageStore } from "./pageStore";
import { packedLayout, parseRecord } from "./record";

/** A number in a catalog; the largest ids are beyond what a plain one can hold. */
export type Id = number | bigint;

/** The server's own tables that describe all others, with what is used of them. */
export interface Catalogs {
  sysschobjs: { id: number; name: string; nsid: number; type: string; pclass: number }[];
  syscolpars: CatalogColumn[];
  /**
   * rcrows is the row count that countRows adds up; a cmprlevel above 0 marks a compressed rowset.
   */
  sysrowsets: { rowsetid: Id; idmajor: number; idminor: number; rcrows: Id; cmprlevel: number }[];
  /**
   * ownerid points to a rowsetid, and auid holds the numbers that the unit's pages are grouped by.
   */
  sysallocunits: { auid: Id; type: number; ownerid: Id; pcdata: Id }[];
  sysscalartypes: { id: number; name: string }[];
}

export interface CatalogColumn {
  /** The table's. */
  id: number;
  number: number;
  colid: number;
  name: string;
  xtype: number;
  utype: number;
  length: number;
  scale: number;
  collationid: number;
  status: number;
}

/**
 * The key is the allocationKey of an object number and an index number.
 */
export type PageGroups = ReadonlyMap<string, PageReference[]>;

/** Object ids and columns as stored. */
export const CATALOGS: Record<keyof Catalogs, { objId: number; columns: string }> = {
  sysschobjs: {
    objId: 34,
    columns:
      "id int, name nvarchar, nsid int, nsclass tinyint, status int, type char, pid int, pclass tinyint, " +
      "intprop int, created datetime, modified datetime, status2 int",
  },
  syscolpars: {
    objId: 41,
    columns:
      "id int, number smallint, colid int, name nvarchar, xtype tinyint, utype int, length smallint, prec tinyint, " +
      "scale tinyint, collationid int, status int, maxinrow smallint, xmlns int, dflt int, chk int, idtval varbinary",
  },
  sysrowsets: {
    objId: 5,
    columns:
      "rowsetid bigint, ownertype tinyint, idmajor int, idminor int, numpart int, status int, fgidfs smallint, " +
      "rcrows bigint, cmprlevel tinyint, fillfact tinyint, maxnullbit smallint, maxleaf int, maxint smallint, " +
      "minleaf smallint, minint smallint, rsguid varbinary, lockres varbinary, scope_id int",
  },
  sysallocunits: {
    objId: 7,
    columns:
      "auid bigint, type tinyint, ownerid bigint, status int, fgid smallint, pgfirst binary, pgroot binary, " +
      "pgfirstiam binary, pcused bigint, pcdata bigint, pcreserved bigint, dbfragid int",
  },
  sysscalartypes: {
    objId: 50,
    columns:
      "id int, schid int, name nvarchar, xtype tinyint, length smallint, prec tinyint, scale tinyint, " +
      "collationid int, status int, created datetime, modified datetime, dflt int, chk int",
  },
};

/**
 * Holds the types that CATALOGS names. The lengths suit those columns alone: char is 2 bytes and
 * binary 6, while 0 goes with a varying length.
 */
const TYPES: Record<string, { xtype: number; length: number }> = {
  int: { xtype: 56, length: 4 },
  smallint: { xtype: 52, length: 2 },
  tinyint: { xtype: 48, length: 1 },
  bigint: { xtype: 127, length: 8 },
  nvarchar: { xtype: 231, length: 0 },
  char: { xtype: 175, length: 2 },
  datetime: { xtype: 61, length: 8 },
  varbinary: { xtype: 165, length: 0 },
  binary: { xtype: 173, length: 6 },
};

export async function readCatalogs(
  store: PageStore,
  groups: PageGroups,
  warnings: string[],
  signal?: AbortSignal,
): Promise<Catalogs> {
  const catalogs: Partial<Record<keyof Catalogs, unknown[]>> = {};
  for (const [name, { objId, columns }] of Object.entries(CATALOGS)) {
    // Without this check a catalog that has no pages would pass for an empty one, and tables or
    // columns would be missing without a word.
    if (catalogPages(groups, objId).length === 0) {
      throw new Refusal(
        `Missing ${name} catalog: encrypted/password-protected, incomplete, or multi-part backup cannot be read; ` +
          "provide a complete unencrypted backup",
      );
    }
    // Damaged rows become warnings, so a catalog can lack some entries even though the reading
    // succeeds.
    catalogs[name as keyof Catalogs] = await readCatalog(
      store,
      groups,
      objId,
      asColumns(columns),
      signal,
      (at, error) =>
        warnings.push(
          `${name}: skipped invalid catalog slot on file ${at.fileId}, page ${at.pageId}: ${(error as Error).message}`,
        ),
    );
  }
  return catalogs as Catalogs;
}

/** Reads one of the server's own tables. Without `onInvalid`, a row that can't be read ends the reading. */
export async function readCatalog<Row>(
  store: PageStore,
  groups: PageGroups,
  objId: number,
  columns: readonly PhysicalColumn[],
  signal?: AbortSignal,
  onInvalid?: (page: PageReference, error: unknown) => void,
): Promise<Row[]> {
  const layout = packedLayout(columns);
  const names = columns.map(({ name }) => name);
  const rows: Row[] = [];
  for (const reference of catalogPages(groups, objId)) {
    signal?.throwIfAborted();
    // Only the parsing stands inside the try: an error from store.read or slotRecords ends the
    // reading even with onInvalid.
    for (const record of slotRecords(store.read(reference))) {
      try {
        const row = parseRecord(record, names, layout);
        if (row) rows.push(row as Row);
      } catch (error) {
        if (!onInvalid) throw error;
        onInvalid(reference, error);
      }
    }
    // Gives other work a turn after each page, so that a cancellation can arrive and be seen
    // before the next one.
    await pause();
  }
  return rows;
}

/** Where a table keeps its rows: with a clustered index or without. Its other indexes hold copies. */
export const rowsetsOf = ({ sysrowsets }: Catalogs, table: number): Catalogs["sysrowsets"] =>
  sysrowsets.filter(({ idmajor, idminor }) => idmajor === table && (idminor === 0 || idminor === 1));

/**
 * Number() turns bigint counts into plain ones so that they add up. A sum past the safe range
 * would lose digits, which openTable checks for.
 */
export const countRows = (rowsets: Catalogs["sysrowsets"]): number =>
  rowsets.reduce((sum, { rcrows }) => sum + Number(rcrows), 0);

/**
 * Index 0 is a table without a clustered index, index 1 the clustered index. A key that groups
 * doesn't have adds no pages.
 */
const catalogPages = (groups: PageGroups, objId: number): PageReference[] =>
  [0, 1].flatMap((indexId) => groups.get(allocationKey(objId, indexId)) ?? []);

/**
 * The separator is exactly a comma and a space, and each type must be in TYPES. So "id int, nsid
 * int" gives two columns of xtype 56 and length 4.
 */
const asColumns = (columns: string): PhysicalColumn[] =>
  columns.split(", ").map((column) => {
    const [name, type] = column.split(" ") as [string, string];
    return { name, ...(TYPES[type] as { xtype: number; length: number }), scale: 0, nullable: true };
  });
