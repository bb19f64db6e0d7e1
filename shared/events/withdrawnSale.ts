import { recordDay } from "../day/businessDay";
import { BUSINESS_DAY, businessDays } from "../day/businessDays";
import type { SaleOrder } from "../records/sale";
import { Refusal } from "../refusal";
import { bookedOnAccount } from "../returns/neverPaid";
import { saleReturnRows } from "../returns/saleReturnRows";
import { shopEvent } from "./event";
import { exchangeRecords, releasedExchange } from "./exchange";

interface WithdrawnSale {
  /** The bill as it is stored. */
  bill: SaleOrder;
  /** Of the return that cancels it. */
  returnId: string;
}

/**
 * Undoes a sale on account that its cashier has given up when no answer came. For her and her customer it never came
 * about: nobody owes anything or has paid an advance, and an exchange credit waits for the next sale again.
 */
export const undoWithdrawnSale = shopEvent({
  asks: ({ bill }: WithdrawnSale) => ({
    exchanged: exchangeRecords(bill.exchange).exchanged,
    variants: "pos_variants",
    products: "pos_products",
    godown: "godown_settings",
    ...BUSINESS_DAY,
  }),

  plan({ bill, returnId }, { exchanged, variants, products, godown, ...dayRecords }, now) {
    // On its own day, or that day's figures would hold a sale that never was.
    const day = recordDay(bill);
    if (day < businessDays(dayRecords, now.getTime()).open) throw new Refusal("The day of this sale is closed.");
    const cancellation = {
      id: returnId,
      orderId: bill.id,
      user: bill.cashier,
      orderCancellation: true,
      quantities: Object.fromEntries(bill.items.map(({ cartId, quantity }) => [cartId, quantity])),
      reason: "Withdrawn while the shop server was away",
    };
    const stored = { bill, variants, products, hasGodown: godown?.enabled === true };
    const undone = saleReturnRows(cancellation, stored, { day, now });

    const { cash, owed } = bookedOnAccount(bill);
    const ledger = undone.ledger.map((row) => (row.type === "return" ? { ...row, credit: owed } : row));
    const released = exchanged?.exchangeSettled === bill.id ? releasedExchange(exchanged) : undefined;
    return {
      changes: {
        pos_variants: { upsert: undone.variants },
        pos_stock_moves: { upsert: undone.moves, front: true },
        pos_completed_orders: { upsert: [undone.bill] },
        pos_returns: {
          upsert: [{ ...undone.record, cashRefund: cash, khataRefund: owed }, ...(released ? [released.record] : [])],
          front: true,
        },
        pos_ledger_txns: { upsert: ledger, remove: released?.removedRows },
      },
      answer: undefined,
    };
  },
});
