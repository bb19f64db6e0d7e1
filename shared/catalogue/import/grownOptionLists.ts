import type { ProductHeader } from "../../records/product";
import { Refusal } from "../../refusal";
import { businessAttributeDefaults } from "../businessTypes";
import type { RowFields } from "./productFields";

const LISTS = [
  { key: "pos_categories", list: "categories", field: "category" },
  { key: "pos_brands", list: "brands", field: "brand" },
] as const;

type GrownLists = Partial<Record<(typeof LISTS)[number]["key"], readonly string[]>>;

/** The shop's own names; a list that was never stored is its business type's. */
export type StoredNames = Partial<Record<(typeof LISTS)[number]["list"], readonly string[]>>;

/** The shop's categories and brands with those that these products bring; only lists that have to be written. */
export function grownOptionLists(
  products: readonly ProductHeader[],
  stored: StoredNames,
  businessTypeId: string | null,
): GrownLists {
  const grown: GrownLists = {};
  for (const { key, list, field } of LISTS) {
    const names = namesOf(list, stored, businessTypeId);
    const known = new Set(names.map((name) => name.toLowerCase()));
    const added: string[] = [];
    for (const { [field]: name } of products) {
      if (!name || known.has(name.toLowerCase())) continue;
      known.add(name.toLowerCase());
      added.push(name);
    }
    if (!stored[list] || added.length > 0) grown[key] = [...names, ...added];
  }
  return grown;
}

/**
 * Writes the category and the brand of a row as the shop does, and a new one as the first row does: to the screens,
 * "shirts" are something else than "Shirts".
 */
export function shopSpelling(stored: StoredNames, businessTypeId: string | null): (fields: RowFields) => RowFields {
  const lists = LISTS.map(({ list, field }) => {
    const names = namesOf(list, stored, businessTypeId);
    return { field, spelled: new Map(names.map((name) => [name.toLowerCase(), name])) };
  });
  return (fields) => {
    const result = { ...fields };
    for (const { field, spelled } of lists) {
      const name = fields[field];
      if (!name) continue;
      result[field] = spelled.get(name.toLowerCase()) ?? name;
      spelled.set(name.toLowerCase(), result[field]);
    }
    return result;
  };
}

function namesOf(
  list: (typeof LISTS)[number]["list"],
  stored: StoredNames,
  businessTypeId: string | null,
): readonly string[] {
  const names: readonly unknown[] = stored[list] ?? businessAttributeDefaults(businessTypeId)[list];
  if (!isTexts(names)) throw new Refusal(`Invalid pos_${list}. No products were imported.`);
  return names;
}

const isTexts = (names: unknown): names is readonly string[] =>
  Array.isArray(names) && names.every((name) => typeof name === "string");
