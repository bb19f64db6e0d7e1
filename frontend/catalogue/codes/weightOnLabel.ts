import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { roundQty } from "../../../shared/money/quantities";

/** How many grams or millilitres there are in one of a unit. Loose goods without a unit are sold by the kilo. */
const SCALE_UNITS: Readonly<Record<string, number>> = {
  gram: 1,
  ml: 1,
  kg: 1_000,
  kgs: 1_000,
  kilo: 1_000,
  "": 1_000,
  litre: 1_000,
};

/**
 * What a weight that stands on a scale's label means as a quantity of an article. It means none of goods that are sold
 * whole, whose unit tells the size of the pack, and none in a unit that no scale weighs in, such as the pao.
 */
export function weightOnLabel({ loose, unit }: Pick<CatalogueItem, "loose" | "unit">, grams: number) {
  const inOne = loose ? SCALE_UNITS[unit.trim().toLowerCase()] : undefined;
  return inOne && roundQty(grams / inOne);
}
