/*
 * Runs the search of the till and the browsing of products against small catalogues held in
 * memory: what a text finds, what Enter takes or says, how variants are summed up and picked, and
 * how the weight and the amount of loose goods follow from each other. An id stands for a variant
 * and a headerId for its product, so results are compared as lists of ids within lists of
 * products. COUNTER serves several tests, and goods added to it can change what the texts of the
 * others find.
 */
import { expect, test, vi } from "vitest";
import type { CatalogueItem } from "../../catalogue";
import { item as goods } from "../../catalogue/testing/goods";
import { showToast } from "../../core/showToast";
import { browseProducts } from "./browseProducts";
import { optionSummary } from "./optionLabels";
import { groupByProduct, groupStock, type ProductGroup, whyNoneIsSold } from "./productGroups";
import { howToCount, nothingFound } from "./searchAdvice";
import { handlePosSearchKey } from "./searchKeys";
import { cardsByText, sizeCards } from "./sizeCards";
import { suggestionsFor } from "./suggestions";
import { firstWeighed, stepped, weighedQuantity, withAmount, withQuantity } from "./weighedQuantity";

/**
 * The spread is shallow: a color given here replaces the whole default color, so its name and hex
 * must both be given.
 */
const item = (fields: Partial<CatalogueItem>): CatalogueItem => ({ ...goods(), ...fields });
/**
 * One product with a variant for each size, ids counted from 1. What is in `more` comes last and
 * wins, which is how a test makes all of them sold out.
 */
const variants = (sizes: string, more: Partial<CatalogueItem> = {}) =>
  sizes.split(" ").map((size, place) => item({ id: place + 1, headerId: 1, stock: 4, size, ...more }));

/**
 * The ids of the chinos are their places, so 2 is the blue one in size 32. White is a word of the
 * kurta's name but the color of the vest, which tells a search by name from one by color.
 */
const RACK = [
  ...["30 Black", "32 Black", "32 Blue"].map((each, place) => {
    const [size = "", name = ""] = each.split(" ");
    return item({
      id: place,
      headerId: 1,
      name: "Men Chino",
      sku: `C${place}`,
      price: 3200,
      size,
      color: { name, hex: "" },
    });
  }),
  ...["S", "M"].map((size, place) => item({ id: 10 + place, headerId: 2, name: "Polo Shirt", sku: `P${place}`, size })),
  item({ id: 20, headerId: 3, name: "White Kurta", sku: "K" }),
  item({ id: 21, headerId: 4, name: "Vest", sku: "V", color: { name: "White", hex: "" } }),
  item({ id: 22, headerId: 5, name: "Surf", sku: "W", variantLabel: "500 Gram · Batch 7", baseLabel: "500 Gram" }),
];

// Each inner list is one product with its fitting variants. “chino 32 bl” keeps 1 and 2, as Black
// and Blue both begin that way. A color counts only beside a word of the name: “blue” finds
// nothing and “white” just the kurta, while “white ves” gets to the vest.
test.each([
  ["chino 32", [[1, 2]]],
  ["chino 32 bl", [[1, 2]]],
  ["32 chino blue", [[2]]],
  ["chino", [[0, 1, 2]]],
  ["chino 34", []],
  ["polo m", [[11]]],
  ["polo", [[10, 11]]],
  ["white", [[20]]],
  ["white ves", [[21]]],
  ["surf 500g", [[22]]],
  ["blue", []],
])("at the till, %s finds what people call so", (text, found) => {
  expect(suggestionsFor(RACK, text).map(({ variants }) => variants.map(({ id }) => id))).toEqual(found);
});

// Up to three sizes are listed. Four that are all numbers are sorted as numbers and shortened to a
// range, 44 38 40 42 to 38–44; four with letters give a count, which follows the word “Sizes” put
// in front of any summary.
test.each([
  ["S M", "Sizes S, M"],
  ["S M L XL", "Sizes 4 sizes"],
  ["44 38 40 42", "Sizes 38–44"],
])("the sizes %s read %j", (sizes, summary) => {
  expect(optionSummary({ variants: variants(sizes) })).toBe(summary);
  // Sizes that are sold out aren't listed, but the product still has sizes, so a dash stands for
  // them and not “Out of stock”.
  expect(optionSummary({ variants: variants(sizes, { stock: 0 }) })).toBe("Sizes —");
});

