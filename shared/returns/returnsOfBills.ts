import { sameId } from "../ids";
import { money } from "../money/money";
import { PAID_BACK, type SaleReturn } from "../records/saleReturn";
import { returnedQuantities } from "../sale/billEditLines";

/** What returns have taken back of one bill. */
export interface GivenBack {
  /** The refunds in rupees. */
  refunded: number;
  /** The part of them that was tax. */
  tax: number;
  /** The markup of instalments that is owed no longer, or for other goods that were taken for these. */
  markup: number;
  /** How much of each line, by its `cartId`. */
  quantities: ReadonlyMap<string, number>;
}

type BillReturn = Pick<
  SaleReturn,
  "originalOrderId" | "refundTotal" | "returnedTax" | "markupRefund" | "khataCredit" | "exchangeSettled" | "items"
>;

export const NOTHING_GIVEN_BACK: GivenBack = { refunded: 0, tax: 0, markup: 0, quantities: new Map() };

function givenBack(returns: readonly BillReturn[]): GivenBack {
  const sumOf = (amount: (record: BillReturn) => number | undefined) =>
    money(returns.reduce((sum, record) => sum + (amount(record) ?? 0), 0));
  return {
    refunded: sumOf(({ refundTotal }) => refundTotal),
    tax: sumOf(({ returnedTax }) => returnedTax),
    markup: sumOf(({ markupRefund, khataCredit, exchangeSettled }) =>
      exchangeSettled === PAID_BACK ? markupRefund : khataCredit?.markup || markupRefund,
    ),
    quantities: returnedQuantities(returns),
  };
}

/** What came back of one bill. For many bills take `returnsByBill`. */
export const givenBackOf = (returns: readonly BillReturn[], orderId: string): GivenBack =>
  givenBack(returns.filter((record) => sameId(record.originalOrderId, orderId)));

/** What came back of every bill that has returns, by its invoice number. */
export function returnsByBill(returns: readonly BillReturn[]): Map<string, GivenBack> {
  const byBill = new Map<string, BillReturn[]>();
  for (const record of returns) {
    const orderId = String(record.originalOrderId ?? "");
    const known = byBill.get(orderId);
    if (known) known.push(record);
    else if (orderId) byBill.set(orderId, [record]);
  }
  return new Map([...byBill].map(([orderId, records]) => [orderId, givenBack(records)]));
}
