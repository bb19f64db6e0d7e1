import { type Catalogs, type Id, type PageGroups, readCatalog } from "./catalogs";
import type { PhysicalColumn } from "./columnTypes";
import type { PageStore } from "./pageStore";
import { ManualLayoutError, type PlacedColumn, type RecordLayout } from "./record";

export interface DeclaredColumn extends PhysicalColumn {
  colid: number;
}

/** Where the server keeps a column. Key columns may come first, whatever the order they were declared in. */
export interface StoredColumn extends Pick<PlacedColumn, "xtype" | "offset" | "nullBit" | "bitPosition"> {
  colid: number;
  /** Undefined where the declared ones hold. */
  length?: number;
  scale?: number;
}

/** The columns in use, by rowset. */
export type PhysicalColumns = ReadonlyMap<string, StoredColumn[]>;

/** Since SQL Server 2008. */
const ROWSET_COLUMNS = ["rsid", "rscolid", "ti", "status", "offset", "nullbit", "bitpos"] as const;
/** SQL Server 2005 keeps the places apart from the columns' numbers. */
const HEAP_COLUMNS = [
  "hobtid",
  "hobtcolumnid",
  "xtype",
  "length",
  "scale",
  "offsetleaf",
  "nullbitleaf",
  "bitposleaf",
] as const;
const COLUMN_LINKS = ["rowsetid", "rowsetcolid", "hobtcolid"] as const;

/** Where the database says at which place it keeps the columns. */
export const PLACE_CATALOGS: readonly string[] = ["sysrscols", "sysrowsetcolumns", "syshobtcolumns"];

const DROPPED = 2;

export async function readPhysicalColumns(
  store: PageStore,
  groups: PageGroups,
  catalogs: Catalogs,
  warnings: string[],
  signal?: AbortSignal,
): Promise<PhysicalColumns> {
  const stored = new Map<string, StoredColumn[]>();
  const add = (rowset: Id, column: StoredColumn) => {
    stored.set(String(rowset), [...(stored.get(String(rowset)) ?? []), column]);
  };

  /** These catalogs differ between versions, so that the database itself tells their columns. */
  async function read<Name extends string>(catalog: string, needed: readonly Name[]): Promise<Record<Name, Id>[]> {
    const object = catalogs.sysschobjs.find(({ name }) => name === catalog);
    if (!object) return [];
    const columns = catalogs.syscolpars
      .filter(({ id, number }) => id === object.id && number === 0)
      .sort((a, b) => a.colid - b.colid)
      .map(({ name, xtype, length, scale }) => ({ name, xtype, length, scale, nullable: true }));
    if (needed.every((name) => columns.some((column) => column.name === name))) {
      return readCatalog(store, groups, object.id, columns, signal);
    }
    warnings.push("Physical column catalog version is unsupported; unresolved layouts require an explicit override.");
    return [];
  }

  for (const row of await read("sysrscols", ROWSET_COLUMNS)) {
    if (Number(row.status) & DROPPED) continue;
    add(row.rsid, {
      colid: Number(row.rscolid),
      ...typeFromInfo(Number(row.ti)),
      offset: signed16(Number(row.offset)),
      nullBit: (Number(row.nullbit) & 0xffff) - 1,
      bitPosition: Number(row.bitpos),
    });
  }

  const links = await read("sysrowsetcolumns", COLUMN_LINKS);
  const colids = new Map(links.map((link) => [`${link.rowsetid}:${link.hobtcolid}`, Number(link.rowsetcolid)]));
  for (const row of await read("syshobtcolumns", HEAP_COLUMNS)) {
    const colid = colids.get(`${row.hobtid}:${row.hobtcolumnid}`);
    if (colid === undefined) continue;
    add(row.hobtid, {
      colid,
      xtype: Number(row.xtype),
      length: Number(row.length),
      scale: Number(row.scale),
      offset: Number(row.offsetleaf),
      nullBit: Number(row.nullbitleaf) - 1,
      bitPosition: Number(row.bitposleaf),
    });
  }
  return stored;
}

/** Columns that were dropped or that the server hides keep their place in the rows and are passed over here. */
export function physicalLayout(stored: readonly StoredColumn[], declared: readonly DeclaredColumn[]): RecordLayout {
  const columns = declared.flatMap((column): PlacedColumn[] => {
    const place = stored.find(({ colid }) => colid === column.colid);
    // A calculated column isn't stored.
    if (!place) return [];
    if (place.xtype !== column.xtype) throw new ManualLayoutError(`Physical type differs for ${column.name}`);
    const { offset, nullBit, bitPosition, length = column.length, scale = column.scale } = place;
    return [{ ...column, length, scale, offset, nullBit, bitPosition }];
  });
  return { columns };
}

const signed16 = (value: number) => (value << 16) >> 16;

const EXACT_NUMBERS = new Set([106, 108]);
const WITH_LENGTH = new Set([165, 167, 173, 175, 231, 239]);

/** The type's number, with the length or the precision and scale above it. */
function typeFromInfo(info: number): Pick<StoredColumn, "xtype" | "length" | "scale"> {
  const xtype = info & 0xff;
  if (EXACT_NUMBERS.has(xtype)) {
    return { xtype, length: bytesOfPrecision((info >> 8) & 0xff), scale: (info >> 16) & 0xff };
  }
  return WITH_LENGTH.has(xtype) ? { xtype, length: (info >> 8) & 0xffff } : { xtype };
}

function bytesOfPrecision(digits: number): number {
  if (digits <= 9) return 5;
  if (digits <= 19) return 9;
  return digits <= 28 ? 13 : 17;
}
