import { recordDay } from "../../../shared/day/businessDay";
import { BUSINESS_DAY, businessDays } from "../../../shared/day/businessDays";
import { closeScope, inCloseScope } from "../../../shared/day/dayClose";
import { isLoose, isValidQuantity, roundQty } from "../../../shared/money/quantities";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Variant } from "../../../shared/records/product";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import type { ReturnLine, SaleReturn } from "../../../shared/records/saleReturn";
import { Refusal } from "../../../shared/refusal";
import { assertCancellationDay } from "../../../shared/sale/cancellations";
import { creditReturnRow } from "../../core/providers/customerCredit";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import { refuseSecondExchange } from "./exchangeCredit";
import { payout } from "./payout";
import { refundBreakdown } from "./refundBreakdown";
import { newReturnId, type ReturnEvent, type ReturnedGoods, restock } from "./restock";
import { type GivenBack, givenBackOf } from "./returnsOfBills";
import { type SavedReturn, saveReturn } from "./saveReturn";

/** What the cashier takes back of a bill. */
export interface ReturnRequest {
  /** The bill's invoice number. */
  orderId: string;
  /** How much of each line comes back, by its `cartId`; 0 leaves a line out. */
  quantities: Readonly<Record<string, number>>;
  reason: string;
  /** The name of who takes it back. */
  user: string;
  /** The refund becomes credit for the next sale. */
  exchanging?: boolean;
  /** Takes back a whole bill on its own business day. */
  orderCancellation?: boolean;
  /** Takes back a whole cash bill of today whose money was never taken. */
  uncollected?: boolean;
  /** Of a bill that was not paid in cash alone: what goes back out of the drawer, when not all. */
  cashBack?: number;
}

/** What a return depends on, as it is at the moment of writing. */
interface StoredForReturn {
  bill?: SaleOrder;
  returns?: readonly SaleReturn[];
  variants?: readonly Variant[];
  closes?: readonly DayCloseRecord[];
}

/**
 * Takes goods back against a bill: stock, the bill, the customer's account and the return itself, all or nothing. An id
 * is saved once: sent again, it answers what was saved.
 */
export async function processSaleReturn(request: ReturnRequest, id = newReturnId()): Promise<SavedReturn> {
  const asked = {
    bill: ["pos_completed_orders", request.orderId],
    returns: "pos_returns",
    variants: "pos_variants",
    ...BUSINESS_DAY,
  } as const;
  return saveReturn(id, (sending) =>
    withSerializedDataWrite(asked, ({ openDay, ...stored }) => {
      const known = stored.returns?.find((record) => record.id === id);
      if (known) return { record: known };
      const now = new Date();
      const { open, today } = businessDays({ openDay, closes: stored.closes }, now.getTime());
      const { record, bill, variants, moves, ledger } = saleReturnRows(request, stored, { id, day: today, now });
      sending();
      return {
        record,
        changes: {
          pos_variants: { upsert: variants },
          pos_stock_moves: { upsert: moves, front: true },
          pos_completed_orders: { upsert: [bill] },
          pos_returns: { upsert: [record], front: true },
          ...(ledger.length > 0 && { pos_ledger_txns: { upsert: ledger } }),
        },
        sets: { pos_business_day: open },
      };
    }),
  );
}

