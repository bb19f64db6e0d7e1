// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import type { PrinterAnswer } from "../../../shared/bridge/printMethods";
import { openScreen } from "../../core/testing/openScreen";
import type { StoredForTest } from "../../core/testing/realShop";
import { PrinterProblemHost } from "../../printing/runtime/PrinterProblemHost";
import { PrintLabels } from "./PrintLabels";

const NAMES = ["Polo Shirt", "Coat", "Cap"];

/**
 * The product follows from the variant: 11 belongs to product 1, 12 to 2 and 13 to 3. With the
 * names numbered from 1, these are Polo Shirt, Coat and Cap.
 */
const variant = (id: number, barcode: string) => ({
  id,
  productId: id - 10,
  sku: `S${id}`,
  barcode,
  price: 1500,
  stock: 4,
  status: "Active",
});

const STORED: StoredForTest = {
  biz_type: "garments",
  biz_name: "Karachi Garments",
  pos_products: NAMES.map((name, index) => ({ id: index + 1, name, status: "Active", attributes: {} })),
  pos_variants: [variant(11, "8960"), variant(12, "8961"), variant(13, "8962")],
  printer_label: "Zebra",
};

/** A PC whose printer gives these answers, one after the other; it prints once there are none left. */
function plugIn(...answers: PrinterAnswer[]) {
  // Answers are used up in their order. An empty list gives undefined, which becomes a successful
  // print.
  const printHtml = vi.fn(async (_html: string) => answers.shift() ?? { ok: true });
  // The stub has to stand before the screen is opened, and it offers the printer that the stored
  // settings name. It is taken away after the test, so no other test prints on it.
  vi.stubGlobal("posDesktop", { listPrinters: async () => [{ name: "Zebra" }], printHtml });
  onTestFinished(() => void vi.unstubAllGlobals());
  /** How often each name stands on the labels of the last job. */
  const labels = () => {
    // Reads the HTML of the last job. One element stands for several equal labels and carries
    // their number in data-copies, so counting elements would be wrong. Before the first job the
    // text is empty and the list too.
    const page = new DOMParser().parseFromString(printHtml.mock.lastCall?.[0] ?? "", "text/html");
    return [...page.querySelectorAll<HTMLElement>("[data-copies]")].map((label) => [
      label.querySelector(".name")?.textContent,
      label.dataset.copies,
    ]);
  };
  return { printHtml, labels };
}

/**
 * The stored values are replaced key by key: a test that gives pos_variants gets only its own
 * variants, not those of STORED as well.
 */
const openLabels = (address = "/", stored: StoredForTest = {}) =>
  openScreen(
    <>
      <PrintLabels />
      <PrinterProblemHost />
    </>,
    { address, stored: { ...STORED, ...stored } },
  );

const SELECTED = "table[aria-label='Selected Items'] [data-row]";

test("a scan adds one variant, and each gets as many labels as are typed", async () => {
  const { labels } = plugIn();
  // The address brings two rows, Coat and Cap: "abc" is no number and the second 13 adds nothing.
  const { field, key, type, press, until, texts, notices } = await openLabels("/?variants=13,abc,12,13");
  const search = field("Search name / barcode");
  // The same code comes twice on purpose: the first adds Polo Shirt as the third row, the second
  // must not add a fourth.
  for (const code of ["8960", "8960"]) {
    await type("Search name / barcode", code);
    await key("Enter", search);
  }
  expect([texts(SELECTED).length, search.value]).toEqual([3, ""]);
  await type("Labels for Polo Shirt", "3");
  // A typed 0 still prints one label, hence 3 + 1 + 1 = 5 in the notice.
  await type("Labels for Cap", "0");
  await press("Print Labels", "button.btn-main");
  await until(() => expect(notices).toEqual(["5 labels sent to the printer"]));
  // Coat is expected before Cap although the address names 13 first. The empty list at the end
  // shows that a successful job clears the selection.
  expect([labels(), texts(SELECTED)]).toEqual([
    [
      ["Coat", "1"],
      ["Cap", "1"],
      ["Polo Shirt", "3"],
    ],
    [],
  ]);
});

