import { BUSINESS_TYPES, getBusinessType } from "./businessTypes";
import type { AttributeList, AttributeOption } from "./types";

/** The option lists of the product form. Each is stored under "pos_" and its name. */
export const ATTRIBUTE_LISTS: readonly AttributeList[] = [
  "departments",
  "categories",
  "brands",
  "sizes",
  "colors",
  "units",
];

/** Each business type's option lists as the shop last used them. */
export const PROFILE_KEY = "pos_attribute_profiles";

export const attributeListKey = (list: AttributeList): string => `pos_${list}`;

/** The option lists that a new shop of this type starts with. */
export function businessAttributeDefaults(id: string | null | undefined): Record<AttributeList, AttributeOption[]> {
  const { defaults } = getBusinessType(id);
  const lists = ATTRIBUTE_LISTS.map((list) => [list, [...(defaults[list] ?? [])]]);
  return Object.fromEntries(lists) as Record<AttributeList, AttributeOption[]>;
}

export function optionName(option: unknown): string {
  if (typeof option === "string") return option;
  return String((option as { name?: unknown } | null)?.name ?? "");
}

const defaultNames = (id: string, list: AttributeList) =>
  (getBusinessType(id).defaults[list] ?? []).map((option) => optionName(option));

/**
 * A shop's option list without the defaults of other business types, which older versions mixed in.
 * What a product uses stays, except departments.
 */
export function cleanLegacyAttributeList(
  typeId: string,
  list: AttributeList,
  values: readonly AttributeOption[],
  usedNames: ReadonlySet<string>,
): AttributeOption[] {
  const type = getBusinessType(typeId);
  const own = new Set(defaultNames(type.id, list));
  const foreign = new Set(BUSINESS_TYPES.flatMap(({ id }) => defaultNames(id, list)).filter((name) => !own.has(name)));
  const stays = (name: string) => !foreign.has(name) || (list !== "departments" && usedNames.has(name));
  const kept = values.filter((option) => stays(optionName(option)));
  if (kept.length === values.length) return [...values];
  return [...businessAttributeDefaults(type.id)[list], ...kept.filter((option) => !own.has(optionName(option)))];
}
