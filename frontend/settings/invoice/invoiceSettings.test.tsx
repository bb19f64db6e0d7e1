// @vitest-environment jsdom
import { act } from "react";
import { expect, test } from "vitest";
import { type Auth, AuthContext } from "../../core/auth";
import { RECEIPT_OPTION_DEFAULTS } from "../../core/settings";
import { openRealShop, type StoredForTest } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { businessReceiptOptions } from "../../printing";
import { useInvoiceSettings } from "./useInvoiceSettings";

/**
 * Mounts the real hook over a shop opened with the stored values, so that expectations check both
 * what the form shows and what has been written. `saved` reads the raw stored text by key, null
 * for a key never written. `choose` wraps the call in `act`, because `form.current` shows the new
 * design only after a render.
 */
async function openForm(stored: StoredForTest) {
  const shop = await openRealShop(stored);
  // Only the two questions that these tests need are answered, hence the cast; a refusal of the
  // edit right would make `save` return before it writes.
  const auth = { canFeature: () => true, canAccessPage: () => true } as unknown as Auth;
  const form = await renderHook(useInvoiceSettings, (screen) => <AuthContext value={auth}>{screen}</AuthContext>);
  const saved = (...keys: Parameters<typeof shop.text>[0][]) => keys.map((key) => shop.text(key));
  return { shop, form, saved, choose: (id: string) => act(async () => form.current.chooseDesign(id)) };
}

test("a design brings its layout and footer, and the shop's own come back with its own design", async () => {
  const { form, choose, saved, shop } = await openForm({
    invoice_template: "bold",
    invoice_footer: "Come again",
    invoice_layout: { ...RECEIPT_OPTION_DEFAULTS, showLogo: true, itemDiscountChosen: true },
  });
  await choose("pharmacy-roll");
  expect(form.current.design.footer).toContain("Medicines once sold");
  await choose("tax-sheet");
  expect([form.current.paper, form.current.design.options.showNTN]).toEqual(["A5", true]);
  // "bold" is the stored template and no saved design is active, so the hook takes the stored
  // options and footer again instead of the design's own.
  await choose("bold");
  expect(form.current.design).toMatchObject({ footer: "Come again", options: { showLogo: true } });

  await choose("simple");
  await act(async () => form.current.change({ paper: "58mm", prefix: "A-" }));
  expect(form.current.isUnsaved).toBe(true);
  // With writes stopped the save fails before the draft is emptied: the form stays edited, the
  // template is still "bold" and the prefix was never stored.
  shop.stopWrites();
  await act(() => form.current.save());
  // All of it is stored, or nothing.
  expect([form.current.isEdited, ...saved("invoice_template", "invoice_prefix")]).toEqual([true, "bold", null]);
  shop.stopWrites(false);
  await act(() => form.current.save());
  expect(form.current).toMatchObject({ isEdited: false, isUnsaved: false, isSaved: true });
  expect(saved("invoice_template", "invoice_prefix", "invoice_footer", "printer_paper_size")).toEqual([
    "simple",
    "A-",
    "Come again",
    "58mm (Thermal)",
  ]);
  // The flag `itemDiscountChosen` isn't part of what "simple" brings; it has to outlive the change
  // of design.
  expect(shop.value("invoice_layout")).toEqual({ ...businessReceiptOptions("simple"), itemDiscountChosen: true });
});

test("the number of the next bill is shown as it will be: a new prefix doesn't begin anew", async () => {
  const { form } = await openForm({ pos_invoice_counter: "11" });
  // The counter stands at 11, so a start of 1 is too small to matter and only the prefix changes.
  // A start of 1001 lies above the counter and wins.
  await act(async () => form.current.change({ prefix: "EID-", startNumber: "1" }));
  expect(form.current.nextNumber).toBe("EID-11");
  await act(async () => form.current.change({ startNumber: "1001" }));
  expect(form.current.nextNumber).toBe("EID-1001");
  // An emptied prefix falls back to the usual one, so the preview shows INV- and not a bare
  // number.
  await act(async () => form.current.change({ prefix: "" }));
  expect(form.current.nextNumber).toBe("INV-1001");
  expect(form.current.startProblem).toBeUndefined();
  // Thirteen digits exceed the limit of nine. The length is checked on the draft alone, so a start
  // number that nobody has touched raises no problem.
  await act(async () => form.current.change({ startNumber: "8964000123456" }));
  expect(form.current.startProblem).toBe("Use 9 digits at most.");
});

