import { localDay } from "../../../shared/day/businessDay";
import { type CatalogueItem, fefo } from "../../catalogue";

/** Of goods that differ by their batch alone, the one to sell first; undefined when the customer has to choose. */
export function autoBatch(variants: readonly CatalogueItem[], day = localDay(new Date())): CatalogueItem | undefined {
  const [first, ...others] = variants;
  if (!first || others.length === 0 || variants.some(({ expiry }) => !expiry)) return undefined;
  const isSameItem = ({ size, color, baseLabel }: CatalogueItem) =>
    size === first.size && color.name === first.color.name && baseLabel === first.baseLabel;
  return others.every(isSameItem) ? fefo(variants, day) : undefined;
}
