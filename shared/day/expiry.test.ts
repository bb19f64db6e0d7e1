import { expect, test } from "vitest";
import { isExpired } from "./expiry";

test.each([
  ["2025-02", "2025-02-28", false],
  ["2025-02", "2025-03-01", true],
  ["2025-03-05", "2025-03-05", false],
  ["2025-03-05T00:00:00Z", "2025-03-06", true],
  ["2024-12", "2025-01-01", true],
  ["soon", "2025-01-01", false],
  [undefined, "2025-01-01", false],
])("expiry %s on %s: %s", (expiry, day, expected) => {
  expect(isExpired(expiry, day)).toBe(expected);
});
