// @vitest-environment jsdom
import { act } from "react";
import { MemoryRouter, type NavigateFunction, useNavigate } from "react-router";
import { expect, test } from "vitest";
import type { LabelTemplate } from "../../../shared/records/label";
import { AuthContext } from "../../core/auth";
import { signedIn } from "../../core/testing/openScreen";
import { openRealShop, type StoredForTest } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { READY_MADE_LABELS } from "../designs/readyMadeLabels";
import { elementTravel } from "./elementTravel";
import { resizeLabelTemplate } from "./resizeLabelTemplate";
import { useBarcodeDesigner } from "./useBarcodeDesigner";

/**
 * The cast hides a missing id: a misspelt one gives undefined and fails later, where a field is
 * read.
 */
const ready = (id: string) => READY_MADE_LABELS.find((design) => design.id === id) as LabelTemplate;
/**
 * A saved label is a ready-made one under its own id and name.
 */
const saved = (id: string, name: string) => ({ ...ready("t-50x38"), id, name, savedAt: 1 });

/**
 * Set on each render of the hook's component, so that a test can navigate from outside React.
 */
let navigate: NavigateFunction;

function useDesignerOnPage() {
  navigate = useNavigate();
  return useBarcodeDesigner();
}

/**
 * Opens the designer on a shop with the given stored values. The signed-in role may do everything
 * but the refused actions.
 */
async function openDesigner(stored: StoredForTest = {}, refused: string[] = []) {
  const shop = await openRealShop(stored);
  const designer = await renderHook(useDesignerOnPage, (screen) => (
    <MemoryRouter>
      <AuthContext value={signedIn({ may: (_page, action) => !refused.includes(action) })}>{screen}</AuthContext>
    </MemoryRouter>
  ));
  // The hook returns its dialog as an element, so the props are read and called without drawing
  // it. It is fetched anew each time, as every render may make another.
  const question = () => designer.current.discardDialog as { props: { open: boolean; onDiscard(): void } };
  return {
    shop,
    designer,
    isAsked: () => question().props.open,
    discard: () => act(async () => question().props.onDiscard()),
    // Hands over a draft as another page would, through the state of the navigation.
    go: (state: object) => act(async () => navigate("/barcode-designer", { state })),
    // Read from the store and not from the hook, so it proves what was really written. Undefined
    // when nothing is stored.
    names: () => (shop.value("bc_saved_templates") as LabelTemplate[] | null)?.map(({ name }) => name),
  };
}

test("a label of another size keeps its proportions, however the size is typed, and all of it can be undone", async () => {
  const { designer } = await openDesigner({ biz_type: "grocery" });
  expect(designer.current).toMatchObject({ design: { id: "d-barcode-only" }, isEditing: false, isDirty: false });
  // Editing a ready-made design starts a copy under a new id, leaving the original as it was.
  await act(async () => designer.current.edit());
  const { design } = designer.current;
  expect(design).toMatchObject({ id: expect.stringMatching(/^custom-/), name: "Barcode Only (copy)" });
  // Plays the typing of 120, which passes through 1 and 12 on the way.
  for (const mm of [1, 12, 120]) await act(async () => designer.current.resize({ canvasW: mm * 8 }));
  // The result must equal one resize of the first design, to 120 × 8 = 960. Scaling each step from
  // the one before would go wrong, because text squeezed up to the 6 px minimum at width 8 would
  // then grow from there.
  expect(designer.current.design).toEqual(resizeLabelTemplate(design, 960, 160));
  await act(async () => designer.current.updateElement("price", { visible: true }));
  await act(async () => designer.current.move("price", 0));
  expect(designer.current.design).toMatchObject({ layout: { 0: "price" }, elements: { price: { place: "middle" } } });
  // Three steps bring everything back: the typed sizes count as one, the element's visibility and
  // its move as one each.
  for (let steps = 3; steps > 0; steps--) await act(async () => designer.current.undo());
  expect([designer.current.design, designer.current.canUndo]).toEqual([design, false]);
});

test("texts grow with the shorter side, within what can be printed", () => {
  const element = { ...ready("t-50x38").elements.price, fontSizePx: 100, xOffsetPx: 10, yOffsetPx: 10 };
  const design = { ...ready("t-50x38"), canvasW: 400, canvasH: 200, elements: { price: element } } as LabelTemplate;
  const price = (width: number, height: number) => resizeLabelTemplate(design, width, height).elements.price;
  // The width doubles and the height stays, so the text factor is min(2, 1) = 1, while the x
  // offset follows its own side to 20.
  expect(price(800, 200)).toMatchObject({ fontSizePx: 100, xOffsetPx: 20, yOffsetPx: 10 });
  // Doubling both sides would give 200, cut to 120. At 16 × 16 the factors are 0.04 and 0.08, so
  // 100 becomes 4 and is raised to 6.
  expect([price(800, 400).fontSizePx, price(16, 16).fontSizePx]).toEqual([120, 6]);
  // An unusable size gives back the same object, not an equal copy.
  expect(resizeLabelTemplate(design, Number.NaN, 200)).toBe(design);
});

