import type { AttributeField, FieldCondition } from "./types";

type Values = Readonly<Record<string, unknown>>;

function holds(condition: FieldCondition, productValues: Values | null | undefined): boolean {
  return condition.values.includes(String(productValues?.[condition.key] ?? "").trim());
}

/** Whether a product with these attribute values must have this field filled. */
export function isFieldRequired(field: AttributeField, productValues?: Values | null): boolean {
  return !!field.required || (!!field.requiredWhen && holds(field.requiredWhen, productValues));
}

/** Whether a product with these attribute values has this field at all. */
export function isFieldShown(field: AttributeField, productValues?: Values | null): boolean {
  return !field.shownWhen || holds(field.shownWhen, productValues);
}

/** The values without those of hidden fields; the same object when none is hidden. */
export function withoutHiddenFields<Attributes extends Values>(
  fields: readonly AttributeField[],
  values: Attributes,
  productValues?: Values | null,
): Attributes {
  const hidden = new Set(fields.filter((field) => !isFieldShown(field, productValues)).map((field) => field.key));
  if (hidden.size === 0) return values;
  return Object.fromEntries(Object.entries(values).filter(([key]) => !hidden.has(key))) as Attributes;
}
