/*
 * Describes a cosmetics shop as plain data: the form's texts, the fields of a row and the option
 * lists a new shop starts with.
 */
import { date, number, onVariant, text } from "./fields";
import type { BusinessType } from "./types";

/**
 * No field has a condition, so the form stays the same for every product. Rows that differ in
 * batch or expiry alone count as one item in isSameItem, while another shade makes another item.
 * Colours and brands have no defaults, so businessAttributeDefaults answers empty lists for them.
 */
export const cosmetics: BusinessType = {
  id: "cosmetics",
  label: "Cosmetics",
  description: "Beauty, skincare and fragrance",
  icon: "Gem",
  formHelp: {
    rowsTitle: "Shades, Sizes & Batches",
    rows: "Use a row for each shade, size or batch. Wholesale price, batch number and expiry are optional.",
    unit: "Price and stock are per selected unit, such as Bottle, Tube, Jar or Piece.",
  },
  looseChoice: false,
  variantAttributes: onVariant(
    text("shade", "Shade"),
    text("size", "Size (ml / g)"),
    text("batch_no", "Batch No"),
    number("wholesale_price", "Wholesale Price"),
    date("expiry_date", "Expiry Date"),
  ),
  productAttributes: [],
  placeholders: {
    name: "e.g. Maybelline Fit Me Foundation",
    description: "Skin type, finish, ingredients, notes...",
  },
  defaults: {
    departments: ["Skincare", "Makeup", "Hair Care", "Fragrance", "Bath & Body"],
    categories: [
      "Skincare",
      "Foundation & Concealer",
      "Lipstick & Lip Care",
      "Eye Makeup",
      "Nail Care",
      "Hair Care",
      "Fragrance",
      "Bath & Body",
      "Men's Grooming",
      "Tools & Brushes",
      "Gift Sets",
    ],
    sizes: ["15ml", "30ml", "50ml", "100ml", "250ml", "500ml"],
    units: ["Piece", "Bottle", "Tube", "Jar", "Set", "Box"],
  },
};
