/*
 * Opens a SQL Server backup or data file as an import source. The steps build on each other:
 * recoverPages gives the store, its groups lead to the catalogs, those to the physical places of
 * the columns, and openTables needs them all to check each user table. The tables read their rows
 * from the store later on, so it stays open until the caller closes the source.
 */
import { Refusal } from "../../../../shared/refusal";
import { closeOnce } from "../closeOnce";
import { detectFormat, hasFormat } from "../detectFormat";
import type { ReportProgress, SourceReader, SourceTable } from "../importSource";
import { countRows, readCatalogs, rowsetsOf } from "./catalogs";
import { checkCatalogsAreWhole, type MssqlDatabase, openTable } from "./openTable";
import { readPhysicalColumns } from "./physicalColumns";
import { recoverPages } from "./recoverPages";

/** The schema of tables that belong to the server itself. */
const SERVER_SCHEMA = 4;

/** Reads a SQL Server database from its backup or data file, without a server. */
export const MssqlBakReader: SourceReader = {
  canRead: hasFormat("mssql-bak", "mssql-mdf"),

  async read(path, onProgress, { signal } = {}) {
    signal?.throwIfAborted();
    const { format } = await detectFormat(path);
    if (format !== "mssql-bak" && format !== "mssql-mdf") throw new Refusal("Not a SQL Server backup/data file");
    const store = await recoverPages(path, format, onProgress, signal);
    const close = closeOnce(() => store.close(), signal);
    // From here on the store is open and this method answers for it until it returns: a failure,
    // cancellation included, closes it before the error goes on.
    try {
      const warnings: string[] = [];
      const groups = store.groupPages();
      const catalogs = await readCatalogs(store, groups, warnings, signal);
      checkCatalogsAreWhole({ catalogs, groups });
      const places = await readPhysicalColumns(store, groups, catalogs, warnings, signal);
      const database: MssqlDatabase = { store, groups, catalogs, places, warnings, damaged: new Set(), signal };

      const tables = await openTables(database, onProgress);
      onProgress?.(100, `Recovered ${store.recoveredPages} pages; ${tables.length} SQL Server tables`);
      return { format, tables, warnings, close };
    } catch (error) {
      await close();
      throw error;
    }
  },
};

async function openTables(database: MssqlDatabase, onProgress?: ReportProgress): Promise<SourceTable[]> {
  const { catalogs } = database;
  const objects = catalogs.sysschobjs.filter(
    ({ type, pclass, nsid }) => type.trimEnd() === "U" && pclass === 1 && nsid !== SERVER_SCHEMA,
  );
  const rowsToCheck = objects.reduce((sum, { id }) => sum + countRows(rowsetsOf(catalogs, id)), 0);
  let checkedRows = 0;
  // The checking takes the stretch from 55 to 100: 250 of 1,000 rows give 66.25. Math.max avoids
  // dividing by 0 when the tables are empty, and Math.min stops at 100 when more rows turn up than
  // the catalog counted.
  const report = (rows: number, message: string) =>
    onProgress?.(55 + 45 * Math.min(1, rows / Math.max(1, rowsToCheck)), message);

  const tables: SourceTable[] = [];
  for (const object of objects) {
    const table = await openTable(database, object, (rows) =>
      report(checkedRows + rows, `Checking ${object.name}: ${rows} rows`),
    );
    if (table) tables.push(table);
    // A skipped table adds nothing here, though its rows may be part of rowsToCheck, so the bar
    // can stay short of 100 until read sets it.
    checkedRows += table?.rowCount ?? 0;
    report(checkedRows, `Read schema and checked layout: ${object.name}`);
  }
  return tables;
}
