import { agri } from "./agri";
import { cosmetics } from "./cosmetics";
import { electronics } from "./electronics";
import { footwear } from "./footwear";
import { garments } from "./garments";
import { grocery } from "./grocery";
import { other } from "./other";
import { pharmacy } from "./pharmacy";
import type { BusinessType } from "./types";

/** The kinds of shop, in the order of the setup cards. */
export const BUSINESS_TYPES: readonly BusinessType[] = [
  garments,
  footwear,
  pharmacy,
  grocery,
  agri,
  electronics,
  cosmetics,
  other,
];

/** The business type with exactly this id, else garments. */
export function getBusinessType(id: string | null | undefined): BusinessType {
  return BUSINESS_TYPES.find((type) => type.id === id) ?? garments;
}
