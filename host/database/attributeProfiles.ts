/*
 * Keeps a profile of option lists per business type beside the lists in use. A write to a list is
 * copied into the profile of the current type; a change of type stores the old lists and brings
 * back those of the new type, or its defaults. Stores and backups from before the profiles are
 * cleaned by initialize and cleanLegacyOptions, which both spare the options that products and
 * variants still use. Writes go through core.writeRaw, since core.write would lead back here.
 */
import {
  ATTRIBUTE_LISTS,
  type AttributeList,
  type AttributeOption,
  attributeListKey,
  businessAttributeDefaults,
  cleanLegacyAttributeList,
  getBusinessType,
  PROFILE_KEY,
} from "../../shared/catalogue/businessTypes";
import type { StoredRecord } from "../../shared/records/common";
import type { ValueKey } from "../../shared/records/stored";
import type { AttributeProfiles, RepositoryCore, WriteOptions } from "./engine/core";
import { isRecord, parseOrNull, recordsOf } from "./engine/jsonValues";
import type { Entries } from "./engine/plainTypes";

type Lists = Record<AttributeList, AttributeOption[]>;
type Read = (key: string) => string | null | undefined;

const TYPE_KEY: ValueKey = "biz_type";
const LIST_KEYS = new Set(ATTRIBUTE_LISTS.map(attributeListKey));

/** The option lists that a shop keeps for each business type, so that changing the type and back loses none. */
export function createAttributeProfiles(core: RepositoryCore): AttributeProfiles {
  const currentType = () => getBusinessType(core.get(TYPE_KEY)).id;
  const hasLists = () => [...LIST_KEYS].some((key) => core.hasKey(key));
  const profiles = (): Record<string, Partial<Lists>> => {
    const stored = parseOrNull(core.get(PROFILE_KEY));
    return isRecord(stored) ? (stored as Record<string, Partial<Lists>>) : {};
  };

  function currentLists(type: string): Lists {
    // Filled in place below, so it relies on getting an object of its own from each call.
    const lists = businessAttributeDefaults(type);
    for (const list of ATTRIBUTE_LISTS) {
      const stored = parseOrNull(core.get(attributeListKey(list)));
      // An empty stored list is a choice and stays empty; a missing or unreadable one leaves the
      // defaults.
      if (Array.isArray(stored)) lists[list] = stored;
    }
    return lists;
  }

  function writeLists(lists: Lists, options?: WriteOptions): void {
    for (const list of ATTRIBUTE_LISTS) {
      core.writeRaw(attributeListKey(list), JSON.stringify(lists[list]), options);
    }
  }

  function changeType(text: string, options?: WriteOptions): void {
    const before = currentType();
    const after = getBusinessType(text).id;
    // Has to be read before anything is written: the next two writes replace the type and the
    // lists that it is taken from.
    const kept = { ...profiles(), [before]: currentLists(before) };
    core.writeRaw(TYPE_KEY, text, options);
    // Defaults come first, so a type used for the first time, or a profile that lacks a list, is
    // still complete.
    writeLists({ ...businessAttributeDefaults(after), ...kept[after] }, options);
    core.writeRaw(PROFILE_KEY, JSON.stringify(kept), options);
  }

  return {
    handles: (key) => key === TYPE_KEY || LIST_KEYS.has(key),

    write(key, text, options) {
      // Compares the resolved ids, so another text that resolves to the same type doesn't swap the
      // lists.
      const changesType = key === TYPE_KEY && getBusinessType(text).id !== currentType();
      // With no list stored there is nothing to keep, and just the type is written.
      if (changesType && hasLists()) return changeType(text, options);
      core.writeRaw(key, text, options);
      if (key === TYPE_KEY) return;
      const type = currentType();
      // Read after the write above, so the profile already has the new list.
      core.writeRaw(PROFILE_KEY, JSON.stringify({ ...profiles(), [type]: currentLists(type) }), options);
    },

    initialize() {
      // The profile written at the end makes this run once; a store without lists gets none and is
      // looked at again next time.
      if (core.hasKey(PROFILE_KEY) || !hasLists()) return;
      const type = currentType();
      const lists = currentLists(type);
      const used = usedNames((key) => core.get(key));
      for (const list of ATTRIBUTE_LISTS) {
        const key = attributeListKey(list);
        // A list that was not stored is not created, but its defaults still enter the profile.
        if (!core.hasKey(key)) continue;
        lists[list] = cleanLegacyAttributeList(type, list, lists[list], used[list]);
        // Kept out of the activity log, as no user made this change.
        core.writeRaw(key, JSON.stringify(lists[list]), { auditRows: false });
      }
      core.writeRaw(PROFILE_KEY, JSON.stringify({ [type]: lists }), { auditRows: false });
    },
  };
}

/** The option lists of an old backup or store without the defaults of other business types; one with profiles needs no cleaning. */
export function cleanLegacyOptions(values: Entries, stored: Read): Entries {
  if (PROFILE_KEY in values) return values;
  // A backup may hold just some of the keys; the type and the products it lacks are read from the
  // store.
  const read: Read = (key) => values[key] ?? stored(key);
  const type = getBusinessType(read(TYPE_KEY)).id;
  const used = usedNames(read);
  const cleaned = { ...values };
  for (const list of ATTRIBUTE_LISTS) {
    const options = parseOrNull(values[attributeListKey(list)]);
    // Lists that the values don't hold are skipped, not added.
    if (!Array.isArray(options)) continue;
    cleaned[attributeListKey(list)] = JSON.stringify(cleanLegacyAttributeList(type, list, options, used[list]));
  }
  return cleaned;
}

/** What the shop's products name of each option list. A department in use is no reason to keep it. */
function usedNames(read: Read): Record<AttributeList, ReadonlySet<string>> {
  const products = recordsOf(parseOrNull(read("pos_products")));
  const variants = recordsOf(parseOrNull(read("pos_variants")));
  const names = (records: StoredRecord[], field: string) =>
    new Set(records.map((record) => record[field]).filter((name): name is string => typeof name === "string"));
  // Sizes and colors are read from the attributes of variants, units from those of products.
  const attributes = (records: StoredRecord[]) => records.map((record) => record.attributes).filter(isRecord);
  return {
    departments: new Set(),
    categories: names(products, "category"),
    brands: names(products, "brand"),
    sizes: names(attributes(variants), "size"),
    colors: names(attributes(variants), "color"),
    units: names(attributes(products), "unit"),
  };
}
