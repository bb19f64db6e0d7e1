import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";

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
export function itemTitle(item: Described & { name: string }): string {
  const options = itemOptions(item);
  return options ? `${item.name} (${options})` : item.name;
}
