// @vitest-environment jsdom
import { expect, test } from "vitest";
import { createAudit } from "../../../../shared/events/stockAudit";
import { rememberCounts } from "../../../../shared/events/stockAuditCounts";
import { newEntry, withCount } from "../../../../shared/events/stockAuditEntries";
import type { Variant } from "../../../../shared/records/product";
import { stockOf } from "../../../catalogue/testing/goods";
import { performEvent } from "../../../core/store/performEvent";
import { patchItemsAsync } from "../../../core/store/rowPatches";
import { sharedRows } from "../../../core/store/storeClient";
import { openRealShop } from "../../../core/testing/realShop";
import { completeHere } from "./completeHere";

/**
 * `stock` is the total of both places, so of these 5 pieces 2 are in the godown and 3 in the shop.
 */
const GOODS = Array.from({ length: 600 }, (_, place) => ({ id: place + 1, stock: 5, godownStock: 2 }));

test("a shop sells while its first audit ends, and every piece sold is off what was counted", async () => {
  const godown = { enabled: true, name: "Godown" };
  const shop = await openRealShop({ ...stockOf(...GOODS).stored, godown_settings: godown });
  const chosen = { id: "a-1", name: "First", notes: "", store: "", scope: "both", auditType: "standard" } as const;
  await performEvent(createAudit, { ...chosen, countMethod: "manual", user: "Nadia" });
  const goods = sharedRows("pos_variants") as Variant[];
  const entries = goods.map((variant) => {
    const inGodown = variant.id === 1 ? 3 : 2;
    // Each item is counted as 7 in all, two more than recorded: 4 and 3 for the first, 5 and 2 for
    // the rest. The shop's count goes in first, and the godown's is added to that entry.
    const inShop = withCount("both", newEntry(variant), variant, "shop", 7 - inGodown);
    return withCount("both", inShop, variant, "godown", inGodown);
  });
  await performEvent(rememberCounts, { auditId: "a-1", entries });

  /** As a sale leaves it, by what the screens know at that moment. */
  const sell = async (id: number, quantity: number) => {
    // The row is looked up at the moment of the sale, so the sale takes its pieces off whatever
    // stock the screens show by then.
    const variant = sharedRows("pos_variants").find((each) => each.id === id) as Variant;
    await patchItemsAsync({ pos_variants: { upsert: [{ ...variant, stock: variant.stock - quantity }] } });
  };
  const ask = window.posData?.requestAsync;
  let isSold = false;
  if (window.posData && ask) {
    window.posData.requestAsync = async (request) => {
      // The first sale slips in just before the first staged write goes out, when the audit has
      // already worked out its stock. The flag is set before selling, so that a staged write of
      // the sale itself doesn't start another one.
      if (request.op === "stage" && !isSold) {
        isSold = true;
        await sell(1, 1);
      }
      return ask(request);
    };
  }
  await completeHere({ auditId: "a-1", user: "Nadia" });
  // Two more were found than recorded, and as many are sold before the shop has written that.
  await sell(600, 2);
  // Staged rows reach the database later, so the test waits until none is left before it reads
  // them.
  await expect.poll(() => shop.database.staged.unwrittenKeys()).toEqual([]);

  const found = (shop.value("pos_variants") as Variant[]).map(({ stock, godownStock }) => `${stock} ${godownStock}`);
  // The first item was counted as 7 and sold once, which leaves 6 with 3 in the godown. The last
  // lost two and has 5. The 598 between keep the 7 that were counted.
  expect(found).toEqual(["6 3", ...Array(598).fill("7 2"), "5 2"]);
  // The rows that the screens hold must end up the same as the stored ones, or the next sale would
  // start from a wrong stock.
  expect(sharedRows("pos_variants")).toEqual(shop.value("pos_variants"));
  expect(shop.value("pos_stock_audits")).toMatchObject([{ id: "a-1", status: "completed" }]);
  // One move for each counted item; the two sales only patch rows and add none.
  expect(shop.value("pos_stock_moves")).toHaveLength(600);
  expect(shop.failures).toEqual([]);
});
