import { expiryDate } from "../../day/expiry";
import { isDateText, isMadeOf, isShortDate, isThousandfold, showsNoYear } from "../../import/madeOf";
import { readNumber } from "../../import/numberText";
import type { ProductHeader, Variant } from "../../records/product";
import { type AttributeField, getBusinessType } from "../businessTypes";
import { EXPIRY, namedBy } from "./batchIndex";
import { type Fits, fitsIn, fitsSize } from "./fits";
import { isTitleOf } from "./isTitleOf";
import { isSizeField, PRODUCT_ATTR, type RowFields, UNIT, VARIANT_ATTR } from "./productFields";

const IS_MADE: Fits = (cell) => (stored) => isMadeOf(cell, stored);

/**
 * What counts of a saved variant in place of what its row holds: a spreadsheet program has made numbers and dates of texts,
 * and what every new product must have can be left out here. Answers these fields alone.
 */
export function asSaved(
  written: RowFields,
  saved: Variant,
  product: ProductHeader | undefined,
  businessTypeId: string | null,
): RowFields {
  const { variantAttributes, productAttributes } = getBusinessType(businessTypeId);
  const units = { unit: written[UNIT], ofStored: product?.attributes?.unit };
  const kept: Record<string, string> = {};
  /** Which batch it is, its number tells: a day that can't be read changes nothing. */
  const isBesideNumber = (key: string) =>
    key === EXPIRY && !expiryDate(written[key]) && !namedBy(written).includes(key);
  const keep = (key: string, value: unknown, { kind, required, requiredWhen }: Partial<AttributeField> = {}) => {
    const cell = written[key];
    const stored = String(value ?? "");
    if (!cell) {
      if (required || requiredWhen) kept[key] = stored;
    } else if (isThousandfold(cell, stored) || (kind === "date" && (showsNoYear(cell) || isBesideNumber(key)))) {
      kept[key] = stored;
    } else if (cell !== stored) {
      const isText = kind !== "date" && kind !== "number";
      // A batch that had no number can get any, and a strength can look like a date.
      const canBeDate = key.endsWith("batch_no") ? !stored : key.endsWith("formula") && isShortDate(cell);
      const isSpoilt = isText && isDateText(cell) && !canBeDate;
      const fitsField = isSizeField(key) ? fitsSize(key, IS_MADE, units) : fitsIn(key, IS_MADE);
      if (isSpoilt || fitsField(cell)(stored)) kept[key] = stored;
    }
  };
  for (const key of ["name", "category", "brand"] as const) keep(key, product?.[key]);
  if (isTitleOf(written.name ?? "", product, saved)) kept.name = product?.name ?? "";
  keep(UNIT, product?.attributes?.unit);
  for (const field of variantAttributes) keep(VARIANT_ATTR + field.key, saved.attributes?.[field.key], field);
  for (const field of productAttributes) keep(PRODUCT_ATTR + field.key, product?.attributes?.[field.key], field);
  for (const key of ["price", "cost", "stock", "lowStockLimit"] as const) {
    const number = String(saved[key] ?? "");
    if (isThousandfold(written[key] ?? "", number)) kept[key] = number;
  }
  // What was sold before it came in is no stock to go on from.
  if (readNumber(written.stock) < 0) kept.stock = "";
  return kept;
}
