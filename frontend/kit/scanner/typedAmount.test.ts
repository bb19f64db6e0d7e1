/*
 * Types a quantity and then a barcode into a plain object, and checks which earlier value
 * `TypedAmount` would give back.
 */
import { expect, test } from "vitest";
import { TypedAmount } from "./typedAmount";

test.each([
  ["1", "", "89610037", "1"],
  ["1", "12", "89610037", "12"],
  ["1", "12", "89610038", undefined],
  ["1", "1500", "", undefined],
])("a quantity of %j, then %j typed and %j scanned: %j stays", (held, typed, scanned, left) => {
  const field = { value: held, inputMode: "decimal" };
  const amount = new TypedAmount<typeof field>();
  for (const [place, character] of [...typed, ...scanned].entries()) {
    amount.add(field);
    // The first character takes the place of the selected text.
    field.value = place === 0 ? character : field.value + character;
  }
  // After 12 and eight digits there are ten records, and the eighth from the end is 12.
  const scan = amount.scanAtEnd(field, (text) => text === "89610037");
  expect(scan?.typedInto.get(field)).toBe(left);
});
