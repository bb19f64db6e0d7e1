/*
 * Describes a pharmacy whose variant rows are batches of one medicine. Number and expiry go
 * through onVariant to each batch; formula, box barcode, pack quantity and prescription go through
 * onProduct and are stored once for all batches.
 */
import { date, number, onProduct, onVariant, select, text } from "./fields";
import type { BusinessType } from "./types";

/**
 * `batch_no` is one of OWN_NUMBERS: an import looks for a batch by it rather than by its expiry,
 * and changesOf never replaces a stored one. As both batch fields are required, asSaved keeps
 * their saved values where a cell is empty.
 */
export const pharmacy: BusinessType = {
  id: "pharmacy",
  label: "Pharmacy",
  description: "Medical store and chemist",
  icon: "Cross",
  formHelp: {
    rowsTitle: "Medicine Batches",
    rows: "Enter batch number and expiry for each batch. Formula and box barcode are shared.",
    unit: "Stock, cost and selling price use the selected unit. Units per Strip / Pack converts packs into that unit.",
  },
  looseChoice: false,
  packName: "strip",
  variantAttributes: onVariant(
    text("batch_no", "Batch No", { required: true }),
    date("expiry_date", "Expiry Date", { required: true }),
  ),
  productAttributes: onProduct(
    text("formula", "Formula / Generic"),
    text("gtin", "Box Barcode (all batches)"),
    number("carton_qty", "Units per Strip / Pack"),
    select("rx_required", "Prescription Required", ["No", "Yes"]),
  ),
  placeholders: {
    name: "e.g. Panadol 500mg Tablet",
    description: "Strength, manufacturer, storage notes...",
  },
  defaults: {
    departments: ["Medicines", "Healthcare", "Surgical", "Personal Care"],
    categories: [
      "Tablets",
      "Capsules",
      "Syrups & Suspensions",
      "Injections",
      "Drops",
      "Creams & Ointments",
      "Inhalers",
      "Vitamins & Supplements",
      "OTC",
      "Surgical",
      "Baby Care",
      "Personal Care",
    ],
    units: ["Tablet", "Capsule", "Strip", "Box", "Bottle", "Vial", "Ampoule", "Tube", "Sachet", "Piece"],
  },
};
