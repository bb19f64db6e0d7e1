/*
 * Describes an agriculture shop as data: the form's texts, the fields of a product and of its
 * rows, and the option lists a new shop starts with. The value of product_kind steers the form,
 * because shownWhen and requiredWhen name the kinds for which a field appears or must be filled.
 * These conditions are read against the product's values even for a row's fields, so one choice on
 * the product governs all its rows.
 */
import { AGRI_KIND_LABELS, AGRI_KINDS, BEEJ, INPUTS, SPRAY } from "./agriKinds";
import { date, number, onProduct, onVariant, select, text } from "./fields";
import type { BusinessType, FieldCondition } from "./types";

/**
 * Holds when the product's kind is one of the given words. They must be stored values such as
 * "Beej", not labels such as "Seed", or the condition would not match.
 */
const kindIs = (...values: string[]): FieldCondition => ({ key: "product_kind", values });

/**
 * For "Spray" a row needs both batch_no and expiry_date and has no germination_pct; for "Beej" it
 * needs batch_no alone and shows germination_pct. businessFieldError knows some keys by name:
 * carton_qty must be a whole number from 1, germination_pct at most 100, and expiry_date may be a
 * month alone. Renaming one of them here would drop its rule without an error.
 */
export const agri: BusinessType = {
  id: "agri",
  label: "Agriculture",
  description: "Fertilizer, pesticide, seed and farm supplies",
  icon: "Sprout",
  formHelp: {
    rowsTitle: "Packs & Batches",
    rows: "Use a row for each pack size or batch. Batch / lot no is required for Pesticide and Seed; expiry is required for Pesticide.",
    unit: "Bags, bottles and packets: the price is per pack. Loose seed or fertilizer: tick Sold loose; price and stock are per Kg.",
  },
  looseChoice: true,
  packName: "carton",
  variantAttributes: onVariant(
    text("pack_size", "Pack Size"),
    text("batch_no", "Batch / Lot No", { requiredWhen: kindIs("Spray", "Beej") }),
    date("mfg_date", "Mfg Date"),
    date("expiry_date", "Expiry Date", { requiredWhen: SPRAY }),
    number("germination_pct", "Germination %", { shownWhen: BEEJ }),
    number("carton_qty", "Units per Carton"),
    number("wholesale_price", "Dealer / Wholesale Price"),
    number("udhaar_price", "Credit Price"),
  ),
  productAttributes: onProduct(
    select("product_kind", "Product Kind", AGRI_KINDS, { required: true, optionLabels: AGRI_KIND_LABELS }),
    text("formula", "Active Ingredient / Strength", { shownWhen: kindIs("Khaad", "Spray") }),
    select(
      "formulation",
      "Formulation",
      ["EC", "WP", "SC", "WDG", "SL", "EW", "Granules", "Powder", "Liquid", "Other"],
      { shownWhen: SPRAY },
    ),
    text("registration_no", "Registration No", { shownWhen: INPUTS }),
    select("toxicity", "Toxicity Band", ["Red", "Yellow", "Blue", "Green"], { shownWhen: SPRAY }),
    text("target_crops", "Crops / Pests", { shownWhen: INPUTS }),
    text("dose_per_acre", "Dose per Acre", { shownWhen: INPUTS }),
    text("variety", "Seed Variety", { shownWhen: BEEJ }),
    select("season", "Season", ["Rabi", "Kharif", "Both"], { shownWhen: BEEJ }),
    number("notified_price", "Notified Max Price", { shownWhen: kindIs("Khaad") }),
    text("gtin", "Company Barcode (all batches)"),
  ),
  placeholders: {
    name: "e.g. Urea 50 kg / Emamectin 1.9% EC",
    description: "Company, use, safety notes...",
  },
  defaults: {
    departments: ["Fertilizer", "Pesticide", "Seed", "Tools & Machinery"],
    categories: [
      "Urea",
      "DAP",
      "NPK / Mixed Khaad",
      "Potash (SOP / MOP)",
      "Micronutrients",
      "Insecticide",
      "Fungicide",
      "Weedicide",
      "Growth Regulator",
      "Wheat Seed",
      "Cotton Seed",
      "Rice Seed",
      "Maize Seed",
      "Vegetable Seed",
      "Fodder Seed",
      "Sprayers",
      "Tools",
      "Tarpaulin",
    ],
    units: ["Bag", "Kg", "Gram", "Litre", "ML", "Bottle", "Packet", "Carton", "Piece"],
  },
};
