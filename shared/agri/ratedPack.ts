import type { CatalogueItem } from "../catalogue/catalogueItem";

type Pack = Pick<CatalogueItem, "size" | "agri" | "baseLabel">;

/** How the rate list tells the packs of a product apart. */
export const rateLabel = ({ size, agri, baseLabel }: Pack): string =>
  [size, agri?.packSize || baseLabel].filter(Boolean).join(" · ");

/** The same for all batches that share a rate, and a line of the rate list. */
export const ratedPack = (item: Pack & Pick<CatalogueItem, "name">): string => `${item.name}\n${rateLabel(item)}`;
