// @vitest-environment jsdom
import { act } from "react";
import { MemoryRouter, type NavigateFunction, useNavigate } from "react-router";
import { expect, test, vi } from "vitest";
import { type Auth, AuthContext } from "../../core/auth";
import { saveInvoiceSettings } from "../../core/settings";
import { openRealShop, type StoredForTest } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { paperSetting } from "../designs/papers";
import { sampleReceiptHtml } from "../runtime/receiptPages";
import { readyMadeDesign } from "./shownDesign";
import { useReceiptDesigner } from "./useReceiptDesigner";

/**
 * A stored copy of a ready-made design. The presetId that readyMadeDesign sets is overwritten, as
 * a stored preset is known by its id.
 */
const preset = (id: string, name: string) => ({
  ...readyMadeDesign("compact", "58mm"),
  id,
  name,
  presetId: undefined,
  savedAt: 1,
});

/**
 * Filled on each render of the hook below, because useNavigate works only inside a component while
 * the tests navigate from outside.
 */
let navigate: NavigateFunction;

function useDesignerOnPage() {
  navigate = useNavigate();
  return useReceiptDesigner();
}

/**
 * Opens a shop with the given stored values and renders the hook with a role that may do
 * everything except the refused actions.
 */
async function openDesigner(stored: StoredForTest = {}, refused: string[] = []) {
  const shop = await openRealShop(stored);
  const auth = { canFeature: (_page: string, action: string) => !refused.includes(action) } as unknown as Auth;
  const designer = await renderHook(useDesignerOnPage, (screen) => (
    <MemoryRouter>
      <AuthContext value={auth}>{screen}</AuthContext>
    </MemoryRouter>
  ));
  // Reads the props of the dialog element without drawing it. It is a function because
  // designer.current is a new value after each render.
  const question = () => designer.current.discardDialog as { props: { open: boolean; onDiscard(): void } };
  return {
    shop,
    designer,
    isAsked: () => question().props.open,
    discard: () => act(async () => question().props.onDiscard()),
    go: (state: object) => act(async () => navigate("/receipt-designer", { state })),
    // Reads what is stored in the shop and not what the hook holds, so it shows whether a write
    // arrived.
    names: () => (shop.value("invoice_saved_presets") as { name: string }[] | null)?.map(({ name }) => name),
  };
}

test("receipts print a saved copy exactly as the designer showed it", async () => {
  // Only Date stands still, so both receipts carry the same time while real timers keep running
  // for the asynchronous work.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-14T10:30:00+05:00") });
  const { designer, shop } = await openDesigner({ biz_name: "Malik Traders" });
  const sample = { number: "INV-1", itemCount: 20 };
  await act(async () => designer.current.chooseReadyMade("tax-sheet", "Letter"));
  await act(async () => designer.current.edit());
  await act(async () => {
    designer.current.change({ headerOrder: ["phone", "shopName", "address", "logo"], showItemDiscount: false });
    designer.current.change({ footerStyle: { ...designer.current.design.options.footerStyle, fontSize: 9.5 } });
    // The shop wants no last words.
    designer.current.changeFooter("");
  });
  // Drawn before saving, from the design on screen. The later call passes the sample alone and so
  // has to find the same design in the saved settings.
  const shown = sampleReceiptHtml({ ...designer.current.design, ...sample });
  await act(async () => void (await designer.current.save("  Tax  ")));
  // The name was typed with spaces around it and comes back trimmed.
  expect(designer.current).toMatchObject({ isEditing: false, isDirty: false, name: "Tax" });

  const [saved] = designer.current.presets;
  if (!saved) throw new Error("Nothing was saved.");
  const { id, templateId: template, options, footer } = saved;
  // Makes the saved copy the shop's own design, as the invoice settings would. The paper is not
  // part of this choice and is stored through the second argument.
  const choice = { prefix: "INV-", startNumber: "1", template, options, footer, activePresetId: id };
  await act(() => saveInvoiceSettings(choice, paperSetting("Letter")));
  // The emptied footer is the delicate part: presetOf turns it into a single space, which must
  // print the same as the empty one in the designer.
  expect(sampleReceiptHtml(sample)).toBe(shown);
  expect(shop.failures).toEqual([]);
  vi.useRealTimers();
});

