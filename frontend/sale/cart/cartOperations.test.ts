/*
 * Works the cart the way a till does, through the operations that cartOperations returns: they
 * read and write the cart in a sale draft, and what they tell the cashier is caught in `told`. A
 * quantity that one batch can't cover runs on into lines of other batches, and much of what is
 * tried here is how such lines shrink, go and come back when it is corrected. `told` is the one
 * list that the tests share; it is emptied before each test, and within a test wherever several
 * cases are told apart. Each `counter` has a sale of its own, so two of them can stand for an
 * order when it was held and when it is opened.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { CartLine } from "../../../shared/records/sale";
import { type CatalogueItem, codeMeaning } from "../../catalogue";
import { type Goods, item } from "../../catalogue/testing/goods";
import { DraftStore } from "../../core/posDrafts";
import { showToast } from "../../core/showToast";
import type { SalePermissions } from "../draft/SaleScreenContext";
import { EMPTY_SALE, type SaleDraft, saleIn } from "../draft/saleDraft";
import { cartOperations } from "./cartOperations";
import { howToSellPart } from "./howToSellPart";
import { missingOf, withStock } from "./lineStock";

const told: string[] = [];
vi.spyOn(showToast, "info").mockImplementation((text) => void told.push(text));
vi.spyOn(showToast, "error").mockImplementation((text) => void told.push(text));
// Emptied in place, because the two spies above go on pushing to this same array.
beforeEach(() => void told.splice(0));

/**
 * Without `products` the operations know of no other batch to turn to, so the simple tests see one
 * line for one item. Tests of batches or of the store room pass their own.
 */
function counter({ godown = false, tradeOffers = true, products = [] as readonly CatalogueItem[] } = {}) {
  const sale = saleIn(new DraftStore());
  // The operations get functions that read this object, not its values, so a test can set isSaving
  // after the counter is built and the next call sees it. Work that comes while it is set is kept
  // in `waiting` until the test runs it.
  const state = { isSaving: false, waiting: [] as (() => void)[], selected: "" };
  const lines = cartOperations({
    sale,
    products,
    permissions: { canEditCart: true, canApplyTradeDiscount: true } as SalePermissions,
    godown: { enabled: godown, name: "Store Room" },
    atCreditRate: () => false,
    tradeOffers,
    select: (cartId) => {
      state.selected = cartId;
    },
    isSaving: () => state.isSaving,
    whenFree: (work) => (state.isSaving ? state.waiting.push(work) : work()),
  });
  const cart = () => sale.get("cart").map(({ name, quantity }) => `${name} ${quantity}`);
  return { sale, state, cart, ...lines };
}

// The line starts with the 1 that addToCart puts there, so a typed 0 or no number falls back to 1,
// without a message. Cutting to the stock and rounding to whole pieces are told, but rounding
// 1.2346 kg to 1.235 is not.
test.each([
  [{ stock: 5 }, 7, 5, "Only 5 in stock for this item."],
  [{ stock: 5, name: "Soap" }, 2.4, 2, "Soap is sold whole: 2, not 2.4."],
  [{ stock: 5 }, 0, 1, undefined],
  [{ stock: 5 }, Number.NaN, 1, undefined],
  [{ stock: 2.5, about: { unit: "Kg" } }, 1.2346, 1.235, undefined],
] satisfies [Goods, number, number, string | undefined][])("of %j, a typed %d keeps %d", (goods, typed, kept, text) => {
  const { addToCart, setQty, sale } = counter();
  addToCart(item({ id: 1, ...goods }));
  // setQty answers with the quantity that was kept, which can differ from the typed one.
  expect(setQty(sale.get("cart")[0]?.cartId ?? "", typed)).toBe(kept);
  expect(told).toEqual(text ? [text] : []);
});

test("a part that is asked for with the scan is no more than a whole piece, and says so", () => {
  const { addToCart, cart } = counter();
  addToCart(item({ id: 1, name: "Coil" }), 0.5);
  addToCart(item({ id: 2, name: "Lawn", about: { unit: "Metre" } }), 2.5);
  // The 0.5 becomes a whole coil, with the advice of howToSellPart after the first sentence, hence
  // stringContaining. Goods by the metre take 2.5 as it is and say nothing.
  expect([cart(), told]).toEqual([
    ["Coil 1", "Lawn 2.5"],
    [expect.stringContaining("Coil is sold whole: 1, not 0.5.")],
  ]);
});

