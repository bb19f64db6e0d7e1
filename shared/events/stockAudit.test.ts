// @vitest-environment jsdom
import { expect, test } from "vitest";
import { performEvent, readAnswers } from "../../frontend/core/store/performEvent";
import { openRealShop } from "../../frontend/core/testing/realShop";
import { applyStockChanges } from "../../frontend/stock/testing/applyStockChanges";
import { withoutGodown } from "../catalogue/godown";
import type { Variant } from "../records/product";
import type { AuditCount, StockAuditSession, StockMove } from "../records/stock";
import { COUNTS_OUTDATED, completeAudit, createAudit, deleteAudit, type NewAudit, saveCounts } from "./stockAudit";
import { forgetCounts, rememberCounts, removeTakenCounts, storedCounts } from "./stockAuditCounts";
import { type AuditScope, type CountField, newEntry, withCount } from "./stockAuditEntries";

type Typed = { [Field in CountField]?: number };

/** A shop with ten of an item, four of them in the godown, and an audit of it. */
async function openCount(scope: AuditScope, { stock = 10, hasGodown = true } = {}) {
  // `stock` is the total and includes the godown's four, so six of the usual ten lie in the shop.
  // The "v1" in `externalId` is the `variantId` that the shop server's command has to name.
  const variant = { id: 1, productId: 1001, sku: "A", stock, godownStock: 4, externalId: "mc:v1" } as Variant;
  const shop = await openRealShop({
    godown_settings: { enabled: hasGodown, name: "Godown" },
    pos_variants: [variant],
  });
  const begin = (id: string) => {
    const chosen: NewAudit = {
      id,
      scope,
      name: "June",
      notes: "",
      store: "",
      auditType: "standard",
      countMethod: "manual",
    };
    return performEvent(createAudit, { ...chosen, user: "Ali" });
  };
  const ref = await begin("a-1");
  // With the godown off, completing an audit compares the counts with goods that went through
  // `withoutGodown`. The entries have to start from the same view.
  const shown = hasGodown ? variant : withoutGodown(variant);
  // Builds the entry from the goods as they were when the audit was opened, not as they are now.
  // With nothing typed it stays a new entry without a count.
  const count = (typed: Typed) =>
    Object.entries(typed).reduce(
      (entry, [field, count]) => withCount(scope, entry, shown, field as CountField, count),
      newEntry(shown),
    );
  const save = (typed: Typed, auditId = "a-1") => performEvent(saveCounts, { auditId, entries: [count(typed)] });
  return {
    shop,
    ref,
    begin,
    save,
    type: (typed: Typed) => performEvent(rememberCounts, { auditId: "a-1", entries: [count(typed)] }),
    // Saved and merely typed counts share the rows of `pos_unsaved_counts`; `storedCounts`
    // separates them for one audit.
    counts: () => storedCounts(shop.value("pos_unsaved_counts") as AuditCount[], "a-1"),
    // Saves first, because the end of an audit takes in the saved counts. Sana completes what Ali
    // began, so the tests can tell the two users apart.
    async complete(typed: Typed) {
      await save(typed);
      await performEvent(completeAudit, { auditId: "a-1", user: "Sana" });
    },
    stored: () => ({
      variant: (shop.value("pos_variants") as Variant[])[0],
      moves: (shop.value("pos_stock_moves") ?? []) as StockMove[],
      audit: (shop.value("pos_stock_audits") as StockAuditSession[])[0],
    }),
  };
}

/**
 * Each row has the scope, what is typed, the goods afterwards, the quantities of the movements and
 * the options of the shop. Of ten goods six lie in the shop: five counted there and four left in
 * the godown make 9, a movement of -1. Seven and three still make 10, so the godown changes
 * without a movement. With "both", a count of one place alone changes nothing. Without a scope, a
 * total of 3 also cuts the godown's four down to 3.
 */
