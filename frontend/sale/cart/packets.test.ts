/*
 * Scans weighed packets into a real sale draft and checks three things: what each scan answers,
 * which lines the bill then has, and what the cashier is told. A short text of stocks becomes the
 * catalogue, and the cart operations run on it with every permission they ask for. The scans of
 * one test share a sale, so each finds less stock than the one before. Both kinds of toast end up
 * in one list, which is emptied before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { SaleOrder } from "../../../shared/records/sale";
import type { CatalogueItem } from "../../catalogue";
import { item } from "../../catalogue/testing/goods";
import { DraftStore } from "../../core/posDrafts";
import { showToast } from "../../core/showToast";
import type { SalePermissions } from "../draft/SaleScreenContext";
import { saleIn } from "../draft/saleDraft";
import { cartOperations } from "./cartOperations";

const told: string[] = [];
// The operations are created without a `tell` of their own, so they fall back on this same
// `showToast` object and the spies hear them.
vi.spyOn(showToast, "info").mockImplementation((text) => void told.push(text));
vi.spyOn(showToast, "error").mockImplementation((text) => void told.push(text));
beforeEach(() => void told.splice(0));

/** "0.17+11.9 5": of batch 1 some in the shop and in the godown, of batch 2 five in the shop. */
const almonds = (places: string, price = 5_200): CatalogueItem[] =>
  places.split(" ").map((text, place) => {
    // Without a plus the godown part is missing and counts as 0: "5" gives 5 in the shop.
    const [inShop = 0, godownStock = 0] = text.split("+").map(Number);
    const attributes = { batch_no: String(place + 1), expiry_date: `2099-0${place + 1}` };
    const stock = inShop + godownStock;
    const goods = { id: place + 1, name: "Almonds", about: { unit: "Kg" }, stock, godownStock, price, attributes };
    return { ...item(goods), headerId: 7 };
  });

/**
 * A sale can be handed in to go on with the same bill under another catalogue.
 */
function till(products: readonly CatalogueItem[], hasGodown: boolean, sale = saleIn(new DraftStore())) {
  const lines = cartOperations({
    sale,
    products,
    permissions: { canEditCart: true, canApplyTradeDiscount: true } as SalePermissions,
    godown: { enabled: hasGodown, name: "Godown" },
    atCreditRate: () => false,
    tradeOffers: true,
    select: () => undefined,
    isSaving: () => false,
    // The work has to run at once: `whenServed` answers true for work that is put off, which would
    // hide a refusal.
    whenFree: (work) => work(),
  });
  const onBill = () =>
    sale.get("cart").map(({ batch, quantity, fromGodown }) => `${batch}: ${quantity}${fromGodown ? " godown" : ""}`);
  return { sale, onBill, ...lines };
}

const SPARE = "Enter what was bought in Purchases, what was counted in Inventory.";
const refusal = (left: string) => `Almonds: the packet has 0.25 kg, but ${left} left. ${SPARE}`;

test.each([
  ["0.133", [false], [], [refusal("only 0.133 kg is")]],
  ["0.4", [true, false], ["1: 0.25"], [refusal("only 0.15 kg is")]],
  ["0.25", [true, false], ["1: 0.25"], [refusal("none is")]],
  ["0.248", [true], ["1: 0.248"], []],
  ["0.247", [false], [], [refusal("only 0.247 kg is")]],
  ["0.1 5", [true, true], ["1: 0.1", "2: 0.4"], ["Almonds: 0.15 from batch 2."]],
  [
    "0.17+11.9",
    [true, true],
    ["1: 0.5 godown"],
    ["Almonds: too little in the shop. All of it is delivered from the godown."],
  ],
  [
    "0.4+11.9",
    [true, true],
    ["1: 0.5 godown"],
    ["Almonds: too little in the shop. All of it is delivered from the godown."],
  ],
  ["0.1 0.1+5", [true], ["2: 0.25 godown"], [expect.stringContaining("from the godown")]],
  ["0.17+0.1", [false], [], [refusal("only 0.17 kg in the shop and 0.1 kg in the godown is")]],
  ["0.4+0.3", [true, false], ["1: 0.25"], [refusal("only 0.15 kg in the shop and 0.3 kg in the godown is")]],
])("of %s kg, packets of 250 g are billed whole or not at all", (places, answers, bill, texts) => {
  const products = almonds(places);
  const { addPacket, onBill } = till(products, places.includes("+"));
  expect(answers.map(() => addPacket(products[0] as CatalogueItem, { weighed: 0.25 }))).toEqual(answers);
  expect([onBill(), told]).toEqual([bill, texts]);
});

test("a line that the godown can't serve any more goes back to the shop, but not that of a saved bill", () => {
  // The godown's 0.3 is enough for one packet, but not for the 0.5 of two.
  const products = almonds("5+0.3");
  const [first] = products as [CatalogueItem];
  const { addPacket, setLineGodown, onBill, sale } = till(products, true);
  addPacket(first, { weighed: 0.25 });
  setLineGodown("1-", true);
  const cart = sale.get("cart");
  sale.set("billEditing", { order: { items: cart } as unknown as SaleOrder } as never);
  expect([addPacket(first, { weighed: 0.25 }), onBill()]).toEqual([false, ["1: 0.25 godown"]]);
  sale.set("billEditing", null);
  expect([addPacket(first, { weighed: 0.25 }), onBill()]).toEqual([true, ["1: 0.5"]]);
});

test("a packet costs what is printed on it, also where its article is on the bill at an older price", () => {
  const before = till(almonds("40", 2_500), false);
  before.addToCart(almonds("40", 2_500)[0] as CatalogueItem, 1);
  // The 10 percent must not count in the weight: 1,000 / 2,500 adds 0.4, while 1,000 / 2,250 would
  // add 0.444.
  before.trade("1-", 10, "percent");
  const products = almonds("40", 2_750);
  const now = till(products, false, before.sale);
  // The catalogue's price would make it 364 g.
  now.addPacket(products[0] as CatalogueItem, { weighed: 0.364, rupees: 1_000 });
  expect(now.onBill()).toEqual(["1: 1.4"]);
});

test("of sweets that are sold by the piece, a price brings as many as there are", () => {
  const sweets = item({ id: 1, stock: 9, price: 50 });
  const { addPacket, sale } = till([sweets], false);
  // Pieces skip the whole-or-nothing check for loose goods: 9 of the 12 are billed, and the answer
  // is false for the 3 that lack.
  expect(addPacket(sweets, { weighed: 12, rupees: 600 })).toBe(false);
  expect(sale.get("cart")).toMatchObject([{ quantity: 9 }]);
});
