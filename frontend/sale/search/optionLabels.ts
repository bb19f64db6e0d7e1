import type { CatalogueItem } from "../../catalogue";
import type { ProductGroup } from "./productGroups";

type Option = Pick<CatalogueItem, "size" | "variantLabel" | "sku" | "stock">;
type Options = { variants: readonly Option[] };

/** What tells a variant from the others of its product. */
export function optionLabel({ size, variantLabel, sku }: Omit<Option, "stock">): string {
  return [size, variantLabel].filter(Boolean).join(" · ") || sku;
}

const inStock = ({ variants }: Options) => variants.filter(({ stock }) => stock > 0);
const distinct = (texts: string[]) => [...new Set(texts.filter(Boolean))];

/** The sizes that are there: "S, M", "38–44" or "5 sizes". */
function sizeSummary(group: Options): string {
  const sizes = distinct(inStock(group).map(({ size }) => size));
  if (sizes.length <= 3) return sizes.join(", ");
  if (!sizes.every((size) => /^\d+(\.\d+)?$/.test(size))) return `${sizes.length} sizes`;
  const [smallest, ...larger] = sizes.sort((a, b) => Number(a) - Number(b));
  return `${smallest}–${larger.at(-1)}`;
}

/** What there is to choose from, in one line. */
export function optionSummary(group: Pick<ProductGroup, "variants"> | Options): string {
  if (group.variants.some(({ size }) => size)) return `Sizes ${sizeSummary(group) || "—"}`;
  const labels = distinct(inStock(group).map(optionLabel));
  return labels.length > 3 ? `${labels.length} options` : labels.join(", ") || "Out of stock";
}
