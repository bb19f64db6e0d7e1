/*
 * Checks when countedSince names goods whose stock a purchase changes although they were counted
 * since. Each case combines a stored and a saved purchase with one audit, whose day varies while
 * the day of entry and today stay fixed. A name is expected if the pieces change and the count
 * came late enough.
 */
import { expect, test } from "vitest";
import { catalogueItem } from "../../shared/catalogue/catalogueItem";
import type { ProductHeader, Variant } from "../../shared/records/product";
import type { Purchase } from "../../shared/records/purchase";
import { countedSince } from "./useCountNotice";

const [MONDAY, TUESDAY, TODAY] = ["2026-03-09", "2026-03-10", "2026-03-11"];
const header = { id: 1001, name: "Tea", attributes: {} } as unknown as ProductHeader;
/**
 * Packs 1 and 2 differ in expiry alone and pass as batches of one item; pack 3 has another size.
 * So a count of 1 speaks for 2 but not for 3.
 */
const pack = (id: number, attributes: Record<string, string>) =>
  catalogueItem(header, { id, productId: 1001, sku: `T${id}`, attributes } as Variant, { packName: "" });
const products = [
  pack(1, { pack_size: "1 kg", expiry_date: "2027-01" }),
  pack(2, { pack_size: "1 kg", expiry_date: "2028-01" }),
  pack(3, { pack_size: "2 kg" }),
];

/**
 * The productId goes into the line, and the other changes override the purchase itself.
 */
const bought = (date: string, qty: number, more: Partial<Purchase> & { productId?: number } = {}) => {
  const { productId = 1, ...changes } = more;
  const items = [{ productId, name: "Tea", sku: "", qty, cost: 90 }];
  return { ...{ id: "p-1", date, status: "Received" as const, items }, ...changes };
};

test.each<[string, Parameters<typeof countedSince>[0], string, boolean]>([
  ["a bill of the day before the count", { saved: bought(MONDAY, 24) }, TUESDAY, true],
  ["a bill of the day of the count", { saved: bought(TUESDAY, 24) }, TUESDAY, true],
  ["a bill of the day after the count", { saved: bought(TUESDAY, 24) }, MONDAY, false],
  ["today's bill", { saved: bought(TODAY, 24) }, TODAY, false],
  ["an order that hasn't come", { saved: bought(MONDAY, 24, { status: "Pending" }) }, TUESDAY, false],
  ["a late bill of another batch", { saved: bought(MONDAY, 24, { productId: 2 }) }, TUESDAY, true],
  ["a late bill of another pack", { saved: bought(MONDAY, 24, { productId: 3 }) }, TUESDAY, false],
  ["a purchase that is cancelled after a count", { stored: bought(MONDAY, 24) }, TODAY, true],
  ["a purchase that was entered after the count", { stored: bought(MONDAY, 24) }, MONDAY, false],
  ["other pieces", { stored: bought(MONDAY, 24), saved: bought(MONDAY, 12) }, TODAY, true],
  ["another date alone", { stored: bought(MONDAY, 24), saved: bought(TUESDAY, 24) }, TODAY, false],
])("whether the count of its goods is named for %s", (_, purchases, countedOn, isNamed) => {
  // Only product 1 was counted. At 08:00 UTC the local day is the same in most time zones, which
  // matters because late bills compare days. A stored purchase compares full times instead:
  // Monday's count lies before Tuesday's entry, today's after it.
  const entries = { 1: { productId: 1, systemStock: 12, physicalCount: 36 } };
  const audits = [{ completedAt: `${countedOn}T08:00:00.000Z`, entries }];
  const names = countedSince(purchases, { audits, entered: `${TUESDAY}T08:00:00.000Z` }, { today: TODAY, products });
  expect(names).toEqual(isNamed ? ["Tea"] : []);
});
