import type { CatalogueItem } from "../../catalogue";

/** "12 units"; weighed goods in their own unit: "3.5 kg". */
export function stockText(quantity: number | string, { loose, unit }: Pick<CatalogueItem, "loose" | "unit">): string {
  return `${quantity} ${(loose && unit.trim().toLowerCase()) || "units"}`;
}
