/*
 * Provides the option lists of the shop, such as units, sizes and colours, together with the
 * operations that change them. A load reads every list from the store and fills those never stored
 * with the defaults of the business type. Changes do not touch the loaded value: they go through
 * one event that hands the current lists to a function and takes back the lists to replace. They
 * are refused until a load has succeeded, and the same defaults serve both loading and changing,
 * so a first addition keeps the choices that were on the screen.
 */
import { type ReactNode, useMemo, useState } from "react";
import {
  type BusinessType,
  businessAttributeDefaults,
  type ColorOption,
} from "../../../shared/catalogue/businessTypes";
import { changeOptionLists, OPTION_KEYS, type OptionLists } from "../../../shared/events/optionLists";
import { Refusal } from "../../../shared/refusal";
import { type Source, useLoaded } from "../../core/providers/useLoaded";
import { useBusinessType } from "../../core/settings/businessType";
import { type NextValue, resolved } from "../../core/store/nextValue";
import { performEvent } from "../../core/store/performEvent";
import { readStoredAsync } from "../../core/store/storeClient";
import { AttributesContext, type OptionOperations } from "./attributes";
import { loadFailure } from "./loadFailure";

/** The choices of the shop's business type. With another type all that stands inside begins anew. */
export function AttributesProvider({ children }: { children: ReactNode }) {
  const type = useBusinessType();
  // The key is what makes a new type take effect: `ListsOfType` builds its source only once, on
  // its first draw, and would otherwise keep the old defaults. The children lose their state with
  // it.
  return (
    <ListsOfType key={type.id} type={type}>
      {children}
    </ListsOfType>
  );
}

function ListsOfType({ type, children }: { type: BusinessType; children: ReactNode }) {
  const [source] = useState(() => optionLists(type));
  const { value, loading, ready, error, reload } = useLoaded(source);
  const attributes = useMemo(() => {
    // The load's error is the better reason when there is one; without it, the lists are still on
    // their way.
    const checkReady = () => {
      if (!ready) throw new Refusal(error || "Product options are still loading. Try again shortly.");
    };
    return { ...value, loading, error, reload, ...optionOperations(source.initial, checkReady) };
  }, [source, value, loading, ready, error, reload]);
  return <AttributesContext value={attributes}>{children}</AttributesContext>;
}

function optionLists(type: BusinessType): Source<OptionLists> {
  const defaults = businessAttributeDefaults(type.id);
  // Units are never empty by default: a business type without any gets `Piece`.
  const initial: OptionLists = {
    departments: defaults.departments as string[],
    units: defaults.units.length > 0 ? (defaults.units as string[]) : ["Piece"],
    categories: defaults.categories as string[],
    brands: [],
    sizes: defaults.sizes as string[],
    colors: defaults.colors as ColorOption[],
  };
  return {
    keys: Object.values(OPTION_KEYS),
    initial,
    async load() {
      const lists = Object.entries(OPTION_KEYS).map(async ([name, key]) => {
        // Only a missing value takes the default. A list stored as empty stays empty, so choices
        // that were all removed do not return.
        const options = (await readStoredAsync(key))?.value ?? initial[name as keyof OptionLists];
        if (!Array.isArray(options)) throw new Refusal(`Stored ${name} options are not a list.`);
        return [name, options];
      });
      // One unreadable list fails the whole load, so no mixture of good and missing lists gets
      // through.
      return Object.fromEntries(await Promise.all(lists));
    },
    failed: (cause) => `Product options could not be loaded: ${loadFailure(cause)}`,
  };
}

/**
 * Colours are objects with a name and a hex, so the helpers for plain names can't take them.
 */
type NameList = Exclude<keyof OptionLists, "colors">;

const isNamed = (name: string) => (other: string) => other.toLowerCase() === name.toLowerCase();

/** How the option lists are changed. A list that was never stored starts from its default. */
function optionOperations(defaults: OptionLists, checkReady: () => void): OptionOperations {
  // Being async, it turns a refusal of `checkReady` into a rejected promise, which callers can
  // catch like any failure of the event.
  async function change(next: (lists: OptionLists) => Partial<OptionLists>): Promise<void> {
    checkReady();
    await performEvent(changeOptionLists, { defaults, next });
  }
  // The current names come from the lists the event passes in, not from the screen, so changes
  // made at the same time don't overwrite each other.
  const changeNames = (list: NameList, next: NextValue<readonly string[]>) =>
    change((lists) => ({ [list]: resolved(next, lists[list]) }));
  const changeColors = (next: NextValue<readonly ColorOption[]>) =>
    change(({ colors }) => ({ colors: resolved(next, colors) }));

  const replace = (list: NameList) => (next: NextValue<readonly string[]>) => changeNames(list, next);
  // When the name is there in any letter case, the same array is handed back, and the spelling
  // already stored wins.
  const add = (list: NameList) => (name: string) =>
    changeNames(list, (names) => (names.some(isNamed(name)) ? names : [...names, name]));

  return {
    replaceDepartments: replace("departments"),
    replaceUnits: replace("units"),
    replaceCategories: replace("categories"),
    replaceBrands: replace("brands"),
    replaceSizes: replace("sizes"),
    replaceColors: changeColors,
    replaceLists: (next) => change((lists) => resolved(next, lists)),
    addDepartment: add("departments"),
    addUnit: add("units"),
    addCategory: add("categories"),
    addBrand: add("brands"),
    addSize: add("sizes"),
    // Only names are compared: adding `Red` with `#000000` to a list that has `red` with `#ff0000`
    // leaves the old colour and its hex.
    addColor: (color) =>
      changeColors((colors) =>
        colors.map(({ name }) => name).some(isNamed(color.name)) ? colors : [...colors, color],
      ),
    // Unlike adding, this minds the letter case: `men` does not remove `Men`.
    removeDepartment: (name) => changeNames("departments", (names) => names.filter((other) => other !== name)),
  };
}
