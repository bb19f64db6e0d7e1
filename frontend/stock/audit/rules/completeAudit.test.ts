// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { Variant } from "../../../../shared/records/product";
import type { StockAuditSession, StockMove } from "../../../../shared/records/stock";
import { openRealShop } from "../../../core/testing/realShop";
import { applyStockChanges } from "../../rules/stockChanges";
import { type CountField, newEntry, withCount } from "./auditEntries";
import { createAudit, deleteAudit, saveProgress } from "./auditRecords";
import type { AuditScope } from "./auditScopes";
import { COUNTS_OUTDATED, completeAudit, completionCommand } from "./completeAudit";
import type { Counts } from "./unsavedCounts";

type Typed = { [Field in CountField]?: number };

const chosen = { name: "June", notes: "", store: "", auditType: "standard", countMethod: "manual" } as const;

/** A shop with ten of an item, four of them in the godown, and an audit of it. */
async function openCount(scope: AuditScope, stock = 10) {
  // Six in the shop and four in the godown at the default stock of ten. The external id "mc:v1"
  // comes back as "v1" in the shop server's command.
  const variant = { id: 1, productId: 1001, sku: "A", stock, godownStock: 4, externalId: "mc:v1" } as Variant;
  const shop = await openRealShop({ pos_variants: [variant] });
  const audit = await createAudit({ ...chosen, scope }, [variant], "Ali");
  // Types the counts one field after the other into a fresh entry, against the stock the shop
  // opened with. A later sale doesn't reach this `variant`, which is how a count becomes outdated
  // here.
  const counts = (typed: Typed): Counts => ({
    1: Object.entries(typed).reduce(
      (entry, [field, count]) => withCount(scope, entry, variant, field as CountField, count),
      newEntry(variant),
    ),
  });
  return {
    shop,
    audit,
    counts,
    completion: (typed: Typed, hasGodown = true) => ({
      ...{ auditId: audit.id, counts: counts(typed), catalogue: [variant], hasGodown },
    }),
    // A function, so that each call reads the shop as it is at that moment. Without any stock move
    // yet, `moves` is an empty list.
    stored: () => ({
      variant: (shop.value("pos_variants") as Variant[])[0],
      moves: (shop.value("pos_stock_moves") ?? []) as StockMove[],
      audit: (shop.value("pos_stock_audits") as StockAuditSession[])[0],
    }),
  };
}

/**
 * Scope, typed counts, stock left, quantities moved, and whether the shop keeps godown stock. A
 * shop count of 5 plus the 4 in the godown leaves 9, a move of -1. A godown count of 6 plus the 6
 * in the shop leaves 12. Counts of 7 and 3 leave the total at 10, so the godown part changes
 * without a move. "both" with one place typed is not counted and changes nothing. Without a scope,
 * a total of 3 also brings the godown's 4 down to 3.
 */
const APPLIED: readonly [AuditScope, Typed, Partial<Variant>, number[], boolean?][] = [
  ["shop", { shop: 5 }, { stock: 9, godownStock: 4 }, [-1]],
  ["shop", { shop: 5 }, { stock: 9, godownStock: 4 }, [-1], false],
  ["godown", { godown: 6 }, { stock: 12, godownStock: 6 }, [2]],
  ["both", { shop: 6, godown: 3 }, { stock: 9, godownStock: 3 }, [-1]],
  ["both", { shop: 7, godown: 3 }, { stock: 10, godownStock: 3 }, []],
  ["both", { shop: 2 }, { stock: 10, godownStock: 4 }, []],
  [undefined, { total: 3 }, { stock: 3, godownStock: 3 }, [-7]],
  [undefined, { total: 8, godownPart: 1 }, { stock: 8, godownStock: 1 }, [-2], false],
];

