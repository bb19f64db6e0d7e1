/*
 * Checks what a supplier scheme has earned and how its rule reads. Small builders make a scheme
 * and a purchase with defaults that fit each other, so each case names only what it changes. The
 * cases cover the reward of every scheme type, which purchases or sales count, what earlier claims
 * take off, and the one-line rule.
 */
import { expect, test } from "vitest";
import { schemeClaimId } from "../../shared/events/supplierScheme";
import type { Purchase, PurchaseLine } from "../../shared/records/purchase";
import type { SupplierScheme } from "../../shared/records/supplierScheme";
import { schemeProgress, schemeRule } from ".";

/**
 * By default one rupee per bag on purchases, with no limit on categories, so the amount earned
 * equals the bags counted.
 */
const scheme = (fields: Partial<SupplierScheme> = {}): SupplierScheme => ({
  id: "ab12cd34",
  supplierId: "7",
  season: "kharif-2025",
  name: "Engro",
  type: "perBag",
  basis: "purchases",
  categories: "",
  rate: 1,
  createdAt: "",
  ...fields,
});
/**
 * A received purchase within Kharif 2025 from supplier 7. The id is a number here and the text "7"
 * in the scheme, so these cases also need ids compared across both forms.
 */
const bought = (qty: number, fields: Partial<Purchase> = {}, cost = 1_000, productId = 1) =>
  ({
    date: "2025-05-01",
    status: "Received",
    supplierId: 7,
    items: [{ productId, qty, cost } as PurchaseLine],
    ...fields,
  }) as Purchase;
/**
 * The blank and the small letters in " dap" are deliberate input: the category is trimmed and
 * lowercased before it is compared with the scheme's.
 */
const categories = new Map([
  ["1", " dap"],
  ["2", "Seeds"],
]);

// At 1,000 a bag, 25 bags under 10+1 give floor(25 / 10) × 1 = 2 free bags, worth 2 × 25,000 / 25
// = 2,000. Nine bags fill no lot, and zero bags must not divide by zero. 12.5 × 5 = 62.5 is
// rounded to 63. A target pays nothing at 50 of 100, but pays for all 120 bags once passed, with
// progress held at 1.
test.each<[Partial<SupplierScheme>, number, object]>([
  [{ type: "free", buy: 10, free: 1 }, 25, { freeBags: 2, earned: 2_000 }],
  [{ type: "free", buy: 10, free: 1 }, 9, { freeBags: 0, earned: 0 }],
  [{ type: "free", buy: 10, free: 1 }, 0, { freeBags: 0, earned: 0 }],
  [{ type: "perBag", rate: 12.5 }, 5, { earned: 63, freeBags: 0 }],
  [{ type: "target", target: 100, rate: 50 }, 50, { earned: 0, progress: 0.5 }],
  [{ type: "target", target: 100, rate: 50 }, 120, { earned: 6_000, progress: 1 }],
  [{ type: "rebate", percent: 2 }, 100, { earned: 2_000, value: 100_000 }],
])("%o earns for %d bags: %o", (fields, bags, expected) => {
  expect(schemeProgress(scheme(fields), [bought(bags)], categories, [])).toMatchObject({ bags, ...expected });
});

test("what counts is what came from the supplier in the season, of the scheme's categories", () => {
  // The first two lie on the first and last day of the season, one with a time that has to be cut
  // off. Whatever must not count has 1,000 bags, so a single slip would show in the sum.
  const purchases = [
    bought(1, { date: "2025-04-01T00:00" }),
    bought(2, { date: "2025-09-30" }),
    bought(1_000, { date: "2025-03-31" }),
    bought(1_000, { date: "2025-10-01" }),
    bought(1_000, { status: "Cancelled" }),
    bought(1_000, { status: "Pending" }),
    bought(1_000, { supplierId: 8 }),
    bought(4, {}, 1_000, 2),
  ];
  const bags = (fields: Partial<SupplierScheme>) => schemeProgress(scheme(fields), purchases, categories, []).bags;
  // Without categories 1 + 2 + 4 = 7 bags count. With "Urea, DAP" the 4 bags of seeds drop out,
  // leaving 3. "summer" names no season, so it has no days and nothing counts.
  expect([bags({}), bags({ categories: "Urea, DAP" }), bags({ season: "summer" })]).toEqual([7, 3, 0]);
});

test("of what the shop has sold, the supplier's goods count", () => {
  // Both products sold alike, but product 2 belongs to supplier 8, so only 5 bags worth 50 remain.
  // The 9 bags bought are left out because the scheme counts sales.
  const sold = [1, 2].map((productId) => ({ productId, quantity: 5, value: 50 }));
  const suppliers = new Map([
    ["1", "7"],
    ["2", "8"],
  ]);
  const progress = schemeProgress(scheme({ basis: "sales" }), [bought(9)], categories, [], sold, suppliers);
  expect(progress).toMatchObject({ bags: 5, value: 50, from: "2025-04-01", to: "2025-09-30" });
});

test("what was claimed can't be claimed again", () => {
  // The first claim is known by its id, the second by its reference alone. The third has a scheme
  // id one character short and must not be taken for this scheme, so 30 + 20 = 50 are claimed.
  const claims = [
    { id: schemeClaimId("ab12cd34", "2025-05-02"), refNo: "", debit: 30 },
    { id: "from-the-server", refNo: "SCHEME-ab12cd34-20250503", debit: 20 },
    { id: "SCHEME-ab12cd3-20250503", refNo: "", debit: 1_000 },
  ];
  // At one rupee per bag, 60 bags leave 60 - 50 = 10 to claim. 40 bags would leave -10, which is
  // held at 0.
  const claimable = (bags: number) => schemeProgress(scheme(), [bought(bags)], categories, claims).claimable;
  expect([claimable(60), claimable(40)]).toEqual([10, 0]);
});

test.each<[Partial<SupplierScheme>, string]>([
  [{ type: "free", buy: 10, free: 1, categories: " Urea " }, "10+1 free bags on Urea"],
  [{ rate: 1_250, basis: "sales" }, "Rs. 1,250 per bag (sales)"],
  [{ type: "target", target: 5_000, rate: 50, categories: "Urea" }, "Target 5,000 bags on Urea → Rs. 50 per bag"],
  [{ type: "rebate", percent: 1.5 }, "1.5% season rebate"],
])("the rule of %o reads %j", (fields, rule) => expect(schemeRule(scheme(fields))).toBe(rule));
