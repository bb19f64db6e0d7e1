// @vitest-environment jsdom
import { act, useState } from "react";
import { expect, test, vi } from "vitest";
import { item } from "../../catalogue/testing/goods";
import { showToast } from "../../core/showToast";
import { renderHook } from "../../core/testing/renderHook";
import { useSaleNow } from "../draft/saleDraft";
import { useGoodsByCode } from "./useGoodsByCode";

const GOODS = [
  item({ name: "Polo", sku: "P" }),
  item({ name: "Belt", sku: "B" }),
  item({ name: "Cap", sku: "C", stock: 0 }),
];
const UNREAD = "Products could not be loaded: the disk is full.";

/** A counter that has just opened: the catalogue comes with `load`. */
async function openCounter() {
  const done: string[] = [];
  vi.spyOn(showToast, "error").mockImplementation((text) => void done.push(text));
  const screen = await renderHook(() => {
    const sale = useSaleNow();
    const [catalogue, load] = useState({ products: [] as typeof GOODS, loading: true, error: "" });
    const codes = useGoodsByCode({
      sale,
      ...catalogue,
      addToCart: ({ name, stock }, qty) => {
        done.push(`${qty} ${name}`);
        sale.set("cartSearch", "");
        return stock >= qty;
      },
      completeSale: () => done.push("sold"),
    });
    return { sale, codes, load };
  });
  const work = (steps: string) =>
    act(async () => {
      for (const step of steps.split(" ")) {
        if (step === "F12") screen.current.codes.handleCheckout();
        else if (!screen.current.codes.takeCode(step)) screen.current.codes.notFound(step);
      }
    });
  const load = (error = "") =>
    act(async () => screen.current.load({ products: error ? [] : GOODS, loading: false, error }));
  return { done, work, load, sale: screen.current.sale };
}

test.each([
  ["P 3xB F12 P", ["1 Polo", "3 Belt", "sold", "1 Polo"]],
  ["P X F12", ["1 Polo", "Nothing found for X."]],
  ["C P F12", ["1 Cap", "1 Polo"]],
])("%s before the catalogue is there is done once it is, but no sale that lacks something", async (steps, expected) => {
  const { done, work, load, sale } = await openCounter();
  await work(steps);
  expect(done).toEqual([]);
  await act(async () => sale.set("cartSearch", "3x"));
  await load();
  expect([done, sale.get("cartSearch")]).toEqual([expected, "3x"]);
  await work("B F12");
  expect(done.slice(expected.length)).toEqual(["1 Belt", "sold"]);
});

test("where the catalogue can't be read, that is said in place of what is missing in it", async () => {
  const { done, work, load } = await openCounter();
  await work("P F12");
  await load(UNREAD);
  expect(done).toEqual([]);
  await work("P");
  expect(done).toEqual([UNREAD]);
});
