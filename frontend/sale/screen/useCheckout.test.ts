// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { SaleOrder } from "../../../shared/records/sale";
import { stockOf } from "../../catalogue/testing/goods";
import { openRealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { addLine } from "../cart/lines";
import { EMPTY_SALE, type SaleDraft } from "../draft/saleDraft";
import { salePermissions } from "../draft/salePermissions";
import { useCheckout } from "./useCheckout";

const MAY_SELL = salePermissions({ canCompleteSale: true }, { isEditing: false, taxEnabled: false });

test("however often Complete Sale is pressed, one bill is saved, and what is scanned meanwhile is the next customer's", async () => {
  const { stored, products } = stockOf({ stock: 5 });
  const shop = await openRealShop(stored);
  let cart: SaleDraft["cart"] = addLine([], products[0] as (typeof products)[number]) ?? [];
  const shown: string[] = [];
  const checkout = await renderHook(() =>
    useCheckout({
      permissions: MAY_SELL,
      seller: { cashier: "Ali", canCreditSale: false },
      saleNow: () => ({ ...EMPTY_SALE, paymentMethod: "Cash", hasTax: false, exchange: null, cart, products }),
      exchanging: { refresh: () => undefined },
      clearSale: () => {
        cart = [];
      },
      showReceipt: ({ id }) => shown.push(id),
    }),
  );
  const next = cart;
  await act(async () => {
    checkout.current.handleCheckout();
    checkout.current.handleCheckout();
    checkout.current.whenFree(() => {
      cart = next;
    });
    expect([cart, checkout.current.isSaving()]).toEqual([next, true]);
    await vi.waitUntil(() => !checkout.current.isSaving());
    checkout.current.handleCheckout();
  });
  expect((shop.value("pos_completed_orders") as SaleOrder[]).map(({ id }) => id)).toEqual(["INV-1"]);
  expect([shown, cart]).toEqual([["INV-1"], next]);

  await new Promise((rested) => setTimeout(rested, 600));
  await act(async () => {
    checkout.current.handleCheckout();
    await vi.waitUntil(() => !checkout.current.isSaving());
  });
  expect(shown).toEqual(["INV-1", "INV-2"]);
});