test("a search lists each product once, where its best variant stands", () => {
  const shop = [
    item({ id: 1, headerId: 1, name: "Blue Shirt", sku: "A-1" }),
    item({ id: 2, headerId: 2, name: "Shirt", sku: "B-1" }),
    item({ id: 3, headerId: 1, name: "Blue Shirt", sku: "shirt" }),
    item({ id: 4, headerId: 3, name: "Shirt Draft", sku: "C-1", status: "Draft" }),
    item({ id: 5, headerId: 4, name: "Socks", sku: "D-1" }),
  ];
  const found = suggestionsFor(shop, "2x shirt").map(({ variants }) => variants.map(({ id }) => id));
  // The code of 3 is the very word typed, so it comes before 1, which has it only inside its name.
  // The draft is left out, and “2x” is not searched for as a part of the name.
  expect(found).toEqual([[2], [3, 1]]);
  // Blanks alone list nothing, rather than the whole shop.
  expect(suggestionsFor(shop, "  ")).toEqual([]);
  // The code typed below is that of the expired batch alone. Its sister batch is listed with it
  // all the same, and becomes the first of the group because it is still in date.
  const cream = [
    item({ id: 1, headerId: 1, name: "Cream", sku: "8961000000017", expiry: "2020-01" }),
    item({ id: 2, headerId: 1, name: "Cream", sku: "MV-2", expiry: "2099-06" }),
  ];
  // It shows the price of the batch that will be sold.
  expect(suggestionsFor(cream, "8961000000017")).toMatchObject([{ first: { id: 2 }, variants: cream }]);
});

/**
 * Numbers turn up here as parts of names, codes, sizes, pack sizes, prices and serials, so a
 * number typed could be any of these or a quantity. The two packs of Lays differ only in price,
 * the two phones only in their serial.
 */
const COUNTER = [
  ...["Board 4x4", "Tea", "Flagyl 400mg", "Amoclan 228.5mg", "501 Soap", "Galaxy A15"].map((name, place) =>
    item({ id: place, headerId: place, name, sku: `${10 + place}-x`, price: 75, barcode: "" }),
  ),
  item({ id: 20, headerId: 20, name: "Lays Masala", sku: "", price: 50 }),
  item({ id: 21, headerId: 20, name: "Lays Masala", sku: "", price: 100 }),
  ...["30", "32"].map((size, place) =>
    item({ id: 22 + place, headerId: 22, name: "Men Chino", sku: "", size, price: 3200 }),
  ),
  ...['Tee 1/2"', 'Bend 1 1/2"'].map((name, place) => item({ id: 25 + place, headerId: 25 + place, name, sku: "" })),
  item({ id: 28, headerId: 28, name: "Lentils", sku: "104", price: 260 }),
  item({ id: 29, headerId: 29, name: "Sugar", sku: "", price: 150, loose: true }),
  ...["350000000010029", "350000000020037"].map((serial, place) =>
    item({ id: 31 + place, headerId: 31, name: "Redmi 13", sku: serial, serial, price: 42_000 }),
  ),
  item({ id: 30, headerId: 30, name: "Surf", sku: "", variantLabel: "500 Gram", baseLabel: "500 Gram", price: 320 }),
];

test("a phone is found by the last digits of its number, typed one after the other behind its name", () => {
  const text = "redmi 0029";
  const found = [...text].map((_, place) => suggestionsFor(COUNTER, text.slice(0, place + 1)).length);
  // These are the results for “redmi 0”, “redmi 00”, “redmi 002” and “redmi 0029”. The digits find
  // the phone only when they are the end of its serial, 350000000010029.
  expect(found.slice(-4)).toEqual([0, 0, 0, 1]);
});

