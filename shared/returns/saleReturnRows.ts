import { isCountedAhead } from "../day/cashDate";
import { closeScope, inCloseScope } from "../day/dayCloseTotals";
import { type BookedTo, creditReturnRow } from "../events/customerAccount";
import { refuseSecondExchange } from "../events/exchange";
import { money } from "../money/money";
import { isLoose, isValidQuantity, roundQty } from "../money/quantities";
import type { DayCloseRecord } from "../records/dayClose";
import type { LedgerEntry } from "../records/ledger";
import type { ProductHeader, Variant } from "../records/product";
import type { SaleOrder } from "../records/sale";
import type { KhataCredit, ReturnLine, SaleReturn } from "../records/saleReturn";
import { Refusal } from "../refusal";
import { assertCancellationDay } from "../sale/cancellations";
import { markupReturnRow } from "../sale/installments";
import { leavingMarkup } from "./markupBack";
import { canBeNeverPaid, neverPaid } from "./neverPaid";
import { khataShare, payout } from "./payout";
import { refundBreakdown } from "./refundBreakdown";
import { restock } from "./restock";
import { type GivenBack, givenBackOf } from "./returnsOfBills";
import { SoldPacks, takenIn } from "./soldPacks";

/** What the cashier takes back of a bill. */
export interface ReturnRequest {
  /** From `newReturnId`, made with the form that it is entered on. */
  id: string;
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
  /** Takes back a whole bill of today whose cash was never taken. */
  uncollected?: boolean;
  /** Of a bill that was not paid in cash alone: what goes back out of the drawer, when not all. */
  cashBack?: number;
}

/** What a return depends on, as it is at the moment of writing. */
interface StoredForReturn {
  bill?: SaleOrder;
  returns?: readonly SaleReturn[];
  variants?: readonly Variant[];
  products?: readonly ProductHeader[];
  closes?: readonly DayCloseRecord[];
  /** The shop keeps goods in a godown. */
  hasGodown?: boolean;
}

/** Everything that a return against a bill writes; `day` is its business date. */
export function saleReturnRows(
  request: ReturnRequest,
  { bill, returns = [], variants = [], products = [], closes = [], hasGodown = false }: StoredForReturn,
  { day, now, bookedTo }: { day: string; now: Date; bookedTo?: BookedTo },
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
  const { subtotal, discount, tax, refundTotal } = refundBreakdown(bill, refunded, isClosing, earlier);
  const share = khataShare(bill, returns, refundTotal);
  const { exchanging } = request;
  const leaving = leavingMarkup(bill, { refundTotal, isClosing, exchanging }, earlier, returns);
  const { id, user } = request;
  const { stocked, unstocked } = new SoldPacks(variants, products).sorted(items);
  const goods = stocked.map(([{ name, returnQty, fromGodown }, pack]) => ({
    variant: pack.variant,
    name,
    qty: takenIn(pack, returnQty),
    toGodown: hasGodown && fromGodown,
  }));
  const { inventoryLog, ...stock } = restock(goods, `order ${bill.id}`, { id, day, now, reason, user });
  const record: SaleReturn = {
    id,
    originalOrderId: bill.id,
    type: isClosing ? "full" : "partial",
    items,
    returnedSubtotal: subtotal,
    returnedDiscount: discount,
    // As it is stored: a later return gives back the rest of it.
    returnedTax: money(tax),
    refundTotal,
    reason,
    reasonCategory: reason,
    returnedBy: user,
    time: now.toISOString(),
    businessDate: day,
    inventoryLog,
    ...(unstocked.length > 0 && { unstocked }),
    ...(request.orderCancellation && { orderCancellation: true }),
    ...(request.uncollected ? neverPaid(bill, refundTotal) : payout(request, bill, refundTotal, share)),
  };
  if (exchanging && leaving) {
    // Until what is taken for the goods comes back for good, the customer pays it off by the same instalments, also where
    // an earlier exchange has left nothing but the markup to pay.
    const { customerId, markup, advance } = leaving;
    record.khataCredit = { customerId, amount: 0, ...record.khataCredit, markup, advance };
  }
  // Without a word of it, a return that closes its bill would count as giving all of it back.
  if (leaving || bill.installment) record.markupRefund = exchanging ? 0 : (leaving?.markup ?? 0);
  return {
    record,
    bill: { ...bill, status: isClosing ? "fully_returned" : "partially_returned" } satisfies SaleOrder,
    ...stock,
    ledger: accountRows(record, share, leaving?.customerId, { now, bookedTo }).map((row) => ({ ...row, date: day })),
  };
}

/** What of the lines comes back now. */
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

function checkUncollected(bill: SaleOrder, isWhole: boolean, day: string, closes: readonly DayCloseRecord[]): void {
  if (!isWhole || !canBeNeverPaid(bill, day)) {
    throw new Refusal(
      "Uncollected cancellation needs a full, unreturned cash or credit bill from today. Use the normal return for other bills.",
    );
  }
  const row = { date: day, createdAt: bill.time };
  if (
    closes.some((close) => inCloseScope(closeScope(close), bill, bill.time) || isCountedAhead(row, close, "cashSales"))
  ) {
    throw new Refusal("This bill belongs to a closed cash period. It cannot be corrected as uncollected.");
  }
}

/** What the customer owes less: the refund, and the markup of instalments that there is nothing left to pay for. */
function accountRows(
  record: SaleReturn,
  share: KhataCredit | undefined,
  /** Who owes the markup. */
  debtor: string | undefined,
  { now, bookedTo }: { now: Date; bookedTo?: BookedTo },
): LedgerEntry[] {
  const { id, originalOrderId, khataRefund, markupRefund } = record;
  const rows: LedgerEntry[] = [];
  if (share && khataRefund !== undefined) {
    rows.push(creditReturnRow(id, originalOrderId, share.customerId, khataRefund, now, bookedTo));
  }
  if (markupRefund && debtor) rows.push(markupReturnRow(id, originalOrderId, debtor, markupRefund, now));
  return rows;
}
