/*
 * Describes a shop that fits no other type, with one free text, a wholesale price and an expiry
 * for each variant row.
 */
import { date, number, onVariant, text } from "./fields";
import type { BusinessType } from "./types";

/**
 * No field has a rule, so a row may leave all three empty. Sizes and colors are left out of the
 * defaults and start empty.
 */
export const other: BusinessType = {
  id: "other",
  label: "Other",
  description: "Any other retail business",
  icon: "Store",
  formHelp: {
    rowsTitle: "Product Options",
    rows: "Use a row for each product option. Wholesale price and expiry are optional.",
    unit: "Cost, selling price and stock are all per selected unit.",
  },
  looseChoice: true,
  variantAttributes: onVariant(
    text("variant", "Variant (optional)"),
    number("wholesale_price", "Wholesale Price"),
    date("expiry_date", "Expiry Date"),
  ),
  productAttributes: [],
  placeholders: { name: "e.g. Product name", description: "Details, notes..." },
  defaults: {
    departments: ["General"],
    categories: ["General"],
    units: ["Piece", "Box", "Set", "Pack", "Dozen", "Kg", "Litre"],
  },
};
