import type { ProductHeader } from "../../records/product";
import { Refusal } from "../../refusal";
import { businessAttributeDefaults } from "../businessTypes";

const LISTS = [
  { key: "pos_categories", list: "categories", field: "category" },
  { key: "pos_brands", list: "brands", field: "brand" },
] as const;

type StoredLists = Partial<Record<(typeof LISTS)[number]["key"], readonly string[]>>;

/** The shop's categories and brands with those that these products bring; only lists that have to be written. */
export function grownOptionLists(
  products: readonly ProductHeader[],
  stored: StoredLists,
  businessTypeId: string | null,
): StoredLists {
  const grown: StoredLists = {};
  for (const { key, list, field } of LISTS) {
    const names: readonly unknown[] = stored[key] ?? businessAttributeDefaults(businessTypeId)[list];
    if (!isTexts(names)) throw new Refusal(`Invalid ${key}. No products were imported.`);
    const known = new Set(names.map((name) => name.toLowerCase()));
    const added: string[] = [];
    for (const { [field]: name } of products) {
      if (!name || known.has(name.toLowerCase())) continue;
      known.add(name.toLowerCase());
      added.push(name);
    }
    if (!stored[key] || added.length > 0) grown[key] = [...names, ...added];
  }
  return grown;
}

const isTexts = (names: unknown): names is readonly string[] =>
  Array.isArray(names) && names.every((name) => typeof name === "string");
