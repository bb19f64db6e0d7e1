/*
 * Pins down what a scanned or typed code stands for: which batches or single units, how much was
 * weighed and whether the date still needs a look. Helpers build small shelves of one product, and
 * codeMeaning is asked about them for a purpose, mostly with a fixed day and scale settings. Where
 * only the match between code and goods counts, batchesWithCode is asked directly. The large
 * tables at the top cross the kinds of code with the states of a shelf; the later tests take up
 * phones, scale labels and prices.
 */
import { expect, test } from "vitest";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { ean13CheckDigit } from "../../../shared/catalogue/ean13CheckDigit";
import { type Goods, item } from "../testing/goods";
import { batchesWithCode } from "./codeIndex";
import { codeMeaning, type Purpose } from "./codeMeaning";

/**
 * Fixed, so that what has expired doesn't depend on the day on which the tests run.
 */
const TODAY = "2026-06-15";
const MAKERS = "8961000000017";
const LABEL = "MV-17670000000000";
/**
 * Twelve digits and their check digit make the thirteen of an EAN-13. In 21 00123 00500, 21 is the
 * scale's prefix, 00123 the item's code 123 and 00500 the grams.
 */
const onScale = (digits: string) => `${digits}${ean13CheckDigit(digits)}`;
/** A pound of 123, and Rs. 300 of it. */
const WEIGHED = onScale("210012300500");
/**
 * Built in the same way, but its last five digits before the check digit are rupees, so it has to
 * be read with the scale's value set to "price".
 */
const PRICED = onScale("210012300300");
const SCALE = { enabled: true, prefix: "21", value: "weight" } as const;

/** Batches of one product, named by their numbers. */
const batches = (...goods: Goods[]): CatalogueItem[] =>
  goods.map((each) => ({ ...item({ name: "Cream", about: { unit: "Kg" }, ...each }), headerId: 7 }));
/**
 * With a code, the batch has it as SKU and as barcode. Without one it gets an SKU from its number
 * and an empty barcode, like goods that came in unlabelled.
 */
const batch = (batch_no: string, expiry_date: string, stock: number, code = "") => ({
  stock,
  sku: code || `MV-${batch_no}`,
  barcode: code,
  attributes: { batch_no, expiry_date },
});

/** The first batch has the code; the second came with a purchase, and has a label of the shop. */
const shelf = (code: string, first: [expiry: string, stock: number], second: [expiry: string, stock: number]) =>
  batches(batch("1", ...first, code), batch("2", ...second, LABEL));

/**
 * Measured against June 2026: the first two months lie ahead, the third has passed. The second
 * number is the stock.
 */
const GOOD = ["2026-12", 5] as const;
const LATER = ["2027-06", 5] as const;
const EXPIRED = ["2026-01", 5] as const;
const states = {
  "the first batch is good": [GOOD, LATER],
  "the first has expired": [EXPIRED, LATER],
  "the first has expired and is sold out": [["2026-01", 0], LATER],
  "the first is sold out": [["2026-12", 0], LATER],
  "all are sold out": [
    ["2026-12", 0],
    ["2027-06", 0],
  ],
  "all have expired": [EXPIRED, ["2026-03", 5]],
  "the first has expired, the second is sold out": [EXPIRED, ["2027-06", 0]],
} as const;

/** The batch that is sold, received, taken back and counted. "!": look at the date; "+": several to choose from. */
const MEANINGS = {
  "the maker's barcode": {
    "the first batch is good": ["1", "2", "1", "1+"],
    "the first has expired": ["2!", "2", "2!", "1+"],
    "the first has expired and is sold out": ["2", "2", "2!", "2!"],
    "the first is sold out": ["2", "2", "2", "1+"],
    "all are sold out": ["1", "2", "2", "1+"],
    "all have expired": ["1", "2", "2!", "1+"],
    "the first has expired, the second is sold out": ["1", "2", "2!", "1+"],
  },
  "the label of the first batch": {
    "the first batch is good": ["1", "1", "1", "1"],
    "the first has expired": ["1", "1", "1!", "1"],
    "the first has expired and is sold out": ["1", "1", "1!", "1"],
    "the first is sold out": ["1", "1", "1", "1"],
    "all are sold out": ["1", "1", "1", "1"],
    "all have expired": ["1", "1", "1!", "1"],
    "the first has expired, the second is sold out": ["1", "1", "1!", "1"],
  },
} as const;

