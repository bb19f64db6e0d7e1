// @vitest-environment jsdom
import { expect, test } from "vitest";
import { atOnce } from "../../../shared/piecewise";
import type { LabelTemplate } from "../../../shared/records/label";
import { openRealShop } from "../../core/testing/realShop";
import { READY_MADE_LABELS } from "../designs/readyMadeLabels";
import { getDefaultTemplate } from "../designs/storedLabels";
import type { LabelProduct } from "../drawing/labelFields";
import { type PreparedLabel, prepareLabelBatch } from "./labelBatch";
import { labelDocument } from "./labelDocument";
import { rollPages, sheetGrid, sheetPages } from "./labelSheets";
import { nameStyles } from "./nameStyles";

const A4 = { width: 210, height: 297 };
const LETTER = { width: 216, height: 279 };
const LABEL = { width: 50, height: 30 };

// Margins take 8 mm on each side, and the last label needs no gap after it. For 50 × 30 on A4 that
// is (210 - 16 + 2) / 52 = 3.77, so 3 columns, and (297 - 16 + 2) / 32 = 8.84, so 8 rows. A width
// of 194 mm is the most that A4 holds.
test.each([
  [50, 30, A4, [3, 8]],
  [40, 20, A4, [4, 12]],
  [30, 20, A4, [6, 12]],
  [100, 70, A4, [1, 3]],
  [194, 20, A4, [1, 12]],
  [38, 25, LETTER, [5, 9]],
])("labels of %i × %i mm on %j", (width, height, sheet, [cols, rows]) => {
  expect(sheetGrid({ width, height }, sheet)).toEqual({ cols, rows });
});

/** What each paper of the document holds once its scripts have run. */
function papers(pages: readonly string[]): string[] {
  // The first script of the document is the one that repeats labels, as printing by itself is not
  // asked for here. It has to be run by hand, after the body is filled, because scripts set
  // through `innerHTML` don't run.
  const [, script = ""] = /<script>(.*?)<\/script>/s.exec(labelDocument(pages, { title: "", paper: A4 })) ?? [];
  document.body.innerHTML = pages.join("");
  new Function(script)();
  return [...document.querySelectorAll("section")].map((paper) => paper.textContent ?? "");
}

test("each label is printed as often as it is asked for, on sheets and on a roll", () => {
  const labels: PreparedLabel[] = [
    { html: "a", qty: 20 },
    { html: "b", qty: 1 },
    { html: "c", qty: 30 },
  ];
  // A sheet holds 3 × 8 = 24 labels: 20 a, 1 b and 3 c fill the first, and the other 27 c are
  // split into 24 and 3. On the roll the same 51 labels come in the same order, one to a paper.
  const sheets = [`${"a".repeat(20)}bccc`, "c".repeat(24), "ccc"];
  expect(papers(sheetPages(labels, LABEL, A4))).toEqual(sheets);
  expect(papers(rollPages(labels, LABEL))).toEqual(Array.from(sheets.join("")));
  // One millimetre more than the 194 that the margins leave.
  expect(() => sheetGrid({ width: 195, height: 20 }, A4)).toThrow("This label does not fit the selected sheet.");
});

const polo = { name: "Polo", sku: "1001", price: 1999, size: "L" } as LabelProduct;
/**
 * Reads the default design at each call, so a test that changes the setting gets the new design
 * from then on.
 */
const batch = (...items: [LabelProduct, number][]) =>
  atOnce(
    prepareLabelBatch(
      getDefaultTemplate(),
      items.map(([product, qty]) => ({ product, qty })),
      "Karachi Store",
    ),
  );

