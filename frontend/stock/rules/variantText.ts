import { businessCartLayout, type CatalogueItem, itemOptions } from "../../catalogue";
import { getBusinessTypeId } from "../../core/settings";

type Described = Parameters<typeof itemOptions>[0] & Partial<Pick<CatalogueItem, "loose" | "unit">>;

/** What tells a variant from the others of its product, on one line: "M / Red", "5 · per Kg". */
export function variantText(item: Described): string {
  const { loose, unit } = item;
  return [itemOptions(item), loose && unit && `per ${unit}`].filter(Boolean).join(" · ") || "—";
}

/** The title of the column that holds it, in the words of the shop's trade. */
export function variantHeader(): string {
  return businessCartLayout(getBusinessTypeId()).variant;
}
