import type { CatalogueItem } from "../catalogue/catalogueItem";
import { isPackSize } from "../money/quantities";

/** What a quantity of an article counts: eleven sacks of 25 kg are not 11 kg. */
export const countedUnit = ({ unit, loose }: Pick<CatalogueItem, "unit" | "loose">): string =>
  isPackSize(unit) && !loose ? "Pack" : unit;