/**
 * The warning for each text typed; a text of the next table without an entry here must give none.
 * In “flagyl 400 4” the 4 is taken out and the other words go behind the star, which makes
 * 4*flagyl 400. Eastern digits are answered in plain ones.
 */
const HOW: Record<string, string> = {
  "flagyl 12": "12 isn't part of Flagyl 400mg. To sell 12 of it, type 12*flagyl.",
  "flagyl 40": "40 isn't part of Flagyl 400mg. To sell 40 of it, type 40*flagyl.",
  "flagyl 400 4": "4 isn't part of Flagyl 400mg. To sell 4 of it, type 4*flagyl 400.",
  "flagyl ۱۲": "12 isn't part of Flagyl 400mg. To sell 12 of it, type 12*flagyl.",
  "galaxy a1": "Only Galaxy A15 was found. To sell it, press ↓ and Enter.",
  "tee 1": `1 isn't part of Tee 1/2". To sell 1 of it, type 1*tee.`,
  "bend 1/2": 'Only Bend 1 1/2" was found. To sell it, press ↓ and Enter.',
  "104 2": "2 isn't part of Lentils. To sell 2 of it, type 2*104.",
  "28": "28 alone is no article. To sell 28 of one, type 28* and then its name or code.",
  "50": "50 alone is no article. To sell 50 of one, type 50* and then its name or code.",
  "228.5": "228.5 alone is no article. To sell 228.5 of one, type 228.5* and then its name or code.",
};

// The text typed, the goods taken and their quantity; without a name, nothing may be taken. A
// number behind a name is accepted as a whole part of it (flagyl 400), a price (lays 50), a size
// (chino 32) or the last four digits of a serial, but not as a piece of one: flagyl 40 and redmi
// 029 take nothing. A quantity has to stand in front, as in 12*flagyl.
test.each([
  ["4x4", "Board 4x4", undefined],
  ["2x4x4", "Board 4x4", 2],
  ["2x tea", "Tea", 2],
  ["tea", "Tea", undefined],
  ["4x", undefined, undefined],
  ["4 pcs tea", undefined, undefined],
  ["flagyl 12", undefined, undefined],
  ["12*flagyl", "Flagyl 400mg", 12],
  ["flagyl 400", "Flagyl 400mg", undefined],
  ["flagyl 40", undefined, undefined],
  ["flagyl 400 4", undefined, undefined],
  ["flagyl ۱۲", undefined, undefined],
  ["galaxy a1", undefined, undefined],
  ["tee 1", undefined, undefined],
  ["tee 1/2", 'Tee 1/2"', undefined],
  ["bend 1/2", undefined, undefined],
  ["bend 1 1/2", 'Bend 1 1/2"', undefined],
  ["104 2", undefined, undefined],
  ["*28.5", "Amoclan 228.5mg", undefined],
  ["28", undefined, undefined],
  ["228.5", undefined, undefined],
  ["501", "501 Soap", undefined],
  ["50", undefined, undefined],
  ["galaxy a15", "Galaxy A15", undefined],
  ["lays 50", "Lays Masala", undefined],
  ["surf 500", "Surf", undefined],
  ["2*surf 500g", "Surf", 2],
  ["chino 32", "Men Chino", undefined],
  ["redmi 0029", "Redmi 13", undefined],
  ["redmi 029", undefined, undefined],
])("%s and Enter takes what it is about", (value, name, quantity) => {
  const nothing = () => undefined;
  const pick = vi.fn();
  const said: string[] = [];
  // Warnings are gathered instead of shown, so that their wording and their number can both be
  // compared.
  vi.spyOn(showToast, "warning").mockImplementation((text) => void said.push(text));
  const box = { value, setSelectionRange: nothing };
  // A plain object in place of the key event. The cast below hides what it lacks, so a handler
  // that comes to read another member finds it undefined here.
  const event = {
    key: "Enter",
    nativeEvent: {},
    currentTarget: box,
    preventDefault: nothing,
    stopPropagation: nothing,
  };
  handlePosSearchKey(event as unknown as Parameters<typeof handlePosSearchKey>[0], {
    ...{
      selectedId: "",
      products: COUNTER,
      // No code is taken, nothing counts as scanned and no row is highlighted, so Enter has to
      // decide by the text alone.
      takeCode: () => false,
      notFound: nothing,
      wasScanned: () => false,
      highlighted: -1,
    },
    ...{ highlight: nothing, showSuggestions: nothing, setText: nothing, pick },
    suggestions: (text) => suggestionsFor(COUNTER, text),
  });
  // The whole list of calls is compared: a second pick fails the test just as a wrong one does.
  expect(pick.mock.calls.map(([group, qty]) => [group.first.name, qty])).toEqual(name ? [[name, quantity]] : []);
  // Nobody wonders why, and how many there are is typed in front.
  expect(said).toEqual(HOW[value] ? [HOW[value]] : []);
});