test.each([
  ["center", { min: -136, max: 136 }],
  ["left", { min: 0, max: 272 }],
  ["right", { min: -272, max: 0 }],
] as const)("an element at the %s moves within %j", (hAlign, range) => {
  // At size 14 and weight 400 the text is allowed 14 × 8 = 112 px. Between the margins lie 400 −
  // 16 = 384, which leaves 272 to move, or 136 to each side when centred.
  const price = { ...ready("t-50x38").elements.price, fontSizePx: 14, fontWeight: "400", hAlign };
  const design = { ...ready("t-50x38"), canvasW: 400, marginLeft: 8, marginRight: 8, elements: { price } };
  expect(elementTravel(design as unknown as LabelTemplate, "price").x).toEqual(range);
});

test("a null among the saved labels takes none of them away", async () => {
  // The cast lets in a null that the types forbid but stored data may contain.
  const stored = [null, saved("a", "Mine"), saved("b", "Other")] as never;
  const { designer, names } = await openDesigner({ bc_saved_templates: stored, bc_default_template_id: "a" });
  expect([designer.current.design.name, designer.current.templates.map(({ id }) => id)]).toEqual(["Mine", ["a", "b"]]);
  await act(async () => void (await designer.current.remove(saved("b", "Other"))));
  // Reading the names would throw on a null, so this also shows that the null was not written
  // back.
  expect(names()).toEqual(["Mine"]);
});

test("a half-changed label is thrown away by nothing but its owner's word", async () => {
  const { designer, isAsked, discard, go, names } = await openDesigner({ bc_saved_templates: [saved("a", "Mine")] });
  const [mine] = designer.current.templates;
  if (!mine) throw new Error("The shop has lost its label.");
  // Each of these would replace the design on show, so each has to ask first.
  const steps = {
    "another design": () => act(async () => designer.current.select(ready("d-boxed"))),
    "a saved label": () => act(async () => designer.current.editSaved(mine)),
    "a duplicate": () => act(async () => designer.current.duplicate(mine, "Second", () => undefined)),
    "a label from the settings": () => go({ labelDraft: ready("d-shade") }),
  };
  // The passes build on each other: each begins with the design that the last discard led to.
  for (const [name, step] of Object.entries(steps)) {
    await act(async () => designer.current.edit());
    await act(async () => designer.current.update({ showBorder: true }));
    const { design } = designer.current;
    await step();
    // Until the answer is given, the very same design object must still be on show.
    expect([name, isAsked(), designer.current.design === design]).toEqual([name, true, true]);
    await discard();
    // The step goes on after the answer and may finish later, hence the polling.
    await expect.poll(() => designer.current.isDirty).toBe(false);
  }
  // The last step leaves its draft on show. The duplicate was stored once its question was
  // answered, and Mine kept its place.
  expect([designer.current.design.id, names()]).toEqual(["d-shade", ["Mine", "Second"]]);
});

test("a saved label keeps its place, and one that is gone is saved anew", async () => {
  const { designer, shop, names } = await openDesigner({
    bc_saved_templates: [saved("a", "First"), saved("b", "Second")],
  });
  const [first, second] = designer.current.templates;
  if (!first || !second) throw new Error("The shop has lost its labels.");
  const save = (name: string) => act(async () => void (await designer.current.save(name)));

  await act(async () => designer.current.editSaved(first));
  // Opening a saved label for editing is no change yet.
  expect(designer.current.isDirty).toBe(false);
  await act(async () => designer.current.update({ barcodeType: "ean13" }));
  // With writes refused, the save must fail without ending the edit or losing the change.
  shop.stopWrites();
  await save("First");
  expect(designer.current).toMatchObject({ isEditing: true, isDirty: true });
  shop.stopWrites(false);
  await save(" Renamed ");
  // The name is trimmed, and the label stays first in the list.
  expect([names(), designer.current.isEditing]).toEqual([["Renamed", "Second"], false]);

  await act(async () => designer.current.editSaved(second));
  // Another writer removes the label being edited. The store now holds the earlier object, so the
  // first label is called First again.
  await act(async () => shop.changeOutside({ bc_saved_templates: [first] }));
  // What is on show now exists nowhere else, so it counts as unsaved even though nothing was
  // typed.
  expect(designer.current).toMatchObject({ isSaved: false, isDirty: true });
  await save("Second");
  expect(names()).toEqual(["First", "Second"]);
  await act(async () => void (await designer.current.remove(designer.current.design)));
  // Removing the design on show brings a ready-made one in its place.
  expect([names(), designer.current.design.id]).toEqual([["First"], "d-mini-tag"]);
});

test("a role does only what it may", async () => {
  const { designer, names } = await openDesigner({ bc_saved_templates: [saved("a", "Mine")] }, [
    "create",
    "edit",
    "delete",
  ]);
  const [mine] = designer.current.templates;
  if (!mine) throw new Error("The shop has lost its label.");
  await act(async () => designer.current.edit());
  await act(async () => designer.current.editSaved(mine));
  await act(async () => designer.current.duplicate(mine, "Second", () => undefined));
  await act(async () => void (await designer.current.remove(mine)));
  // Each call was made as if its button had been there, so the refusal must come from the hook
  // itself.
  expect([designer.current.isEditing, names()]).toEqual([false, ["Mine"]]);
});
