// @vitest-environment jsdom
import { act } from "react";
import { MemoryRouter } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import { AuthContext } from "../../core/auth";
import { showToast } from "../../core/showToast";
import { signedIn } from "../../core/testing/openScreen";
import { openRealShop, type StoredForTest } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { useTaxSettings } from "./useTaxSettings";

/**
 * Keeps real messages off the screen and records them, so a test can read the latest one through
 * lastCall.
 */
const errors = vi.spyOn(showToast, "error").mockImplementation(() => undefined);

/**
 * Opens the hook on a shop with the given stored values, signed in as a user with the given
 * traits.
 */
async function openForm(stored: StoredForTest, user: object = {}) {
  // The shop has to be open before the hook renders, because the hook reads the stored tax at
  // once.
  const shop = await openRealShop(stored);
  const form = await renderHook(useTaxSettings, (screen) => (
    <MemoryRouter>
      <AuthContext value={signedIn({ user })}>{screen}</AuthContext>
    </MemoryRouter>
  ));
  return { shop, form, change: (tax: object) => act(async () => form.current.change(tax)) };
}

test("a rate that can't be charged isn't stored, and gives way when tax is off", async () => {
  const { shop, form, change } = await openForm({ pos_tax_rate: "7" });
  expect(form.current.tax).toMatchObject({ isCharged: true, rate: "7" });
  // One above the upper limit of 100.
  await change({ rate: "101" });
  await act(() => form.current.save());
  // The refused rate stays in the form, so the user can correct it.
  expect([errors.mock.lastCall, form.current.tax.rate]).toEqual([["Enter a tax rate between 0 and 100."], "101"]);
  expect(shop.text("pos_tax_rate")).toBe("7");

  // An empty rate is no obstacle once tax is off: the stored "7" is kept and shown again.
  await change({ isCharged: false, rate: "" });
  await act(() => form.current.save());
  expect(form.current).toMatchObject({ tax: { isCharged: false, rate: "7" }, isSaved: true });
  // A successful save drops the edits, so the form follows the store again and shows a change made
  // elsewhere.
  await act(async () => shop.changeOutside({ pos_tax_rate: "0" }));
  expect(form.current.tax.rate).toBe("0");
});

test("a shop with several counters has one tax, which its server keeps", async () => {
  // The rate is in basis points: 1750 / 100 gives the "17.5" that the form shows.
  let taxPolicy = { revision: 4, taxEnabled: true, taxRateBasisPoints: 1750 };
  const submitted: unknown[] = [];
  const customer = async (input: { op: string; action?: object }): Promise<CounterAnswer> => {
    if (input.op === "submit") {
      submitted.push(input.action);
      // The first save moves the revision to 5, so the second one ends here.
      if (taxPolicy.revision !== 4) return { ok: false, error: "The tax was changed meanwhile.", code: "STALE" };
      taxPolicy = { revision: 5, taxEnabled: true, taxRateBasisPoints: 1800 };
    }
    return { ok: true, data: input.op === "status" ? { taxPolicy } : {} };
  };
  // Must be in place before the form opens, since the hook turns to the server from its first
  // render.
  window.posCounter = { customer } as unknown as typeof window.posCounter;
  onTestFinished(() => {
    delete window.posCounter;
  });
  // The local "5" differs from the server's rate on purpose: it shows which of the two the form
  // uses.
  const { form, change, shop } = await openForm({ pos_tax_rate: "5" }, { multiCounter: true });
  // The server's answer arrives later than the first render, hence the polling.
  await expect.poll(() => form.current).toMatchObject({ isBlocked: false, tax: { rate: "17.5" } });

  await change({ rate: "18" });
  await act(() => form.current.save());
  // The revision that the edit started from goes along, and the rate travels as typed, not in
  // basis points.
  expect(submitted).toEqual([{ kind: "taxPolicy", expectedRevision: 4, taxEnabled: true, taxRate: "18" }]);
  expect(form.current).toMatchObject({ isSaved: true, tax: { rate: "18", revision: 5 } });
  // Saving to the server leaves this PC's own rate alone.
  expect(shop.text("pos_tax_rate")).toBe("5");

  await change({ rate: "20" });
  await act(() => form.current.save());
  expect([errors.mock.lastCall, form.current.tax.rate]).toEqual([["The tax was changed meanwhile."], "20"]);
  await act(async () => form.current.reload?.());
  // Reload gives up the "20" for the server's 1800, and is itself gone once there are no edits.
  expect(form.current).toMatchObject({ reload: undefined, tax: { rate: "18" } });
});