test("whoever wants a part of what is sold whole reads what works for it, and never to give a variant up", () => {
  const [cloth, wire] = [item({ about: { unit: "Piece" } }), item({ about: { unit: "Coil" } })];
  // The same headerId makes this a second variant of the wire's product. The advice then changes
  // from ticking a box on the product to adding a product of its own, so that the variants stay.
  const byMetre = { ...item({ about: { unit: "Coil" } }), headerId: wire.headerId };
  const packed = item({ about: { unit: "Metre" }, attributes: { pack_size: "5" } });
  const how = (goods: CatalogueItem, looseChoice: boolean, ...others: CatalogueItem[]) =>
    howToSellPart(goods, [goods, ...others], { looseChoice });
  expect(how(wire, true)).toContain("tick “Sold loose” in Products");
  expect(how(wire, true, byMetre)).toContain("add a product of its own in Products, with “Sold loose” ticked");
  expect(how(cloth, false)).toContain(
    "choose its unit in Products, such as Metre or Yard, change its cost, price and stock",
  );
  // The name of the pack chooses the example: with a strip the advice speaks of tablets, no longer
  // of metres and yards.
  expect(howToSellPart(cloth, [cloth], { looseChoice: false, packName: "strip" })).toContain("such as Tablet, change");
  expect(how(packed, false)).toContain("without a pack size");
});

test("what can't go on the bill is said, and the next scan finds an empty box", () => {
  const { addToCart, sale, cart } = counter();
  for (const [goods, text] of [
    [{ stock: 0 }, expect.stringMatching(/^Polo: Out of stock.*Purchases/)],
    [{ status: "Draft" }, "Polo is inactive (draft). Make it Active in Products to sell it."],
  ] satisfies [Goods, string][]) {
    sale.set("cartSearch", "polo");
    addToCart(item({ name: "Polo", ...goods }));
    // The message is popped as it is compared, so the next round starts without it. The search box
    // is empty although nothing was added.
    expect([sale.get("cartSearch"), cart(), told.pop()]).toEqual(["", [], text]);
  }
});

/** Tablets in batches, in the order of the catalogue; they expire in that of their names. */
const tablets = (...batches: Goods[]) =>
  batches.map((goods) => ({ ...item({ name: "Panadol", ...goods }), headerId: 7 }));
/**
 * The batch number is also the month of expiry in 2099, so batch 1 expires before batch 2 wherever
 * the two stand in the list.
 */
const batch = (batch_no: string, more: Record<string, string> = {}) => ({
  attributes: { batch_no, expiry_date: `2099-0${batch_no}`, wholesale_price: "80", ...more },
});