test("a page holds each style of its labels once, and no label looks different for it", () => {
  // A typed name that reads like a style attribute and a tag: it must stay text and not be taken
  // for a style when the styles get names.
  const typed = { ...polo, name: 'Polo style="x" & <b>' };
  const items = [polo, typed].map((product) => ({ product, qty: 1 }));
  const labels = READY_MADE_LABELS.filter(({ id }) => id.startsWith("t-")).flatMap((design) =>
    atOnce(prepareLabelBatch(design, items, "Karachi Store")),
  );
  const { labels: named, styleSheet } = atOnce(nameStyles(labels));
  // Reads the style sheet back, one rule to a line, as a map from name to declarations: `.s0 {
  // color: red }` would give `s0` and `color: red`.
  const rules = new Map(styleSheet.split("\n").map((rule) => [/\w+/.exec(rule)?.[0], /{ (.*) }/.exec(rule)?.[1]]));
  const elements = ({ html }: PreparedLabel) => {
    document.body.innerHTML = html;
    return [...document.body.querySelectorAll("*")];
  };
  const looks = (label: PreparedLabel) => elements(label).map((each) => each.getAttribute("style") ?? undefined);
  // An element without a named class looks up `undefined` and gets `undefined`, the same as
  // `looks` gives for an element without a style.
  const namedLooks = (label: PreparedLabel) =>
    elements(label).map((each) => rules.get([...each.classList].find((name) => rules.has(name))));
  // Each design gives two labels, so this asks for more than one design; with none, the
  // comparisons below would pass on empty lists.
  expect(labels.length).toBeGreaterThan(2);
  expect(named.map(namedLooks)).toEqual(labels.map(looks));
  expect(named.map((label) => elements(label).map(({ textContent }) => textContent))).toEqual(
    labels.map((label) => elements(label).map(({ textContent }) => textContent)),
  );
});

test("a job is refused whole when one label can't be printed", () => {
  // The same product twice stays two entries, in the order given.
  expect(batch([polo, 2], [polo, 1]).map(({ qty }) => qty)).toEqual([2, 1]);
  const quantities = "Choose whole label quantities from 1 to 10,000 per print job.";
  // Each quantity is within the limit, but the sum of 12,000 is not.
  expect(() => batch([polo, 6_000], [polo, 6_000])).toThrow(quantities);
  // The sum of 4 would pass; the single zero is what refuses the job.
  expect(() => batch([polo, 4], [polo, 0])).toThrow(quantities);
  const sizeless = { ...getDefaultTemplate(), canvasW: undefined } as unknown as LabelTemplate;
  expect(() => atOnce(prepareLabelBatch(sizeless, [{ product: polo, qty: 1 }], ""))).toThrow("size of this label");
  const cafe = { ...polo, name: "Coffee", sku: "Café" };
  expect(() => batch([polo, 1], [cafe, 1])).toThrow("Barcode for Coffee must use printable ASCII characters.");
});

test("a shop that sells sizes begins with labels that hold its own codes; else it is told what would", async () => {
  const coat = { ...polo, name: "Coat", sku: "MED-1001-BLK" };
  const shop = await openRealShop({ biz_type: "garments" });
  expect([getDefaultTemplate().id, batch([coat, 1]).length]).toEqual(["d-hang-tag", 1]);

  shop.changeOutside({ bc_default_template_id: "d-barcode-only" });
  // Refusals are returned instead of thrown, to compare all three at once. Should a code fit after
  // all, the list of labels comes back and fails the match.
  const refusals = ["MED-1001-BLK", "XLG-1001-BLK-12", "A".repeat(60)].map((sku) => {
    try {
      return batch([polo, 1], [{ ...coat, sku }, 1]);
    } catch (refusal) {
      return refusal;
    }
  });
  const fitting = (id: string) => READY_MADE_LABELS.find((design) => design.id === id);
  const start = "Barcode for Coat does not fit safely. Choose a ";
  // The width advised is the least that would do, not that of the suggested design: 51 mm beside a
  // 60 mm design. The message names the product that lacks the most room, here the coat and not
  // the polo before it. No ready-made design holds the code of 60 characters, so neither a width
  // nor a design is offered.
  expect(refusals).toMatchObject([
    {
      message: `${start}label at least 51 mm wide, such as 60×40mm — Hang Tag (Big Size & Price), or a shorter barcode.`,
      fitting: fitting("d-hang-tag"),
    },
    { message: `${start}label at least 59 mm wide, such as 75×50mm — Inventory, or a shorter barcode.` },
    { message: `${start}shorter barcode.`, fitting: undefined },
  ]);
});
