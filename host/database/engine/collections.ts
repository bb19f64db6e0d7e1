import type { StoredRecord } from "../../../shared/records/common";
import { type Entity, lists, recordTables } from "../families";
import type { ListRule } from "../families/family";
import type { Columns } from "./columns";

export type { Entity } from "../families";
export { rowId } from "./columns";

/** What the store knows of a list. One that isn't here is kept as one value, and its changes are not recorded. */
export const listRules: ReadonlyMap<string, ListRule<Entity>> = new Map(Object.entries(lists));

/** The storage keys whose records are table rows; every other key is one row of `settings`. */
export const collections: ReadonlyMap<string, Entity> = new Map(
  [...listRules].flatMap(([key, { table }]) => (table ? [[key, table]] : [])),
);

export const tables = Object.fromEntries(
  Object.entries(recordTables).map(([entity, { name }]) => [entity, name]),
) as Readonly<Record<Entity, string>>;

/** The fields of a record that stand in columns of their own. */
export function fields(entity: Entity, record: unknown, key: string): Columns {
  return recordTables[entity].columns(typeof record === "string" ? { name: record } : (record as StoredRecord), key);
}
