/*
 * Plays 1,500 made-up bills through up to six turns of returns and exchanges, and keeps its own
 * simple count of cash, stock and account beside the real code. Each return is written from the
 * bill, returns and stock that the one before left behind. After the last turn the counts are held
 * against the bill's refunds, the rows' stock, both days' totals and the customer's due.
 */
import { expect, test } from "vitest";
import { refundOf, returnableLines } from "../../frontend/returns/workspace/returnLines";
import { type DayTotalSummary, dayCloseTotals, dayTotalSummary } from "../day/dayCloseTotals";
import { customerDue } from "../events/customerAccount";
import { settleExchange } from "../events/exchange";
import { fromPaisa, money, toPaisa } from "../money/money";
import { isLoose, roundQty } from "../money/quantities";
import type { DayCloseTotals } from "../records/dayClose";
import type { Variant } from "../records/product";
import type { CartLine, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { billFigures } from "../sale/billFigures";
import { priceLine } from "../sale/prices";
import { NO_SPLIT } from "../sale/splitPayments";
import { dice } from "../testing/dice";
import { givenBackOf } from "./returnsOfBills";
import { type ReturnRequest, saleReturnRows } from "./saleReturnRows";

/** The same made-up bills in every run. */
const { below, pick } = dice(11);

const SOLD_ON = "2025-03-10";
const NEXT_DAY = "2025-03-11";
/**
 * Noon at +05:00 is 07:00 in UTC, so both give the same calendar day.
 */
const at = (day: string) => ({ day, now: new Date(`${day}T12:00:00+05:00`) });
type DayFigures = DayTotalSummary & DayCloseTotals;

function madeUpLine(index: number): CartLine {
  const loose = below(3) === 0;
  const price = Number(fromPaisa(below(300_000) + 100));
  // Lines draw on four products, so two lines of a bill can add to the same stock row.
  const line: CartLine = {
    cartId: `${index}`,
    productId: below(4) + 1,
    name: "Goods",
    sku: "",
    loose,
    quantity: loose ? (below(4_000) + 1) / 1_000 : below(5) + 1,
    price,
    originalPrice: price,
    discount: pick([0, 0, money(price / 10)]),
    fromGodown: below(5) === 0,
    ...pick([{}, { tradeDiscountPercent: below(30) }]),
  };
  return priceLine(line, false);
}

function madeUpBill(id: string): SaleOrder {
  const items = Array.from({ length: below(5) + 1 }, (_, index) => madeUpLine(index));
  const taxPercent = pick([0, 5, 17.5]);
  const inputs = { cart: items, taxPercent, exchangeAmount: 0, splitAmounts: NO_SPLIT };
  // The discount is drawn from below the subtotal, so the figures are worked out once without it
  // first. At least 1 is passed, as a subtotal under 1 would leave nothing to draw from.
  const discountInput = String(below(Math.max(1, billFigures({ ...inputs, discountInput: "" }).subtotal)));
  const { subtotal, orderDiscount, tax, total } = billFigures({ ...inputs, discountInput: pick(["", discountInput]) });
  const paymentMethod = pick(["Cash", "Card", "Credit", "Kissan Card", "JazzCash", "Split"]);
  // A split bill is booked as cash in full, which is why the drawer check below counts all of its
  // total as cash in.
  return {
    id,
    cashier: "Ali",
    items,
    subtotal,
    discount: orderDiscount,
    tax,
    total,
    paymentMethod,
    ...(paymentMethod === "Credit" && { customerId: "5" }),
    ...(paymentMethod === "Split" && { payments: { cash: total, card: 0, bank: 0, easypaisa: 0 } }),
    time: at(SOLD_ON).now.toISOString(),
    businessDate: SOLD_ON,
    status: "completed",
  };
}

/** Some of what is left of a bill, or all of it. */
function madeUpQuantities(bill: SaleOrder, returns: readonly SaleReturn[]): Record<string, number> {
  const { quantities } = givenBackOf(returns, bill.id);
  const takesAll = below(3) === 0;
  const chosen = bill.items.map((line) => {
    const left = roundQty(line.quantity - (quantities.get(line.cartId) ?? 0));
    // Loose goods come back in thousandths: of 1.5 left, a draw of 500 gives 0.75. Other goods
    // come back in whole pieces, from none to all that is left.
    const part = isLoose(line) ? roundQty((left * below(1_001)) / 1_000) : below(left + 1);
    return [line.cartId, takesAll ? left : part];
  });
  return Object.fromEntries(chosen);
}

test("money, stock, accounts and the days' totals agree after any mix of returns", () => {
  let returned = 0;
  for (let number = 0; number < 1_500; number += 1) {
    let bill = madeUpBill(`INV-${number}`);
    let returns: SaleReturn[] = [];
    // Four rows of 50 and 20 make the 200,000 and 80,000 thousandths that the stock check starts
    // from.
    const variants = new Map([1, 2, 3, 4].map((id) => [id, { id, sku: "", stock: 50, godownStock: 20 } as Variant]));
    const ledger = [{ party: "customer", partyId: "5", type: "sale", debit: bill.total, credit: 0 } as const];
    // The account opens with the bill's whole total, however it was paid, so the last check can
    // use one sum for every bill.
    const accounts: Parameters<typeof customerDue>[0][number][] = [...ledger];
    let [cameBack, fromGodown] = [0, 0];
    // In paisa, so that adding up many refunds brings no rounding error.
    const cashOut = { [SOLD_ON]: 0, [NEXT_DAY]: 0 };

    for (let turn = 0; turn < 6 && bill.status !== "fully_returned"; turn += 1) {
      // A draw of nothing uses up its turn without a return.
      const quantities = madeUpQuantities(bill, returns);
      if (Object.values(quantities).every((quantity) => quantity === 0)) continue;
      const earlier = givenBackOf(returns, bill.id);
      const lines = returnableLines(bill.items, (cartId) => earlier.quantities.get(cartId) ?? 0, quantities);
      // The refund as the return screen works it out, taken before anything is written, to be
      // compared with the record's.
      const shown = refundOf(bill, lines, earlier).refundTotal;
      const request: ReturnRequest = {
        id: `RTN-${number}-${turn}`,
        orderId: bill.id,
        quantities,
        reason: "Other",
        user: "Ali",
      };
      request.exchanging = below(3) === 0;
      // Capped at the refund, since more than that is refused as cash back.
      if (below(2) === 0) request.cashBack = Math.min(shown, below(500));

      const stored = { bill, returns, variants: [...variants.values()] };
      const day = pick([SOLD_ON, NEXT_DAY] as const);
      const written = saleReturnRows(request, { ...stored, hasGodown: true }, at(day));
      let { record } = written;
      accounts.push(...written.ledger);
      // The bill stands on both sides only so that a failure prints it.
      expect([bill, record.refundTotal]).toEqual([bill, shown]);
      if (request.exchanging) {
        const saleTotal = pick([0, below(5_000)]);
        const settled = settleExchange({ exchanged: record, returnedBill: bill }, saleTotal, at(NEXT_DAY), "INV-X");
        accounts.push(...settled.ledger);
        // The settled record replaces the first one, so the day totals below see the exchange as
        // finished.
        record = settled.record;
        // What the new goods don't use up is paid out on the next day: 800 of credit against a
        // sale of 300 gives 500, and a dearer sale gives 0. A credit bill pays out no cash.
        if (bill.paymentMethod !== "Credit") cashOut[NEXT_DAY] += Math.max(0, toPaisa(shown) - toPaisa(saleTotal));
      } else if (["Cash", "Kissan Card"].includes(bill.paymentMethod)) cashOut[day] += toPaisa(shown);
      else if (["Card", "Split"].includes(bill.paymentMethod)) cashOut[day] += toPaisa(request.cashBack ?? shown);

      for (const line of record.items) {
        cameBack += Math.round(line.returnQty * 1_000);
        if (line.fromGodown) fromGodown += Math.round(line.returnQty * 1_000);
      }
      for (const variant of written.variants) variants.set(variant.id, variant);
      expect(written.moves.map(({ qty }) => qty)).toEqual(record.items.map(({ returnQty }) => returnQty));
      returns = [record, ...returns];
      // The new status ends the loop once everything is back.
      bill = written.bill;
      returned += 1;
    }

    const { refunded, tax } = givenBackOf(returns, bill.id);
    expect(refunded).toBeLessThanOrEqual(bill.total);
    // Parts are rounded one by one, yet together they must come to the exact total and tax, with
    // no paisa over.
    if (bill.status === "fully_returned") expect([bill, refunded, tax]).toEqual([bill, bill.total, bill.tax]);

    const stock = (key: "stock" | "godownStock") =>
      [...variants.values()].reduce((sum, variant) => sum + Math.round((variant[key] ?? 0) * 1_000), 0);
    // Goods from the godown raise both figures, as `stock` includes what lies there.
    expect([stock("stock"), stock("godownStock")]).toEqual([200_000 + cameBack, 80_000 + fromGodown]);

    const [first, second] = [SOLD_ON, NEXT_DAY].map((day) => ({
      ...dayTotalSummary(day, [bill], returns),
      ...dayCloseTotals(day, 0, [bill], [], [], returns),
    })) as [DayFigures, DayFigures];
    const cashIn = ["Cash", "Split"].includes(bill.paymentMethod) ? toPaisa(bill.total) : 0;
    // Written as 0 minus the amount because a plain minus sign would turn 0 into -0, which
    // `toEqual` tells apart from 0.
    expect([first, second].map(({ expected }) => toPaisa(expected))).toEqual([
      cashIn - cashOut[SOLD_ON],
      0 - cashOut[NEXT_DAY],
    ]);
    expect(money(first.refunded + second.refunded)).toBe(refunded);
    const { returnedCash, returnedKhata, returnedExchange, returnedOther } = first;
    // The four ways of giving back must share out the day's refund without overlap or gap.
    expect(money(returnedCash + returnedKhata + returnedExchange + returnedOther)).toBe(first.refunded);

    const toAccount = returns.reduce((paisa, { khataRefund = 0 }) => paisa + toPaisa(khataRefund), 0);
    expect(toPaisa(first.returnedKhata) + toPaisa(second.returnedKhata)).toBe(toAccount);
    expect(customerDue(accounts, "5")).toBe((toPaisa(bill.total) - toAccount) / 100);
  }
  // Guards against a run that passes because hardly any returns were made.
  expect(returned).toBeGreaterThan(2_500);
});
