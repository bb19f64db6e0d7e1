import { LABELS, ORDER } from "../../../shared/import/entityWords";
import type { ImportEntity } from "../../../shared/import/importProtocol";
import type { ListKey } from "../../../shared/records/stored";

/** The list that an entity's rows land in. */
export const ENTITY_KEYS = {
  category: "pos_categories",
  supplier: "pos_suppliers",
  customer: "pos_customers",
  product: "pos_products",
  variant: "pos_variants",
  price: "pos_variants",
  stock: "pos_variants",
  sale: "pos_completed_orders",
  saleLine: "pos_completed_orders",
  purchase: "pos_stock_entries",
  ledger: "pos_ledger_txns",
  cashTxn: "pos_cash_txns",
  stockMove: "pos_stock_moves",
  employee: "pos_employees",
  user: "users_list",
  activity: "pos_activity_log",
} as const satisfies Record<ImportEntity, ListKey>;

export type ImportKey = (typeof ENTITY_KEYS)[ImportEntity];
export const IMPORT_KEYS: readonly ImportKey[] = [...new Set(Object.values(ENTITY_KEYS))];

/** Its rows become no records of their own: they complete one that another row has become. */
const COMPLETED: Partial<Record<ImportEntity, { entity: ImportEntity; field: string }>> = {
  price: { entity: "variant", field: "variantId" },
  stock: { entity: "variant", field: "variantId" },
  saleLine: { entity: "sale", field: "saleId" },
};
export const completedBy = (entity: ImportEntity) => COMPLETED[entity];

export const importOrder = (entity: ImportEntity): number => ORDER.indexOf(entity);

/** In a sentence, the balances stand without their owners. */
export const entityName = (entity: ImportEntity): string => (entity === "ledger" ? "Balances" : LABELS[entity]);

const FIELD_ENTITIES = new Map<string, ImportEntity>([
  ["productId", "product"],
  ["variantId", "variant"],
  ["saleId", "sale"],
  ["category", "category"],
  ["supplierId", "supplier"],
  ["customerId", "customer"],
]);
/** What a field refers to, as far as its name tells it. */
export const fieldEntity = (field: string): ImportEntity | undefined => FIELD_ENTITIES.get(field);
