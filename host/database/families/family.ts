import type { StoredRecord } from "../../../shared/records/common";
import type { ListKey } from "../../../shared/records/stored";
import type { Columns } from "../engine/columns";

/** A table whose rows are the records of one or more lists. */
export interface RecordTable {
  name: string;
  /** What of a record stands in columns of its own, so that reads and guards need not parse it. */
  columns: (record: StoredRecord, key: string) => Columns;
  /** The record as it will read, so that writing it back changes nothing. */
  kept?: (record: StoredRecord) => StoredRecord;
  /** The `items` of a record, each a row with its own stored text. */
  lines?: ChildTable;
  /** Further rows of the record itself, under its own id. */
  parts?: readonly ChildTable[];
}

export interface ChildTable {
  name: string;
  /** The indexed column that names the row it belongs to. */
  parent: string;
  columns: (record: StoredRecord, parentId: string) => Columns;
}

/** What the activity log says of a list, where it is more than that a record was created, edited or deleted. */
export interface LogRule {
  /** What an entry keeps of a record, instead of the fields that changed. */
  summary?: (record: StoredRecord) => StoredRecord;
  /** The name of a change that has one of its own. */
  action?: (before: StoredRecord | undefined, after: StoredRecord | undefined) => string | undefined;
  /** A second entry for a new record. */
  alsoNew?: (record: StoredRecord) => { action: string; newValue: StoredRecord } | undefined;
  /**
   * What a sale, return or purchase writes beside itself, so that its own entry speaks for it: new rows that name it, or
   * changes of nothing but the stock.
   */
  writtenWithDocument?: "new row" | "stock";
  /** What a record's `productId` names, for lists whose entries are read better with the product's name. */
  productId?: "of product" | "of variant";
}

export interface ListRule<Table> {
  /** The table of its rows; a list without one is kept as one value. */
  table?: Table;
  /** Whether and how its changes are recorded one by one. */
  log?: LogRule;
  /** Mends a list that is written whole, as older shops left it. */
  mend?: (list: unknown) => unknown;
}

/** Lists that change together, with all that the store knows of them. */
export interface Family<Table extends string = string> {
  tables: Record<Table, RecordTable>;
  lists: { readonly [Key in ListKey]?: ListRule<Table> };
}

/** Ties the lists of a family to its tables and to the keys that exist: a misspelt one doesn't compile. */
export const family = <Table extends string>(
  tables: Record<Table, RecordTable>,
  lists: Family<NoInfer<Table>>["lists"],
): Family<Table> => ({ tables, lists });
