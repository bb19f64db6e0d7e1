import type { ImportSource } from "../sources/importSource";
import { fieldEntity } from "./entities";
import { type ImportProfile, mappingId, type TableMapping } from "./importProfile";

/** The mappings without which this one's rows would name records that don't exist. */
export function mappingNeeds(profile: ImportProfile, mapping: TableMapping, source: ImportSource): string[] {
  const { requires = [], references = {}, optionalReferences = [], referenceEntities } = mapping;
  const isReferredTo = ({ sourceTable, targetEntity }: TableMapping) =>
    Object.entries(references).some(([field, table]) => {
      const entity = referenceEntities?.[field] ?? fieldEntity(field);
      return table === sourceTable && entity === targetEntity && !optionalReferences.includes(field);
    });
  return profile.mappings
    .filter((other) => requires.includes(mappingId(other)) || isReferredTo(other) || isLineOf(profile, mapping, other))
    .filter((other) => isUsable(other, source))
    .map(mappingId);
}

/** Whether the other mapping brings the lines of this one's sales, which would be nothing without them. */
export function isLineOf({ id }: ImportProfile, sales: TableMapping, other: TableMapping): boolean {
  if (id === "foxpro" || sales.targetEntity !== "sale" || other.targetEntity !== "saleLine") return false;
  return other.references?.saleId === sales.sourceTable;
}

function isUsable({ sourceTable, blockedReason }: TableMapping, { tables }: ImportSource): boolean {
  const table = tables.find(({ name }) => name === sourceTable);
  return table !== undefined && table.rowCount > 0 && !table.needsManualLayout && !blockedReason;
}
