/*
 * Types and scans counts into entries for one variant, then checks the sums, labels and places
 * that follow. Entries are passed from call to call, so a later step builds on what an earlier one
 * recorded. The stock given alongside decides whether a count still holds: a changed copy of it
 * plays a sale or a carry to the godown.
 */
import { expect, test } from "vitest";

import type { AuditEntry } from "../records/stock";
import {
  type AuditScope,
  type CountField,
  changedPlaces,
  diffLabel,
  getDiff,
  isPartlyCounted,
  keepCounts,
  newEntry,
  placeDifference,
  withCount,
  withMore,
} from "./stockAuditEntries";

/** Ten in all, four of them in the godown. */
const stocked = { id: 1, stock: 10, godownStock: 4 };

type Typed = { [Field in CountField]?: number | null };

/**
 * Fields are typed in the order they are written, all against the same stock: 10 in total, 4 in
 * the godown, so 6 in the shop.
 */
const count = (scope: AuditScope, typed: Typed) =>
  Object.entries(typed).reduce(
    (entry, [field, value]) => withCount(scope, entry, stocked, field as CountField, value),
    newEntry(stocked),
  );

/**
 * A place outside the scope enters both sums as recorded: 5 in the shop plus the recorded 4 makes
 * 9 against 10, so -1.
 */
const CASES: readonly [AuditScope, Typed, Partial<AuditEntry>, string][] = [
  ["shop", { shop: 5 }, { systemStock: 10, systemGodown: 4, physicalCount: 9, godownCount: 4 }, "Shortage -1"],
  ["shop", { shop: null }, { physicalCount: null, baseShop: null }, "Not Counted"],
  ["godown", { godown: 6 }, { systemStock: 10, physicalCount: 12, godownCount: 6 }, "Overage +2"],
  ["both", { shop: 6 }, { systemStock: 10, physicalCount: null, godownCount: null }, "Not Counted"],
  ["both", { shop: 6, godown: 3 }, { systemStock: 10, physicalCount: 9, godownCount: 3 }, "Shortage -1"],
  ["both", { shop: 5.5, godown: 4.5 }, { physicalCount: 10, godownCount: 4.5 }, "Match"],
  [undefined, { total: 8, godownPart: 3 }, { systemStock: 10, physicalCount: 8, godownCount: 3 }, "Shortage -2"],
];

test.each(CASES)("counting %s, %j adds up to %j", (scope, typed, sums, label) => {
  const entry = count(scope, typed);
  expect(entry).toMatchObject(sums);
  expect(diffLabel(getDiff(entry))).toBe(label);
});

test("one of two places is half a count, and each has its own difference", () => {
  expect([{ shop: 6 }, { shop: 6, godown: 3 }].map((typed) => isPartlyCounted("both", count("both", typed)))).toEqual([
    true,
    false,
  ]);
  const entry = count("both", { shop: 6, godown: 3 });
  expect([placeDifference(entry, "shop"), placeDifference(entry, "godown")]).toEqual([0, -1]);
});

// Only the shop's own stock matters to a shop count. Carrying 2 in gives 12 - 6 = 6, as before; a
// sale leaves 9 - 4 = 5 against a base of 6.
test("a count is to be checked again once its place has changed, and then holds for what is there now", () => {
  const entry = count("shop", { shop: 5 });
  const carried = { ...stocked, stock: 12, godownStock: 6 };
  expect(changedPlaces("shop", entry, carried)).toEqual([]);

  const sold = { ...stocked, stock: 9 };
  expect(changedPlaces("shop", entry, sold)).toEqual(["shop"]);
  const kept = keepCounts("shop", entry, sold);
  expect(kept).toMatchObject({ baseShop: 5, systemStock: 9, physicalCount: 9 });
  expect(changedPlaces("shop", kept, sold)).toEqual([]);
});

// Adding keeps the base of 6 although the shop now holds 5. Emptying clears the base, so the next
// scan takes 5 anew, as typing does.
test("a scan that adds to a count leaves it to be checked, until it was emptied or typed", () => {
  const sold = { ...stocked, stock: 9 };
  for (const scope of ["shop", "both"] as const) {
    const scanned = withMore(scope, withMore(scope, newEntry(stocked), stocked, "shop", 5), stocked, "shop", 1);
    const again = withMore(scope, scanned, sold, "shop", 1);
    expect(again).toMatchObject({ shopCount: 7, baseShop: 6 });
    expect(changedPlaces(scope, again, sold)).toEqual(["shop"]);
    const emptied = withCount(scope, again, sold, "shop", null);
    for (const anew of [withMore(scope, emptied, sold, "shop", 5), withCount(scope, again, sold, "shop", 5)]) {
      expect(anew).toMatchObject({ shopCount: 5, baseShop: 5 });
      expect(changedPlaces(scope, anew, sold)).toEqual([]);
    }
  }
  // Without places the total behaves alike: the scan makes 11, still compared with 10 rather than
  // 9.
  const total = withMore(undefined, withMore(undefined, newEntry(stocked), stocked, "total", 10), sold, "total", 1);
  expect(total).toMatchObject({ physicalCount: 11, systemStock: 10 });
});