test.each(APPLIED)("a count of %s with %j leaves %j", async (scope, typed, left, moved, hasGodown) => {
  const { audit, completion, stored } = await openCount(scope);
  // Somebody other than the audit's creator completes it, to tell the two names apart: the moves
  // carry "Sana", the audit and its log go by `createdBy`.
  await completeAudit(completion(typed, hasGodown), "Sana");
  const after = stored();
  expect(after.variant).toMatchObject(left);
  expect(after.moves.map(({ qty }) => qty)).toEqual(moved);
  const by = { type: "audit", reason: `Stock audit ${audit.ref}`, note: "June", user: "Sana", externalId: audit.id };
  for (const move of after.moves) expect(move).toMatchObject(by);
  expect(after.audit).toMatchObject({ status: "completed", completedBy: "Ali", createdBy: "Ali" });
  expect(after.audit?.log.map(({ action }) => action)).toEqual(["Audit Created", "Audit Completed"]);
});

test("a count that can't be applied changes nothing", async () => {
  const sold = await openCount("shop");
  // Sells one after the audit was made: the stock is 9, while the counts still rest on 10.
  await applyStockChanges([{ productId: 1, delta: -1, type: "adjustment", reason: "Sold", user: "Ali" }]);
  // Taken after the sale, so the comparison below shows that the refused completion wrote neither
  // stock, moves nor audit.
  const afterSale = sold.stored();
  await expect(completeAudit(sold.completion({ shop: 5 }), "Ali")).rejects.toThrow(COUNTS_OUTDATED);
  expect(sold.stored()).toEqual(afterSale);

  // Scope, stock, typed counts, godown stock on or off, and a part of the expected sentence.
  // `settledAudit` refuses the first; the other two pass it and are refused further on.
  const refusals = [
    ["both", 10, { shop: 5, godown: 4 }, false, "Godown stock is turned off"],
    [undefined, 10, { total: 8, godownPart: 9 }, true, "The godown count (9) cannot be more than"],
    ["shop", -2, { shop: 1 }, true, "Stock changed while the audit was being completed."],
  ] as const;
  for (const [scope, stock, typed, hasGodown, sentence] of refusals) {
    // A new shop for each case, as the stock differs and no case may see what another left.
    const { completion } = await openCount(scope, stock);
    await expect(completeAudit(completion(typed, hasGodown), "Ali")).rejects.toThrow(sentence);
  }
});

test("a completed audit is never counted or applied again, and a deleted one doesn't come back", async () => {
  const { audit, counts, completion, stored } = await openCount("shop");
  await completeAudit(completion({ shop: 5 }), "Ali");
  const completed = stored();
  // `openAudit` refuses before any entries are put together, so the empty catalogue plays no part.
  await expect(saveProgress(audit.id, counts({ shop: 1 }), [])).rejects.toThrow("This audit is already completed.");
  await expect(completeAudit(completion({ shop: 1 }), "Ali")).rejects.toThrow("This audit is already completed.");
  expect(stored()).toEqual(completed);

  const other = await createAudit({ ...chosen, scope: "shop" }, [], "Ali");
  // The last five characters leave out the year, so this holds in any year. The second number is
  // one more than the one audit stored before it.
  expect([audit.ref.slice(-5), other.ref.slice(-5)]).toEqual(["-0001", "-0002"]);
  await deleteAudit(other.id);
  // The stored audit is looked up again within the write; without that, saving would put the
  // deleted one back.
  await expect(saveProgress(other.id, {}, [])).rejects.toThrow("This audit was deleted.");
});

test("where the stock is the shop server's, the counts are saved and sent to it", async () => {
  const { audit, completion, stored } = await openCount("both");
  const command = await completionCommand(completion({ shop: 6, godown: 3 }));
  // 6 and 3 make 9, sent in thousandths as 9,000, along with the 10,000 the count was made
  // against.
  expect(command).toMatchObject({
    type: "audit",
    reference: audit.ref,
    lines: [{ variantId: "v1", expectedStockMilli: 10_000, quantityMilli: 9_000, godownMilli: 3_000 }],
  });
  // The expected godown stock goes along because this audit has a scope.
  expect(command.lines[0]).toMatchObject({ expectedGodownMilli: 4_000, reason: `Stock audit ${audit.ref}` });
  // This PC's stock stays at 10 and no move is written: the command has yet to complete the audit.
  // The counts are already in its entries, and the log has gained no row.
  expect(stored()).toMatchObject({
    variant: { stock: 10 },
    moves: [],
    audit: { status: "in_progress", entries: { 1: { physicalCount: 9 } }, log: [{ action: "Audit Created" }] },
  });
});