test("what a batch lacks comes from the next ones, each at its own price, however it is asked for", () => {
  // Batch 2 stands before batch 1, so that taking from them in the order of the list would show.
  // Three can serve: 10, 500 and 40, in all 550. The last three must be passed over: one has
  // expired, one is a draft and one has another size, though each has 99 in stock.
  const products = tablets(
    { id: 2, stock: 500, price: 120, ...batch("2") },
    { id: 1, stock: 10, price: 100, ...batch("1") },
    { id: 3, stock: 40, price: 130, ...batch("3") },
    { id: 4, stock: 99, price: 100, attributes: { batch_no: "0", expiry_date: "2020-01" } },
    { id: 5, stock: 99, price: 100, status: "Draft", ...batch("1") },
    { id: 6, stock: 99, price: 100, ...batch("1", { size: "Strip" }) },
  );
  const first = products[1] as CatalogueItem;
  const lines = ({ sale }: ReturnType<typeof counter>) =>
    sale.get("cart").map(({ productId, quantity, price }) => [productId, quantity, price]);
  // Four ways to ask for 30: at once, by thirty scans, typed on the line, and by steps from a full
  // first batch. They must end in the same two lines, 10 at 100 and 20 at 120.
  const asked: ((sale: ReturnType<typeof counter>) => unknown)[] = [
    ({ addToCart }) => addToCart(first, 30),
    ({ addToCart }) => Array.from({ length: 30 }, () => addToCart(first)),
    ({ addToCart, setQty }) => [addToCart(first), setQty("1-", 30)],
    ({ addToCart, updateQty }) => [addToCart(first, 10), Array.from({ length: 20 }, () => updateQty("1-", 1))],
  ];
  for (const ask of asked) {
    const bill = counter({ products });
    ask(bill);
    expect(lines(bill)).toEqual([
      [1, 10, 100],
      [2, 20, 120],
    ]);
    // One message for the whole way, also when the goods came one by one and twenty of them were
    // taken from the second batch.
    expect(told.splice(0)).toHaveLength(1);
  }

  // It is no more when it is typed again, and less when less is typed.
  const corrected = counter({ products });
  // 530 takes all of batches 1 and 2 and 20 of batch 3, so the first row below has three lines to
  // bring down to two.
  corrected.addToCart(first, 530);
  told.splice(0);
  // The rows run on one bill, each from what the row before left. Without inAll the answer is what
  // the typed line itself keeps, 10 of 30; with it the answer is the sum over the batches, such as
  // 12 for 10 and 2. The second row types the same 30 again and is told nothing.
  for (const [quantity, inAll, left, answer, text] of [
    [30, false, [10, 20], 10, "Panadol: 30 in all its batches together."],
    [30, false, [10, 20], 10, undefined],
    [8, false, [8], 8, undefined],
    [12, true, [10, 2], 12, "Panadol: 2 from batch 2."],
    [9, true, [9], 9, "Panadol: 9 in all its batches together."],
    [600, true, [10, 500, 40], 550, "Only 550 in stock for this item."],
  ] as const) {
    expect(corrected.setQty("1-", quantity, inAll)).toBe(answer);
    expect(lines(corrected).map(([, kept]) => kept)).toEqual(left);
    expect(told.splice(0).at(-1)).toBe(text);
  }

  const stepped = counter({ products });
  stepped.addToCart(first, 30);
  stepped.updateQty("1-", 1);
  // A step up on a full first line goes to the line of the next batch, 20 to 21, and adds no third
  // line.
  expect(lines(stepped).map(([, kept]) => kept)).toEqual([10, 21]);
  told.splice(0);

  const typing = counter({ products });
  typing.addToCart(first);
  const typed = typing.asTyped({ cartId: "1-", quantity: 30 });
  // asTyped shows what the lines would be, 10 at 100 and 20 at 120, but writes nothing: the cart
  // still has its 1 and no message was given.
  expect(typed.map(({ quantity, price }) => quantity * price)).toEqual([1_000, 2_400]);
  expect([typing.cart(), told]).toEqual([["Panadol 1"], []]);

  const dealer = counter({ products });
  dealer.sale.set("wholesale", true);
  dealer.addToCart(first, 5);
  dealer.trade("1-", 5, "pkr");
  // 5 and 600 are more than the 550 there are, so the answer is false although all that was left
  // did go on the bill. The last line that took goods is the selected one.
  expect([dealer.addToCart(first, 600), dealer.state.selected]).toEqual([false, "3-"]);
  // The offer of 5 stays with the line it was made on, 80 less 5; the lines added for the other
  // batches are at the plain wholesale rate.
  expect(lines(dealer)).toEqual([
    [1, 10, 75],
    [2, 500, 80],
    [3, 40, 80],
  ]);
  expect(told).toEqual(["Panadol: 500 from batch 2.", "Panadol: 40 from batch 3.", "Only 550 in stock for this item."]);
});