type State = keyof typeof states;
/**
 * The order matters: the four answers in each row of MEANINGS are compared with the results in
 * this order.
 */
const PURPOSES: readonly Purpose[] = ["sell", "receive", "takeBack", "count"];

/**
 * Each row gives the kind of code, the code that the first batch has, what is scanned and the
 * weight expected. A scale's label for 123 has to find the same batches as a maker's barcode does,
 * and "med-1001" shows that capitals make no difference.
 */
const CODES = [
  ["the maker's barcode", MAKERS, MAKERS, undefined],
  ["the maker's barcode", "123", WEIGHED, 0.5],
  ["the label of the first batch", "MED-1001", "med-1001", undefined],
  ["the label of the first batch", "100123", "100123", undefined],
] as const;

// Four codes in seven states of the shelf give 28 cases.
test.each(
  CODES.flatMap(([meaning, own, scanned, weighed]) =>
    Object.entries(MEANINGS[meaning]).map(([state, expected]) => [own, scanned, state, expected, weighed] as const),
  ),
)("an item with the code %s, scanned by %s while %s, means %j", (own, scanned, state, expected, weighed) => {
  const [first, second] = states[state as State];
  const goods = shelf(own, [...first], [...second]);
  const meant = PURPOSES.map((purpose) => {
    const found = codeMeaning(goods, scanned, purpose, SCALE, TODAY);
    expect(found?.weighed).toBe(weighed);
    const [one, ...others] = found?.batches ?? [];
    // Writes an answer in the notation of the table. Several batches take precedence: where there
    // is a choice, "+" is written and an open date would not show.
    return `${one?.batch}${others.length > 0 ? "+" : found?.isDateOpen ? "!" : ""}`;
  });
  expect(meant).toEqual(expected);
});

test("what a barcode on all batches means", () => {
  // Mango and orange have a barcode each, and the later batch has none. The phone and the large
  // size are there to show that they are not drawn in by either barcode.
  const flavours = batches(
    batch("mango", "2027-01", 5, MAKERS),
    batch("orange", "2026-12", 5, "8961000000024"),
    batch("mango, later", "2027-06", 5),
    { stock: 1, sku: "356938035643809", attributes: { serial_imei: "356938035643809" } },
    { stock: 5, attributes: { size: "Large", batch_no: "large" } },
  );
  const names = (code: string) => batchesWithCode(flavours, code).map(({ batch: name }) => name);
  // What came later without a barcode may be either: the pack says which.
  expect(names(MAKERS)).toEqual(["mango", "mango, later"]);
  // The batch without a barcode turns up under this code too, as nothing on it rules the flavour
  // out.
  expect(names("8961000000024")).toEqual(["orange", "mango, later"]);
  // The phone's SKU is its serial number, so the code leads to that one item and not to its
  // neighbours.
  expect(batchesWithCode(flavours, "356938035643809")).toEqual([flavours[3]]);
  expect(names("nothing")).toEqual([]);
  // The index keeps just the first item for a code, yet both batches must come back when they
  // share it.
  const sameCode = batches(batch("1", "2026-12", 5, MAKERS), batch("2", "2027-06", 5, MAKERS));
  expect(batchesWithCode(sameCode, MAKERS)).toEqual(sameCode);
});

