// @vitest-environment jsdom
import { expect, test } from "vitest";
import { editBill } from "../../shared/events/billEdit";
import type { ExchangeCredit } from "../../shared/events/exchange";
import { returnSoldGoods } from "../../shared/events/saleReturn";
import type { ReceiptOptions } from "../../shared/records/receipt";
import type { CartLine, SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import { newReturnId } from "../../shared/returns/restock";
import type { ReturnRequest } from "../../shared/returns/saleReturnRows";
import { editSnapshot } from "../../shared/sale/billEdits";
import { repriceCart } from "../../shared/sale/prices";
import { stockOf } from "../catalogue/testing/goods";
import { performEvent } from "../core/store/performEvent";
import { openRealShop } from "../core/testing/realShop";
import { addLine } from "../sale/cart/lines";
import { completeSale } from "../sale/checkout/completeSale";
import type { SaleToComplete } from "../sale/checkout/saleToComplete";
import { cashSale } from "../sale/testing/cashSale";
import { RECEIPT_TEMPLATES } from "./designs/catalogue";
import { isSheet, receiptPapersFor } from "./designs/papers";
import { defaultItemColumns } from "./receipt/itemColumns";
import { receiptHtml } from "./runtime/receiptContext";
import { orderReceiptHtml, returnReceipt } from "./runtime/receiptPages";
import { mistakesOn } from "./testing/addsUp";

/**
 * The prices are chosen to make rounding hard: 1.375 of the rice at 163.35 is 224.60625. Stock is
 * ample, so no sale below comes near its end.
 */
const { stored, products } = stockOf(
  { name: "Towel", price: 120, stock: 1_000 },
  { name: "Shirt", price: 1_000, discount: 100, stock: 1_000, attributes: { wholesale_price: "850" } },
  { name: "Rice", price: 163.35, stock: 1_000, about: { unit: "Kg" } },
  { name: "Phone", price: 52_000, stock: 1_000 },
);
/**
 * A cart line's id is the product's id with a hyphen after it. The same ids key the quantities of
 * carts and of returns.
 */
const [TOWEL, SHIRT, RICE, PHONE] = products.map(({ id }) => `${id}-`) as [string, string, string, string];

/** The goods by how many of them, at the prices of the sale's mode. */
function cartOf(quantities: Record<string, number>, wholesale = false): CartLine[] {
  return Object.entries(quantities).reduce<CartLine[]>((cart, [cartId, quantity]) => {
    const product = products.find(({ id }) => `${id}-` === cartId);
    // An unknown id, or a product that `addLine` does not take, leaves the cart as it was.
    return (product && addLine(cart, product, quantity, wholesale)) || cart;
  }, []);
}

/**
 * Nothing is paid at the sale unless a case overrides `paid`. The id is that of the customer put
 * into the shop below.
 */
const account = { customerId: "5", name: "Bilal", phone: "", credit: true, paid: "", creditLimit: 0 };

/**
 * Takes no shop, and neither does `giveBack`: both work on the one opened last, so `openRealShop`
 * has to come first.
 */
const sell = (cart: readonly CartLine[], more: Partial<SaleToComplete> = {}) =>
  completeSale(cashSale(cart, products, more), { cashier: "Ali", canCreditSale: true });

/**
 * Each call gets a new return id, so several returns against one bill stay separate records.
 * `more` comes last and can replace any field.
 */
const giveBack = (orderId: string, quantities: Record<string, number>, more: Partial<ReturnRequest> = {}) =>
  performEvent(returnSoldGoods, { id: newReturnId(), orderId, quantities, reason: "Torn", user: "Ali", ...more });

type Shop = Awaited<ReturnType<typeof openRealShop>>;
const billsOf = (shop: Shop) => shop.value("pos_completed_orders") as SaleOrder[];
/**
 * The shop may have no returns stored yet, which reads as an empty list.
 */
const returnsOf = (shop: Shop) => (shop.value("pos_returns") ?? []) as SaleReturn[];

function edit(shop: Shop, orderId: string, items: CartLine[]) {
  const bill = billsOf(shop).find(({ id }) => id === orderId) as SaleOrder;
  // The snapshot has to be taken from the bill and its returns as they stand now, after earlier
  // steps of the same case; an older one would not describe the bill that is being edited.
  const expected = editSnapshot(bill, returnsOf(shop));
  const request = { id: "edit-001", expected, items, reason: "Wrong", user: "Ali", time: new Date().toISOString() };
  return performEvent(editBill, { bill, request });
}

/**
 * The credit is awaited before the sale begins, because the replacement is sold against a return
 * that must already be recorded.
 */
const exchangeFor = async (credit: Promise<ExchangeCredit>, cart: CartLine[], more?: Partial<SaleToComplete>) =>
  sell(cart, { exchange: await credit, ...more });

/**
 * Whole pieces, a discounted item and a weight with a fraction, so that one bill holds every kind
 * of line.
 */
const MIXED = { [TOWEL]: 10, [SHIRT]: 3, [RICE]: 1.375 };
/**
 * An odd discount on top of a 17.5 % tax leaves fractions of a rupee in nearly every sum.
 */
const TAXED = { hasTax: true, discountInput: "137" };
/**
 * Card and bank come to 1001, less than any bill it is used on, so a part always remains to be
 * paid another way.
 */
const split = { showSplit: true, splitAmounts: { card: "700", bank: "301", easypaisa: "" } };
/**
 * Of a phone at 52,000, 40,000 is left after the first payment, which seven months do not divide
 * evenly.
 */
const plan = { ...account, paid: "12000", installment: { months: "7", markup: "10" } };

/** What happens in the shop, by what the cashier would call it. */
const HAPPENINGS: Record<string, (shop: Shop) => Promise<unknown>> = {
  cash: () => sell(cartOf(MIXED)),
  "cash, with discounts on lines and bill, and 17.5 % tax": () => sell(cartOf(MIXED), TAXED),
  "by card, returned in part": async () => {
    // Two returns against one bill: the first asks for 300 in cash, the second for none. 10
    // towels, 1 shirt and 1 of the rice stay sold.
    const { id } = await sell(cartOf(MIXED), { ...TAXED, paymentMethod: "Card" });
    await giveBack(id, { [SHIRT]: 1, [RICE]: 0.375 }, { cashBack: 300 });
    await giveBack(id, { [SHIRT]: 1 }, { cashBack: 0 });
  },
  "split, returned in whole": async () => {
    const { id } = await sell(cartOf(MIXED), { ...TAXED, ...split });
    await giveBack(id, { [TOWEL]: 1, [SHIRT]: 2 });
    // Together with the return before it this takes back all 10 towels, 3 shirts and 1.375 of the
    // rice, so the bill's receipt must also add up with nothing left on it.
    await giveBack(id, { [TOWEL]: 9, [SHIRT]: 1, [RICE]: 1.375 }, { cashBack: 500 });
  },
  // The cart is filled at wholesale prices and repriced in the same mode; the sale has to be told
  // of it as well.
  wholesale: () => sell(repriceCart(cartOf(MIXED, true), true), { ...TAXED, wholesale: true }),
  "with trade offers, returned in part": async () => {
    // The percentage is only written on the lines here; `repriceCart` has to run afterwards for
    // the prices to follow it.
    const cart = cartOf(MIXED).map((line) => ({ ...line, tradeDiscountPercent: 7 }));
    const { id } = await sell(repriceCart(cart, false), TAXED);
    await giveBack(id, { [SHIRT]: 2, [TOWEL]: 10 });
  },
  "on credit": () => sell(cartOf(MIXED), { ...TAXED, account }),
  "part paid, nine towels returned": async () => {
    const { id } = await sell(cartOf({ [TOWEL]: 10 }), { account: { ...account, paid: "200" } });
    // Nine towels are worth 1080, but only 1000 of this bill was still owed after the 200 paid.
    // The value that came back is 80 more than that debt.
    await giveBack(id, { [TOWEL]: 9 });
  },
  "part paid by card, returned in whole": async () => {
    const { id } = await sell(cartOf(MIXED), { ...TAXED, ...split, account: { ...account, paid: "500" } });
    await giveBack(id, MIXED);
  },
  "on credit, never paid for": async () => {
    // Some money was taken on this bill, unlike the cash bill cancelled below, yet both are
    // returned as uncollected.
    const { id } = await sell(cartOf(MIXED), { account: { ...account, paid: "500" } });
    await giveBack(id, MIXED, { uncollected: true, orderCancellation: true });
  },
  "cash, never paid": async () => {
    const { id } = await sell(cartOf(MIXED));
    await giveBack(id, MIXED, { uncollected: true, orderCancellation: true });
  },
  "by instalments": () => sell(cartOf({ [PHONE]: 1 }), { account: plan }),
  "by instalments, the cover returned": async () => {
    const { id } = await sell(cartOf({ [PHONE]: 1, [TOWEL]: 1 }), { account: plan });
    await giveBack(id, { [TOWEL]: 1 });
  },
  "by instalments, the phone returned": async () => {
    const { id } = await sell(cartOf({ [PHONE]: 1, [TOWEL]: 1 }), { account: plan });
    // Only a towel of 120 stays sold, against 12,000 already paid.
    await giveBack(id, { [PHONE]: 1 });
  },
  "by instalments, the phone swapped for another": async () => {
    const { id } = await sell(cartOf({ [PHONE]: 1 }), { account: plan });
    // 400 towels stand in for the other phone: 48,000 against the 52,000 that came back.
    await exchangeFor(giveBack(id, { [PHONE]: 1 }, { exchanging: true }), cartOf({ [TOWEL]: 400 }));
  },
  "cash, edited after a return": async (shop) => {
    const { id } = await sell(cartOf(MIXED), TAXED);
    await giveBack(id, { [SHIRT]: 1 });
    await edit(shop, id, cartOf({ [TOWEL]: 4, [SHIRT]: 1 }));
    // This return is of the edited cart's quantities, not of those first sold.
    await giveBack(id, { [TOWEL]: 4, [SHIRT]: 1 });
  },
  "on credit, edited after a return": async (shop) => {
    const { id } = await sell(cartOf(MIXED), { ...TAXED, account: { ...account, paid: "500" } });
    await giveBack(id, { [SHIRT]: 1 });
    await edit(shop, id, cartOf({ [TOWEL]: 4, [SHIRT]: 1 }));
    // One of the edited bill's four towels and its shirt are not in this return.
    await giveBack(id, { [TOWEL]: 3 });
  },
  "cash, exchanged for dearer goods": async () => {
    const { id } = await sell(cartOf(MIXED), TAXED);
    // 22 towels at 120 cost 2640 before discount and tax, more than the one shirt given back, so
    // the customer pays the difference in several ways.
    await exchangeFor(giveBack(id, { [SHIRT]: 1 }, { exchanging: true }), cartOf({ [TOWEL]: 22 }), {
      ...TAXED,
      ...split,
    });
  },
  "on credit, exchanged for cheaper goods": async () => {
    const { id } = await sell(cartOf(MIXED), { ...TAXED, account });
    const exchanged = giveBack(id, { [SHIRT]: 2 }, { exchanging: true });
    // Three towels at 360 are worth less than the two shirts. One of them then comes back too, so
    // the replacing sale has a return of its own.
    const { id: other } = await exchangeFor(exchanged, cartOf({ [TOWEL]: 3 }), { account });
    await giveBack(other, { [TOWEL]: 1 });
  },
};

const columns = { compactItems: true, itemColumns: defaultItemColumns() };
/**
 * Hiding the discounts of items or the separate tax changes which figures are printed, and those
 * that remain must still lead to the total.
 */
const LAYOUTS: Partial<ReceiptOptions>[] = [
  {},
  columns,
  { ...columns, showItemDiscount: false },
  { showTaxSeparate: false },
];

test.each(Object.entries(HAPPENINGS))("every paper of a sale adds up: %s", async (_, happen) => {
  // Each case gets a shop of its own, so bills don't carry over. The customer already owes 250.5,
  // which puts half a rupee into the account's sums.
  const shop = await openRealShop({
    ...stored,
    pos_tax_rate: "17.5",
    pos_customers: [{ id: 5, name: "Bilal", phone: "" }],
    pos_ledger_txns: [
      { id: "L1", date: "2026-01-05", party: "customer", partyId: "5", type: "opening", debit: 250.5, credit: 0 },
    ],
  });
  // Has to finish before anything is printed, since a later return or edit changes what the
  // receipt of an earlier bill says.
  await happen(shop);

  /** Each with the papers that have it. */
  const mistakes: Record<string, string[]> = {};
  for (const { id: templateId } of RECEIPT_TEMPLATES) {
    // All sheets say the same.
    for (const paper of receiptPapersFor(templateId).filter((one, place) => place === 0 || !isSheet(one))) {
      for (const options of LAYOUTS) {
        const choice = { templateId, paper, options };
        // Every bill and every return in the shop is printed, also the replacements of exchanges.
        // Bills and returns take different ways to their HTML, so both are covered.
        const papers = [
          ...billsOf(shop).map(async (bill) => [bill.id, await orderReceiptHtml(bill, choice)] as const),
          ...returnsOf(shop).map(
            async (record) => [record.id, receiptHtml(await returnReceipt(record), choice)] as const,
          ),
        ];
        for (const [id, html] of await Promise.all(papers)) {
          for (const mistake of mistakesOn(html).map((found) => `${id}, ${found}`)) {
            // Grouped by mistake, so one that shows in many designs is reported once with the list
            // of its papers.
            mistakes[mistake] = [...(mistakes[mistake] ?? []), `${templateId} ${paper}`];
          }
        }
      }
    }
  }
  // Compared only at the end, so a failure shows all mistakes of the case together and not just
  // the first.
  expect(mistakes).toEqual({});
});