interface Bill extends ReturnType<typeof counter> {
  /**
   * The place is that in the list of products: 0 is batch 1 with 6 in stock, 1 is batch 2 with 48.
   */
  scan(place: 0 | 1, times?: number): void;
  /** Before the first batch's code. */
  write(quantity: number): void;
}
const [A, B] = ["1-", "2-"];
// What a quantity brought to the other line goes again when it is corrected; what was scanned or
// typed there stays. So 44 becomes 6 and 38, and a 4 typed after it leaves 4 alone. With one scan
// of batch 2 in between, that 1 remains. When 12 is typed beside 4 scanned ones, these count
// towards it: 6 and 6, and a later 1 gives 1 and 4.
test.each<[string, (bill: Bill) => unknown, quantities: number[]]>([
  ["typed", ({ setQty }) => setQty(A, 44), [6, 38]],
  ["corrected", ({ setQty }) => [setQty(A, 44), setQty(A, 4)], [4]],
  ["corrected to what the box shows", ({ setQty }) => [setQty(A, 44), setQty(A, 6)], [6]],
  ["what is no quantity", ({ setQty }) => [setQty(A, 44), setQty(A, 0), setQty(A, Number.NaN)], [6, 38]],
  ["written before the code", ({ write, setQty }) => [write(43), setQty(A, 4)], [4]],
  ["for acres", ({ setQty }) => [setQty(A, 44, true), setQty(A, 4)], [4]],
  ["taken off", ({ setQty, takeOff }) => [setQty(A, 44), takeOff(A)], []],
  ["brought back", ({ setQty, takeOff, putBack }) => [setQty(A, 44), putBack(takeOff(A))], [6, 38]],
  ["and corrected", ({ setQty, takeOff, putBack }) => [setQty(A, 44), putBack(takeOff(A)), setQty(A, 4)], [4]],
  ["one more and less", ({ setQty, updateQty }) => [setQty(A, 6), updateQty(A, 1), updateQty(A, -1)], [6]],
  ["less by steps", ({ setQty, updateQty }) => [setQty(A, 7), updateQty(A, -1), updateQty(A, -1)], [5]],
  ["scanned batch by batch", ({ scan, setQty }) => [scan(0), scan(1, 3), setQty(A, 1)], [1, 3]],
  ["scanned beyond the batch", ({ scan, setQty }) => [scan(0, 9), setQty(A, 5)], [5, 4]],
  ["all batches together", ({ scan, setQty }) => [scan(0, 5), scan(1, 4), setQty(A, 12)], [6, 6]],
  ["and less again", ({ scan, setQty }) => [scan(0, 5), scan(1, 4), setQty(A, 12), setQty(A, 1)], [1, 4]],
  ["scanned besides", ({ scan, setQty }) => [setQty(A, 44), scan(1), setQty(A, 4)], [4, 1]],
  ["typed on the other line", ({ setQty }) => [setQty(A, 44), setQty(B, 5), setQty(A, 4)], [4, 5]],
  [
    "scanned after the other line went",
    ({ scan, setQty, takeOff }) => [setQty(A, 44), takeOff(B), scan(1), setQty(A, 4)],
    [4, 1],
  ],
])("a quantity over two batches, %s", (_name, change, quantities) => {
  const products = tablets({ id: 1, stock: 6, ...batch("1") }, { id: 2, stock: 48, ...batch("2") });
  const bill = counter({ products });
  const { sale, asTyped, setQty } = bill;
  const scan: Bill["scan"] = (place, times = 1) => {
    for (let done = 0; done < times; done += 1) bill.addToCart(products[place] as CatalogueItem);
  };
  // Each case starts with one piece of batch 1 on the bill. Nine scans more therefore make ten, 6
  // and 4, and 43 written before the code makes 44.
  scan(0);
  change({
    ...bill,
    scan,
    write: (quantity) => bill.addToCart(products[0] as CatalogueItem, quantity),
    // Wraps the real setQty, so that each case also holds asTyped to its word: what it shows
    // beforehand must equal the cart afterwards. It has to be asked first, while the cart is still
    // unchanged. With inAll there is no such comparison.
    setQty(cartId, quantity, inAll) {
      const shown = inAll ? undefined : asTyped({ cartId, quantity });
      const kept = setQty(cartId, quantity, inAll);
      if (shown) expect(shown).toEqual(sale.get("cart"));
      return kept;
    },
  });
  expect(sale.get("cart").map(({ quantity }) => quantity)).toEqual(quantities);
});

test("what was scanned besides stays, also after another line was taken off and brought back", () => {
  const products = tablets(...[6, 3, 3].map((stock, place) => ({ id: place + 1, stock, ...batch(String(place + 1)) })));
  const { addToCart, setQty, takeOff, putBack, cart } = counter({ products });
  for (const item of products.slice(0, 2)) addToCart(item);
  // One each of batches 1 and 2 is there already. 11 fills both, 6 and 3, and brings 2 of batch 3.
  setQty(A, 11);
  putBack(takeOff("3-"));
  expect(cart()).toEqual(["Panadol 6", "Panadol 3", "Panadol 2"]);
  // Correcting to 4 still knows, after the third line went and came back, which goods the quantity
  // had brought: batch 3 goes, and of batch 2 the one scanned piece stays.
  setQty(A, 4);
  expect(cart()).toEqual(["Panadol 4", "Panadol 1"]);
});