const APPLIED: readonly [AuditScope, Typed, Partial<Variant>, number[], Parameters<typeof openCount>[1]?][] = [
  ["shop", { shop: 5 }, { stock: 9, godownStock: 4 }, [-1]],
  ["godown", { godown: 6 }, { stock: 12, godownStock: 6 }, [2]],
  ["both", { shop: 6, godown: 3 }, { stock: 9, godownStock: 3 }, [-1]],
  ["both", { shop: 7, godown: 3 }, { stock: 10, godownStock: 3 }, []],
  ["both", { shop: 2 }, { stock: 10, godownStock: 4 }, []],
  [undefined, { total: 3 }, { stock: 3, godownStock: 3 }, [-7]],
  [undefined, { total: 8, godownPart: 1 }, { stock: 8, godownStock: 1 }, [-2]],
  // While the godown is off, everything lies in the shop.
  ["shop", { shop: 9 }, { stock: 9, godownStock: undefined }, [-1], { hasGodown: false }],
  [undefined, { total: 8, godownPart: 1 }, { stock: 8, godownStock: undefined }, [-2], { hasGodown: false }],
  // What was sold before it came in counts as none.
  ["shop", { shop: 1 }, { stock: 1 }, [3], { stock: -2 }],
];

test.each(APPLIED)("a count of %s with %j leaves %j", async (scope, typed, left, moved, shop) => {
  const { ref, complete, stored } = await openCount(scope, shop);
  await complete(typed);
  const after = stored();
  // `toMatchObject` wants an expected key to exist even when its value is undefined. The default
  // supplies `godownStock` where the stored variant has none, and a stored value overrides it.
  expect({ godownStock: undefined, ...after.variant }).toMatchObject(left);
  expect(after.moves.map(({ qty }) => qty)).toEqual(moved);
  const by = { type: "audit", reason: `Stock audit ${ref}`, note: "June", user: "Sana", externalId: "a-1" };
  for (const move of after.moves) expect(move).toMatchObject(by);
  // The record names its creator as the one who completed it, in `completedBy` and in the log.
  // Sana, who sent the request, stands only on the movements.
  expect(after.audit).toMatchObject({ status: "completed", completedBy: "Ali", createdBy: "Ali" });
  expect(after.audit?.log.map(({ action }) => action)).toEqual(["Audit Created", "Audit Completed"]);
});

test("a count that can't be applied is saved, and changes no stock", async () => {
  const sold = await openCount("shop");
  await sold.save({ shop: 5 });
  await applyStockChanges([{ productId: 1, delta: -1, type: "adjustment", reason: "Sold", user: "Ali" }]);
  const afterSale = sold.stored();
  await expect(performEvent(completeAudit, { auditId: "a-1", user: "Ali" })).rejects.toThrow(COUNTS_OUTDATED);
  // The count was made against ten, and nine are left after the sale. The refusal comes before
  // anything is written, so goods, movements and audit stay as the sale left them.
  expect(sold.stored()).toEqual(afterSale);

  const tooMuch = await openCount(undefined);
  await expect(tooMuch.complete({ total: 8, godownPart: 9 })).rejects.toThrow(
    "The godown count (9) cannot be more than",
  );
  // An audit that includes the godown can't be completed while the godown is off, whatever was
  // counted. One of the shop alone still can, as a row of `APPLIED` shows.
  const closed = await openCount("both", { hasGodown: false });
  await expect(closed.complete({ shop: 5, godown: 4 })).rejects.toThrow("Godown stock is turned off");
});

test("what nobody has saved is forgotten, and in the place of a changed count stands the saved one again", async () => {
  const { type, save, begin, complete, counts, shop } = await openCount("shop");
  const shown = () => {
    const { saved, unsaved } = counts();
    return [saved[1]?.shopCount, unsaved[1]?.shopCount];
  };
  // Each step goes on from the state that the one before it left, so their order matters. The
  // pairs are the saved and the unsaved count: forgetting drops only the second, and the saved 5
  // shows again after 7 and 8 were typed.
  const steps: [() => Promise<unknown>, (number | undefined)[]][] = [
    [() => type({ shop: 3 }), [undefined, 3]],
    [() => performEvent(forgetCounts, "a-1"), [undefined, undefined]],
    [() => save({ shop: 5 }), [5, undefined]],
    [() => type({ shop: 7 }), [5, 7]],
    [() => type({ shop: 8 }), [5, 8]],
    [() => performEvent(forgetCounts, "a-1"), [5, undefined]],
  ];
  for (const [step, expected] of steps) {
    await step();
    expect(shown()).toEqual(expected);
  }
  // The saved 5 is what blocks the deletion; counts that were only typed would not.
  await expect(performEvent(deleteAudit, "a-1")).rejects.toThrow("This audit has saved counts.");

  // The counts of another audit, which is still under way, stay.
  await begin("a-2");
  await save({ shop: 1 }, "a-2");
  await complete({ shop: 6 });
  // Completing `a-1` leaves its rows in place, and this separate event clears them away. It must
  // spare the rows of audits that are still open.
  expect(await performEvent(removeTakenCounts, undefined)).toBe(false);
  expect(shop.value("pos_unsaved_counts")).toMatchObject([{ auditId: "a-2" }]);
});