// Words are cut off at the front and at the back, one more each round, until the rest is the name
// of goods: “half dozen 501 soap” needs two. The side matters for goods with sizes: “2 chino” is a
// quantity, while the 34 of “chino 34” may be a size that is missing. The mg of “flagyl 200mg” is
// no unit of sale, and “99” has no other word that could be a name, so both get no advice.
test.each([
  ["flagyl 20", "To sell 20 of it, type 20*flagyl."],
  ["flagyl 400 ۲۰", "To sell 20 of it, type 20*flagyl 400."],
  ["20 flagyl 400", "To sell 20 of it, type 20*flagyl 400."],
  ["4 pcs tea", "Type “tea” and press Tab, then how many."],
  ["half dozen 501 soap", "Type “501 soap” and press Tab, then how many."],
  ["50 rs sugar", "Type “sugar” alone and press Enter: how much of it is asked then."],
  ["sugar 50rs", "Type “sugar” alone and press Enter: how much of it is asked then."],
  ["sugar 2 kg", "Type “sugar” alone and press Enter: how much of it is asked then."],
  ["2 chino", "To sell 2 of it, type 2*chino."],
  ["chino 34", "“chino” alone finds Men Chino."],
  ["surf 250g", "“surf” alone finds Surf."],
  ["flagyl 200mg", ""],
  ["sugar brown", ""],
  ["2 patta flagyl", "Type “flagyl” and press Tab, then how many."],
  ["flagyl 400 2strips", "Type “flagyl 400” and press Tab, then how many."],
  ["ponstan 2 strip", ""],
  ["ponstan 20", ""],
  ["ponstan", ""],
  ["99", ""],
])("where nothing is found for %s, a quantity behind a name isn't taken for goods that the shop lacks", (term, how) => {
  const said = nothingFound(term, (text) => suggestionsFor(COUNTER, text)[0]?.first);
  // Without advice the sentence ends at its full stop, so the blank behind it is trimmed here too.
  expect(said).toBe(`Nothing found for ${term}. ${how}`.trim());
});

test("behind an article on the bill, a number alone is told the way to its quantity: 6* would add six to the one", () => {
  const [tea] = suggestionsFor(COUNTER, "tea");
  // The last argument says that the bill has a line already. With false the advice would be to
  // type 6* and then a name or code.
  expect(howToCount("6", "6", tea as ProductGroup, true)).toBe(
    "6 alone is no article. To sell 6 of the last one, press Tab and type 6.",
  );
});

test("nobody is told how to sell what is sold out", () => {
  const [phone] = groupByProduct([item({ name: "Galaxy A15", stock: 0 })]);
  // In “galaxy a1” no word equals the number 1, in “galaxy 1” one does. Either would lead to its
  // own advice, but the stock is looked at before both.
  for (const typed of ["galaxy a1", "galaxy 1"]) {
    expect(howToCount("1", typed, phone as ProductGroup, false)).toMatch(/^Galaxy A15: Out of stock/);
  }
});