test("where a batch has expired, the cashier reads that others can be sold", () => {
  const products = tablets(
    { id: 1, attributes: { batch_no: "0", expiry_date: "2020-01" } },
    { id: 2, stock: 5, ...batch("2") },
  );
  const [expired] = products as [CatalogueItem];
  counter({ products }).addToCart(expired);
  // With no other batch in the catalogue the sentence about other batches is left out.
  counter({ products: [expired] }).addToCart(expired);
  const refusal = "Panadol (batch 0) expired — Exp 01/2020. It cannot be sold.";
  expect(told).toEqual([`${refusal} Other batches can be sold: search for the name.`, refusal]);
});

test("behind goods that can't be sold, a quantity that is typed next is not the line's before", () => {
  const { addToCart, state, cart } = counter();
  addToCart(item({ id: 1, name: "Soap" }));
  // A price of 0 is refused, and the refusal also clears the selection that the soap had, so no
  // line is left for a typed quantity to fall on.
  addToCart(item({ id: 2, price: 0 }));
  expect([state.selected, cart()]).toEqual(["", ["Soap 1"]]);
});

test("what a held order had from a batch that is sold out comes from the next one, once a quantity is typed again", () => {
  const stocks = (...left: number[]) =>
    tablets(...left.map((stock, place) => ({ id: place + 1, stock, ...batch(String(place + 1)) })));
  const held = counter({ products: stocks(6, 48, 20) });
  held.addToCart(item({ id: 1, stock: 6 }));
  held.setQty(A, 14);
  const opened = counter({ products: stocks(6, 3, 20) });
  opened.sale.set("cart", withStock(held.sale.get("cart"), stocks(6, 3, 20), { hasGodown: false, isEditing: false }));
  // `brought` has to move with the cart: it belongs to the draft, and a new counter starts with an
  // empty one.
  opened.sale.set("brought", held.sale.get("brought"));
  // The order held 6 and 8. Batch 2 now has 3, so a typed 12 lowers that line to 3 and takes the
  // other 3 from batch 3.
  opened.setQty(A, 12);
  expect(opened.sale.get("cart").map(({ quantity }) => quantity)).toEqual([6, 3, 3]);
});

test("a batch that has expired on a held order is taken off without the fresh ones, and comes back alone", () => {
  const stocks = (first: Goods) => tablets({ id: 1, stock: 6, ...first }, { id: 2, stock: 48, ...batch("2") });
  const held = counter({ products: stocks(batch("1")) });
  held.addToCart(stocks(batch("1"))[0] as CatalogueItem, 14);
  const opened = counter({ products: stocks(EXPIRED) });
  for (const key of ["cart", "brought"] as const) opened.sale.set(key, held.sale.get(key));
  // The 14 were 6 and 8. Taking off a first line that can still be sold takes along what it
  // brought, as in the table above; here its batch has expired, so the 8 fresh ones stay.
  const taken = opened.takeOff(A);
  expect(opened.cart()).toEqual(["Panadol 8"]);
  opened.putBack(taken);
  // It returns to the first place with its own 6, and the 8 are neither doubled nor changed.
  expect(opened.cart()).toEqual(["Panadol 6", "Panadol 8"]);
});

test("before it is added, an item has the price that it will cost: that of its line, of the sale and of each batch", () => {
  const products = tablets(
    { id: 1, stock: 6, price: 100, ...batch("1") },
    { id: 2, stock: 48, price: 120, ...batch("2") },
  );
  const { addToCart, trade, priceOf, sale, state } = counter({ products });
  const [item] = products as [CatalogueItem];
  const prices = () => [priceOf(item).rate, priceOf(item).costOf(2), priceOf(item).costOf(7)];
  // Seven are 6 at 100 and 1 at 120, so 720. The rate is that of the next single piece.
  expect(prices()).toEqual([100, 200, 720]);
  // More than there is isn't sold, but asked for.
  expect(priceOf(item).costOf(56)).toBe(600 + 48 * 120 + 2 * 100);
  sale.set("wholesale", true);
  expect(prices()).toEqual([80, 160, 560]);
  addToCart(item, 5);
  trade(A, 10, "pkr");
  // With 5 on the line, one piece of batch 1 is left at 80 less 10. Two cost 70 and 80, seven cost
  // 70 and six times 80.
  expect(prices()).toEqual([70, 150, 550]);
  // 54 in both batches less the 5 on the bill.
  expect(priceOf(item).stock).toBe(49);
  expect([sale.get("cart").length, state.selected, told]).toEqual([1, A, []]);
});

