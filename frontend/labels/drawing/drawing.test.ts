// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { LabelTemplate } from "../../../shared/records/label";
import { template } from "../designs/buildTemplate";
import { READY_MADE_LABELS } from "../designs/readyMadeLabels";
import { buildLabelHTML } from "./buildLabelHTML";
import { cssBarcodeHTML } from "./labelBarcode";
import type { LabelProduct } from "./labelFields";
import { labelProduct } from "./labelProduct";

/**
 * The placeholders "No Color" and "-" stand for no value and are not printed, the size loses its
 * spaces, and with an empty barcode the sku is drawn instead.
 */
const SHIRT: LabelProduct = {
  name: "Polo",
  sku: "1001",
  barcode: "",
  price: 1999,
  size: " L ",
  color: "No Color",
  brand: "Karachi Store",
  productBrand: "-",
};

/**
 * At the scale of 1 a screen pixel is a canvas pixel, so drawn sizes can be compared directly with
 * those in the design. An id that finds no design fails here with a clear message.
 */
function draw(design: LabelTemplate | undefined, product: Partial<LabelProduct> = {}, scale = 1) {
  if (!design) throw new Error("There is no such design.");
  const page = document.createElement("div");
  page.innerHTML = buildLabelHTML(design, { ...SHIRT, ...product }, scale);
  return page;
}
const ready = (id: string) => READY_MADE_LABELS.find((design) => design.id === id);
const texts = (page: Element) => [...page.querySelectorAll(".txt, .name")].map((element) => element.textContent);

/**
 * An undefined prefix is left out of the built element, and the price then starts with "Rs."; an
 * empty one is kept and prints the bare figure.
 */
const priced = (prefix?: string) =>
  template({
    id: "p",
    name: "p",
    wMm: 40,
    hMm: 20,
    margin: [1, 1, 1, 1],
    barHeightMm: 8,
    elements: { price: { prefix }, size: {}, color: {}, brand: {} },
  });

// 2.675 must become 2.68, although its binary value lies just below the half and toFixed(2) would
// give 2.67. The unit follows the price in small letters unless the product is marked as not
// loose. A price that is negative or not a number is left out, as are sizes such as "Default" and
// "n/a".
test.each<[string | undefined, Partial<LabelProduct>, string[]]>([
  [undefined, {}, ["Rs. 1,999", "L"]],
  ["", { price: 2.675 }, ["2.68", "L"]],
  [undefined, { price: 250, unit: "Kg", size: "Default", productBrand: "Nike" }, ["Rs. 250 / kg", "Nike"]],
  [undefined, { price: 250, unit: "Kg", loose: false, color: "Red" }, ["Rs. 250", "L", "Red"]],
  [undefined, { price: Number.NaN }, ["L"]],
  [undefined, { price: -5, size: "n/a" }, []],
])("with the prefix %j a label of %j says %j", (prefix, product, said) => {
  expect(texts(draw(priced(prefix), product))).toEqual(said);
});

test.each([
  ["No Size", "Coral", "Coral"],
  ["", "500 Gram", "500 Gram"],
  ["4g", "Coral", "4g"],
])("an item of the size %j and the options %j is labelled %j", (size, baseLabel, shown) => {
  // The size itself wins; the options stand in only when it is empty or a placeholder such as "No
  // Size".
  expect(labelProduct({ size, baseLabel, color: {} } as CatalogueItem, "Shop").size).toBe(shown);
});

test("the code below the barcode is the one that it holds", () => {
  // A barcode of spaces counts as none, so both the bars and the text below them fall back to the
  // sku.
  expect(texts(draw(ready("d-barcode-only"), { barcode: "  " }))).toEqual(["1001"]);
  expect(draw(ready("d-barcode-only"), { barcode: "", sku: "" }).querySelector("svg")).toBeNull();
});

test("size, colour and price share the foot, and the barcode grows where there is none", () => {
  const heightOf = (page: Element) => Number.parseFloat(page.querySelector("svg")?.style.height ?? "");
  const full = draw(ready("d-minimal"));
  // With the price 0, no size and a placeholder colour nothing is left for the foot, and the bars
  // grow from 76 to 99.2 canvas pixels.
  const bare = draw(ready("d-minimal"), { price: 0, size: "" });
  expect([heightOf(full), heightOf(bare)]).toEqual([76, 99.2]);

  // The foot is recognised by its inline style, so drawing it with another justification would
  // break this search.
  const foot = [...full.querySelectorAll<HTMLElement>("div")].find(
    ({ style }) => style.justifyContent === "space-between",
  );
  expect([...(foot?.children ?? [])].map((zone) => zone.textContent)).toEqual(["L", "Rs. 1,999"]);
  // Without a size the price is the second text of this design; alone in the foot, it is centred.
  const price = draw(ready("d-hang-tag"), { size: "" }).querySelectorAll<HTMLElement>(".txt")[1];
  expect([price?.textContent, price?.parentElement?.style.textAlign]).toEqual(["Rs. 1,999", "center"]);
});

