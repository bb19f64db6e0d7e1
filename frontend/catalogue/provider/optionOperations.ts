import type { ColorOption } from "../../../shared/catalogue/businessTypes";
import { changeStored } from "../../core/store/changeStored";
import { type NextValue, resolved } from "../../core/store/nextValue";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import type { OptionLists, OptionOperations } from "./attributes";

export const OPTION_KEYS = {
  departments: "pos_departments",
  units: "pos_units",
  categories: "pos_categories",
  brands: "pos_brands",
  sizes: "pos_sizes",
  colors: "pos_colors",
} as const satisfies Record<keyof OptionLists, string>;

type NameList = Exclude<keyof OptionLists, "colors">;

const isNamed = (name: string) => (other: string) => other.toLowerCase() === name.toLowerCase();

/** How the option lists are changed. A list that was never stored starts from its default. */
export function optionOperations(defaults: OptionLists, checkReady: () => void): OptionOperations {
  async function changeNames(list: NameList, next: NextValue<readonly string[]>): Promise<void> {
    checkReady();
    await changeStored(OPTION_KEYS[list], defaults[list], (names) => resolved(next, names));
  }
  async function changeColors(next: NextValue<readonly ColorOption[]>): Promise<void> {
    checkReady();
    await changeStored(OPTION_KEYS.colors, defaults.colors, (colors) => resolved(next, colors));
  }

  const replace = (list: NameList) => (next: NextValue<readonly string[]>) => changeNames(list, next);
  const add = (list: NameList) => (name: string) =>
    changeNames(list, (names) => (names.some(isNamed(name)) ? names : [...names, name]));
  const remove = (list: NameList) => (name: string) =>
    changeNames(list, (names) => names.filter((other) => other !== name));
  const rename = (list: NameList) => (old: string, next: string) =>
    changeNames(list, (names) => names.map((name) => (name === old ? next : name)));

  return {
    replaceDepartments: replace("departments"),
    replaceUnits: replace("units"),
    replaceCategories: replace("categories"),
    replaceBrands: replace("brands"),
    replaceSizes: replace("sizes"),
    replaceColors: changeColors,
    async replaceLists(next) {
      checkReady();
      await withSerializedDataWrite(OPTION_KEYS, (stored) => {
        const given = Object.entries(stored).filter(([, options]) => options !== undefined);
        const lists = resolved(next, { ...defaults, ...Object.fromEntries(given) });
        const sets = {
          pos_departments: lists.departments,
          pos_units: lists.units,
          pos_categories: lists.categories,
          pos_brands: lists.brands,
          pos_sizes: lists.sizes,
          pos_colors: lists.colors,
        };
        return { sets };
      });
    },
    addDepartment: add("departments"),
    addCategory: add("categories"),
    addBrand: add("brands"),
    addSize: add("sizes"),
    addColor: (color) =>
      changeColors((colors) =>
        colors.map(({ name }) => name).some(isNamed(color.name)) ? colors : [...colors, color],
      ),
    removeDepartment: remove("departments"),
    removeCategory: remove("categories"),
    removeBrand: remove("brands"),
    removeSize: remove("sizes"),
    removeColor: (name) => changeColors((colors) => colors.filter((color) => color.name !== name)),
    renameDepartment: rename("departments"),
    updateCategory: rename("categories"),
  };
}
