/*
 * Checks that planned prices whose day has come are applied on the server PC even while a cashier
 * is signed in. The test adds a product with two batches, stores three plans in mixed order and
 * runs applyDueRates once. The prices, the remaining plans and the price history then show which
 * plans were applied, and in what order.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { localDay } from "../../shared/day/businessDay";
import { productEditCommand } from "../../shared/events/productCommand";
import type { RateOrder } from "../../shared/records/rateOrder";
import { checkStoreRequest } from "../bridge/store/checkStoreRequest";
import { counterMethods } from "../counter/counterMethods";
import { readList } from "../database/testShop";
import { OWNER, openServerPc } from "../shopServer/testServerPc";
import { applyDueRates } from "./plannedRates";

/**
 * Batches differ only in their number and share the price of 4,400.
 */
const batch = (batch_no: string) => ({
  ...{ shopId: randomUUID(), sku: batch_no, barcode: batch_no, price: 4_400, cost: 4_000, discount: 0, stock: 50 },
  ...{ lowStockLimit: 0, status: "Active" as const, attributes: { pack_size: "50 kg", batch_no } },
});

function urea() {
  const attributes = { product_kind: "Khaad" };
  const texts = { name: "Urea", category: "Urea", brand: "", description: "", image: "" };
  // The command is sent with imageData, so its image field is taken out first.
  const { image: _none, ...command } = productEditCommand({
    ...{ product: null, header: { ...texts, supplierId: null, taxRate: null, status: "Active", attributes } },
    ...{ rows: [batch("U7"), batch("U8")], variants: [], variantOnly: false },
    ...{ detachedId: randomUUID(), requestId: randomUUID() },
  });
  return { ...command, imageData: "" };
}

test("on the server PC planned rates begin on their day for every counter, also when no administrator is there", async () => {
  const { context, database, ...steps } = await openServerPc();
  database.set("biz_type", "agri");
  await steps.setUpServer();
  await steps.pairOwnCounter();
  expect(await counterMethods.editCatalogue(context, urea())).toMatchObject({ ok: true });
  const prices = () => readList(database, "pos_variants").map(({ price }: { price: number }) => price);
  await expect.poll(prices).toEqual([4_400, 4_400]);

  const [{ id: variantId }] = readList(database, "pos_variants");
  // The last digit of the price also gives the day on which the plan was written: 4,603 becomes 3
  // January, 4,502 becomes 2 January.
  const planned = (days: number, newPrice: number): RateOrder => {
    const effective = localDay(context.clock() + days * 86_400_000);
    const entry = { id: effective, user: OWNER.username, at: `2026-01-0${newPrice % 10}T10:00:00.000Z` };
    return { ...entry, effective, prices: [{ variantId, newPrice }], notified: [] };
  };
  // Today's plan stands before yesterday's, so applying them in list order would end at 4,502.
  const orders = [planned(0, 4_603), planned(-1, 4_502), planned(3, 4_401)];
  const plan = { op: "set", key: "pos_price_schedule", value: JSON.stringify(orders) } as const;
  expect(() => checkStoreRequest(context, plan)).not.toThrow();
  // From here on a cashier is signed in, who may not store plans. The list is therefore written
  // straight to the database below.
  if (context.session.user) context.session.user = { ...context.session.user, role: "cashier" };
  expect(() => checkStoreRequest(context, plan)).toThrow("Only the administrator can do this.");
  database.set(plan.key, plan.value);
  await applyDueRates(context);

  // The plans name only the first batch, yet both batches of the product get the new price.
  await expect.poll(prices).toEqual([4_603, 4_603]);
  // Only the plan for three days ahead is left; the two that were due are removed.
  expect(readList(database, "pos_price_schedule")).toEqual([orders[2]]);
  // Newest first: 4,400 to 4,502 and then 4,502 to 4,603, once for each batch. The latest change
  // bears the name of whoever planned it, not that of the cashier.
  expect(readList(database, "pos_price_history")).toMatchObject([
    ...[0, 1].map(() => ({ oldPrice: 4_502, newPrice: 4_603, user: OWNER.username })),
    ...[0, 1].map(() => ({ oldPrice: 4_400, newPrice: 4_502 })),
  ]);
});