test("a long price gets smaller figures, so that the barcode below it stays on the label", () => {
  const sizeOf = (product: Partial<LabelProduct>) => {
    const price = [...draw(ready("d-price-tag"), product).querySelectorAll<HTMLElement>(".txt")].find((element) =>
      element.textContent?.startsWith("Rs."),
    );
    return Number.parseFloat(price?.style.fontSize ?? "");
  };
  const design = ready("d-price-tag")?.elements.price.fontSizePx;
  // A price that fits keeps the size of its design, to within 0.05 pixels.
  expect(sizeOf({})).toBeCloseTo(design ?? 0, 1);
  // "Rs. 339.75 / kg" is much longer than "Rs. 1,999" and has to shrink by more than a tenth.
  expect(sizeOf({ price: 339.75, unit: "Kg" })).toBeLessThan((design ?? 0) * 0.9);
});

// The size gives way first: "500 Gram" shrinks beside a price that stays whole, and only when both
// are long does the price shrink as well.
test.each<[Partial<LabelProduct>, string, string]>([
  [{ size: "L" }, "whole", "whole"],
  [{ size: "500 Gram", price: 140 }, "smaller", "whole"],
  [{ size: "Extra Large", price: 24_999.5 }, "smaller", "smaller"],
])("beside each other, of %j the size is %s and the price %s", (product, ...expected) => {
  const design = ready("d-hang-tag")?.elements;
  const [, size, price] = draw(ready("d-hang-tag"), product).querySelectorAll<HTMLElement>(".txt");
  const sizes = [
    [size, design?.size],
    [price, design?.price],
  ] as const;
  // The margin of 0.1 pixels keeps mere rounding from counting as smaller.
  const drawn = sizes.map(([text, element]) =>
    Number.parseFloat(text?.style.fontSize ?? "") < (element?.fontSizePx ?? 0) - 0.1 ? "smaller" : "whole",
  );
  expect(drawn).toEqual(expected);
});

test("every design is drawn at any scale as it is at its true size", () => {
  const barcode = { barcode: "8961000000014" };
  for (const design of READY_MADE_LABELS) {
    // 0.4724 is the true size, 96 / (25.4 × 8), and 0.2362 is half of it. The number of bars must
    // not depend on the scale, or a preview would show another code than the print.
    const drawn = [0.2362, 0.4724, 1, 2].map(
      (scale) => draw(design, barcode, scale).querySelectorAll("svg rect").length,
    );
    // The id stands on both sides so that a failure names the design.
    expect([design.id, new Set(drawn).size]).toEqual([design.id, 1]);
  }
});

/**
 * The quote and bracket would end an attribute and its tag, so this text put in unescaped would
 * turn into an img element.
 */
const evil = '"><img src=x onerror=alert(1)>';

test.each([2, undefined] as const)(
  "nothing of a product or a stored design becomes part of the page (engine %s)",
  (engine) => {
    const design = ready("t-50x38") as LabelTemplate;
    // These fields normally hold numbers or fixed words, but a stored design can carry anything,
    // so they are given the same text.
    const shopName = { ...design.elements.shopName, fontWeight: evil, hAlign: evil, fontSizePx: evil, text: evil };
    const stored = { ...design, engine, marginTop: evil, elements: { ...design.elements, shopName } };
    const page = draw(stored as unknown as LabelTemplate, { name: evil, size: evil, barcode: evil });
    expect(page.querySelector("img")).toBeNull();
    // The text must still be readable on the label: it is escaped, not dropped.
    expect(page.textContent).toContain(evil);
  },
);

test("an older design keeps its layout", () => {
  const design = { ...(ready("t-50x38") as LabelTemplate), engine: undefined, bottomRow: true };
  const page = draw(design, { barcode: "", sku: "" });
  // Without any code the older layout shows a marked message, where the newer one leaves the
  // barcode out. It also writes "Size: L" rather than the bare value.
  expect(page.querySelector("[data-barcode-error=unsupported]")).not.toBeNull();
  expect(page.textContent).toBe("Karachi StorePoloUnsupported barcode charactersSize: LRs. 1,999");
});

test("a barcode takes the size that its drawing gives it", () => {
  // At this scale a label has 4 pixels to the millimetre.
  expect(cssBarcodeHTML("INV-1234", 40, 4 * 47.8, "code128", 0.5)).toContain("width:132.00px;height:40.00px");
});
