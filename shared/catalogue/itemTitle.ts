import type { CatalogueItem } from "./catalogueItem";

type Described = Partial<Pick<CatalogueItem, "size" | "variantLabel">> & {
  /** A text on older records. */
  color?: Pick<CatalogueItem["color"], "name"> | string;
};

/** The size, colour and pack that tell an item from the others of its product: people say them beside its name. */
function optionsOf({ size, color, variantLabel }: Described): string[] {
  const colorName = typeof color === "string" ? color : color?.name;
  const options = [size !== "No Size" && size, colorName !== "No Color" && colorName, variantLabel];
  return options.filter((option) => typeof option === "string" && option !== "") as string[];
}

/** The same for searches. A pack is typed as one word, too: 500g. */
export const searchedOptions = (item: Described): string[] =>
  optionsOf(item).flatMap((option) => (/^\d\S* \p{L}/u.test(option) ? [option, option.replace(" ", "")] : [option]));

/** The same in one text: "32 / Black". Empty when it is the only one. */
export const itemOptions = (item: Described): string => optionsOf(item).join(" / ");

/** The name where the items of one product stand side by side: "Denim Jeans (32 / Black)". */
export const itemTitle = (item: Described & { name: string }): string => withOptions(item.name, itemOptions(item));

export const withOptions = (name: string, options?: string): string => (options ? `${name} (${options})` : name);