test("a half-changed design is thrown away by nothing but its owner's word", async () => {
  const { designer, isAsked, discard, go, names } = await openDesigner({
    invoice_saved_presets: [preset("a", "Mine")],
  });
  const [mine] = designer.current.presets;
  if (!mine) throw new Error("The shop has lost its design.");
  // The order matters for the last checks: the duplicate adds "Second" to the stored copies, and
  // the ledger design comes last and is the one left open.
  const steps = {
    "another design": () => act(async () => designer.current.chooseReadyMade("bold", "80mm")),
    "a saved copy": () => act(async () => designer.current.openPreset(mine)),
    "a duplicate": () => act(async () => designer.current.duplicate(mine, "Second", () => undefined)),
    "a design from the settings": () => go({ receiptDraft: readyMadeDesign("ledger", "80mm") }),
  };
  for (const [name, step] of Object.entries(steps)) {
    await act(async () => designer.current.edit());
    await act(async () => designer.current.change({ showBarcode: true }));
    const { design } = designer.current;
    await step();
    // The name is compared too, so that a failure tells which step it was. The design must be the
    // very same object, which shows that the draft was not touched before the answer.
    expect([name, isAsked(), designer.current.design === design]).toEqual([name, true, true]);
    await discard();
    // Polled, since a step that was held back may finish only after the discard itself.
    await expect.poll(() => designer.current.isDirty).toBe(false);
  }
  expect(designer.current.design.templateId).toBe("ledger");
  // "Second" is there once: the duplicate was made after the discard and not a second time.
  expect(names()).toEqual(["Mine", "Second"]);
});

test("what could not be stored stays open, and a copy that is gone is saved anew", async () => {
  const presets = [preset("a", "First"), preset("b", "Second")];
  const { designer, shop, names } = await openDesigner({ invoice_saved_presets: presets });
  const [first, second] = designer.current.presets;
  if (!first || !second) throw new Error("The shop has lost its designs.");
  const save = (name: string) => act(async () => void (await designer.current.save(name)));

  // The second argument opens the copy for editing straight away.
  await act(async () => designer.current.openPreset(first, true));
  await act(async () => designer.current.changeFooter("Come again"));
  shop.stopWrites();
  await save("First");
  // The failed write must leave the draft open and still marked as changed, so that the next save
  // can try again.
  expect(designer.current).toMatchObject({ isEditing: true, isDirty: true });
  shop.stopWrites(false);
  await save("Renamed");
  // Saving under another name renames the copy in its place and adds none.
  expect(names()).toEqual(["Renamed", "Second"]);

  await act(async () => designer.current.openPreset(second, true));
  await act(async () => designer.current.changeFooter("Come again"));
  // Another device, say, removes "b" while it is being edited. The list written here holds the
  // copy as first read, so its name is "First" again and not "Renamed".
  await act(async () => shop.changeOutside({ invoice_saved_presets: [first] }));
  await save("Second");
  expect(names()).toEqual(["First", "Second"]);
  // The draft was stored as a new copy at the end, under an id of its own.
  expect(designer.current.preset?.id).not.toBe("b");

  await act(async () => designer.current.edit());
  await act(async () => designer.current.changeFooter("Half"));
  await act(async () => void (designer.current.preset && (await designer.current.remove(designer.current.preset))));
  // Without its saved copy the design goes by the name of its template again.
  expect(designer.current).toMatchObject({ name: "Compact", isEditing: false, isDirty: false, preset: undefined });
  // Removing the copy keeps the draft's content on screen, including the footer that was never
  // saved.
  expect([designer.current.design.footer, names()]).toEqual(["Half", ["First"]]);
});

// Each action is tried directly on the hook, so the refusal has to come from there and not from a
// hidden button.
test("a role does only what it may", async () => {
  const stored = { invoice_saved_presets: [preset("a", "Mine")] };
  const { designer, names } = await openDesigner(stored, ["create", "edit", "delete"]);
  const [mine] = designer.current.presets;
  if (!mine) throw new Error("The shop has lost its design.");
  await act(async () => designer.current.edit());
  await act(async () => designer.current.openPreset(mine, true));
  await act(async () => designer.current.duplicate(mine, "Second", () => undefined));
  await act(async () => void (await designer.current.remove(mine)));
  // Neither way into editing worked, and the stored list has gained and lost nothing.
  expect([designer.current.isEditing, names()]).toEqual([false, ["Mine"]]);
});
