import type { Variant } from "../../records/product";
import { barcodeKey } from "../barcodes";
import { businessFieldError } from "../businessFieldError";
import { getBusinessType } from "../businessTypes";
import { oneUnitProblem } from "../oneUnit";
import { existingVariantFor, type ProductIndex } from "./existingProducts";
import { attributesFromFields, isYesOrNo, type RowFields } from "./productFields";

/** What the rows of one file are checked against. */
export interface RowChecks {
  businessTypeId: string | null | undefined;
  /** The barcodes of the rows before; a good row adds its own. */
  seen: Set<string>;
  /** What the shop has already. Without it every row is taken for a new product. */
  index?: ProductIndex;
}

const NUMBERS = [
  ["price", "Sale Price"],
  ["discount", "Discount"],
  ["stock", "Stock Qty"],
  ["cost", "Cost Price"],
  ["lowStockLimit", "Low Stock Limit"],
] as const;

/** Excel writes a CSV file's dates as its PC does, and nobody can tell whether 05/06 is in May or in June. */
const DATE_FORM = ", written year first: 2027-05-31";

/** Saved as CSV, Excel leaves 8.964E+12 of a barcode: all goods of a maker would share it. */
const CODES = ["sku", "attr:serial_imei", "pattr:gtin"];

/** Quantities are kept in whole thousandths. */
const HIGHEST = Number.MAX_SAFE_INTEGER / 1000;

/** An amount as people write it: "1,250.50". Nothing is 0, a text is NaN. */
export const readAmount = (text: string | undefined): number => Number((text ?? "").replaceAll(",", ""));

/** The first thing that is wrong with a row, without a full stop; empty when it is a good one. */
export function productRowIssue(fields: RowFields, { businessTypeId, seen, index }: RowChecks): string {
  const type = getBusinessType(businessTypeId);
  if (!fields.name) return '"Name" is empty';
  if (fields.businessType && fields.businessType !== type.id) {
    return "Business Type does not match this shop. Import into a shop with the same business type";
  }
  for (const [key, label] of NUMBERS) {
    const amount = readAmount(fields[key]);
    if (!(amount >= 0 && amount <= HIGHEST)) {
      return `"${label}" must be a number of 0 or more within the supported range`;
    }
  }
  const saved = index && existingVariantFor(fields, index);
  if (priceOf("discount", fields, saved) > priceOf("price", fields, saved)) {
    return "Discount cannot exceed the sale price";
  }

  const { variant, product } = attributesFromFields(fields, businessTypeId);
  const problem =
    businessFieldError(type.variantAttributes, variant, product) ?? businessFieldError(type.productAttributes, product);
  if (problem) return problem.slice(0, -1) + (problem.startsWith("Enter a valid ") ? DATE_FORM : "");

  const attributes = { ...saved?.attributes, ...variant };
  const tooMany = oneUnitProblem(saved, { stock: readAmount(fields.stock), attributes });
  if (tooMany) return tooMany.slice(0, -1);

  // Whatever isn't "Yes" would be sold without a prescription.
  const unclear = type.productAttributes.find(({ key, options }) => {
    const given = isYesOrNo(options) && product[key];
    return given && !options?.includes(given);
  });
  if (unclear) return `"${unclear.label}" must be Yes or No`;

  const cut = CODES.map((key) => fields[key] ?? "").find((text) => /^\d(?:\.\d+)?E\+\d+$/i.test(text));
  if (cut) return `${cut} was cut short by Excel: import the Excel file itself`;

  const code = barcodeKey(fields.sku);
  if (code && seen.has(code)) return `Barcode ${fields.sku} appears more than once in this file`;
  if (code) seen.add(code);
  return "";
}

const priceOf = (key: "price" | "discount", fields: RowFields, saved: Variant | undefined) =>
  fields[key] ? readAmount(fields[key]) : (saved?.[key] ?? 0);
