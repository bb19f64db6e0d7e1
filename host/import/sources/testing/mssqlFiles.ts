/** For tests: databases of SQL Server, made page by page. */

const PAGE = 8192;
const DATA = 1;
const USE = 11;

export const u16 = (...values: number[]) => Buffer.from(Uint16Array.from(values).buffer);
export const i32 = (...values: number[]) => Buffer.from(Int32Array.from(values).buffer);
export const i64 = (...values: (number | bigint)[]) => Buffer.from(BigInt64Array.from(values.map(BigInt)).buffer);
export const wide = (text: string) => Buffer.from(text, "utf16le");

interface RecordParts {
  /** From byte 4 of the record on. */
  fixed: Buffer;
  variable?: Buffer[];
  columns: number;
  nulls?: number[];
  /** 1 for a row that was moved, 2 for the stub it left. */
  type?: number;
}

export function record({ fixed, variable = [], columns, nulls = [], type = 0 }: RecordParts): Buffer {
  const bitmap = Buffer.alloc(Math.ceil(columns / 8));
  for (const bit of nulls) bitmap.writeUInt8(bitmap.readUInt8(bit >> 3) | (1 << (bit & 7)), bit >> 3);
  let end = 4 + fixed.length + 2 + bitmap.length + 2 + 2 * variable.length;
  const ends = variable.map((value) => {
    end += value.length;
    return end;
  });
  const variablePart = variable.length > 0 ? [u16(variable.length, ...ends), ...variable] : [];
  const status = (type << 1) | 16 | (variable.length > 0 ? 32 : 0);
  return Buffer.concat([Buffer.of(status, 0), u16(4 + fixed.length), fixed, u16(columns), bitmap, ...variablePart]);
}

interface TestPage {
  records: Buffer[];
  isUnused?: boolean;
  /** The server has overwritten the last bits of each sector and keeps them in the header. */
  isTorn?: boolean;
  /** Deleted rows leave empty slots. */
  emptySlots?: number;
}

interface StoredPage extends TestPage {
  type?: number;
  objId: number;
  indexId: number;
}

function pageBytes(
  pageId: number,
  { type = DATA, objId, indexId, records, isTorn, emptySlots = 0 }: StoredPage,
): Buffer {
  const page = Buffer.alloc(PAGE);
  page.set([1, type]);
  page.writeUInt16LE(indexId, 6);
  page.writeUInt16LE(records.length + emptySlots, 22);
  page.writeUInt32LE(objId, 24);
  page.writeUInt32LE(pageId, 32);
  page.writeUInt16LE(1, 36);
  let offset = 96;
  records.forEach((bytes, slot) => {
    bytes.copy(page, offset);
    page.writeUInt16LE(offset, PAGE - 2 * (slot + 1));
    offset += bytes.length;
  });
  if (isTorn) {
    page.writeUInt16LE(0x100, 4);
    let originals = 0;
    for (let sector = 1; sector < 16; sector++) {
      const last = 512 * sector + 511;
      originals += (page.readUInt8(last) & 3) * 4 ** sector;
      page.writeUInt8(page.readUInt8(last) ^ 1, last);
    }
    page.writeUInt32LE(originals, 60);
  }
  return page;
}

export interface TestColumn {
  name: string;
  xtype: number;
  length: number;
  scale?: number;
  collation?: number;
  isNotNull?: boolean;
  /** Where it is stored: its byte in the record, or -1 for the first one of varying length. */
  offset: number;
  /** Its place among the columns as stored, from 1. */
  place: number;
}

export interface TestTable {
  name: string;
  columns: TestColumn[];
  pages: TestPage[];
  rowCount: number;
  /** Without it, the pages of the table. */
  pageCount?: number;
}

const LENGTHS = { int: 4, smallint: 2, tinyint: 1, bigint: 8, char: 2, binary: 6 };
const XTYPES = { int: 56, smallint: 52, tinyint: 48, bigint: 127, char: 175, binary: 173 };

/** A row of one of the server's own tables: `types` of the columns as stored, "nvarchar" for a text. */
function catalogRow(types: string, values: (number | bigint | string)[]): Buffer {
  const fixed: Buffer[] = [];
  const variable: Buffer[] = [];
  types.split(" ").forEach((type, index) => {
    const value = values[index] ?? 0;
    if (type === "nvarchar") variable.push(wide(String(value)));
    else if (type === "char") fixed.push(Buffer.from(String(value)));
    else {
      const bytes = Buffer.alloc(8);
      bytes.writeBigInt64LE(BigInt(value));
      fixed.push(bytes.subarray(0, LENGTHS[type as keyof typeof LENGTHS]));
    }
  });
  return record({ fixed: Buffer.concat(fixed), variable, columns: types.split(" ").length });
}