/** Everything that a return against a bill writes. Fails with the sentence for the cashier. */
export function saleReturnRows(
  request: ReturnRequest,
  { bill, returns = [], variants = [], closes = [] }: StoredForReturn,
  { id, day, now }: Pick<ReturnEvent, "id" | "day" | "now">,
) {
  if (!bill) throw new Refusal("Original sale no longer exists.");
  if (request.orderCancellation) assertCancellationDay(bill, day);
  const reason = request.reason.trim();
  if (!reason) throw new Refusal("Enter a return reason.");
  if (request.exchanging) refuseSecondExchange(returns);

  const earlier = givenBackOf(returns, bill.id);
  const items = returnedLines(bill, request.quantities, earlier);
  const isClosing = bill.items.every(
    ({ cartId, quantity }) =>
      roundQty((earlier.quantities.get(cartId) ?? 0) + (request.quantities[cartId] ?? 0)) >= roundQty(quantity),
  );
  const isWhole = isClosing && earlier.quantities.size === 0 && !request.exchanging;
  if (request.orderCancellation && !isWhole) {
    throw new Refusal("Only an unreturned bill can be cancelled. Use normal Return for partially returned bills.");
  }
  if (request.uncollected) checkUncollected(bill, isWhole, day, closes);

  const refunded = items.map((line) => ({ ...line, qty: line.returnQty }));
  const { subtotal, discount, tax, refundTotal } = refundBreakdown(bill, refunded, isClosing, earlier.refunded);
  const event = { id, day, now, reason, user: request.user };
  const { inventoryLog, ...stock } = restock(goodsOf(items, variants), `order ${bill.id}`, event);
  const record: SaleReturn = {
    id,
    originalOrderId: bill.id,
    type: isClosing ? "full" : "partial",
    items,
    returnedSubtotal: subtotal,
    returnedDiscount: discount,
    returnedTax: tax,
    refundTotal,
    reason,
    reasonCategory: reason,
    returnedBy: request.user,
    time: now.toISOString(),
    businessDate: day,
    inventoryLog,
    ...(request.orderCancellation && { orderCancellation: true }),
    ...payout(request, bill, refundTotal),
  };
  return {
    record,
    bill: { ...bill, status: isClosing ? "fully_returned" : "partially_returned" } satisfies SaleOrder,
    ...stock,
    ledger: accountRows(record, bill, now),
  };
}

function returnedLines(
  { items }: SaleOrder,
  quantities: ReturnRequest["quantities"],
  earlier: GivenBack,
): ReturnLine[] {
  const lines: ReturnLine[] = [];
  for (const [cartId, quantity] of Object.entries(quantities)) {
    const line = items.find((item) => item.cartId === cartId);
    if (!line || (quantity !== 0 && !isValidQuantity(quantity, isLoose(line)))) {
      throw new Refusal("Invalid return quantity.");
    }
    const returnQty = roundQty(quantity);
    if (returnQty > roundQty(line.quantity - (earlier.quantities.get(cartId) ?? 0))) {
      throw new Refusal("Return quantity exceeds the remaining sold quantity.");
    }
    if (returnQty > 0) lines.push({ ...line, returnQty });
  }
  if (lines.length === 0) throw new Refusal("Select at least one item to return.");
  return lines;
}

/** What of the lines goes back into stock: imported bills have lines that were never in the catalogue. */
function goodsOf(lines: readonly ReturnLine[], variants: readonly Variant[]): ReturnedGoods[] {
  const byId = new Map(variants.map((variant) => [String(variant.id), variant]));
  const variantOf = ({ productId, sku }: CartLine) =>
    productId === undefined ? variants.find((variant) => variant.sku === sku) : byId.get(String(productId));
  return lines
    .filter(({ productId }) => productId !== null)
    .map((line) => {
      const variant = variantOf(line);
      if (!variant) throw new Refusal(`Product ${line.name} no longer exists; restore it before returning stock.`);
      return { variant, name: line.name, qty: line.returnQty, toGodown: line.fromGodown };
    });
}

function checkUncollected(bill: SaleOrder, isWhole: boolean, day: string, closes: readonly DayCloseRecord[]): void {
  if (!isWhole || bill.paymentMethod !== "Cash" || bill.exchange || recordDay(bill) !== day) {
    throw new Refusal(
      "Uncollected cancellation needs a full, unreturned cash bill from today. Use the normal return for other bills.",
    );
  }
  if (closes.some((close) => inCloseScope(closeScope(close), bill, bill.time))) {
    throw new Refusal("This bill belongs to a closed cash period. It cannot be corrected as uncollected.");
  }
}

function accountRows(record: SaleReturn, bill: SaleOrder, now: Date): LedgerEntry[] {
  if (record.khataRefund === undefined || !bill.customerId) return [];
  const row = creditReturnRow(record.id, bill.id, bill.customerId, record.khataRefund, now);
  return [{ ...row, date: record.businessDate ?? row.date }];
}
