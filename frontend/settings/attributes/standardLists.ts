import { type BusinessType, optionName } from "../../../shared/catalogue/businessTypes";
import type { OptionLists } from "../../../shared/events/optionLists";
import type { Option } from "./optionEdits";

/** The lists that come with a business type; units are part of the product form. */
const STANDARD = ["departments", "categories", "sizes", "colors"] as const;
type StandardList = (typeof STANDARD)[number];

const without = <Entry extends Option>(options: readonly Entry[], others: readonly Entry[]): Entry[] => {
  const known = new Set(others.map(optionName));
  return options.filter((option) => !known.has(optionName(option)));
};

/** How many of the type's standard options the shop lacks, as people say it; empty when it has them all. */
export function missingOptions({ defaults }: BusinessType, lists: OptionLists): string {
  return STANDARD.map((list) => ({ list, count: without<Option>(defaults[list] ?? [], lists[list]).length }))
    .filter(({ count }) => count > 0)
    .map(({ list, count }) => `${count} ${list}`)
    .join(", ");
}

/** The shop's lists with the standard options. Sizes stand in their standard order, since tables are laid out by it. */
export function withStandardOptions(
  { defaults }: BusinessType,
  lists: OptionLists,
): Partial<Pick<OptionLists, StandardList>> {
  const { departments = [], categories = [], sizes = [], colors = [] } = defaults;
  return {
    departments: [...lists.departments, ...without(departments, lists.departments)],
    categories: [...lists.categories, ...without(categories, lists.categories)],
    colors: [...lists.colors, ...without(colors, lists.colors)],
    ...(sizes.length > 0 && { sizes: [...sizes, ...without(lists.sizes, sizes)] }),
  };
}
