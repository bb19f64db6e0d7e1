// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { item } from "../../catalogue/testing/goods";
import { renderHook } from "../../core/testing/renderHook";
import { groupByProduct } from "../search/productGroups";
import { useProductPick } from "./useProductPick";

test("the weight is asked for of loose goods that can be sold, and of no others", async () => {
  const rice = (expiry_date: string) => item({ name: "Rice", about: { unit: "Kg" }, attributes: { expiry_date } });
  const addToCart = vi.fn();
  const focusSearch = () => undefined;
  const priceOf = () => ({ unit: "Kg", rate: 100, costOf: (quantity: number) => 100 * quantity, stock: 5, onBill: 0 });
  const pick = async (product: ReturnType<typeof rice>) => {
    const screen = await renderHook(() => useProductPick({ canEditCart: true, addToCart, priceOf, focusSearch }));
    await act(async () => groupByProduct([product]).forEach((group) => void screen.current.pickProduct(group)));
    return screen.current.isPicking;
  };
  expect([await pick(rice("2099-01")), addToCart.mock.calls.length]).toEqual([true, 0]);
  expect([await pick(rice("2020-01")), addToCart.mock.calls.length]).toEqual([false, 0]);
});
