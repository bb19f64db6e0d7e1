/*
 * Fills the gap when a sale names a code without goods: a product and a variant are added to the
 * lists and registered under external ids made from the table, the code and the entity. The caller
 * gets the variant's reference.
 */
import type { ImportEntity } from "../../../../shared/import/importProtocol";
import { ENTITY_KEYS } from "../entities";
import type { Fields } from "../importProfile";
import type { Reference } from "./importRegistry";
import type { ImportWork } from "./importWork";
import { normalize } from "./normalize";

/** Makes an inactive product for goods that old sales name and the old program has lost. */
export function addPlaceholder(work: ImportWork, table: string, code: string): Reference {
  // A product already registered for this code is used again. The variant is added without such a
  // look, so call this only for a code that has none.
  const known = work.registry.record(work.externalId(table, code, "product"));
  const product = known ?? add(work, table, code, "product", { name: `Unknown item ${code}` });
  const variant = add(work, table, code, "variant", { productId: product.id, sku: code, barcode: code });
  work.tally.placeholders += 1;
  work.tally.issue(table, "Missing legacy products: inactive placeholders created");
  return variant;
}

function add(work: ImportWork, table: string, code: string, entity: ImportEntity, fields: Fields): Reference {
  const { lists, registry, options } = work;
  const key = ENTITY_KEYS[entity];
  const externalId = work.externalId(table, code, entity);
  const reference = { key, id: lists.newId(key) };
  const now = new Date(options.clock()).toISOString();
  const record = {
    ...fields,
    id: reference.id,
    externalId,
    shopId: options.shopId,
    status: "Inactive",
    createdAt: now,
    updatedAt: now,
    legacy: { sourceTable: table, placeholder: true, columns: { FCODE: code } },
  };
  // The product is in the list before its variant is normalized, so `lists.find` can reach it.
  lists.add(key, normalize(entity, record, lists.find));
  registry.addRecord(externalId, reference);
  return reference;
}
