import type { ImportEntity } from "../../../../shared/import/importProtocol";
import type { ImportProfile, ReadColumn, TableMapping } from "../importProfile";
import { isPresent } from "../sourceColumns";

/** The name of a source's row by which later imports and other rows know what it has become. */
export type ExternalId = (table: string, sourceId: unknown, entity?: ImportEntity) => string;

/**
 * Where a table's rows become several records, the entity tells them apart. Two old programs can have tables of the same
 * names: the rows of every one but the first bear its number, behind the name of their table.
 */
export function externalIds({ id, mappings }: ImportProfile, program: number): ExternalId {
  const byTable = new Map<string, { first: TableMapping; isShared: boolean }>();
  for (const mapping of mappings) {
    const known = byTable.get(mapping.sourceTable);
    const isShared = known?.isShared || (mapping.id !== undefined && mapping.identityScope !== "table");
    byTable.set(mapping.sourceTable, { first: known?.first ?? mapping, isShared });
  }
  const mark = program > 1 ? `#${program}:` : "";
  return (table, sourceId, entity) => {
    const { first, isShared } = byTable.get(table) ?? {};
    const row = isShared ? `${entity ?? first?.targetEntity}:${sourceId}` : sourceId;
    return `${id}:${table}:${mark}${row}`;
  };
}

/** The number of the program that a row is from. */
export const programOf = (externalId: string): number => Number(/:#(\d+):/.exec(externalId)?.[1] ?? 1);

/** Whether a row lay in one of these tables, whose names can have colons too. */
export function isFromTable(externalId: string, tables: ReadonlySet<string>): boolean {
  const start = externalId.indexOf(":") + 1;
  for (let end = externalId.indexOf(":", start); end >= 0; end = externalId.indexOf(":", end + 1)) {
    if (tables.has(externalId.slice(start, end))) return true;
  }
  return false;
}

/** What tells a row from all others of its table; nothing where a part of it is missing. */
export function sourceIdOf({ identityColumns, idColumn }: TableMapping, read: ReadColumn): string | undefined {
  const values = (identityColumns ?? [idColumn]).map(read);
  return values.every(isPresent) ? values.join(":") : undefined;
}
