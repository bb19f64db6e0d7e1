import { collections, type Entity, rowId, tables } from "../../database/engine/collections";
import { isRecord } from "../../database/engine/jsonValues";
import { statementCache } from "../../database/engine/statements";
import type { OpenedShop } from "../../database/engine/types";
import type { ImportKey } from "./entities";
import type { ImportedRecord } from "./importProfile";

/** Lists whose records have numbers as ids. The screens count on from the highest one. */
const NUMBERED: ReadonlySet<ImportKey> = new Set([
  "pos_categories",
  "pos_suppliers",
  "pos_customers",
  "pos_products",
  "pos_variants",
]);
export const isNumbered = (key: ImportKey): boolean => NUMBERED.has(key);

export const entityOf = (key: ImportKey): Entity => collections.get(key) as Entity;

/** What an import asks of the records that the shop has already, without reading whole lists. */
export function storedShop(database: OpenedShop) {
  const column = statementCache(database.importConnection, (statement) => statement.pluck());
  const tableOf = (key: ImportKey) => tables[entityOf(key)];

  return {
    database,

    holdsRecords: (key: ImportKey): boolean =>
      column(`SELECT 1 FROM ${tableOf(key)} WHERE source_key = ? LIMIT 1`).get(key) !== undefined,

    has: (key: ImportKey, id: unknown): boolean =>
      column(`SELECT 1 FROM ${tableOf(key)} WHERE id = ?`).get(rowId(key, id)) !== undefined,

    find(key: ImportKey, id: unknown): ImportedRecord | undefined {
      const [record] = database.rows(key, [String(id)]) as unknown[];
      return isRecord(record) ? (record as ImportedRecord) : undefined;
    },

    /** The highest id that is a whole number; others, such as invoice numbers, don't count. */
    highestId(key: ImportKey): number {
      const id = `substr(id, ${key.length + 2})`;
      const highest = column(
        `SELECT max(CAST(${id} AS INTEGER)) FROM ${tableOf(key)}
         WHERE source_key = ? AND ${id} NOT GLOB '*[^0-9]*' AND length(${id}) < 16`,
      ).get(key);
      return Number(highest ?? 0);
    },

    /** The codes by which the scanner finds the shop's variants. */
    variantCodes: () =>
      database.importConnection
        .prepare(
          "SELECT sku, barcode FROM variants WHERE source_key = 'pos_variants' AND payload ->> '$.deletedAt' IS NULL",
        )
        .iterate() as IterableIterator<{ sku: string; barcode: string | null }>,

    /** The records that imports have brought. What else has an external id names an event of the shop's own day. */
    importedRecords(key: ImportKey): { id: string | number; externalId: string }[] {
      const found = database.importConnection
        .prepare(
          `SELECT substr(id, ${key.length + 2}) AS id, external_id AS externalId FROM ${tableOf(key)}
           WHERE source_key = ? AND (external_id GLOB 'candela:*' OR external_id GLOB 'foxpro:*' OR external_id GLOB 'generic:*')`,
        )
        .all(key) as { id: string; externalId: string }[];
      return isNumbered(key) ? found.map((record) => ({ ...record, id: Number(record.id) })) : found;
    },
  };
}

export type StoredShop = ReturnType<typeof storedShop>;
