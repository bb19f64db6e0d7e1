import type { ImportEntity, SentMapping } from "../../../shared/import/importProtocol";
import type { StoredRecord } from "../../../shared/records/common";
import type { ImportSource, SourceValue } from "../sources/importSource";
import type { ImportKey } from "./entities";
import type { ImportOptions } from "./importOptions";

/** Reads a column of the present row; its name is found in any case. */
export type ReadColumn = (name: string) => SourceValue | undefined;

/** A row on its way to a record: the shop's fields with their values. */
export type Fields = Record<string, unknown>;

/** What a profile's own steps are given beside the row. */
export interface RowContext {
  read: ReadColumn;
  /** The whole row, as a record can keep it. */
  columns(): Fields;
  /** The record that a row of another table has become. */
  resolve(table: string, id: unknown, entity?: ImportEntity): ImportedRecord | undefined;
  /** Notes something about the present row, which is imported all the same. */
  issue(reason: string): void;
}

export interface ImportedRecord extends StoredRecord {
  id: string | number;
}

/** How the rows of a table become records, with what only a known program's tables need. */
export interface TableMapping extends SentMapping {
  /** What the choice is called on the screen. */
  label?: string;
  /** What fields refer to, where their names don't tell. */
  referenceEntities?: Readonly<Record<string, ImportEntity>>;
  /** References without which the row is imported all the same. */
  optionalReferences?: readonly string[];
  /** Mappings that must be imported with this one or before it. */
  requires?: readonly string[];
  /** Takes only some of the rows. */
  filter?: (read: ReadColumn) => boolean;
  /** The rows that the filter leaves out are another mapping's, and no issue. */
  filteredRowsHandled?: true;
  /** Passes over the rows with a value in this column. */
  filterNull?: string;
  /** Its external ids don't name the entity, although the mapping has an id of its own. */
  identityScope?: "table";
  /** Why it can't be imported. */
  blockedReason?: string;
  /** Adds to the fields what no single column holds. */
  transform?: (fields: Fields, context: RowContext) => Fields;
  /** What is to be mended in the record that an earlier import has made of this row. */
  repairExisting?: (record: ImportedRecord, context: RowContext) => Fields | undefined;
}

/** What a profile reads before the first row. */
export interface Preparation {
  /** Completes a row's fields with what lies in tables that have no records of their own. */
  enrich?: (entity: ImportEntity, fields: Fields, resolve: RowContext["resolve"]) => Fields;
  /** The codes of all goods that the old program knows. Old sales may name others, for which inactive ones are made. */
  itemCodes?: ReadonlySet<string>;
}

/** What is known of another shop program: how its tables become the shop's records. */
export interface ImportProfile {
  id: "candela" | "foxpro" | "generic";
  label: string;
  mappings: readonly TableMapping[];
  prepare?(source: ImportSource, options: ImportOptions): Promise<Preparation>;
}

/** The name of a mapping, in selections and between mappings. */
export const mappingId = ({ id, sourceTable }: SentMapping): string => id ?? sourceTable;

export const selectedMappings = ({ mappings }: ImportProfile, selected: readonly string[]): TableMapping[] =>
  mappings.filter((mapping) => selected.includes(mappingId(mapping)));

/** Finds a record of a list by its id. */
export type FindRecord = (key: ImportKey, id: unknown) => StoredRecord | undefined;
