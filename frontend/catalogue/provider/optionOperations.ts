/*
 * Every edit of an option list ends as one event, described by a function from the current lists
 * to the ones that change. Replacing and adding are built once per list name, while colours go
 * their own way because they are objects, compared by their names. All of them pass through
 * `change`, so nothing is sent before `checkReady` has agreed.
 */
import type { ColorOption } from "../../../shared/catalogue/businessTypes";
import { changeOptionLists, type OptionLists } from "../../../shared/events/optionLists";
import { type NextValue, resolved } from "../../core/store/nextValue";
import { performEvent } from "../../core/store/performEvent";
import type { OptionOperations } from "./attributes";

type NameList = Exclude<keyof OptionLists, "colors">;

const isNamed = (name: string) => (other: string) => other.toLowerCase() === name.toLowerCase();

/** How the option lists are changed. A list that was never stored starts from its default. */
export function optionOperations(defaults: OptionLists, checkReady: () => void): OptionOperations {
  // `next` is handed on uncalled, so an edit builds on the lists it is given then, not on those a
  // screen last showed.
  async function change(next: (lists: OptionLists) => Partial<OptionLists>): Promise<void> {
    checkReady();
    await performEvent(changeOptionLists, { defaults, next });
  }
  const changeNames = (list: NameList, next: NextValue<readonly string[]>) =>
    change((lists) => ({ [list]: resolved(next, lists[list]) }));
  const changeColors = (next: NextValue<readonly ColorOption[]>) =>
    change(({ colors }) => ({ colors: resolved(next, colors) }));

  const replace = (list: NameList) => (next: NextValue<readonly string[]>) => changeNames(list, next);
  // Case doesn't count: where "Kg" is listed, adding "kg" gives back the same list.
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
    addColor: (color) =>
      changeColors((colors) =>
        colors.map(({ name }) => name).some(isNamed(color.name)) ? colors : [...colors, color],
      ),
    // Unlike adding, this compares exactly: "kg" leaves "Kg" in the list.
    removeDepartment: (name) => changeNames("departments", (names) => names.filter((other) => other !== name)),
  };
}
