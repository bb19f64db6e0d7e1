/*
 * Describes an electronics shop as plain data, with the model kept on the product and the spec,
 * serial number and warranty on each row.
 */
import { number, onProduct, onVariant, text } from "./fields";
import type { BusinessType } from "./types";

/**
 * A row with a serial number stands for a single piece, so isOtherBatch finds no other batches for
 * it. businessFieldError knows warranty_months by its key and accepts whole numbers from zero;
 * under another key, 1.5 would pass.
 */
export const electronics: BusinessType = {
  id: "electronics",
  label: "Electronics",
  description: "Mobile phones, computers and appliances",
  icon: "Cpu",
  formHelp: {
    rowsTitle: "Models & Serial Numbers",
    rows: "Enter specifications for each variant. Serial / IMEI and warranty are optional for accessories.",
    unit: "Price and stock are per selected unit. A serial-numbered item has stock of 0 or 1.",
  },
  looseChoice: false,
  variantAttributes: onVariant(
    text("spec", "Spec (RAM/Storage/Colour)"),
    text("serial_imei", "Serial / IMEI"),
    number("warranty_months", "Warranty Months"),
  ),
  productAttributes: onProduct(text("model", "Model")),
  placeholders: {
    name: "e.g. Samsung Galaxy A15",
    description: "RAM / storage, PTA approved?, box contents...",
  },
  defaults: {
    departments: ["Phones & Tablets", "Computers", "Accessories", "Home Appliances"],
    categories: [
      "Mobile Phones",
      "Tablets",
      "Laptops",
      "Smart Watches",
      "Audio & Earbuds",
      "Chargers & Cables",
      "Power Banks",
      "Covers & Protectors",
      "Computer Parts",
      "TV & LED",
      "Home Appliances",
    ],
    units: ["Piece", "Set", "Box", "Pair"],
  },
};
