import type { ColorOption } from "../catalogue/businessTypes";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";
import type { WholeValues } from "./writes";

type Names = readonly string[];

/** The choices that products are described with. */
export interface OptionLists {
  departments: Names;
  units: Names;
  categories: Names;
  brands: Names;
  sizes: Names;
  colors: readonly ColorOption[];
}

export const OPTION_KEYS = {
  departments: "pos_departments",
  units: "pos_units",
  categories: "pos_categories",
  brands: "pos_brands",
  sizes: "pos_sizes",
  colors: "pos_colors",
} as const satisfies Record<keyof OptionLists, string>;

interface OptionChange {
  /** A list that was never stored starts from its default. */
  defaults: OptionLists;
  /** What becomes of the lists as they are stored; one that is not given stays. */
  next(lists: OptionLists): Partial<OptionLists>;
}

/** Changes some of the lists, all or none. */
export const changeOptionLists = shopEvent({
  asks: (_change: OptionChange) => OPTION_KEYS,

  plan({ defaults, next }, stored) {
    const given = Object.entries(stored).filter(([, options]) => options !== undefined);
    const lists: OptionLists = { ...defaults, ...Object.fromEntries(given) };
    const changed = Object.entries(next(lists)).filter(
      ([list, options]) => stableEditJson(options) !== stableEditJson(lists[list as keyof OptionLists]),
    );
    const sets = changed.map(([list, options]) => [OPTION_KEYS[list as keyof OptionLists], options]);
    return { sets: Object.fromEntries(sets) as WholeValues, answer: undefined };
  },
});

interface Renaming {
  from: string;
  to: string;
  /** For a list that was never stored. */
  defaults: readonly string[];
}

/** Gives a department another name in its list and on every product, removed ones included. */
export const renameDepartment = shopEvent({
  asks: (_renaming: Renaming) => ({ products: "pos_products", departments: "pos_departments" }),

  plan({ from, to, defaults }, { products = [], departments = defaults }, now) {
    const renamed = products
      .filter((product) => product.attributes?.department === from)
      .map((product) => ({
        ...product,
        attributes: { ...product.attributes, department: to },
        updatedAt: now.toISOString(),
      }));
    return {
      ...(renamed.length > 0 && { changes: { pos_products: { upsert: renamed } } }),
      ...(departments.includes(from) && {
        sets: { pos_departments: departments.map((name) => (name === from ? to : name)) },
      }),
      answer: undefined,
    };
  },
});
