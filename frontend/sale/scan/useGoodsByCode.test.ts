// @vitest-environment jsdom
import { act, useState } from "react";
import { expect, test, vi } from "vitest";
import { ean13CheckDigit } from "../../../shared/catalogue/ean13CheckDigit";
import { item } from "../../catalogue/testing/goods";
import { showToast } from "../../core/showToast";
import { openRealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { useSaleNow } from "../draft/saleDraft";
import { refusedNames } from "./refusedGoods";
import { useGoodsByCode } from "./useGoodsByCode";

/**
 * The SKUs 11, 12 and 13 are what the labels below carry as 00011, 00012 and 00013. Almonds are
 * billed by weight, Cumin is loose but in a unit the label doesn't give, and the rice bag is sold
 * by the piece.
 */
const GOODS = [
  item({ name: "Polo", sku: "P" }),
  item({ name: "Belt", sku: "B" }),
  item({ name: "Cap", sku: "C", stock: 0 }),
  item({ name: "Almonds", sku: "11", about: { unit: "Kg" } }),
  item({ name: "Cumin", sku: "12", about: { unit: "Pao", loose: "Yes" } }),
  item({ name: "Rice Bag", sku: "13", about: { unit: "Kg", loose: "No" } }),
  ...["8806095467801", "350000000000023"].map((sku, place) => {
    // The numbers end in 22 and 23. Only the first phone has the box code as its barcode; the
    // second has its own number there.
    const phone = item({
      name: "Phone",
      sku,
      barcode: sku,
      stock: 1,
      attributes: { serial_imei: `35000000000002${place + 2}` },
    });
    // Puts both phones under one product, so that the box code asks which of 2 is meant.
    return { ...phone, headerId: 1 };
  }),
];
/** The labels of 250 g of almonds and cumin, and of a bag of 5 kg. */
const [ALMONDS = "", CUMIN = "", BAG = ""] = ["210001100250", "210001200250", "210001305000"].map(
  (digits) => `${digits}${ean13CheckDigit(digits)}`,
);
const UNREAD = "Products could not be loaded: the disk is full.";

/** A counter that has just opened: the catalogue comes with `load`. */
async function openCounter() {
  // One log for sales, questions and messages alike, so a test can check their order too.
  const done: string[] = [];
  vi.spyOn(showToast, "error").mockImplementation((text) => void done.push(text));
  vi.spyOn(showToast, "warning").mockImplementation((text) => void done.push(text));
  const screen = await renderHook(() => {
    const sale = useSaleNow();
    const [catalogue, load] = useState({ products: [] as typeof GOODS, loading: true, error: "" });
    const codes = useGoodsByCode({
      sale,
      ...catalogue,
      // Stands in for the cart: it logs, empties the search as a sale would, and says whether the
      // stock was enough. It puts nothing on the bill, so whatever is refused counts as missing in
      // full.
      addToCart: ({ name, stock }, qty) => {
        done.push(`${qty} ${name}`);
        sale.set("cartSearch", "");
        return stock >= qty;
      },
      // The push gives the new length of the log, which is above zero, so a packet always counts
      // as taken.
      addPacket: ({ name }, { weighed }) => done.push(`${weighed} of ${name}`) > 0,
      askWhich: (goods) => done.push(`Which of ${goods.length}?`),
      completeSale: () => done.push("sold"),
      // Nothing is held back here or in the next callback, so any waiting that a test sees comes
      // from the hook itself.
      whenFree: (work) => work(),
      whenSaved: (press) => press(),
    });
    return { sale, codes, load };
  });
  // Steps are parted by spaces, so a code can't contain one. F12 completes the sale; any other
  // step is offered as a code and reported as not found if it isn't taken.
  const work = (steps: string) =>
    act(async () => {
      for (const step of steps.split(" ")) {
        if (step === "F12") screen.current.codes.handleCheckout();
        else if (!screen.current.codes.takeCode(step, true)) screen.current.codes.notFound(step, true);
      }
    });
  // A failed load ends the loading too, but leaves the list empty.
  const load = (error = "") =>
    act(async () => screen.current.load({ products: error ? [] : GOODS, loading: false, error }));
  return { done, work, load, sale: screen.current.sale };
}

// Each row has the steps, the log they must leave and what the bill lacks afterwards. The 2 of
// "2*X" has to survive the wait, or the missing goods would be named as one.
test.each([
  ["P 3xB F12 P", ["1 Polo", "3 Belt", "sold", "1 Polo"]],
  ["P 2*X F12", ["1 Polo", "Nothing found for X.", "sold"], ["2 × X, nothing found"]],
])(
  "%s before the catalogue is there is done once it is, and what is missing then is named",
  async (steps, expected, missing = []) => {
    const { done, work, load, sale } = await openCounter();
    await work(steps);
    expect(done).toEqual([]);
    await act(async () => sale.set("cartSearch", "3x"));
    await load();
    expect([done, sale.get("cartSearch"), refusedNames(sale)]).toEqual([expected, "3x", missing]);
    // The log still holds the earlier steps, so only what comes after them is compared. The belt
    // is sold once, although "3x" is still in the search.
    await work("B F12");
    expect(done.slice(expected.length)).toEqual(["1 Belt", "sold"]);
  },
);

// A label with a weight refuses a quantity before it, since one weight can't hold for five
// packets. The bag is sold whole: its 5 kg are ignored, and 5 before the label means five bags.
test.each([
  [ALMONDS, "0.25 of Almonds"],
  [`5*${ALMONDS}`, "Almonds: scan each packet, for each has its own weight."],
  [CUMIN, "Cumin is sold by Pao, which the scale's label can't say. Search for its name and enter how much it is."],
  [BAG, "1 Rice Bag", "Rice Bag is sold whole: the label counts as 1. If there are more, change the quantity."],
  [`5*${BAG}`, "5 Rice Bag", expect.stringContaining("counts as 5")],
])("a scale's label %s is taken as what it says of its goods", async (typed, ...expected) => {
  await openRealShop({ scale_barcode: { enabled: true, prefix: "21", value: "weight" } });
  const { done, work, load, sale } = await openCounter();
  await load();
  await act(async () => sale.set("cartSearch", typed));
  await work(typed);
  expect(done).toEqual(expected);
  if (expected[0]?.startsWith("Almonds:")) expect(sale.get("cartSearch")).toBe("");
});

// The three receipts are recognised by how they begin, in capitals or not: the shop's own prefix,
// a plain "inv-", and the "Zam-" of a bill already stored. None of them is itself among the stored
// bills.
test("a receipt that is scanned while selling is no missing article, whichever of the shop's PCs has printed it", async () => {
  const bill = (id: string) => ({ id, items: [], subtotal: 1, discount: 0, total: 1, time: new Date().toISOString() });
  await openRealShop({ invoice_prefix: "INV-2-", pos_completed_orders: [bill("Zam-17"), bill("44")] });
  const { done, work, load, sale } = await openCounter();
  await load();
  const receipts = ["INV-2-9", "inv-31", "ZAM-4"];
  await work(receipts.join(" "));
  expect(done).toEqual(receipts.map((code) => `${code} is a bill, not an article. Look for it in Orders.`));
  expect(refusedNames(sale)).toEqual([]);
  // These must stay missing articles: a word that merely starts with INV, and plain numbers,
  // although one stored bill is called 44.
  await work("INVOICE-BOOK 12345 89610000");
  expect(refusedNames(sale)).toHaveLength(3);
});

// A code is named by its goods, with its quantity; a number or a text that finds something is
// quoted as typed. "10*" still waits for a code and "shoe" finds nothing, so neither is missing.
test.each([
  ["B", "Belt, “B” wasn't entered"],
  ["3*B", "3 × Belt, “3*B” wasn't entered"],
  ["10", "“10”, which wasn't entered"],
  ["2.5", "“2.5”, which wasn't entered"],
  ["10*", undefined],
  ["bel", "“bel”, which wasn't entered"],
  ["shoe", undefined],
])("“%s” in the search, with Complete Sale pressed in place of Enter, is missing as %s", async (typed, missing) => {
  const { work, load, sale } = await openCounter();
  await load();
  await act(async () => sale.set("cartSearch", typed));
  await work("F12");
  expect(refusedNames(sale)).toEqual(missing ? [missing] : []);
});

// What was scanned before the failure is neither sold nor called missing, and the sale isn't
// completed. The reason is given at the next scan.
test("where the catalogue can't be read, that is said in place of what is missing in it", async () => {
  const { done, work, load } = await openCounter();
  await work("P F12");
  await load(UNREAD);
  expect(done).toEqual([]);
  await work("P");
  expect(done).toEqual([UNREAD]);
});

// The box is scanned twice and asked about twice, but only one phone is noted as missing, and the
// Polo sold in between doesn't settle it.
test("a phone is sold by its own number, and missing until that is scanned", async () => {
  const { done, work, load, sale } = await openCounter();
  await load();
  await work("8806095467801 8806095467801 P");
  const asked = "Which of 2?";
  expect([done, refusedNames(sale)]).toEqual([[asked, asked, "1 Polo"], ["Phone, its own number wasn't scanned"]]);
});
