// @vitest-environment jsdom
import { expect, test } from "vitest";
import { localDay } from "../../../shared/day/businessDay";
import { dayCloseTotals } from "../../../shared/day/dayCloseTotals";
import { customerDue } from "../../../shared/events/customerAccount";
import { fromPaisa, money, toPaisa } from "../../../shared/money/money";
import { roundQty } from "../../../shared/money/quantities";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Variant } from "../../../shared/records/product";
import type { SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { billFigures } from "../../../shared/sale/billFigures";
import { repriceCart } from "../../../shared/sale/prices";
import { dice } from "../../../shared/testing/dice";
import { stockOf } from "../../catalogue/testing/goods";
import { openRealShop } from "../../core/testing/realShop";
import { addLine } from "../cart/lines";
import { accountFigures } from "../customer/accountFigures";
import { cashSale } from "../testing/cashSale";
import { completeSale, saleFigures } from "./completeSale";
import type { SaleToComplete } from "./saleToComplete";

/** The same made-up carts in every run. */
const { below, pick } = dice(7);
/**
 * A random amount in rupees with whole paisa, below the limit given in paisa.
 */
const paisa = (limit: number) => Number(fromPaisa(below(limit)));

const KILO = { about: { unit: "Kg" } };
/**
 * Stock is a million each, so that no made-up sale is refused for want of goods.
 */
const { stored, products } = stockOf(
  ...Array.from({ length: 40 }, (_, index) => {
    // Half of the goods cost multiples of 5 paisa, so that many bills end in exactly half a rupee.
    const price = index % 2 === 0 ? (below(400) + 1) / 20 : paisa(500_000) + 1;
    // Nine tenths of a price can have parts of a paisa, as 0.05 gives 0.045. The first test checks
    // that none of them reaches a cart.
    const attributes = { wholesale_price: String(price * 0.9), udhaar_price: fromPaisa(toPaisa(price) + 555) };
    return {
      price,
      discount: index % 2 === 0 ? 0 : pick([0, 0.35, 0.5]),
      stock: 1_000_000,
      attributes,
      ...(index % 3 === 0 && KILO),
    };
  }),
);

/**
 * Plain carts aim at exact halves of a rupee, where rounding goes wrong most easily; the others
 * mix price levels, discounts and odd weights.
 */
function madeUpCart(): SaleToComplete["cart"] {
  let cart: SaleToComplete["cart"] = [];
  const [wholesale, onCredit] = [below(4) === 0, below(4) === 0];
  const isPlain = below(2) === 0;
  for (let line = below(8); line >= 0; line--) {
    // Multiples of 6 are both even and divisible by 3: goods at multiples of 5 paisa, without
    // discount, sold by the kilo. They can therefore be sold in quarters.
    const product = products[isPlain ? 6 * below(6) : below(products.length)] as (typeof products)[number];
    // From 0.25 to 10 in quarters, or from 0.001 to 9.999 in thousandths.
    const quantity = isPlain ? (below(40) + 1) / 4 : (below(9_999) + 1) / 1_000;
    // When addLine gives no cart, the one so far is kept.
    cart = addLine(cart, product, quantity, !isPlain && wholesale, !isPlain && onCredit) ?? cart;
  }
  if (isPlain) return cart;
  // A line gets no trade discount, one in rupees or one from 0 to 100 percent. The prices have to
  // be worked out again after that.
  const offers = [{}, { tradeDiscount: paisa(2_000) }, { tradeDiscountPercent: below(101) }];
  return repriceCart(
    cart.map((line) => ({ ...line, ...pick(offers) })),
    wholesale,
    onCredit,
  );
}

function madeUpSale(): SaleToComplete {
  const cart = madeUpCart();
  return cashSale(cart, products, {
    discountInput: pick(["", "20.4", "0.5", String(below(100))]),
    hasTax: below(2) === 0,
  });
}

/** Half up, in whole numbers alone: what a person with paper and patience would get. */
const rounded = (value: bigint, unit: bigint) => Number((2n * value + unit) / (2n * unit));

test("a few thousand carts come to what an exact count gives", async () => {
  await openRealShop({ pos_tax_rate: "17.5" });
  for (let count = 0; count < 5_000; count++) {
    const sale = madeUpSale();
    // Paisa times thousandths of a unit gives whole hundred-thousandths of a rupee, so no fraction
    // is lost in the sum.
    const exact = sale.cart.reduce(
      (sum, { price, quantity }) => sum + BigInt(toPaisa(price)) * BigInt(Math.round(quantity * 1_000)),
      0n,
    );
    // 10 kg at 0.05 come to 5 × 10,000 = 50,000, exactly half a rupee, which rounds up to 1.
    const subtotal = rounded(exact, 100_000n);
    // The discount counts in whole rupees, 20.4 as 20 and 0.5 as 1, and never exceeds the
    // subtotal.
    const discount = Math.min(subtotal, Math.round(Number(sale.discountInput)));
    // 17.5 percent is 175 thousandths: on 100 rupees that is 17.5, so 18.
    const tax = sale.hasTax ? rounded(BigInt(subtotal - discount) * 175n, 1_000n) : 0;
    const figures = { subtotal, orderDiscount: discount, tax, total: subtotal - discount + tax };
    // The cart stands on both sides only so that a failure shows which cart it was.
    expect([sale.cart, saleFigures(sale)]).toEqual([sale.cart, expect.objectContaining(figures)]);
    for (const line of sale.cart) expect(line.price).toBe(toPaisa(line.price) / 100);
  }
});

test("screen, bills, stock, accounts and drawer agree after a busy day", async () => {
  // One sale is made for each credit, though only about a third of them use theirs.
  const credits = Array.from({ length: 300 }, (_, index) => ({ returnId: `RTN-${index}`, amount: paisa(100_000) }));
  const shop = await openRealShop({
    ...stored,
    pos_tax_rate: "5",
    pos_customers: [{ id: 5, name: "Bilal", phone: "" }],
    pos_returns: credits.map(({ returnId: id, amount }) => ({
      id,
      originalOrderId: "",
      items: [],
      time: "2020-01-01T08:00:00Z",
      refundTotal: amount,
      exchangeCredit: amount,
    })),
  });
  const account = { customerId: "5", name: "Bilal", phone: "", credit: true, paid: "", creditLimit: 0 };
  const sold = new Map<number, number>();
  const totals: number[] = [];
  let [inDrawer, notInCash, onAccount, givenBack] = [0, 0, 0, 0];
  for (const { returnId, amount } of credits) {
    const sale = madeUpSale();
    // completeSale checks the discount against the subtotal, and here every sale has to go
    // through.
    if (Number(sale.discountInput) > saleFigures(sale).subtotal) sale.discountInput = "";
    if (below(3) === 0) sale.exchange = { returnId, orderId: "", amount };
    if (below(3) === 0) sale.account = { ...account, paid: String(below(5_000)) };
    if (below(3) === 0) {
      // Read after the exchange is set, because the credit changes what is due.
      const { due } = saleFigures(sale);
      sale.showSplit = true;
      // Card takes at most half and bank at most a quarter, so a due of 100 leaves at least 25 for
      // cash or the account.
      sale.splitAmounts = { card: String(below(due + 1) / 2), bank: String(below(due + 1) / 4), easypaisa: "" };
    }
    const shown = billFigures({ ...sale, taxPercent: sale.hasTax ? 5 : 0, exchangeAmount: sale.exchange?.amount ?? 0 });
    const byCard = sale.showSplit ? shown.splitPaid : 0;
    // Without an account, cash covers all that the split leaves. With one, due 100, split 30 and
    // paid 20 leave 50 on account.
    const paidNow = Math.min(Number(sale.account?.paid ?? shown.due), shown.due - byCard);
    if (sale.account) {
      expect(accountFigures(sale.account, shown.due, 0, { splitPaid: byCard }).onAccount).toBe(
        money(shown.due - byCard - paidNow),
      );
    }
    await completeSale(sale, { cashier: "Ali", canCreditSale: true });

    // The store keeps the newest bill first, so the totals are collected in that order.
    totals.unshift(shown.total);
    // Sums are kept in whole paisa, as hundreds of additions in rupees would drift.
    inDrawer += toPaisa(paidNow);
    onAccount += toPaisa(shown.due - byCard - paidNow);
    notInCash += toPaisa(byCard);
    // Credit beyond the total goes back to the customer: 500 against a bill of 300 gives back 200.
    if (sale.exchange) givenBack += Math.max(0, toPaisa(amount) - toPaisa(shown.total));
    for (const { productId, quantity } of sale.cart) {
      // Rounded after each addition, or small binary errors would add up and miss the stored
      // stock.
      sold.set(productId as number, roundQty((sold.get(productId as number) ?? 0) + quantity));
    }
  }

  const bills = shop.value("pos_completed_orders") as SaleOrder[];
  expect(bills.map(({ total }) => total)).toEqual(totals);
  expect(customerDue(shop.value("pos_ledger_txns") as LedgerEntry[], "5")).toBe(onAccount / 100);
  for (const { id, stock } of shop.value("pos_variants") as Variant[]) {
    expect([id, stock]).toEqual([id, roundQty(1_000_000 - (sold.get(id) ?? 0))]);
  }
  const returns = shop.value("pos_returns") as SaleReturn[];
  // Returns whose credit was not used stay unsettled and must not count as refunds.
  const settled = returns.filter(({ exchangeSettled }) => exchangeSettled);
  const refunds = settled.reduce((sum, { cashRefund = 0 }) => sum + toPaisa(cashRefund), 0);
  expect(refunds).toBe(givenBack);
  const close = dayCloseTotals(localDay(new Date()), 0, bills, [], [], []);
  // Cash sales are compared before refunds: what was given back for exchanges is not taken off
  // here.
  expect(close.cashSales).toBe(inDrawer / 100);
  expect(money(close.cardSales + close.bankSales)).toBe(notInCash / 100);
});