test("a maker's code is found without its first zeros, and with more of them, unless another item has it as it stands", () => {
  // The last two differ by one zero and are both in the list, as are 42 and its long form. Each
  // has to be found as itself before any other number of zeros is tried.
  const codes = ["12345678905", "036000291452", "000000000042", "42", "4006381333931", "04006381333931"];
  const goods = codes.map((code, id) => item({ id: id + 1, sku: code, barcode: code }));
  const placeOf = (code: string) => goods.indexOf(batchesWithCode(goods, code)[0] as CatalogueItem);
  // The first loses its zero and matches 12345678905 at place 0. The third has no match as it
  // stands, but with one zero before it becomes 036000291452 at place 1.
  expect(["012345678905", "0012345678905", "36000291452", "0036000291452"].map(placeOf)).toEqual([0, 0, 1, 1]);
  // "042" has two digits left without its zero, fewer than the nine that a maker's code needs, so
  // 42 is not tried. Nothing is found, and indexOf gives -1.
  expect([...codes, "042"].map(placeOf)).toEqual([0, 1, 2, 3, 4, 5, -1]);
});

/** Phones of one model by the last digit of their IMEIs, "-" where one is sold, and pieces that came without numbers. */
const model = (phones: string, pieces?: number) => {
  // "1- 2" makes two phones whose serial numbers end in 1 and 2, the first of them with no stock.
  const rows: Goods[] = phones.split(" ").map((phone) => {
    const serial_imei = `35000000000000${phone[0]}`;
    return { sku: serial_imei, barcode: serial_imei, stock: phone.endsWith("-") ? 0 : 1, attributes: { serial_imei } };
  });
  // Zero pieces still make a row, one that is sold out; only undefined leaves the row away.
  if (pieces !== undefined) rows.push({ sku: "MV-1", barcode: "", stock: pieces });
  const [first, ...others] = rows;
  // The model's barcode goes to the first row alone, which keeps its serial number as SKU. The
  // other phones still have their own number as barcode and must be found through the first.
  return batches({ ...first, barcode: MAKERS }, ...others);
};

/** The phones whose boxes have the code, and what stands for the model: the newest phone, or the pieces. */
test.each([
  ["1", undefined, "1", "1"],
  ["1-", undefined, "1", "1"],
  ["1- 2", undefined, "12", "2"],
  ["1 2 3-", undefined, "123", "3"],
  ["1", 5, "1", "pieces"],
  ["1- 2-", 5, "12", "pieces"],
  ["1 2", 0, "12", "pieces"],
])("the barcode of phones %s, with %s pieces beside them, names the model", (phones, pieces, units, standsFor) => {
  const goods = model(phones, pieces);
  // Pieces have no serial number, so the word stands for them in the results.
  const last = ({ serial }: CatalogueItem) => serial?.at(-1) ?? "pieces";
  for (const purpose of PURPOSES) {
    // A spreadsheet may have taken its zeros away, or a scanner added one.
    for (const code of [MAKERS, `0${MAKERS}`]) {
      const meaning = codeMeaning(goods, code, purpose, SCALE, TODAY);
      // All purposes have to agree. Stock plays no part: in "1 2 3-" the sold phone 3 stands for
      // the model, and a row of 0 pieces still goes before the phones.
      expect([meaning?.units?.map(last).join(""), meaning?.batches.map(last).join(), meaning?.isDateOpen]).toEqual([
        units,
        standsFor,
        false,
      ]);
    }
    // A phone's own number means that phone and nothing else, so no units are offered to choose
    // from.
    const own = codeMeaning(goods, "350000000000001", purpose, SCALE, TODAY);
    expect([own?.units, own?.batches.map(last)]).toEqual([undefined, ["1"]]);
  }
});

test("the barcode of the pieces is on the boxes of the phones beside them, unless these have another one or are another colour", () => {
  const unit = (serial_imei: string, barcode: string, color = "") => ({
    sku: serial_imei,
    barcode,
    attributes: { serial_imei, color },
  });
  const goods = batches(
    { sku: MAKERS, stock: 5 },
    unit("350000000000001", "350000000000001"),
    unit("350000000000002", "8961000000024"),
    unit("350000000000003", "350000000000003", "Blue"),
    // A serial number can be as short as a barcode.
    unit("10023456", "10023456"),
  );
  const unitsOf = (code: string) => codeMeaning(goods, code, "sell")?.units?.map(({ serial }) => serial);
  // The second phone has another maker's barcode and the third is blue. The other two have only
  // their serial number as barcode, which doesn't count as a different one.
  expect(unitsOf(MAKERS)).toEqual(["350000000000001", "10023456"]);
  // Asked by the second phone's barcode, the same two phones are offered with it, since nothing on
  // them contradicts it. The blue one stays out again.
  expect(unitsOf("8961000000024")).toEqual(["350000000000001", "350000000000002", "10023456"]);
  expect([unitsOf("10023456"), unitsOf("350000000000003")]).toEqual([undefined, undefined]);
});

