/*
 * Builds attribute fields in two steps: a maker for the kind gives a field without `perVariant`,
 * then onVariant or onProduct adds it in a copy.
 */
import type { AttributeField } from "./types";

/**
 * A rule can't replace the key, label or kind that the maker sets, though it is spread after them.
 */
type Rules = Omit<AttributeField, "key" | "label" | "kind" | "options" | "perVariant">;

const field =
  (kind: AttributeField["kind"]) =>
  (key: string, label: string, rules: Rules = {}): Omit<AttributeField, "perVariant"> => ({
    key,
    label,
    kind,
    ...rules,
  });

export const text = field("text");
export const date = field("date");
export const number = field("number");

export const select = (
  key: string,
  label: string,
  options: readonly string[],
  rules: Rules = {},
): Omit<AttributeField, "perVariant"> => ({ key, label, kind: "select", options, ...rules });

/** Fields that every variant row has of its own. */
export const onVariant = (...fields: Omit<AttributeField, "perVariant">[]): AttributeField[] =>
  fields.map((each) => ({ ...each, perVariant: true }));

/** Fields that all variants of a product share. */
export const onProduct = (...fields: Omit<AttributeField, "perVariant">[]): AttributeField[] =>
  fields.map((each) => ({ ...each, perVariant: false }));
