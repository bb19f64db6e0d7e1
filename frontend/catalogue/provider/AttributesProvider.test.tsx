// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { showToast } from "../../core/showToast";
import { openRealShop, type StoredForTest } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { AttributesProvider } from "./AttributesProvider";
import { useAttributes } from "./attributes";

/**
 * The stored values are in place before the provider is drawn, so its first load already finds
 * them.
 */
async function openLists(values: StoredForTest) {
  const shop = await openRealShop(values);
  const screen = await renderHook(useAttributes, (lists) => <AttributesProvider>{lists}</AttributesProvider>);
  return { shop, screen };
}

test("a list that was never stored has the choices of the business type", async () => {
  const { shop, screen } = await openLists({ biz_type: "pharmacy", pos_categories: ["Tablets"] });
  // `Tablets` was stored and stands as it is; brands have no default in any business type and so
  // start empty.
  expect(screen.current).toMatchObject({ categories: ["Tablets"], brands: [], sizes: [], colors: [], loading: false });
  expect(screen.current.units).toContain("Strip");
  // Another type id gives the inner component another key, so it starts over with the garment
  // defaults. That takes a new load, hence the polling.
  await act(async () => shop.changeOutside({ biz_type: "garments" }));
  await expect.poll(() => screen.current.sizes).toContain("XL");
});

test("names are added once in any letter case, and removed exactly", async () => {
  const { shop, screen } = await openLists({
    pos_categories: ["Shirts"],
    pos_colors: [{ name: "red", hex: "#ff0000" }],
    pos_departments: ["Men", "Women"],
  });
  // Adding ignores letter case, so `shirts` and `Red` change nothing and red keeps its old hex.
  // Removing compares exactly: `men` finds no match, while `Women` goes.
  await act(async () => {
    await screen.current.addCategory("shirts");
    await screen.current.addColor({ name: "Red", hex: "#000000" });
    await screen.current.removeDepartment("men");
    await screen.current.removeDepartment("Women");
    await screen.current.addSize("Kids 4");
  });
  expect(screen.current).toMatchObject({
    categories: ["Shirts"],
    colors: [{ name: "red" }],
    departments: ["Men"],
  });
  // Sizes were never stored, so the first addition writes the defaults along with it: a default
  // size stands before `Kids 4`.
  expect((shop.value("pos_sizes") as string[]).slice(-2)).toEqual([expect.any(String), "Kids 4"]);
});

test("a change builds on what another one has just stored", async () => {
  const { shop, screen } = await openLists({ pos_categories: ["Shirts"] });
  await act(() =>
    Promise.all([
      screen.current.replaceLists({ categories: ["Shirts", "Belts", "Socks"], brands: ["Khan"] }),
      screen.current.addCategory("Ties"),
      screen.current.replaceUnits((units) => [...units, "Dozen"]),
    ]),
  );
  // All three changes start together. `Ties` still lands behind `Socks`, because it is added to
  // the list that the first change stored and not to the one on the screen.
  expect([shop.value("pos_categories"), shop.value("pos_brands")]).toEqual([
    ["Shirts", "Belts", "Socks", "Ties"],
    ["Khan"],
  ]);
  // Units were never stored either, so `Dozen` follows the defaults.
  expect(screen.current.units.at(-1)).toBe("Dozen");
});

test("a damaged list is reported, and nothing is written until it can be read", async () => {
  const toast = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
  // An object with a key `0` resembles a list but is no array, so the load fails instead of
  // showing default units.
  const { shop, screen } = await openLists({ pos_units: { 0: "Piece" } });
  const error = "Product options could not be loaded: Stored units options are not a list.";
  expect([screen.current.error, toast.mock.lastCall]).toEqual([error, [error]]);
  // The change is refused with the load's own error before any event is performed, though brands
  // themselves are not damaged.
  await expect(screen.current.addBrand("Khan")).rejects.toThrow(error);
  // A repaired value from outside sets off a new load, which clears the error and allows changes
  // again.
  await act(async () => shop.changeOutside({ pos_units: ["Piece"] }));
  await expect.poll(() => screen.current.error).toBe("");
  await act(() => screen.current.addBrand("Khan"));
  expect(screen.current.brands).toEqual(["Khan"]);
});
