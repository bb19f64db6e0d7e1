/*
 * Describes a shoe shop as one constant record: what the form asks of each variant row, and the
 * lists a new shop starts with. Size and color are built by select and marked as per variant by
 * onVariant.
 */
import { onVariant, select } from "./fields";
import type { BusinessType } from "./types";

/**
 * Both ends count, hence the + 1: 36 to 46 has length 11 and gives "36" to "46", as texts because
 * options are texts.
 */
const sizesFrom = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, index) => String(first + index));

/**
 * The form's options and the starting lists are separate: the size field offers 36 to 46, while
 * `defaults.sizes` has the 22 sizes from 25 to 46.
 */
export const footwear: BusinessType = {
  id: "footwear",
  label: "Footwear",
  description: "Shoes, sandals and boots",
  icon: "Footprints",
  formHelp: {
    rowsTitle: "Size & Color Variants",
    rows: "Choose shoe size and color for each row. Stock and prices use the selected unit.",
    unit: "Choose Pair when shoes are sold in pairs; price and stock are per pair.",
  },
  looseChoice: false,
  variantAttributes: onVariant(
    select("size", "Size", sizesFrom(36, 46)),
    select("color", "Color", ["Black", "White", "Brown", "Tan", "Grey", "Navy", "Red", "Blue"]),
  ),
  productAttributes: [],
  placeholders: {
    name: "e.g. Oxford Formal Shoe",
    description: "Upper material (leather, PU), sole, notes...",
  },
  defaults: {
    departments: ["Men", "Women", "Kids", "Unisex"],
    categories: ["Men Shoes", "Women Shoes", "Kids Shoes", "Sandals", "Slippers", "Joggers", "School Shoes", "Boots"],
    // Children's sizes end at 35.
    sizes: sizesFrom(25, 46),
    colors: [
      { name: "No Color", hex: "#e2e8f0" },
      { name: "Black", hex: "#111827" },
      { name: "Brown", hex: "#92400e" },
      { name: "Tan", hex: "#d2a679" },
      { name: "White", hex: "#f8fafc" },
      { name: "Grey", hex: "#6b7280" },
      { name: "Navy", hex: "#1e3a5f" },
      { name: "Maroon", hex: "#7f1d1d" },
      { name: "Beige", hex: "#d4c5a9" },
      { name: "Golden", hex: "#d4af37" },
      { name: "Silver", hex: "#c0c0c0" },
    ],
    units: ["Pair", "Piece", "Box"],
  },
};
