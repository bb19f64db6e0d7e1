/*
 * Tests the rules that hang on a shop's business type: the fallback for unknown ids, the fields
 * that follow from an agricultural product's kind, the cleaning of option lists and the order in
 * which settings are written. The real type definitions serve as data, so a change to their fields
 * or defaults can change the results here.
 */
import { expect, test } from "vitest";
import {
  agriKindValue,
  cleanLegacyAttributeList,
  getBusinessType,
  isFieldRequired,
  isFieldShown,
  orderedEntries,
  withoutHiddenFields,
} from ".";

const agri = getBusinessType("agri");
/**
 * The keys of the fields for which a rule holds, given a product kind. Row fields come before
 * product fields, which fixes the order of the expected lists.
 */
const fieldsWhere = (rule: typeof isFieldRequired, kind: string) =>
  [...agri.variantAttributes, ...agri.productAttributes]
    .filter((field) => rule(field, { product_kind: kind }))
    .map((field) => field.key);

test("an unknown business type counts as garments", () => {
  expect(getBusinessType("bakery").id).toBe("garments");
  expect(getBusinessType(null).id).toBe("garments");
});

test("what an agricultural product asks for follows from its kind", () => {
  // The spaces around the kind are deliberate: a condition must match the trimmed value.
  expect(fieldsWhere(isFieldRequired, " Spray ")).toEqual(["batch_no", "expiry_date", "product_kind"]);
  expect(fieldsWhere(isFieldRequired, "Beej")).toEqual(["batch_no", "product_kind"]);
  expect(fieldsWhere(isFieldRequired, "Khaad")).toEqual(["product_kind"]);
  expect(fieldsWhere(isFieldShown, "Khaad")).toContain("notified_price");
  expect(fieldsWhere(isFieldShown, "Khaad")).not.toContain("germination_pct");
  const stored = { germination_pct: "90", batch_no: "B1" };
  expect(withoutHiddenFields(agri.variantAttributes, stored, { product_kind: "Spray" })).toEqual({ batch_no: "B1" });
  // toBe asks for the very same object: when no field is hidden, no copy is made.
  expect(withoutHiddenFields(agri.variantAttributes, stored, { product_kind: "Beej" })).toBe(stored);
  expect([" Fertiliser ", "Tools"].map(agriKindValue)).toEqual(["Khaad", "Tools"]);
  // What is sold of them is in the pesticide register, whatever the dealer's list calls them.
  expect(["Zehar", "Insecticide", "weedicide"].map(agriKindValue)).toEqual(["Spray", "Spray", "Spray"]);
});

test("a list loses the defaults of other business types unless a product uses them", () => {
  const own = [...(getBusinessType("grocery").defaults.units ?? [])];
  const clean = (list: "units" | "departments", values: string[], used: string[]) =>
    cleanLegacyAttributeList("grocery", list, values, new Set(used));
  // "Pair" is a default of other types and goes, while "Crate" belongs to none and stays. Once
  // something is dropped, the type's own defaults come first and the shop's additions after them.
  expect(clean("units", ["Pair", "Crate", ...own], [])).toEqual([...own, "Crate"]);
  expect(clean("units", [...own, "Pair"], ["Pair"])).toEqual([...own, "Pair"]);
  // Nothing is foreign here, so the list comes back as short as it was, without grocery's other
  // units filled in.
  expect(clean("units", ["Crate", "Kg"], [])).toEqual(["Crate", "Kg"]);
  // "Kids" goes although a product uses it, because use does not protect a department.
  expect(clean("departments", ["Kids", "Bakery"], ["Kids"])).toEqual([
    ...(getBusinessType("grocery").defaults.departments ?? []),
    "Bakery",
  ]);
});

test("the business type is written before the lists that depend on it", () => {
  // Listed in the reverse of the expected order, so merely keeping the order of the keys would
  // fail.
  const values = { pos_sizes: "[]", pos_attribute_profiles: "{}", biz_type: "agri" };
  expect(orderedEntries(values).map(([key]) => key)).toEqual(["biz_type", "pos_attribute_profiles", "pos_sizes"]);
});
