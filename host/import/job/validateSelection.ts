/*
 * Checks a chosen set of mappings and throws a Refusal at the first problem, so the order of the
 * checks decides which message the user reads. What each mapping refers to comes first, then
 * duplicate ids, then, under replace, the lists that would be left behind, and last parents and
 * sale lines, mapping by mapping. Nothing is returned or changed: coming back at all means that
 * the selection passed.
 */
import { openReferences } from "../../../shared/import/entityWords";
import type { ImportCommandOf, ImportEntity } from "../../../shared/import/importProtocol";
import { Refusal } from "../../../shared/refusal";
import type { ImportSource } from "../sources/importSource";
import { completedBy, ENTITY_KEYS, entityName, type ImportKey } from "./entities";
import { type ImportProfile, mappingId, selectedMappings, type TableMapping } from "./importProfile";
import { isLineOf, mappingNeeds } from "./mappingNeeds";

export type ImportMode = ImportCommandOf<"commit">["mode"];

/** What the checks ask of the shop. */
export interface ShopSoFar {
  /** Whether an earlier import has brought anything whose external id begins like this. */
  hasImported(beginning: string): boolean;
  holdsRecords(key: ImportKey): boolean;
}

/** The lists whose records name records of the list on the left. */
const DEPENDENT_KEYS: Partial<Record<ImportKey, readonly ImportKey[]>> = {
  pos_categories: ["pos_products"],
  pos_suppliers: ["pos_products", "pos_stock_entries", "pos_ledger_txns"],
  pos_customers: ["pos_completed_orders", "pos_ledger_txns"],
  pos_products: ["pos_variants"],
  pos_variants: ["pos_completed_orders", "pos_stock_moves"],
};

const KEY_NAMES: Partial<Record<ImportKey, string>> = {
  pos_categories: "categories",
  pos_suppliers: "suppliers",
  pos_customers: "customers",
  pos_products: "products",
  pos_variants: "variants",
  pos_stock_entries: "purchases",
  pos_ledger_txns: "ledger",
  pos_completed_orders: "sales",
  pos_stock_moves: "stock movements",
};

/** Refuses a selection that would leave records without what they refer to. */
export function validateSelection(
  profile: ImportProfile,
  selected: readonly string[],
  mode: ImportMode,
  shop: ShopSoFar,
  source: ImportSource,
): void {
  // The checks below look mappings up with includes, which compares objects, so this list must
  // hold the profile's own mappings and not copies.
  const mappings = selectedMappings(profile, selected);
  for (const mapping of mappings) {
    // The generic profile starts without mappings from which needs could be worked out, so there
    // each mapping must itself say where its references lead.
    if (profile.id === "generic") checkReferences(mapping);
    else checkNeeds(profile, mapping, mappings, shop, source);
  }
  // Equal ids fall together in the set: three mappings with two ids give 2 against 3.
  if (new Set(mappings.map(mappingId)).size !== mappings.length) {
    throw new Refusal("Use a unique ID for each table mapping");
  }
  if (mode === "replace") checkReplaced(mappings, shop);
  for (const mapping of mappings) {
    if (mode === "replace") checkParent(mapping.targetEntity, mappings);
    // Searches the whole profile, not just the selection. It holds under merge too, and lines
    // imported earlier don't make up for unselected ones.
    if (profile.mappings.some((other) => isLineOf(profile, mapping, other) && !mappings.includes(other))) {
      throw new Refusal(`Select matching sale lines with ${mapping.sourceTable}`);
    }
  }
}

function checkReferences(mapping: TableMapping): void {
  const [field] = openReferences(mapping);
  if (!field) return;
  const { sourceTable, targetEntity, required = [] } = mapping;
  // A required field cannot be left empty, so that way out is offered only for the others.
  const wayOut = required.includes(field) ? "" : `, or "Leave empty" under "${field}"`;
  throw new Refusal(
    `In the table mapping of ${sourceTable} (${targetEntity}), choose the table that ${field} refers to${wayOut}.`,
  );
}

function checkNeeds(
  profile: ImportProfile,
  mapping: TableMapping,
  mappings: readonly TableMapping[],
  shop: ShopSoFar,
  source: ImportSource,
): void {
  const needs = mappingNeeds(profile, mapping, source);
  // A need is met by a mapping selected now or by records from an earlier import, whose external
  // ids begin like "candela:tblSales:". The closing colon keeps tblSalesLineItems from standing in
  // for tblSales.
  const missing = profile.mappings.find(
    (other) =>
      needs.includes(mappingId(other)) &&
      !mappings.includes(other) &&
      !shop.hasImported(`${profile.id}:${other.sourceTable}:`),
  );
  if (!missing) return;
  const [needed, chosen] = [missing, mapping].map(({ targetEntity }) => entityName(targetEntity));
  throw new Refusal(`Also select ${needed}: ${chosen} cannot be imported without them.`);
}

function checkReplaced(mappings: readonly TableMapping[], shop: ShopSoFar): void {
  const written = new Set<ImportKey>(mappings.map(({ targetEntity }) => ENTITY_KEYS[targetEntity]));
  for (const key of written) {
    // Replacing pos_products is refused while pos_variants holds records and is not written as
    // well; with no variants stored it passes. Lists that nothing depends on have no entry and
    // pass too.
    const left = DEPENDENT_KEYS[key]?.find((dependent) => !written.has(dependent) && shop.holdsRecords(dependent));
    if (!left) continue;
    throw new Refusal(
      `Replacing ${KEY_NAMES[key]} also requires ${KEY_NAMES[left]} to preserve references. Select its mapping or use Merge.`,
    );
  }
}

function checkParent(entity: ImportEntity, mappings: readonly TableMapping[]): void {
  // saleLine, for one, completes sale. Unlike in checkNeeds, a parent imported earlier is not
  // enough here: it must be in this selection.
  const parent = completedBy(entity)?.entity;
  if (!parent || mappings.some(({ targetEntity }) => targetEntity === parent)) return;
  throw new Refusal(`Replacing ${entity} requires its ${parent} mapping. Select it or use Merge.`);
}
