// @vitest-environment jsdom
import { act } from "react";
import { MemoryRouter } from "react-router";
import { expect, onTestFinished, test } from "vitest";
import type { SessionUser } from "../../../shared/records/account";
import { type Auth, AuthContext } from "../../core/auth";
import { openRealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { useSaleReturn } from "./useSaleReturn";

/**
 * Renders the hook under a router and an auth context that holds just the given user fields. An
 * empty user has no multiCounter, so returns take the path through processSaleReturn;
 * multiCounter: true sends them to the shop server.
 */
const openReturns = (user: Partial<SessionUser>) =>
  renderHook(useSaleReturn, (screen) => (
    <MemoryRouter>
      <AuthContext value={{ user } as Auth}>{screen}</AuthContext>
    </MemoryRouter>
  ));

test("a return that may have been saved is not followed by a second one", async () => {
  // The cartId is the key under which a return names its quantity. Three pieces at 900 make the
  // bill's 2,700.
  const line = { cartId: "1-M", productId: 1, name: "Shirt", sku: "S-1", quantity: 3, price: 900 };
  const bill = {
    id: "INV-1",
    items: [line],
    subtotal: 2_700,
    total: 2_700,
    paymentMethod: "Cash",
    status: "completed",
  };
  const time = new Date().toISOString();
  const shop = await openRealShop({
    pos_completed_orders: [{ ...bill, time }],
    pos_variants: [{ id: 1, productId: 1, sku: "S-1", price: 900, cost: 1, stock: 5 }],
  });
  const returns = await openReturns({});
  const giveBack = (quantity: number) =>
    act(() =>
      returns.current.submitReturn({ orderId: "INV-1", quantities: { "1-M": quantity }, reason: "Other", user: "Ali" }),
    );

  const posData = window.posData as NonNullable<typeof window.posData>;
  const { requestAsync } = posData;
  // Once true, it stays true until the real requestAsync is put back.
  let isDown = false;
  posData.requestAsync = async (input) => {
    // While the link is down, the short circuit keeps requests from reaching the shop at all.
    const answer = isDown || (await requestAsync(input));
    // This is set only after the patch has been awaited, so the return is stored and just its
    // answer is lost. Set earlier, it would test a return that was never saved.
    isDown ||= input.op === "patch";
    if (isDown) throw new Error("The connection was closed.");
    return answer as Awaited<ReturnType<typeof requestAsync>>;
  };
  await expect(giveBack(2)).rejects.toThrow("The return may have been saved");
  posData.requestAsync = requestAsync;
  // The screen offers only what is left by now.
  expect(await giveBack(1)).toMatchObject({ amount: 1_800 });
  // One piece was asked for, yet the answer was 2 × 900 = 1,800: the id kept from the failed try
  // led to the return that was already stored.
  expect(shop.value("pos_returns")).toHaveLength(1);
  // The success before cleared the kept id, so this is a new return of 1 × 900. With 2 + 1 = 3
  // pieces back, the bill is fully returned.
  expect(await giveBack(1)).toMatchObject({ amount: 900 });
  expect(shop.value("pos_completed_orders")).toMatchObject([{ status: "fully_returned" }]);
});

test("on an account of the shop server, the server takes the goods back", async () => {
  await openRealShop();
  const sent: unknown[] = [];
  // The fake server reads this variable at each submit, so setting it to undefined later changes
  // its answer.
  let saleReturn: object | undefined = { returnId: "RTN-9", orderId: "INV-1", amount: 891 };
  const customer = async ({ op, action }: { op: string; action?: unknown }) => {
    if (action) sent.push(action);
    return { ok: true, data: op === "submit" ? { saleReturn } : {} };
  };
  window.posCounter = { customer } as typeof window.posCounter;
  onTestFinished(() => {
    delete window.posCounter;
  });
  const returns = await openReturns({ multiCounter: true });
  // The hook may be blocked until its link to the server stands, so nothing is submitted before
  // that.
  await expect.poll(() => act(async () => returns.current.blocked)).toBe(false);

  const request = { orderId: "INV-1", quantities: { "1-M": 1 }, reason: "Other", user: "Ali", cashBack: 300 };
  expect(await act(() => returns.current.submitReturn(request))).toEqual(saleReturn);
  // The user is left out of what is sent, and exchanging, which the request lacks, is filled in as
  // false.
  const { user: _user, ...action } = request;
  expect(sent).toEqual([{ kind: "return", ...action, exchanging: false }]);

  const submit = (reason: string) => act(() => returns.current.submitReturn({ ...request, reason }));
  // A reason of blanks is refused while the action is being built, before anything is submitted.
  // As submitReturn is async, the cashier's sentence arrives as a rejection.
  await expect(submit(" ")).rejects.toThrow("Enter a return reason.");
  saleReturn = undefined;
  await expect(submit("Other")).rejects.toThrow("Return needs recovery.");
});