test("what one design has brought doesn't stay with the next", async () => {
  const { form, choose } = await openForm({ printer_paper_size: "80mm (Thermal)" });
  await choose("pharmacy-roll");
  await act(() => form.current.save());
  await choose("tax-sheet");
  expect(form.current.paper).toBe("A5");
  // `chooseDesign` starts from the stored 80mm, not from the A5 in the draft. The stored footer is
  // the pharmacy's by now, and "simple" must not inherit it.
  await choose("simple");
  expect([form.current.paper, form.current.design.footer]).toEqual(["80mm", "Thank you for your business!"]);
});

test("nor do the words of a saved design", async () => {
  // A saved design without a paper and with empty options: the shop's stored paper and merged
  // options fill the gaps.
  const mine = { id: "mine", name: "Eid", templateId: "compact", options: {}, footer: "Eid Mubarak", savedAt: 1 };
  const { form, choose } = await openForm({ invoice_saved_presets: [mine], invoice_footer: "Come again" });
  await choose("simple");
  expect(form.current.design.footer).toBe("Come again");
  await choose("mine");
  await act(() => form.current.save());
  await choose("simple");
  // The same choice gave "Come again" before. Now the stored footer is the one that "mine"
  // brought, so the usual words come instead.
  expect(form.current.design.footer).toBe("Thank you for your business!");
});

test("a saved design is followed while nobody edits, and one that is gone gives way to the usual one", async () => {
  const preset = {
    id: "mine",
    name: "My Roll",
    templateId: "compact",
    options: { ...RECEIPT_OPTION_DEFAULTS, showBarcode: true },
    footer: "Mine",
    paper: "58mm",
    savedAt: 1,
  };
  const { form, shop, choose, saved } = await openForm({ invoice_saved_presets: [preset], printer_paper_size: "A4" });
  // The stored paper is none for this design.
  expect(form.current).toMatchObject({ paper: "80mm", isEdited: false, isUnsaved: true });
  await choose("mine");
  await act(() => form.current.save());
  expect(saved("invoice_template", "invoice_active_preset", "invoice_footer", "printer_paper_size")).toEqual([
    "compact",
    "mine",
    "Mine",
    "58mm (Thermal)",
  ]);
  // A name isn't printed, so `isPrinted` doesn't compare it and a renamed design still counts as
  // saved.
  await act(async () => shop.changeOutside({ invoice_saved_presets: [{ ...preset, name: "Renamed" }] }));
  expect(form.current).toMatchObject({ design: { name: "Renamed" }, isUnsaved: false });
  // Receipts go on printing as they were saved.
  await act(async () => shop.changeOutside({ invoice_saved_presets: [{ ...preset, footer: "Changed since" }] }));
  // The design now says "Changed since" while the stored footer is still "Mine"; this difference
  // alone makes the form unsaved, with an empty draft.
  expect(form.current.isUnsaved).toBe(true);

  // The stored active id still points to "mine", which no longer exists. The template falls back
  // to the usual one, yet the footer is kept because the id matches the active one.
  await act(async () => shop.changeOutside({ invoice_saved_presets: [] }));
  expect(form.current).toMatchObject({
    design: { name: "Classic Stars", presetId: null, footer: "Mine" },
    isUnsaved: true,
  });
  // Saving works with an empty draft too: it writes the design as shown, and the null id of the
  // lost design is stored as empty text.
  await act(() => form.current.save());
  expect(saved("invoice_template", "invoice_active_preset")).toEqual(["stars", ""]);
});