test("the barcode on the boxes of a phone brings no label with the price of the one that was sold", async () => {
  // Two phones of one product. The first is sold, with a stock of 0 and a price of 30,000, and
  // holds the barcode of the box; the second is in stock for 52,000 and has its own number as
  // barcode.
  const [old, now] = ["351234510000001", "351234510000019"];
  const phone = { productId: 1, status: "Active" };
  const { field, key, type, texts, notices } = await openLabels("/", {
    biz_type: "electronics",
    pos_products: [{ id: 1, name: "Galaxy A15", status: "Active", attributes: {} }],
    pos_variants: [
      {
        ...phone,
        id: 11,
        sku: old,
        barcode: "8806095360010",
        price: 30_000,
        stock: 0,
        attributes: { serial_imei: old },
      },
      { ...phone, id: 12, sku: now, barcode: now, price: 52_000, stock: 1, attributes: { serial_imei: now } },
    ],
  });
  const selected = [];
  for (const code of ["8806095360010", now]) {
    await type("Search name / barcode", code);
    await key("Enter", field("Search name / barcode"));
    selected.push(texts(SELECTED).length);
  }
  // The box adds no row and the phone's own number adds one.
  expect([selected, notices[0]]).toEqual([[0, 1], expect.stringContaining("scan the IMEI")]);
});

test("what was not printed stays selected, without the goods that were deleted meanwhile", async () => {
  // Only the first job fails; the answers are then used up, so the second one succeeds.
  const { printHtml } = plugIn({ ok: false, reason: "the printer is switched off or unplugged" });
  const { shop, press, until, texts, notices, find } = await openLabels("/?variants=11,12,13");
  await press("Print Labels", "button.btn-main");
  await until(() =>
    find("[role=dialog]", 'could not be printed on "Zebra" (the printer is switched off or unplugged).'),
  );
  await press("Cancel");
  expect(texts(SELECTED)).toHaveLength(3);

  // Drops variant 11, the Polo Shirt, as if another place had deleted it while the screen is open.
  const variants = (shop.value("pos_variants") as object[]).slice(1);
  shop.changeOutside({ pos_variants: variants });
  await until(() => expect(texts(SELECTED)).toHaveLength(2));
  // The whole list is compared, so the failed and cancelled job must have left no notice of its
  // own.
  expect(notices).toEqual(["Polo Shirt was deleted meanwhile and left the list. The other labels are still selected."]);
  await press("Print Labels", "button.btn-main");
  await until(() => expect(notices).toContain("2 labels sent to the printer"));
  // One failed attempt and one that worked.
  expect(printHtml).toHaveBeenCalledTimes(2);
});

test("labels that are too narrow are offered on wider ones", async () => {
  const { labels, printHtml } = plugIn();
  // Twelve characters instead of four make the barcode too wide for the chosen design.
  const { press, until, find, texts, notices } = await openLabels("/?variants=11", {
    pos_variants: [variant(11, "MED-1001-BLK")],
    bc_default_template_id: "d-barcode-only",
  });
  await press("Print Labels", "button.btn-main");
  await until(() => find("[role=dialog]", "Choose a label at least 51 mm wide"));
  await press("Cancel");
  // Cancelling sends nothing to the printer and keeps the item selected.
  expect([printHtml.mock.calls.length, texts(SELECTED).length]).toEqual([0, 1]);

  // The refusal isn't remembered: pressing again brings the same offer, and this time it is
  // accepted.
  await press("Print Labels", "button.btn-main");
  await until(() => find("button", "Print on 60 × 40 mm"));
  await press("Print on 60 × 40 mm");
  await until(() => expect(notices).toEqual(["1 label sent to the printer"]));
  expect(labels()).toEqual([["Polo Shirt", "1"]]);
});