test("goods of which only expired packs are left are shown as expired, and say so", () => {
  const strip = (expiry: string, stock: number) => item({ headerId: 1, name: "Panadol", expiry, stock });
  const found = (...variants: CatalogueItem[]) => groupByProduct(variants)[0] as ProductGroup;
  // One pack is in date but used up, the other expired but there. The reason is taken from the
  // pack with stock, even though the group's first may be another.
  const none = found(strip("2099-06", 0), strip("2020-01", 5));
  expect(groupStock(none)).toBe(0);
  expect(whyNoneIsSold(none)).toEqual({
    label: "Expired",
    sentence: "Panadol expired — Exp 01/2020. It cannot be sold.",
  });
  // With nothing on the shelf the expiry no longer matters.
  expect(whyNoneIsSold(found(strip("2099-06", 0), strip("2020-01", 0))).label).toBe("Out of stock");
  // The five expired packs add nothing to the three that can be sold.
  expect(groupStock(found(strip("2099-06", 3), strip("2020-01", 5)))).toBe(3);
  // Three packs in date, but a price of 0 keeps them off sale, so the stock reads 0 here too.
  const unpriced = found({ ...strip("2099-06", 3), price: 0 });
  expect([groupStock(unpriced), whyNoneIsSold(unpriced).label]).toEqual([0, "No price"]);
});

test("the size picker goes colour by colour, and has no card for a phone that was sold", () => {
  const color = (name: string) => ({ color: { name, hex: "" } });
  const group: ProductGroup = {
    key: 1,
    first: item({}),
    variants: [
      item({ id: 1, size: "XL", ...color("Red") }),
      item({ id: 2, size: "L", ...color("Blue") }),
      item({ id: 3, size: "L", stock: 0, ...color("Red") }),
      item({ id: 4, size: "S", expiry: "2024-01", ...color("Blue") }),
      item({ id: 5, serial: "350000000000015", stock: 0 }),
    ],
  };
  const { cards, hasColors, isWide } = sizeCards(group, "2026-03-14");
  // Red comes first because variant 1 is red, and within a color the variants keep their order.
  // The sold-out 3 and the expired 4 stay as disabled cards; only the sold phone, 5, is gone.
  expect(cards.map(({ variant, isDisabled }) => [variant.id, isDisabled])).toEqual([
    [1, false],
    [3, true],
    [2, false],
    [4, true],
  ]);
  expect([hasColors, isWide]).toEqual([true, false]);
});

/**
 * How the names in these lists are read: the first word is the size and the rest the color, a dash
 * at the end means none in stock, and a price follows “@”, or else is 100. Behind “pack”, “IMEI”
 * or “S/N” the rest is the variant label, and for the last two the serial as well.
 */
const TROUSERS = ["30", "32", "34-", "36"];
const IN_TWO_COLOURS = ["30 Black", "32 Black", "32 Blue", "34 Blue"];
const WHITES = ["L White", "L Off White", "M White"];
const PACKS = ["pack 1 Kg", "pack 1.5 Kg", "pack 10 Kg", "pack 500 Gram"];
/**
 * “1” begins both UK 10 and UK 11 and is neither, so Enter sells nothing. Among the packs above, 1
 * Kg is an exact match and wins over 1.5 Kg and 10 Kg.
 */
const SHOES = ["pack UK 7", "pack UK 7.5", "pack UK 10", "pack UK 11"];
/**
 * No size here begins with a digit, so a number is the place of a card: 2 is M and is sold at
 * once, 3 is the L that is sold out.
 */
const LETTERS = ["S", "M", "L-", "XL"];
/**
 * With a 2XL among the sizes, “2” is the beginning of that size and no longer the second card.
 */
const MIXED = ["S", "M", "XL", "XXL", "2XL"];
const KIDS = Array.from({ length: 12 }, (_, place) => String(place + 1));
/** The bag of 60 grams costs more than 60 rupees, and the small one just that. */
const CHIPS = ["pack 28 Gram@60", "pack 60 Gram@120", "pack 90 Gram@150"];
const LAPTOPS = ["S/N 7XK2P33", "S/N 7XK9Q41"];
/**
 * The third phone is sold and has no card, so even its last digits, 0015, leave nothing bright.
 */
