import type { ImportEntity } from "../../../../shared/import/importProtocol";
import type { ImportProfile, TableMapping } from "../importProfile";

/** The name of a source's row by which later imports and other rows know what it has become. */
export type ExternalId = (table: string, sourceId: unknown, entity?: ImportEntity) => string;

/** Where a table's rows become several records, the entity tells them apart. */
export function externalIds({ id, mappings }: ImportProfile): ExternalId {
  const byTable = new Map<string, { first: TableMapping; isShared: boolean }>();
  for (const mapping of mappings) {
    const known = byTable.get(mapping.sourceTable);
    const isShared = known?.isShared || (mapping.id !== undefined && mapping.identityScope !== "table");
    byTable.set(mapping.sourceTable, { first: known?.first ?? mapping, isShared });
  }
  return (table, sourceId, entity) => {
    const { first, isShared } = byTable.get(table) ?? {};
    return isShared ? `${id}:${table}:${entity ?? first?.targetEntity}:${sourceId}` : `${id}:${table}:${sourceId}`;
  };
}
