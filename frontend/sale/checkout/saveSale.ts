/*
 * Saves a bill together with its stock, stock moves, account entries and settled exchange in one
 * write. The business date and the fingerprint are fixed first; then, inside the write, the
 * records it was handed decide whether the bill is already there, is refused or is stored. When
 * the write fails after its changes were handed over, the stored bill is looked up, and its
 * fingerprint tells whether the sale went through after all.
 */
import { BUSINESS_DAY, businessDays } from "../../../shared/day/businessDays";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import type { StockMove } from "../../../shared/records/stock";
import { Refusal } from "../../../shared/refusal";
import { businessDayForWrite } from "../../core/providers/businessDayClient";
import { findSaleAsync, refreshDataKeys } from "../../core/store/storeClient";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import { exchangeRecords, settleExchange } from "../../returns";
import { checkoutFingerprint, type ExchangeRequest } from "./checkoutFingerprint";
import { checkoutStock } from "./checkoutStock";

/**
 * What the screens read anew once such a sale is found.
 */
const WRITTEN_KEYS = ["pos_completed_orders", "pos_variants", "pos_stock_moves", "pos_ledger_txns", "pos_returns"];

/** The store has not answered whether a sale was saved. Whoever has tried must find out before selling again. */
export class UnconfirmedSale extends Refusal {
  constructor() {
    super("The sale may have been saved, but the shop's data did not answer. Press Complete Sale again to make sure.");
  }
}

/**
 * Stores a sale with everything it changes: stock, the customer's account, the exchange it uses. All of it or nothing,
 * and once: the same request again changes nothing more.
 */
export async function saveSale(
  order: SaleOrder,
  lines: readonly CartLine[],
  ledgerRows: readonly LedgerEntry[] = [],
  exchange?: ExchangeRequest,
): Promise<void> {
  // The date has to be there before the fingerprint is taken, since the fingerprint is made from
  // the bill with its date.
  const sale = order.businessDate ? order : await withBusinessDate(order);
  const checkoutPrint = await checkoutFingerprint(sale, lines, ledgerRows, exchange);
  const asked = {
    known: ["pos_completed_orders", sale.id],
    variants: "pos_variants",
    ...BUSINESS_DAY,
    ...(await exchangeRecords(exchange?.returnId)),
  } as const;

  // Tells a refusal, after which nothing can have been written, from a failure that leaves the
  // outcome open.
  let isSent = false;
  try {
    await withSerializedDataWrite(asked, ({ known, variants = [], exchanged, returnedBill, ...dayRecords }) => {
      // The same request again: null changes nothing, and the caller sees a success.
      if (known?.checkoutFingerprint === checkoutPrint) return null;
      if (known) {
        throw new Refusal(`Sale ${sale.id} is already saved with a different request. Check Orders before retrying.`);
      }
      // Counted from the variants handed to this write, not from those on the screen. A refusal
      // here comes before any change is handed over.
      const stock = checkoutStock(variants, lines);
      const now = new Date();
      const { open, today } = businessDays(dayRecords, now.getTime());
      // The day can have changed between making the bill and this write; the bill would then be
      // stored under the wrong day.
      if (sale.businessDate !== today) {
        throw new Refusal("The counter business date changed. Review the bill and retry checkout.");
      }
      const settled =
        exchange && settleExchange({ exchanged, returnedBill }, exchange.saleTotal, { now, day: today }, sale.id);
      const ledger = [...ledgerRows, ...(settled?.ledger ?? [])];
      isSent = true;
      // Account rows take the day of this write, whatever date they came with. Parts without
      // content are left out, so a cash sale without an exchange touches neither ledger nor
      // returns.
      return {
        changes: {
          pos_completed_orders: { upsert: [{ ...sale, checkoutFingerprint: checkoutPrint }], front: true },
          pos_variants: { upsert: stock },
          pos_stock_moves: { upsert: stockMoves(sale, lines, today, now), front: true },
          ...(ledger.length > 0 && {
            pos_ledger_txns: { upsert: ledger.map((row) => ({ ...row, date: today, businessDate: today })) },
          }),
          ...(settled && { pos_returns: { upsert: [settled.record] } }),
        },
        sets: { pos_business_day: open },
      };
    });
  } catch (error) {
    // The failure is passed over only when this very request is found stored. If the lookup fails
    // too, its UnconfirmedSale takes the place of the first error.
    if (!isSent || (await findSaved(sale.id))?.checkoutFingerprint !== checkoutPrint) throw error;
  }
}

async function withBusinessDate(order: SaleOrder): Promise<SaleOrder> {
  // A bill already stored keeps its date, so that a retry on a later day still gives the same
  // fingerprint.
  const stored = await findSaleAsync(order.id);
  return { ...order, businessDate: stored?.businessDate ?? (await businessDayForWrite()) };
}

/** The sale that a write without an answer has left, or null. The screens then know of it as well. */
export async function findSaved(invoice: string): Promise<SaleOrder | null> {
  try {
    const stored = await findSaleAsync(invoice);
    // Inside the try as well: if this fails, the sale counts as unconfirmed even though it was
    // found.
    if (stored) await refreshDataKeys(WRITTEN_KEYS);
    return stored;
  } catch {
    throw new UnconfirmedSale();
  }
}

/** One for each line of a product, numbered in the order of the bill. */
function stockMoves(order: SaleOrder, lines: readonly CartLine[], date: string, now: Date): StockMove[] {
  const time = now.toISOString();
  // Lines without a product are dropped before numbering: if the second of three has none, the
  // others end in -1 and -2.
  return lines
    .flatMap(({ productId, quantity }) => (productId == null ? [] : [{ productId, quantity }]))
    .map(({ productId, quantity }, index) => ({
      id: `SM-${order.id}-${index + 1}`,
      date,
      productId,
      type: "sale",
      qty: -quantity,
      reason: `Sale ${order.id}`,
      note: "",
      user: order.cashier || "Unknown",
      externalId: order.id,
      createdAt: time,
      updatedAt: time,
    }));
}