const PHONES = ["IMEI 356938035643809", "IMEI 356938035647703", "IMEI 356938035640015-", "piece"];

/** The cards that stay bright, and the one that Enter sells; "!" where the text sells it at once, "-" is sold out. */
test.each([
  [TROUSERS, "", "30 32 34- 36", ""],
  [TROUSERS, "3", "30 32 34- 36", ""],
  [TROUSERS, "32", "32", "32"],
  [TROUSERS, "34", "34-", ""],
  [TROUSERS, "37", "", ""],
  [["3", "30", "32"], "3", "3 30 32", "3"],
  [KIDS, "1", "1 10 11 12", "1"],
  [KIDS, "12", "12", "12"],
  [IN_TWO_COLOURS, "32", "32 Black,32 Blue", ""],
  [IN_TWO_COLOURS, "32blu", "32 Blue", "32 Blue"],
  [IN_TWO_COLOURS, "32 bla", "32 Black", "32 Black"],
  [IN_TWO_COLOURS, "black", "30 Black,32 Black", ""],
  [WHITES, "white l", "L White,L Off White", "L White"],
  [WHITES, "l of", "L Off White", "L Off White"],
  [PACKS, "1", "pack 1 Kg,pack 1.5 Kg,pack 10 Kg", "pack 1 Kg"],
  [SHOES, "7", "pack UK 7,pack UK 7.5", "pack UK 7"],
  [SHOES, "1", "pack UK 10,pack UK 11", ""],
  [PACKS, "1k", "pack 1 Kg", "pack 1 Kg"],
  [PACKS, "500 g", "pack 500 Gram", "pack 500 Gram"],
  [LETTERS, "2", "M", "M!"],
  [LETTERS, "3", "L-", ""],
  [LETTERS, "m", "M", "M"],
  [LETTERS, "x", "XL", "XL"],
  [MIXED, "x", "XL XXL", ""],
  [MIXED, "xl", "XL", "XL"],
  [MIXED, "2", "2XL", "2XL"],
  [PHONES, "3569", "IMEI 356938035643809,IMEI 356938035647703", ""],
  [PHONES, "809", "IMEI 356938035643809", "IMEI 356938035643809"],
  [PHONES, "0015", "", ""],
  [PHONES, "w", "piece", "piece"],
  [LAPTOPS, "q41", "S/N 7XK9Q41", "S/N 7XK9Q41"],
  [CHIPS, "150", "pack 90 Gram@150", "pack 90 Gram@150"],
  [CHIPS, "60", "pack 28 Gram@60,pack 60 Gram@120", ""],
])("of the cards %j, the text %j leaves %j, and Enter sells %j", (names, text, bright, sold) => {
  const variants = names.map((each, id) => {
    const [name = "", price = 100] = each.split("@");
    const isPhone = /^(?:IMEI|S\/N) /.test(name);
    const isNamed = isPhone || name.startsWith("pack ");
    // “L Off White” becomes size L and color “Off White”. Named goods and the single piece get
    // neither.
    const [size = "", ...color] = isNamed || name === "piece" ? [] : name.replace("-", "").split(" ");
    const variantLabel = isNamed ? name.replace(/^pack |-$/g, "") : "";
    const serial = isPhone ? name.replace(/^\S+ |-$/g, "") : undefined;
    const stock = name.endsWith("-") ? 0 : 1;
    return item({
      ...{ id, size, variantLabel, serial, stock, price: Number(price) },
      color: { name: color.join(" "), hex: "" },
    });
  });
  const choices = sizeCards({ key: 1, first: variants[0] as CatalogueItem, variants });
  const { fitting, meant, isComplete } = cardsByText(choices, text);
  // Cards can be fewer than the names and in another order, so the way back goes by the variant's
  // id, which is its place in the list. Where there is no card, the name is empty.
  const nameOf = (place: number) => names[choices.cards[place]?.variant.id ?? -1] ?? "";
  const left = fitting.flatMap((isFitting, place) => (isFitting ? [nameOf(place)] : []));
  // Names can contain blanks, so two or more of them are joined by commas where the expected text
  // has commas.
  expect([left.join(bright.includes(",") ? "," : " "), nameOf(meant) + (isComplete ? "!" : "")]).toEqual([
    bright,
    sold,
  ]);
});