test("one phone is never sold for another", () => {
  const products = tablets(
    { id: 1, stock: 1, attributes: { serial_imei: "356938035643809" } },
    { id: 2, stock: 1, attributes: { serial_imei: "490154203237518" } },
    { id: 3, stock: 4 },
  );
  const bill = counter({ products });
  // The numbers are places in the list, and the quantity is one more: the first phone is asked for
  // twice, one piece each time, then 3 of the item without a serial number. The second scan must
  // neither take the other phone nor that item.
  for (const id of [0, 0, 2]) bill.addToCart(products[id] as CatalogueItem, id + 1);
  expect(bill.cart()).toEqual(["Panadol 1", "Panadol 3"]);
  expect(told).toEqual(["Only 1 in stock for this item."]);
});

test("goods that only the store room has are delivered from there, and can't be moved to an empty shop", () => {
  const { addToCart, setLineGodown, cart, sale } = counter({ godown: true });
  // `stock` counts both places and godownStock is the part in the store room, so 4 and 4 leave
  // nothing in the shop.
  const rice = item({ id: 1, name: "Rice", stock: 4, godownStock: 4 });
  addToCart(rice, 3);
  addToCart(rice, 3);
  expect(cart()).toEqual(["Rice 4"]);
  setLineGodown(sale.get("cart")[0]?.cartId ?? "", false);
  expect(sale.get("cart")[0]).toMatchObject({ fromGodown: true, stock: 4, godownStock: 4, dukaanStock: 0 });
  expect(told).toEqual([
    "Rice: none in the shop — delivered from the store room (4 there).",
    "Only 4 in stock for this item.",
    "None of Rice in the shop.",
  ]);
});

test("a line stays where it is when the other place has less, and what Undo can't put back is said", () => {
  const { addToCart, setLineGodown, takeOff, putBack, sale } = counter({ godown: true });
  const sugar = item({ id: 1, name: "Sugar Bag", stock: 40, godownStock: 15 });
  addToCart(sugar, 25);
  // The shop has 25, the 40 less 15, and the line takes them all. The store room can't cover 25,
  // so the line is neither moved nor cut.
  setLineGodown("1-", true);
  expect(sale.get("cart")).toMatchObject([{ quantity: 25, fromGodown: false }]);
  const taken = takeOff("1-");
  addToCart(sugar, 10);
  setLineGodown("1-", true);
  // The 25 taken off join the 10 now on the bill, but that line is served from the store room: 35
  // is cut to the 15 there, and the same message comes a second time.
  putBack(taken);
  expect(sale.get("cart")).toMatchObject([{ quantity: 15, fromGodown: true }]);
  expect(told).toEqual(Array(2).fill("Only 15 of Sugar Bag in the store room."));
});

const EXPIRED = { attributes: { batch_no: "0", expiry_date: "2020-01" } };
/** "0+10 20+0": of batch 1 ten in the godown, of batch 2 twenty in the shop. Another one has expired. */
const inPlaces = (text: string) =>
  tablets(
    { id: 9, stock: 30, godownStock: 15, ...EXPIRED },
    ...text.split(" ").map((batchText, place) => {
      const [inShop = 0, godownStock = 0] = batchText.split("+").map(Number);
      // The total is what goods carry as stock. The price of 100 plus the place lets a test tell
      // from the price which batch a line has.
      const stock = inShop + godownStock;
      return { id: place + 1, stock, godownStock, price: 100 + place, ...batch(String(place + 1)) };
    }),
  );

