import { readNumber } from "../../import/numberText";
import { isSumRow, SUM_ROW } from "../../import/sumRow";
import { rupees } from "../../money/rupees";
import type { Variant } from "../../records/product";
import { barcodeKey } from "../barcodes";
import { businessFieldError } from "../businessFieldError";
import { type AttributeField, getBusinessType } from "../businessTypes";
import { word } from "../itemFields";
import { IMEI, oneUnitProblem, serialOf } from "../oneUnit";
import { attributesFromFields, isYesOrNo, type RowFields } from "./productFields";

/** What the rows of one file are checked against. */
export interface RowChecks {
  businessTypeId: string | null | undefined;
  /** What the barcodes and IMEIs of the rows before mean; a good row adds its own. */
  seen: Set<string>;
  /** The variant that the row means, when the shop has it already. */
  saved?: Variant;
  /** The product under which the shop has a phone in stock, by its IMEI. */
  stockedAs(imei: string): string | undefined;
}

const REPEATED = "appears more than once in this file: only its first row counts";

/** The first thing that is wrong with a row whose cells can be read, without a full stop; empty when it is a good one. */
export function productRowIssue(fields: RowFields, { businessTypeId, seen, saved, stockedAs }: RowChecks): string {
  const type = getBusinessType(businessTypeId);
  if (isSumRow(fields)) return SUM_ROW;
  if (fields.businessType && fields.businessType !== type.id) {
    return "Business Type does not match this shop. Import into a shop with the same business type";
  }
  if (priceOf("discount", fields, saved) > priceOf("price", fields, saved)) {
    return fields.discount || !saved
      ? "Discount cannot exceed the sale price"
      : `The shop takes ${rupees(saved.discount ?? 0)} off this article, more than the new price. Change the discount in Products first, or add a column Discount`;
  }

  const { variant, product } = attributesFromFields(fields, businessTypeId);
  // Saved goods can lack what new ones must have.
  const asked = (fields: readonly AttributeField[], values: Record<string, string>) =>
    saved ? fields.filter(({ key }) => values[key]) : fields;
  const problem =
    businessFieldError(asked(type.variantAttributes, variant), variant, product) ??
    businessFieldError(asked(type.productAttributes, product), product);
  if (problem) return problem.slice(0, -1);

  const attributes = { ...saved?.attributes, ...variant };
  const tooMany = oneUnitProblem(saved, { stock: readNumber(fields.stock), attributes });
  if (tooMany) return tooMany.slice(0, -1);

  // Whatever isn't "Yes" would be sold without a prescription.
  const unclear = type.productAttributes.find(({ key, options }) => {
    const given = isYesOrNo(options) && product[key];
    return given && !options?.includes(given);
  });
  if (unclear) return `"${unclear.label}" must be Yes or No, not "${product[unclear.key]}"`;

  // A saved one can stand there with its zeros and without them.
  const code = fields.sku && (saved ? `id ${saved.id}` : barcodeKey(fields.sku));
  const serial = serialOf({ attributes });
  const phone = !saved && IMEI.test(serial) ? `phone ${serial}` : "";
  if (code && seen.has(code)) return `Barcode ${fields.sku} ${REPEATED}`;
  if (phone && seen.has(phone)) return `${word("serial_imei", serial)} ${REPEATED}`;
  const model = phone && readNumber(fields.stock) > 0 && stockedAs(serial);
  if (model) {
    return `${word("serial_imei", serial)} is in stock already, as "${model}". Check the number, or take it out of stock there`;
  }
  for (const mark of [code, phone]) if (mark) seen.add(mark);
  return "";
}

/** Of saved goods, a price of 0 says nothing. */
const priceOf = (key: "price" | "discount", fields: RowFields, saved: Variant | undefined) =>
  fields[key] && (key === "discount" || readNumber(fields[key]) > 0) ? readNumber(fields[key]) : (saved?.[key] ?? 0);
