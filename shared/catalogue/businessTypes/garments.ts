/*
 * Describes a clothing shop as one constant record, with size and color as the two fields of a
 * variant row and none for the product as a whole. The starting lists under `defaults` stand apart
 * from the options of these fields.
 */
import { onVariant, select } from "./fields";
import type { BusinessType } from "./types";

/**
 * The keys `size` and `color` are the ones catalogueItem reads from a variant's attributes; stored
 * under another key, they would come out there as empty texts. Neither field has a rule, so
 * isFieldRequired is false and isFieldShown true for both.
 */
export const garments: BusinessType = {
  id: "garments",
  label: "Garments",
  description: "Clothing, fabric and apparel",
  icon: "Shirt",
  formHelp: {
    rowsTitle: "Size & Color Variants",
    rows: "Choose size and color for each row. Each combination has its own barcode, price and stock.",
    unit: "Price and stock are per selected unit, such as Piece, Pair or Set. Cloth that is cut: Metre or Yard.",
  },
  looseChoice: false,
  variantAttributes: onVariant(
    select("size", "Size", ["XS", "S", "M", "L", "XL", "XXL", "3XL"]),
    select("color", "Color", [
      "Black",
      "White",
      "Red",
      "Blue",
      "Green",
      "Yellow",
      "Grey",
      "Navy",
      "Brown",
      "Pink",
      "Purple",
      "Orange",
    ]),
  ),
  productAttributes: [],
  defaults: {
    departments: ["Men", "Women", "Kids", "Unisex"],
    categories: ["Shirts", "Pants", "Shoes", "Accessories", "Jackets"],
    sizes: ["Free Size", "XS", "S", "M", "L", "XL", "XXL", "XXXL", "28", "30", "32", "34", "36", "38", "40"],
    colors: [
      { name: "No Color", hex: "#e2e8f0" },
      { name: "White", hex: "#f8fafc" },
      { name: "Black", hex: "#111827" },
      { name: "Navy", hex: "#1e3a5f" },
      { name: "Red", hex: "#dc2626" },
      { name: "Green", hex: "#16a34a" },
      { name: "Brown", hex: "#92400e" },
      { name: "Beige", hex: "#d4c5a9" },
      { name: "Grey", hex: "#6b7280" },
    ],
    units: ["Piece", "Pair", "Set", "Dozen", "Box", "Metre", "Yard"],
  },
};
