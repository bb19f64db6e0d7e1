// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { expect, onTestFinished, test } from "vitest";
import type { SaleAnomaly, SalesReviewRequest } from "../../../../shared/bridge/salesReview";
import type { SessionUser } from "../../../../shared/records/account";
import type { LostRecord } from "../../../../shared/shopServer/restoredShop";
import { AuthContext } from "../../../core/auth";
import { signedIn } from "../../../core/testing/openScreen";
import { renderHook } from "../../../core/testing/renderHook";
import { keptApartText } from "./keptApartTexts";
import { anomalyText, conflictTitle } from "./salesReviewTexts";
import { useSalesReview } from "./useSalesReview";

test.each<[SaleAnomaly, string]>([
  [{ type: "negative_stock", stockMilli: -2_500, variantId: 42, line: 1 }, "Stock below zero: -2.5 (42)"],
  [
    { type: "price_differs", line: 3, soldPaisa: 15_000, serverPaisa: 16_050 },
    "Line 3: Sold at Rs. 150; current price Rs. 160.5",
  ],
  [{ type: "unknown_item", line: 0, name: "Rice" }, "Item absent from shared catalogue: Rice"],
  [{ type: "item_stopped", line: 2 }, "Line 2: Item is now stopped"],
  // Of a newer server.
  [{ type: "too_cheap" as "withdrawn" }, "too_cheap"],
])("%o reads as %s", (anomaly, text) => expect(anomalyText(anomaly)).toBe(text));

test("whoever enters a lost payment, purchase or return again reads what that does to the drawer", () => {
  // Builds the text for a single lost record; what a case passes in more overrides the defaults.
  const lost = (list: LostRecord["list"], more: Partial<LostRecord> = {}) =>
    keptApartText({
      ...{ counterId: "Counter 1", backup: "shop.json", savedAt: "" },
      records: [{ list, id: "1", number: "1", party: "", totalPaisa: 100, date: "2027-01-02", ...more }],
    });
  expect(lost("pos_purchases", { drawer: { paisa: -100, day: "2027-01-02" } })).toContain("as an Adjustment");
  // Without a drawer entry the purchase took no cash from it, so the advice must not appear.
  expect(lost("pos_purchases")).not.toContain("Adjustment");
  expect(lost("pos_returns", { drawer: { paisa: -100, day: "2027-01-02" } })).toContain("expects that much less");
  // Ledger payments need no drawer entry for their advice; it is enough that isEntry is not set.
  expect(lost("pos_ledger_txns")).toContain("under Add Transaction");
  expect(lost("pos_completed_orders")).not.toContain("Add Transaction");
});

test("what was refused has the name that people know", () => {
  const refused = { id: "RTN-1", cashier: "Ali", totalPaisa: 12_000 };
  expect(conflictTitle({ ...refused, id: "INV-2-5" })).toBe("INV-2-5 · Ali · Rs. 120");
  // The bill that the credit belongs to takes the place of the record's own id, RTN-1.
  expect(conflictTitle({ ...refused, paidBackFor: "INV-2-5" })).toBe("Exchange credit of INV-2-5 · Ali · Rs. 120");
});

/** A shop server that refused A and B. */
function openServer(isAdmin: boolean) {
  // The answers read this object at each call, so a test can set an error or clear the asked list
  // after the hook has started.
  const server = { asked: [] as string[], conflicts: ["A", "B"], error: "" };
  const salesReview = async (request: SalesReviewRequest) => {
    server.asked.push(request.op);
    // A retry succeeds by taking the sale off the refused list, so the same answer already comes
    // without it.
    if (request.op === "salesRetry") server.conflicts = server.conflicts.filter((id) => id !== request.invoiceId);
    if (server.error) return { ok: false, error: server.error };
    const conflicts = server.conflicts.map((id) => ({ id, cashier: "Ali", totalPaisa: null }));
    return { ok: true, data: { conflicts, sales: [{ invoiceId: "C" }], more: true } };
  };
  const status = async () => ({ ok: true, data: { isAdmin, isServerPc: true } });
  // Only the two functions that these tests rely on are given, hence the cast.
  window.posCounter = { status, salesReview } as unknown as typeof window.posCounter;
  // The bridge sits on the global window and would otherwise reach into the next test.
  onTestFinished(() => {
    delete window.posCounter;
  });
  return server;
}

async function open(user: Partial<SessionUser>) {
  // The hook reads the user from the auth context, so it has to be rendered inside one.
  const around = (screen: ReactNode) => <AuthContext value={signedIn({ user })}>{screen}</AuthContext>;
  return renderHook(useSalesReview, around);
}

test("a sale that was refused is sent again, and a failure leaves the lists as they were", async () => {
  const server = openServer(false);
  const review = await open({ id: "1", multiCounter: true });
  const ids = () => review.current.conflicts.map(({ id }) => id);
  expect(ids()).toEqual(["A", "B"]);
  // Waiting inside act lets the state updates of the request settle before the list is read.
  await act(() => review.current.load({ op: "salesRetry", invoiceId: "A" }));
  expect(ids()).toEqual(["B"]);
  server.error = "The server is away.";
  await act(() => review.current.load());
  // After the failure B is still listed, the message is shown and busy is false again, so another
  // try is possible.
  expect([review.current.error, review.current.busy, ...ids()]).toEqual(["The server is away.", false, "B"]);
  // Someone who is not the administrator gets the refused uploads, but the flagged sales are not
  // even asked for.
  expect(server.asked).not.toContain("salesReview");
});

test("the administrator on the server PC sees the flagged sales of all counters, others no panel", async () => {
  const server = openServer(true);
  const review = await open({ id: "1", multiCounter: true });
  expect(review.current).toMatchObject({ isAdmin: true, more: true, sales: [{ invoiceId: "C" }] });
  // Forgets what the administrator's screen asked, so that the last check counts the second user's
  // requests alone.
  server.asked = [];
  // The bridge is still there and answers as for an administrator; the missing multiCounter on the
  // user is what keeps the panel away.
  expect((await open({ id: "2" })).current.isShared).toBe(false);
  // Status calls are not recorded in asked, so this proves that no review request was sent, not
  // that the bridge was left untouched.
  expect(server.asked).toEqual([]);
});
