// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openRealShop } from "../../core/testing/realShop";
import { variantHeader, variantText } from "./variantText";
import { warrantyDaysLeft, warrantyText } from "./warranty";

// The placeholders "No Size" and "No Color" are left out like empty values, and a dash stands
// where nothing remains. The unit shows only for loose goods, so "Piece" is missing from the
// cotton one.
test.each([
  [{ size: "M", color: { name: "Red" } }, "M / Red"],
  [{ size: "M", color: { name: "No Color" } }, "M"],
  [{ size: "No Size", color: { name: "No Color" } }, "—"],
  [{ loose: true, unit: "Kg" }, "per Kg"],
  [{ size: "5", loose: true, unit: "Kg" }, "5 · per Kg"],
  [{ color: "Blue", variantLabel: "Cotton", unit: "Piece" }, "Blue / Cotton"],
  [{ size: "", color: { name: "" } }, "—"],
])("%j reads %s", (variant, text) => {
  expect(variantText(variant)).toBe(text);
});

test("the variant's column is named in the words of the trade", async () => {
  await openRealShop({ biz_type: "pharmacy" });
  expect(variantHeader()).toBe("Batch");
  // Opened again without a trade, so the general word must replace the pharmacy's.
  await openRealShop();
  expect(variantHeader()).toBe("Option");
});

test("a warranty still holds on its last day", () => {
  expect(warrantyText("2025-02-28")).toBe("28-02-2025");
  // 2025 is no leap year, so 1 March directly follows the last day and gives -1.
  expect(["2025-02-27", "2025-02-28", "2025-03-01"].map((day) => warrantyDaysLeft("2025-02-28", day))).toEqual([
    1, 0, -1,
  ]);
});