const COLUMN_CATALOG = 3;
const COLUMN_CATALOG_COLUMNS = "rsid bigint, rscolid int, ti int, status int, offset int, nullbit int, bitpos smallint";

/**
 * The pages of a database, in order. Without a column catalog, the reader must find out how the rows are stored.
 * `objectPages` is how many pages with tables' names there should be: one is.
 */
export function mssqlPages(tables: TestTable[], { hasColumnCatalog = true, objectPages = 1 } = {}): Buffer[] {
  const objects = tables.map((table, index) => ({
    ...table,
    id: 1000 + index,
    rowset: 72_057_594_000_000_000n + BigInt(index),
    objId: 200 + index,
  }));
  const schema = "int nvarchar int tinyint int char int tinyint";
  const columns = "int smallint int nvarchar tinyint int smallint tinyint tinyint int int";
  const catalogs: Record<number, Buffer[]> = {
    34: objects.map(({ id, name }) => catalogRow(schema, [id, name, 1, 0, 0, "U ", 0, 1])),
    41: objects.flatMap(({ id, columns: list }) =>
      list.map(({ name, xtype, length, scale = 0, collation = 0, isNotNull }, index) =>
        catalogRow(columns, [id, 0, index + 1, name, xtype, xtype, length, 0, scale, collation, isNotNull ? 1 : 0]),
      ),
    ),
    5: objects.map(({ id, rowset, rowCount }) =>
      catalogRow("bigint tinyint int int int int smallint bigint tinyint", [rowset, 1, id, 1, 1, 0, 0, rowCount, 0]),
    ),
    7: objects.map(({ rowset, objId, pages, pageCount }) => {
      const unit = (256n << 48n) | (BigInt(objId) << 16n);
      const used = pageCount ?? pages.filter(({ isUnused }) => !isUnused).length;
      return catalogRow("bigint tinyint bigint int smallint binary binary binary bigint bigint", [
        unit,
        1,
        rowset,
        0,
        1,
        0,
        0,
        0,
        used,
        used,
      ]);
    }),
    50: [catalogRow("int int nvarchar", [56, 4, "int"]), catalogRow("int int nvarchar", [231, 4, "nvarchar"])],
  };
  catalogs[5]?.push(catalogRow("bigint tinyint int int", [34, 1, 34, 1]));
  catalogs[7]?.push(
    catalogRow("bigint tinyint bigint int smallint binary binary binary bigint bigint", [
      (1n << 48n) | (34n << 16n),
      1,
      34,
      0,
      1,
      0,
      0,
      0,
      objectPages,
      objectPages,
    ]),
  );
  if (hasColumnCatalog) {
    catalogs[34]?.push(catalogRow(schema, [COLUMN_CATALOG, "sysrscols", 4, 0, 0, "S ", 0, 1]));
    COLUMN_CATALOG_COLUMNS.split(", ").forEach((column, index) => {
      const [name = "", type] = column.split(" ") as [string, keyof typeof LENGTHS];
      catalogs[41]?.push(catalogRow(columns, [COLUMN_CATALOG, 0, index + 1, name, XTYPES[type], 0, LENGTHS[type]]));
    });
    catalogs[COLUMN_CATALOG] = objects.flatMap(({ rowset, columns: list }) =>
      list.map(({ xtype, length, offset, place }, index) =>
        catalogRow("bigint int int int int int smallint", [
          rowset,
          index + 1,
          xtype | (length << 8),
          128,
          offset,
          place,
        ]),
      ),
    );
  }

  const stored: StoredPage[] = [
    { type: 15, objId: 0, indexId: 0, records: [] },
    { type: USE, objId: 0, indexId: 0, records: [] },
    ...Object.entries(catalogs).map(([objId, records]) => ({ objId: Number(objId), indexId: 1, records })),
    ...objects.flatMap(({ objId, pages }) => pages.map((page) => ({ ...page, objId, indexId: 256 }))),
  ];
  const pages = stored.map((page, pageId) => pageBytes(pageId, page));
  stored.forEach(({ isUnused }, pageId) => {
    pages[1]?.writeUInt8(isUnused ? 0 : 0x40, 100 + pageId);
  });
  return pages;
}

/** A backup: each list of pages is a data stream of its own, among the backup's descriptions. */
export function mssqlBackup(...streams: Buffer[][]): Buffer {
  const block = (name: string) => Buffer.concat([Buffer.from(name), Buffer.alloc(512 - name.length)]);
  const parts = streams.flatMap((pages) => {
    const header = Buffer.alloc(24);
    header.write("MQDA");
    header.writeUInt32LE(2 + pages.length * PAGE, 8);
    const end = Buffer.concat([Buffer.from("MQDA"), Buffer.alloc(508)]);
    return [block("MSDA"), Buffer.alloc(488), header, ...pages, end];
  });
  return Buffer.concat([block("TAPE"), block("SSET"), ...parts, block("ESET")]);
}
