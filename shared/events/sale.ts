import { NEEDS_RECOVERY } from "../bridge/shopCommands";
import { dateOfBill } from "../day/businessDay";
import { BUSINESS_DAY, businessDays } from "../day/businessDays";
import type { Variant } from "../records/product";
import type { SaleOrder } from "../records/sale";
import type { StockMove } from "../records/stock";
import { Refusal } from "../refusal";
import { checkoutStock } from "../sale/checkoutStock";
import { accountRows } from "../sale/saleRecord";
import type { BookedTo } from "./customerAccount";
import { shopEvent } from "./event";
import { exchangeRecords, type Settlement, settleExchange } from "./exchange";
import type { ListChanges } from "./writes";

interface SaleRequest {
  /** The bill with its number and its fingerprint, by which it is recognised when it is saved again. */
  order: SaleOrder;
  /** By what the shop server prices a sale on credit again. */
  pricing?: { policyRevision: number; taxEnabled: boolean; wholesale: boolean };
  bookedTo?: BookedTo;
}

/** Sells: saves the bill with the stock, the customer's account and the exchange credit that it changes. Answers it. */
export const sell = shopEvent({
  asks: ({ order }: SaleRequest) => ({
    known: ["pos_completed_orders", order.id],
    variants: "pos_variants",
    godown: "godown_settings",
    ...BUSINESS_DAY,
    ...exchangeRecords(order.exchange),
  }),

  plan({ order, bookedTo }, { known, variants = [], godown, exchanged, returnedBill, ...dayRecords }, now) {
    if (known) {
      if (known.checkoutFingerprint === order.checkoutFingerprint) return { answer: known };
      throw new Refusal(`Sale ${order.id} is already saved with a different request. Check Orders before retrying.`);
    }
    const sold = checkoutStock(variants, order.items, godown);
    const { open, today } = businessDays(dayRecords, now.getTime());
    const day = dateOfBill(order.businessDate, today, now);
    if (order.businessDate !== day) {
      throw new Refusal("The counter business date changed. Review the bill and retry checkout.");
    }
    const exchange = order.exchange && settleExchange({ exchanged, returnedBill }, order.total, { now, day }, order.id);
    return {
      changes: saleRows(order, { variants: sold, exchange, day, at: now, bookedTo }),
      sets: { pos_business_day: open },
      answer: order,
    };
  },

  inShop: {
    command({ order, pricing }) {
      if (!pricing) {
        throw new Refusal("Ask the server administrator to save Tax & GST settings, then refresh shared records.");
      }
      return { to: "customer", request: { op: "submit", action: { kind: "credit", order, pricing } } };
    },
    answer({ order }) {
      if (!order) throw new Refusal("Credit sale needs recovery.", NEEDS_RECOVERY);
      return order;
    },
  },
});

/** What was decided about a sale: by refusing what can't be, or by taking it all the same. */
interface DecidedSale {
  /** As the sale leaves them. */
  variants: readonly Variant[];
  exchange?: Settlement;
  /** The business date on which it counts. */
  day: string;
  at: Date;
  bookedTo?: BookedTo;
}

/** Every row that a sale writes. */
export function saleRows(order: SaleOrder, { variants, exchange, day, at, bookedTo }: DecidedSale): ListChanges {
  const ledger = [...accountRows(order, at, bookedTo), ...(exchange?.ledger ?? [])];
  return {
    pos_completed_orders: { upsert: [order], front: true },
    pos_variants: { upsert: variants },
    pos_stock_moves: { upsert: stockMoves(order, day, at), front: true },
    ...(ledger.length > 0 && {
      pos_ledger_txns: { upsert: ledger.map((row) => ({ ...row, date: day, businessDate: day })) },
    }),
    ...(exchange && { pos_returns: { upsert: [exchange.record] } }),
  };
}

/** One for each line of a product, numbered in the order of the bill. */
function stockMoves({ id, cashier, items }: SaleOrder, date: string, now: Date): StockMove[] {
  const time = now.toISOString();
  return items
    .flatMap(({ productId, quantity }) => (productId == null ? [] : [{ productId, quantity }]))
    .map(({ productId, quantity }, index) => ({
      id: `SM-${id}-${index + 1}`,
      date,
      productId,
      type: "sale",
      qty: -quantity,
      reason: `Sale ${id}`,
      note: "",
      user: cashier || "Unknown",
      externalId: id,
      createdAt: time,
      updatedAt: time,
    }));
}