const KILO = { loose: "Yes", unit: "Kg" };
/** What labels of 500 g and of Rs. 300 say of goods at Rs. 600: how much it is, or that the code alone counts. */
test.each([
  ["by the kilo", KILO, 0.5, 0.5],
  ["by the kilo, which goes without saying", { ...KILO, unit: "" }, 0.5, 0.5],
  ["by the kilo, as an import writes it", { ...KILO, unit: " KGS" }, 0.5, 0.5],
  ["by the litre", { ...KILO, unit: "Litre" }, 0.5, 0.5],
  ["by the gram", { ...KILO, unit: "Gram" }, 500, 0.5],
  ["by the pao", { ...KILO, unit: "Pao" }, undefined, 0.5],
  ["in bags of so many kilos", { loose: "No", unit: "Kg" }, undefined, 1],
  ["by the piece", { unit: "Piece" }, undefined, 1],
])("a scale's label on goods that are sold %s", (_name, about, byWeight, byPrice) => {
  // 640 less the discount of 40 is Rs. 600 a unit, so a label of Rs. 300 means 300 / 600 = 0.5 of
  // it.
  const goods = [item({ sku: "123", price: 640, discount: 40, about })];
  for (const purpose of PURPOSES) {
    const means = (label: string, value: "weight" | "price") => {
      // The batches are compared on their own, and what remains is checked as a whole, so an
      // unexpected extra field would fail the test.
      const { batches: found, ...said } = codeMeaning(goods, label, purpose, { ...SCALE, value }, TODAY) ?? {};
      expect(found).toEqual(goods);
      return said;
    };
    const label = { isScaleLabel: true, isDateOpen: false };
    // For goods by the gram the label's half kilo becomes 500. toEqual takes a field that is
    // undefined for one that is absent, so rows without a weight pass either way.
    expect(means(WEIGHED, "weight")).toEqual({ ...label, weighed: byWeight });
    expect(means(PRICED, "price")).toEqual({ ...label, weighed: byPrice, rupees: 300 });
  }
});

test("goods without a price are found by their labels, and sold only where no other batch has one", () => {
  const unpriced = { ...batch("1", "2026-12", 5, "123"), price: 0 };
  // Three shelves: the unpriced batch alone, beside one with stock, and beside one that is sold
  // out. Only the second gives way to the other batch.
  const sold = [[], [batch("2", "2027-06", 5)], [batch("2", "2027-06", 0)]].map((others) => {
    const goods = batches(unpriced, ...others);
    return codeMeaning(goods, PRICED, "sell", { ...SCALE, value: "price" }, TODAY)?.batches[0].batch;
  });
  expect(sold).toEqual(["1", "2", "1"]);
});

test("a price on a scale's label is that of the batch that is sold", () => {
  // The three would give different weights for Rs. 300: 0.75 at 400, 0.5 at 620 - 20 = 600, and a
  // third at 900. The first has expired, so the second is the one that is sold.
  const goods = batches(
    { ...batch("1", "2026-01", 5, "123"), price: 400 },
    { ...batch("2", "2026-12", 5), price: 620, discount: 20 },
    { ...batch("3", "2027-06", 5), price: 900 },
  );
  const scale = { ...SCALE, value: "price" } as const;
  const weighed = PURPOSES.map((purpose) => codeMeaning(goods, PRICED, purpose, scale, TODAY)?.weighed);
  // Receiving, taking back and counting reckon with the selling batch's price too, whichever
  // batches they mean.
  expect(weighed).toEqual([0.5, 0.5, 0.5, 0.5]);
});