/** "1 shop": batch 1 from the shop. */
test.each([
  ["0+10 20+0", "2 shop", 10, "1 godown", "2 shop"],
  ["5+10 20+0", "1 shop", 10, "1 godown", "1 shop"],
  ["5+0 20+4 20+9", "1 shop", 4, "2 godown", "2 shop"],
  ["0+3 0+8", "1 godown", 0, "1 godown", "1 godown"],
  ["5+0 20+0", "1 shop", 0, "1 shop", "1 shop"],
  ["5+0 20+1", "1 shop", 1, "1 shop", "1 shop"],
])("of %s a scan takes %s; the other button shows %d and takes %s, then %s", (places, scanned, other, ...pressed) => {
  const products = inPlaces(places);
  const { addToCart, setLineGodown, stockElsewhere, sale } = counter({ godown: true, products });
  const line = () => sale.get("cart")[0] as CartLine;
  const served = () => `${line().batch} ${line().fromGodown ? "godown" : "shop"}`;
  const code = "8964000778899";
  // All batches carry one code, the expired one too, so that the scan itself has to choose. In the
  // first case it passes over batch 1, which lies only in the store room, for batch 2 in the shop.
  const packs = products.map((each) => ({ ...each, gtin: code }));
  addToCart(codeMeaning(packs, code, "sell")?.batches[0] as CatalogueItem, 2);
  // The number for the other place is the most that one batch there can give, not a sum: 4 and 9
  // in the store room show the 4 of the batch that expires first.
  expect([served(), stockElsewhere(line())]).toEqual([scanned, other]);
  const prescription = { rxOk: true, rxInfo: { patient: "Bilal", doctor: "Aslam", ref: "" } } as const;
  // A change of place can swap the line's batch, and the prescription taken for it must survive
  // that.
  sale.set("cart", [{ ...line(), ...prescription }]);
  for (const then of pressed) {
    setLineGodown(line().cartId, !line().fromGodown);
    // Where the other place can't cover the 2 pieces, the line stays as it is. Otherwise it has
    // the price of the batch now serving it, 99 plus the batch number.
    expect([served(), line().quantity, line().price]).toEqual([then, 2, 99 + Number(line().batch)]);
    expect(line()).toMatchObject(prescription);
  }
});

test("a batch that has its line is no other line's, and what a quantity lacks comes from the shop first", () => {
  const products = inPlaces("0+10 5+0 20+0 0+7");
  const { addToCart, setQty, stockElsewhere, sale } = counter({ godown: true, products });
  addToCart(products[2] as CatalogueItem);
  // Batch 2 gives its 5, then batch 3 its 20 from the shop, and only the last 3 come from batch 1
  // in the store room, although that one expires first.
  setQty("2-", 28);
  const lines = sale.get("cart");
  expect(lines.map(({ batch: name, quantity }) => [name, quantity])).toEqual([
    ["2", 5],
    ["3", 20],
    ["1", 3],
  ]);
  // Batch 1 has 10 in the store room but also a line of its own, so the first two lines are
  // offered the 7 of batch 4. The third is served from the store room, and no batch without a line
  // has any in the shop.
  expect(lines.map(stockElsewhere)).toEqual([7, 7, 0]);
});

test("the lines know what there is now and where, and whatever is missing is said", () => {
  const { addToCart, sale } = counter();
  const goods = [item({ id: 1, name: "Rice", stock: 9 }), item({ id: 2, name: "Tea", stock: 4 }), item({ id: 3 })];
  for (const each of goods) addToCart(each, 4);
  const [rice, tea, other] = goods as [CatalogueItem, CatalogueItem, CatalogueItem];
  const now = [{ ...rice, godownStock: 6 }, { ...tea, stock: 1, godownStock: 1 }, other];
  const inShop = { hasGodown: false, isEditing: false };
  const inBoth = { hasGodown: true, isEditing: false };

  // Where nothing changes, the same array comes back and not a copy, here because the list has
  // none of the goods.
  expect(withStock(sale.get("cart"), [], inBoth)).toBe(sale.get("cart"));
  const placed = withStock(sale.get("cart"), now, inBoth);
  // Rice stays in the shop with 3 left for its 4, while tea, of which the shop has none, moves to
  // the store room. Neither quantity is cut; missingOf tells of the shortage below.
  expect(placed).toMatchObject([
    { quantity: 4, fromGodown: false, stock: 3, dukaanStock: 3, godownStock: 6 },
    { quantity: 4, fromGodown: true, stock: 1, dukaanStock: 0, godownStock: 1 },
    { quantity: 4, fromGodown: false, stock: 10 },
  ]);
  expect(withStock(placed, now, inBoth)).toBe(placed);
  // A saved bill's goods have left from where it says.
  expect(withStock(sale.get("cart"), now, { hasGodown: true, isEditing: true })[1]).toMatchObject({ stock: 0 });

  const godown = { enabled: true, name: "Godown" };
  expect(missingOf(placed, [...now.slice(0, 2), { ...other, expiry: "2020-03" }], godown)).toEqual([
    "Only 3 of Rice in the shop.",
    "Only 1 of Tea in the godown.",
    "Item 3 expired — Exp 03/2020. It cannot be sold.",
  ]);

  // Without a store room the stock is the total again, 9 for rice, and the mark of the store room
  // is removed from the tea.
  const all = withStock(placed, now, inShop);
  expect(all).toMatchObject([{ stock: 9 }, { stock: 1 }, { stock: 10 }]);
  expect(all[1]?.fromGodown).toBeUndefined();
  expect(missingOf(all, now, { ...godown, enabled: false })).toEqual(["Only 1 of Tea in stock."]);
});

