import type { StoredRecord } from "../../../shared/records/common";
import { recordTables } from "../families";
import type { ChildTable } from "../families/family";
import type { Entity } from "./collections";
import type { Columns } from "./columns";
import { recordsOf } from "./jsonValues";

/** A record's part that has a row of its own. */
export interface ChildRow {
  table: string;
  /** Added to the row id of the record it belongs to. */
  idSuffix: string;
  record: StoredRecord;
  columns: Columns;
  /** Lines have an order and a stored text of their own; other parts of a record don't. */
  line?: number;
}

export const lineTable = (entity: Entity): ChildTable | undefined => recordTables[entity].lines;

export function childTables(entity: Entity): readonly ChildTable[] {
  const { lines, parts = [] } = recordTables[entity];
  return lines ? [...parts, lines] : parts;
}

/** The child rows of a record whose row has this id. */
export function childRows(entity: Entity, record: StoredRecord, id: string): ChildRow[] {
  return [...partRows(entity, record, id), ...lineRows(entity, record, id)];
}

/** Those under the record's own id. */
export function partRows(entity: Entity, record: StoredRecord, id: string): ChildRow[] {
  const { parts = [] } = recordTables[entity];
  return parts.map(({ name, columns }) => ({ table: name, idSuffix: "", record, columns: columns(record, id) }));
}

function lineRows(entity: Entity, record: StoredRecord, id: string): ChildRow[] {
  const lines = lineTable(entity);
  if (!lines) return [];
  return recordsOf(record.items).map((line, index) => ({
    table: lines.name,
    idSuffix: `:line:${index}`,
    record: line,
    columns: lines.columns(line, id),
    line: index,
  }));
}
