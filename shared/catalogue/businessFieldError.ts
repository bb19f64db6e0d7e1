import { validBusinessDate } from "../day/businessDay";
import { expiryDate } from "../day/expiry";
import { type AttributeField, isFieldRequired, isFieldShown } from "./businessTypes";

type Values = Readonly<Record<string, string | undefined>>;

const WHOLE_NUMBERS: ReadonlySet<string> = new Set(["carton_qty", "warranty_months"]);

/**
 * The first thing wrong with the values of a business type's fields, as a sentence; undefined when all is well. For a
 * variant's fields the product's values say which of them there are.
 */
export function businessFieldError(
  fields: readonly AttributeField[],
  values: Values,
  productValues: Values = values,
): string | undefined {
  for (const field of fields) {
    if (!isFieldShown(field, productValues)) continue;
    const value = values[field.key]?.trim();
    const problem = value
      ? valueError(field, value)
      : isFieldRequired(field, productValues) && missingError(field, productValues);
    if (problem) return problem;
  }
  return undefined;
}

function missingError({ label, requiredWhen }: AttributeField, productValues: Values): string {
  const reason = requiredWhen && ` for ${productValues[requiredWhen.key]?.trim()} products`;
  return `Enter ${label.toLowerCase()}${reason ?? ""}.`;
}

/** On a package a month alone means its last day. */
export const isFieldDate = (key: string, value: string) =>
  validBusinessDate(value) || (key === "expiry_date" && /^\d{4}-\d{2}$/.test(value) && expiryDate(value) !== null);

function valueError({ key, kind, label }: AttributeField, value: string): string | undefined {
  if (kind === "date" && !isFieldDate(key, value)) return `Enter a valid ${label.toLowerCase()}.`;
  if (kind !== "number") return undefined;
  const number = Number(value);
  if (!Number.isFinite(number) || number < 0) return `${label} must be a valid number of zero or more.`;
  if (WHOLE_NUMBERS.has(key) && !Number.isInteger(number)) return `${label} must be a whole number.`;
  if (key === "carton_qty" && number < 1) return `${label} must be at least 1, or leave it blank.`;
  if (key === "germination_pct" && number > 100) return `${label} must be between 0 and 100.`;
  return undefined;
}
