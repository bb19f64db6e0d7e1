/** What a file of another shop program is read as, whatever its format. */

export type ReadableFormat = "sqlite" | "mssql-bak" | "mssql-mdf" | "access-mdb" | "access-accdb" | "sql-dump" | "dbf";

/** A large value that lies outside its row and is not fetched. */
export interface OutOfRowValue {
  outOfRow: true;
}

/** A file in a cell of an Access table. */
export interface Attachment {
  name: string;
  /** As the database has it, such as "jpg". */
  type: string;
  data: Uint8Array;
}

/** Whole numbers that a number can't hold exactly come as `bigint`. Dates and times come as text. */
export type SourceValue =
  null | string | number | bigint | boolean | Uint8Array | OutOfRowValue | readonly Attachment[];

/**
 * An import leaves longer texts out: no shop reads them, and one of 50 MB would keep it busy for half a minute. A
 * picture that is written as text has room.
 */
export const LONGEST_TEXT = 10_000_000;

/** A row by column name. It inherits nothing, since a column may have any name: make it with `newRow`. */
export type SourceRow = Record<string, SourceValue>;

/** Filled four times as fast as an object without a prototype, which counts with millions of rows. */
const EmptyRow = function EmptyRow() {} as unknown as new () => SourceRow;
EmptyRow.prototype = Object.create(null);

export const newRow = (): SourceRow => new EmptyRow();

export interface SourceColumn {
  name: string;
  type: "int" | "decimal" | "text" | "datetime" | "bit" | "binary";
  nullable: boolean;
  /** The source's own name of the type. */
  declaredType?: string;
}

export interface SourceTable {
  /** Unique within the source. */
  name: string;
  rowCount: number;
  columns: readonly SourceColumn[];
  /** Reads the table from its first row on, as often as it is called. */
  rows(): AsyncIterable<SourceRow>;
  /** Of DBF tables: the file, relative to the opened folder or archive. */
  file?: string;
  codePage?: string;
  /** When the table's file was last changed, ISO 8601 in UTC. */
  fileDate?: string;
  /** Rows that are marked as deleted and left out. */
  deletedRows?: number;
  /** The layout of the rows could not be worked out, so that reading them fails. */
  needsManualLayout?: boolean;
}

/** The shop as its old program knew it. */
export interface ShopPreview {
  name?: string;
  address?: string;
  urduName?: string;
}

/** An opened file, archive or folder. Its files stay on disk until it is closed. */
export interface ImportSource {
  format: ReadableFormat;
  tables: SourceTable[];
  /** Notes for the preview and the report. It may still grow while rows are read. */
  warnings: string[];
  /** Closing twice is harmless. */
  close(): Promise<void>;
  /** Files of a folder or an archive that were not read as tables. */
  ignoredFiles?: string[];
  /** Of DBF tables: every table and memo file, for the raw archive. */
  rawFiles?: { path: string; name: string }[];
  shopPreview?: ShopPreview;
}

/** Whoever reads tells how far it is, from 0 to 100, and what it does. */
export type ReportProgress = (percent: number, message: string) => void;

export interface ReadOptions {
  /** Ends the reading. Raised once, never lowered: `signal.throwIfAborted()` between steps and rows. */
  signal?: AbortSignal;
  /** Of a protected Access database. */
  password?: string;
  /** A code page in place of the one that each DBF table declares. */
  encoding?: string;
}

/** Reads the files of one format. A failure's message is the sentence for the screen. */
export interface SourceReader {
  canRead(path: string): Promise<boolean>;
  read(path: string, onProgress?: ReportProgress, options?: ReadOptions): Promise<ImportSource>;
}
