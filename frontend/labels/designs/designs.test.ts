// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { LabelElement, LabelElementKey, LabelTemplate } from "../../../shared/records/label";
import { openRealShop } from "../../core/testing/realShop";
import { changeElement, hiddenElement, moveElement, settleArrangement, withAllElements } from "./arrangement";
import { template } from "./buildTemplate";
import { READY_MADE_LABELS } from "./readyMadeLabels";
import { getAllTemplates, getDefaultTemplate } from "./storedLabels";

/**
 * The trim is for older elements, which have no place and would leave a trailing space.
 */
const shown = ({ layout, elements }: LabelTemplate) =>
  layout.filter((key) => elements[key].visible).map((key) => `${key} ${elements[key].place ?? ""}`.trim());

test("the ready-made designs come by size, each as its table says", () => {
  expect(READY_MADE_LABELS.map(({ id }) => id).join(" ")).toBe(
    "d-mini-tag d-strip d-barcode-only d-minimal d-boxed d-price-tag d-ean13 d-shelf-unit d-serial d-shade " +
      "d-inventory t-50x38 d-banner t-60x40 d-hang-tag d-size-box d-vertical-tag t-75x50 t-100x50 d-carton",
  );
  const byId = new Map(READY_MADE_LABELS.map((label) => [label.id, label]));
  const plain = byId.get("d-barcode-only") as LabelTemplate;
  // At 8 canvas pixels to the millimetre, 320 by 160 is a label of 40 by 20 mm.
  expect(plain).toMatchObject({ canvasW: 320, canvasH: 160, marginTop: 12, marginLeft: 10, barcodeHeightPx: 92 });
  expect([shown(plain), plain.layout.length, plain.showBorder]).toEqual([
    ["barcodeImage middle", "barcodeText middle"],
    9,
    false,
  ]);
  // A border of 0 still draws one, with square corners; only a design that leaves it out has none.
  expect(byId.get("d-banner")).toMatchObject({ showBorder: true, borderRadiusPx: 0 });
  // Points become canvas pixels rounded to a tenth: 7 points are 7 × 25.4 / 72 × 8 = 19.76, so
  // 19.8.
  expect(byId.get("t-50x38")).toMatchObject({
    marginTop: 18,
    marginLeft: 22,
    elements: { shopName: { fontSizePx: 19.8, rule: true }, barcodeText: { fontSizePx: 16.9 }, color: { row: 1 } },
  });
});

/**
 * The six elements not listed here follow hidden in the layout, so brand stands below price until
 * it is moved.
 */
const tag = template({
  id: "x",
  name: "x",
  wMm: 50,
  hMm: 30,
  margin: [1, 1, 1, 1],
  barHeightMm: 8,
  elements: { shopName: {}, barcodeImage: { place: "middle" }, price: { place: "bottom", row: 1 } },
});

// Brand appears below price and takes its bottom place; left at its own top place, it would be
// sorted up beside the shop name. Moved to the head while hidden, it has nothing above it and
// takes the place of the shop name below. Price moved to the head turns from bottom to top in the
// same way, and loses its row. The cases can share one tag because each change returns a new
// design.
test.each<[string, LabelTemplate, string[]]>([
  [
    "an element that appears joins the one above it",
    changeElement(tag, "brand", { visible: true }),
    ["shopName top", "barcodeImage middle", "price bottom", "brand bottom"],
  ],
  [
    "at the head it joins the one below it",
    changeElement(moveElement(tag, "brand", 0), "brand", { visible: true }),
    ["brand top", "shopName top", "barcodeImage middle", "price bottom"],
  ],
  [
    "an element that gets a place moves there",
    changeElement(tag, "shopName", { place: "bottom" }),
    ["barcodeImage middle", "shopName bottom", "price bottom"],
  ],
  [
    "an element that is moved joins its new neighbours",
    moveElement(tag, "price", 0),
    ["price top", "shopName top", "barcodeImage middle"],
  ],
])("%s", (_what, changed, order) => {
  expect(shown(changed)).toEqual(order);
  // Hidden elements count too: a change may reorder the layout but neither lose nor double a key.
  expect([...changed.layout].sort()).toEqual([...tag.layout].sort());
});

const older = (layout: LabelElementKey[]) => {
  const element: LabelElement = { ...hiddenElement, visible: true };
  const elements = Object.fromEntries(layout.map((key) => [key, element])) as LabelTemplate["elements"];
  return { ...tag, engine: undefined, bottomRow: true, layout, elements };
};

test("an older design keeps its foot only while nothing stands below it", () => {
  // The foot begins at the first of colour, size and price; here the shop name comes after price,
  // so the row is given up.
  expect(settleArrangement(older(["productName", "price", "shopName"])).bottomRow).toBe(false);
  expect(settleArrangement(older(["productName", "shopName", "price"])).bottomRow).toBe(true);
  // The unknown key leaves the layout and the eight missing ones join it hidden, which makes nine
  // with one visible.
  const whole = withAllElements(older(["productName", "serial" as LabelElementKey]));
  expect([whole.layout.length, whole.layout[0], shown(whole).length]).toEqual([9, "productName", 1]);
  // A complete design comes back as the same object, not as an equal copy.
  expect(withAllElements(whole)).toBe(whole);
});

test("labels print with a design that exists", async () => {
  const own = { ...tag, id: "custom-1", name: "My own" };
  const shop = await openRealShop({ bc_saved_templates: [own], bc_default_template_id: "custom-1" });
  expect(getDefaultTemplate()).toEqual(own);
  // An empty list, a value that is no list and unreadable text all leave the chosen id without its
  // design, so the starting design steps in and only the 20 ready-made ones remain.
  for (const lost of ["[]", "{}", "broken"]) {
    shop.changeOutside({ bc_saved_templates: lost });
    expect([getDefaultTemplate().id, getAllTemplates().length]).toEqual(["d-barcode-only", 20]);
  }
});
