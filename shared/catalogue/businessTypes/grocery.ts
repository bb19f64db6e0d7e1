/*
 * Describes a grocery shop whose variant rows are packs. Pack size, carton quantity, wholesale
 * price and expiry all belong to the row, so two rows of one product can differ in their expiry
 * alone.
 */
import { date, number, onVariant, text } from "./fields";
import type { BusinessType } from "./types";

/**
 * Without a `batch_no`, `expiry_date` is the key here by which an import tells batches apart.
 * `pack_size` helps isLooseProduct decide whether goods are loose, and an imported
 * `wholesale_price` of 0 changes nothing, so these keys must stay as they are.
 */
export const grocery: BusinessType = {
  id: "grocery",
  label: "Grocery",
  description: "Kiryana, general store and mart",
  icon: "ShoppingBasket",
  formHelp: {
    rowsTitle: "Packs & Expiry",
    rows: "Use a row for each pack size; the same pack with another expiry date is another row. Pack size, wholesale price and expiry are optional.",
    unit: "Packed goods: choose the unit of the pack size (Kg, Litre, Gram, ML) or Piece / Packet; the price is per pack. Loose goods: tick Sold loose; price and stock are per unit.",
  },
  looseChoice: true,
  packName: "carton",
  variantAttributes: onVariant(
    text("pack_size", "Pack Size"),
    number("carton_qty", "Units per Carton"),
    number("wholesale_price", "Wholesale Price"),
    date("expiry_date", "Expiry Date"),
  ),
  productAttributes: [],
  placeholders: { name: "e.g. Basmati Rice", description: "Brand, origin, notes..." },
  defaults: {
    departments: ["Food & Staples", "Beverages", "Fresh & Dairy", "Personal Care", "Household"],
    categories: [
      "Atta & Rice",
      "Daal & Pulses",
      "Oil & Ghee",
      "Sugar & Salt",
      "Spices",
      "Tea & Beverages",
      "Dairy & Eggs",
      "Snacks & Biscuits",
      "Bakery",
      "Frozen",
      "Personal Care",
      "Household & Cleaning",
      "Baby Care",
    ],
    units: ["Piece", "Kg", "Litre", "Gram", "ML", "Dozen", "Packet", "Box", "Bottle", "Carton"],
  },
};
