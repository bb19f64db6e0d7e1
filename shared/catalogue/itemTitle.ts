import type { CatalogueItem } from "./catalogueItem";

type Described = Partial<Pick<CatalogueItem, "size" | "variantLabel">> & {
  /** A text on older records. */
  color?: Pick<CatalogueItem["color"], "name"> | string;
};

/** What tells an item from the others of its product: "32 / Black". Empty when it is the only one. */
export function itemOptions({ size, color, variantLabel }: Described): string {
  const colorName = typeof color === "string" ? color : color?.name;
  return [size !== "No Size" && size, colorName !== "No Color" && colorName, variantLabel].filter(Boolean).join(" / ");
}

/** The name where the items of one product stand side by side: "Denim Jeans (32 / Black)". */
export const itemTitle = (item: Described & { name: string }): string => withOptions(item.name, itemOptions(item));

export const withOptions = (name: string, options?: string): string => (options ? `${name} (${options})` : name);