test("rice is sold by its weight or for an amount", () => {
  const at = (rate: number) => ({
    unit: "Kg",
    rate,
    costOf: (quantity: number) => quantity * rate,
    stock: 9,
    onBill: 0,
  });
  const price = at(160);
  expect(firstWeighed(price)).toEqual({ quantity: "1", amount: "160" });
  // 1.25 Kg at 160 cost 200, and the other way round 100 buys 100 / 160 = 0.625 Kg.
  expect(withQuantity("1.25", price).amount).toBe("200");
  expect(withAmount("100", price).quantity).toBe("0.625");
  // A step is half a unit, 1.25 to 1.75. A step down from 0.3 lands on 0.5 and not below zero, and
  // a text that is no number, like “10+1”, is left as typed.
  expect(stepped(withQuantity("1.25", price), 1, price).quantity).toBe("1.75");
  expect(stepped(withQuantity("0.3", price), -1, price).quantity).toBe("0.5");
  expect(stepped(withQuantity("10+1", price), 1, price).quantity).toBe("10+1");
  // At a rate of 0 no quantity can be worked out from an amount, so the field stays empty.
  expect(withAmount("100", at(0)).quantity).toBe("");
  // What can't be read as a weight counts as 0, even “1/2” and “50 rs”. A unit typed along is
  // converted: 250gram is 0.25 of the Kg that the price is for.
  const typed = ["", ".", "0", "2.5", "250gram", "1/2", "50 rs"];
  expect(typed.map((text) => weighedQuantity(withQuantity(text, price), price))).toEqual([0, 0, 0, 2.5, 0.25, 0, 0]);
});

/**
 * Boot 1 sells for 600 - 150 = 450 and boot 2 for the full 600. Items 4 and 5 are deleted and
 * inactive, so no filter may bring them up.
 */
const shelf = [
  item({ id: 1, headerId: 1, name: "Boot", sku: "B-1", category: "Shoes", size: "42", price: 600, discount: 150 }),
  item({ id: 2, headerId: 1, name: "Boot", sku: "B-2", category: "Shoes", size: "38", price: 600 }),
  item({ id: 3, headerId: 2, name: "Polo", sku: "P-1", barcode: "8961", category: "Men", size: "M", price: 120 }),
  item({ id: 4, headerId: 3, name: "Gone", deletedAt: "2025-01-01" }),
  item({ id: 5, headerId: 4, name: "Not yet", status: "Inactive" }),
];

// Prices are compared after the discount: “>=500” leaves out the boot at 450, which “100-460”
// finds together with the polo at 120. “olo” is found inside Polo because no name or code begins
// with it; with “=” in front there is no such second try. Size “4” fits 42 by its first digit.
test.each([
  [{}, [[1, 2], [3]]],
  [{ category: "Shoes" }, [[1, 2]]],
  [{ name: "p-" }, [[3]]],
  [{ name: "896" }, [[3]]],
  [{ name: "olo" }, [[3]]],
  [{ name: "=olo" }, []],
  [{ name: "boot 38" }, [[2]]],
  [{ price: ">=500" }, [[2]]],
  [{ price: "100-460" }, [[1], [3]]],
  [{ size: "4" }, [[1]]],
])("browsing with %j", (filter, found) => {
  const groups = browseProducts(shelf, { category: "All", name: "", price: "", size: "", ...filter });
  expect(groups.map((group) => group.variants.map(({ id }) => id))).toEqual(found);
  // Grouping the found variants once more changes nothing: no product is split over two groups,
  // and the order holds.
  expect(groups).toEqual(groupByProduct(groups.flatMap((group) => group.variants)));
});