test("what was counted of goods that were deleted since is left out, on whichever PC it was counted", async () => {
  const { shop, save, complete, stored } = await openCount("shop", { stock: 0, hasGodown: false });
  const deleted = { ...stored().variant, deletedAt: "2026-03-14T10:00:00Z" } as Variant;
  await save({ shop: 8 });
  // The count is saved once before the deletion arrives from outside and once after it. Both times
  // `settledAudit` puts a new, uncounted entry in its place, so the 8 moves no stock.
  shop.changeOutside({ pos_variants: [deleted] });
  await complete({ shop: 8 });
  expect(stored()).toMatchObject({
    variant: { stock: 0 },
    moves: [],
    audit: { entries: { 1: { physicalCount: null } } },
  });
  // A direct stock change of the same goods is refused, whereas the audit passes over them and
  // still completes.
  const found = { productId: 1, delta: 8, type: "adjustment", reason: "Found", user: "Ali" } as const;
  await expect(applyStockChanges([found])).rejects.toThrow("The item A was deleted.");
});

test("a completed audit is never counted or applied again, and a deleted one doesn't come back", async () => {
  const { ref, begin, save, complete, stored } = await openCount("shop");
  await complete({ shop: 5 });
  const completed = stored();
  await expect(save({ shop: 1 })).rejects.toThrow("This audit is already completed.");
  // Completing again is no error, unlike saving: `plan` answers at once and writes no second
  // movement or log row.
  await performEvent(completeAudit, { auditId: "a-1", user: "Ali" });
  expect(stored()).toEqual(completed);

  // The last five characters leave out the year, which depends on the clock. Beginning `a-2` twice
  // finds the stored audit by its id and answers the same reference, instead of counting up to
  // "-0003".
  expect([ref.slice(-5), (await begin("a-2")).slice(-5), (await begin("a-2")).slice(-5)]).toEqual([
    "-0001",
    "-0002",
    "-0002",
  ]);
  await performEvent(deleteAudit, "a-2");
  await expect(save({}, "a-2")).rejects.toThrow("This audit was deleted.");
});

test("where the stock is the shop server's, it gets the saved counts", async () => {
  const { ref, save } = await openCount("both");
  await save({ shop: 6, godown: 3 });
  const audit = { auditId: "a-1", user: "Ali" };
  // Reads the same answers that the event asks for and only builds the command; nothing is sent to
  // a server.
  const command = completeAudit.inShop?.command(audit, await readAnswers(completeAudit.asks(audit)));
  // Quantities go out in thousandths: ten expected become 10_000, and six in the shop with three
  // in the godown become 9_000. The random `requestId` is left out of the comparison.
  expect(command).toMatchObject({
    to: "stock",
    request: {
      auditId: "a-1",
      command: {
        type: "audit",
        reference: ref,
        lines: [{ variantId: "v1", expectedStockMilli: 10_000, quantityMilli: 9_000, godownMilli: 3_000 }],
      },
    },
  });
});

// The goods stand at -60, which the entry holds as 0. Without a godown the -60 is added back to
// what is expected, so a count of 5 means a difference of 65. The row with 0 shows that zero is a
// real count and is sent too. With a godown the expected stock stays 0.
test.each([
  // The server books the difference that was found.
  [false, { shop: 5 }, { expectedStockMilli: -60_000, quantityMilli: 5_000 }],
  [false, { shop: 0 }, { expectedStockMilli: -60_000, quantityMilli: 0 }],
  // It compares the places, where nobody can count less than nothing.
  [true, { shop: 5 }, { expectedStockMilli: 0, expectedGodownMilli: 0, quantityMilli: 5_000 }],
])(
  "with a godown: %j, a count of what stands below zero is sent as it counts there",
  async (hasGodown, typed, line) => {
    const { save } = await openCount("shop", { stock: -60, hasGodown });
    await save(typed);
    const audit = { auditId: "a-1", user: "Ali" };
    const command = completeAudit.inShop?.command(audit, await readAnswers(completeAudit.asks(audit)));
    expect(command).toMatchObject({ request: { command: { lines: [line] } } });
  },
);
