import type { ImportEntity } from "../../../../shared/import/importProtocol";
import type { StoredRecord } from "../../../../shared/records/common";
import { Refusal } from "../../../../shared/refusal";
import { ENTITY_KEYS, fieldEntity } from "../entities";
import type { Fields, TableMapping } from "../importProfile";
import { addPlaceholder } from "./addPlaceholder";
import type { Reference } from "./importRegistry";
import type { ImportWork } from "./importWork";

const isNothing = (value: unknown) => value == null || value === "" || String(value) === "0";

/** Puts the shop's ids in the place of the source's, in every field that names a row of another table. */
export function resolveReferences(
  work: ImportWork,
  mapping: TableMapping,
  fields: Fields,
  issue: (reason: string) => void,
): Fields {
  const { references = {}, required = [], optionalReferences = [] } = mapping;
  const resolved = { ...fields };
  for (const [field, table] of Object.entries(references)) {
    const value = fields[field];
    if (isNothing(value)) {
      if (required.includes(field)) throw new Refusal(`Missing reference ${field}`);
      delete resolved[field];
      continue;
    }
    const reference = findReference(work, mapping, field, table, value);
    if (reference) {
      resolved[field] = reference.id;
      // The rows of an account belong to whom they name.
      if (field === "partyId" && reference.key === "pos_customers") resolved.party ??= "customer";
    } else if (optionalReferences.includes(field)) {
      issue(`Unresolved optional reference ${field}; original retained`);
      delete resolved[field];
    } else {
      throw new Refusal(`Unresolved reference ${field} to ${table}`);
    }
  }
  // Whatever stands there is a name, and no id of the shop's.
  if (resolved.category != null && !references.category) resolved.category = String(resolved.category).trim();
  return mapping.targetEntity === "saleLine" ? withPlaceholderMark(work, resolved, issue) : resolved;
}

function findReference(
  work: ImportWork,
  mapping: TableMapping,
  field: string,
  table: string,
  value: unknown,
): Reference | undefined {
  const { itemCodes } = work.preparation;
  const entity = mapping.referenceEntities?.[field] ?? fieldEntity(field);
  const known = work.registry.record(work.externalId(table, value, entity));
  const found = known && fits(field, entity, known) ? known : undefined;
  const isLost =
    field === "variantId" && mapping.targetEntity === "saleLine" && itemCodes?.has(String(value)) === false;
  return found ?? (isLost ? addPlaceholder(work, table, String(value)) : undefined);
}

/** A row of a wrongly chosen table has become something else, whose id means another record in this field's list. */
function fits(field: string, entity: ImportEntity | undefined, { key }: Reference): boolean {
  if (field === "partyId") return key === ENTITY_KEYS.customer || key === ENTITY_KEYS.supplier;
  return !entity || key === ENTITY_KEYS[entity];
}

function withPlaceholderMark({ lists }: ImportWork, line: Fields, issue: (reason: string) => void): Fields {
  const variant = lists.find(ENTITY_KEYS.variant, line.variantId);
  if (!(variant?.legacy as StoredRecord | undefined)?.placeholder) return line;
  issue("Historical lines use a missing-product placeholder");
  return { ...line, legacy: { ...(line.legacy as StoredRecord), placeholderProduct: true } };
}