test("a removed line comes back at the price of the sale as it is then", () => {
  const { addToCart, takeOff, putBack, sale } = counter();
  addToCart(item({ id: 1, price: 100, attributes: { wholesale_price: "85" } }));
  const taken = takeOff(sale.get("cart")[0]?.cartId ?? "");
  sale.set("wholesale", true);
  // The line was taken off at the retail price of 100, and is priced again by the mode that is on
  // when it returns.
  putBack(taken);
  expect(sale.get("cart")).toMatchObject([{ price: 85, wholesale: true }]);
});

test("what was agreed for goods goes with the last line, and comes back with it", () => {
  const { addToCart, takeOff, putBack, sale } = counter();
  const agreed = {
    discountInput: "20",
    cartTaxEnabled: false,
    heldId: "held",
  };
  const keys = Object.keys(agreed) as (keyof typeof agreed)[];
  const now = () => Object.fromEntries(keys.map((key) => [key, sale.get(key)]));
  for (const id of [1, 2]) addToCart(item({ id }));
  for (const key of keys) sale.set(key, agreed[key]);
  // How the customer buys and pays outlasts a wrong article.
  const splitAmounts = { card: "50", bank: "", easypaisa: "" };
  sale.set("wholesale", true);
  sale.set("splitAmounts", splitAmounts);
  takeOff("1-");
  expect(now()).toEqual(agreed);
  const last = takeOff("2-");
  // The usual values are read from EMPTY_SALE, so the test follows when a default changes.
  const usual = Object.fromEntries(keys.map((key) => [key, EMPTY_SALE[key]]));
  expect(now()).toEqual(usual);
  expect([sale.get("wholesale"), sale.get("splitAmounts")]).toEqual([true, splitAmounts]);
  putBack(last);
  expect(now()).toEqual(agreed);

  const again = takeOff("2-");
  addToCart(item({ id: 3 }));
  sale.set("discountInput", "5");
  putBack(again);
  // The discount of 5 typed in the meantime wins over the 20 that was taken off, while the tax
  // setting and the held order, which were not touched since, come back.
  expect([now(), sale.get("cart").length]).toEqual([{ ...agreed, discountInput: "5" }, 2]);

  sale.set("cart", []);
  addToCart(item({ id: 1 }));
  for (const key of keys) sale.set(key, agreed[key]);
  // While a saved bill is edited, taking the last line off leaves what was agreed in place.
  sale.set("billEditing", { order: { items: [] } } as unknown as SaleDraft["billEditing"]);
  takeOff("1-");
  expect(now()).toEqual(agreed);
});

test("what is scanned while a sale is saved waits for the next one, and nothing else changes", () => {
  const { state, addToCart, updateQty, setQty, trade, cart, sale } = counter();
  addToCart(item({ id: 1, name: "Polo" }));
  const cartId = sale.get("cart")[0]?.cartId ?? "";
  state.isSaving = true;
  addToCart(item({ id: 2, name: "Belt" }));
  updateQty(cartId, 1);
  trade(cartId, 10, "pkr");
  // The answer of setQty is the 1 that the line still has, not the 9 typed. The step and the trade
  // offer are dropped, not queued.
  expect([setQty(cartId, 9), cart(), sale.get("cart")[0]?.tradeDiscount]).toEqual([1, ["Polo 1"], 0]);

  sale.set("cart", []);
  state.isSaving = false;
  // The waiting scan finds the emptied cart of the next sale. The belt alone appears, since
  // nothing else was waiting.
  for (const work of state.waiting) work();
  expect(cart()).toEqual(["Belt 1"]);
});
