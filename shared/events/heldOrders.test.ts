/*
 * Calls the plan of settleSentBill directly on small records made here, so neither a store nor a
 * shop server takes part. The table varies the stored bill and its returns to fix when a sent
 * order counts as sold; the last test covers leftBy on an unsold one.
 */
import { expect, test } from "vitest";
import type { HeldOrder } from "../records/heldOrder";
import type { SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { settleSentBill } from "./heldOrders";

const sent = { id: "H", sentWith: "INV-7" };
/** As earlier versions have left it, too. */
const note = { ...sent, label: "Order 1" } as HeldOrder;
const bill = { id: "INV-7", serverCreditRequestId: "R" } as SaleOrder;
/**
 * Only a return whose request id equals the bill's own, "R", undoes the sale; "another" leaves it
 * sold.
 */
const returnedFor = (serverReturnRequestId?: string) => [{ id: "RTN", serverReturnRequestId } as SaleReturn];

test.each([
  ["isn't here", undefined, undefined, false],
  ["is here", bill, undefined, true],
  ["came back since", bill, returnedFor("another"), true],
  ["was given up, and cancelled at the server", bill, returnedFor("R"), false],
] as const)("without an answer, the bill of a sale %s", (_case, stored, returns, isSold) => {
  const { sets, answer } = settleSentBill.plan(sent, { held: [note], bill: stored, returns }, new Date());
  const { sentWith: _, ...order } = note;
  // Either way the order stays in the list without sentWith; takenBy alone marks it as ended.
  expect([answer, sets?.pos_held_orders]).toEqual([isSold, [isSold ? { ...order, takenBy: "INV-7" } : order]]);
});

test("what was not sold comes back to whoever had sold it, unless she serves the next customer already", () => {
  const leftBy = { id: "1", name: "Sara" };
  for (const staysOnHold of [false, true]) {
    const { sets } = settleSentBill.plan(
      { ...sent, staysOnHold },
      { held: [{ ...note, leftBy }] } as never,
      new Date(),
    );
    // No bill is stored, so both rounds end unsold.
    expect(sets?.pos_held_orders).toEqual([{ id: "H", label: "Order 1", ...(!staysOnHold && { leftBy }) }]);
  }
});
