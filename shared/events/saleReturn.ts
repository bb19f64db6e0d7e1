import { refuseUnitInStock, serialOf } from "../catalogue/oneUnit";
import { BUSINESS_DAY, businessDays } from "../day/businessDays";
import { sameId } from "../ids";
import type { Variant } from "../records/product";
import type { SaleReturn } from "../records/saleReturn";
import { Refusal } from "../refusal";
import { refuseBoughtBack } from "../returns/boughtBack";
import { type ReturnRequest, saleReturnRows } from "../returns/saleReturnRows";
import { savedReturn } from "../returns/savedReturn";
import type { BookedTo } from "./customerAccount";
import { shopEvent } from "./event";
import { exchangeCreditOf } from "./exchange";

/** Takes goods back against a bill: stock, the bill, the customer's account and the return itself. */
export const returnSoldGoods = shopEvent({
  asks: ({ id, orderId }: ReturnRequest & { bookedTo?: BookedTo }) => ({
    bill: ["pos_completed_orders", orderId],
    known: ["pos_returns", id],
    returns: { of: "pos_returns", bill: orderId },
    unbilled: { of: "pos_returns", bill: "" },
    variants: "pos_variants",
    products: "pos_products",
    unitMoves: { of: "pos_stock_moves", unitsOn: orderId },
    godown: "godown_settings",
    ...BUSINESS_DAY,
  }),

  plan(request, { known, unbilled, unitMoves, openDay, lastBillDay, godown, ...stored }, now) {
    const saved = savedReturn(known, request, request.quantities);
    if (saved) return { answer: saved };
    const { open, today } = businessDays({ openDay, lastBillDay, closes: stored.closes }, now.getTime());
    const inStock = { ...stored, hasGodown: godown?.enabled === true };
    const booking = { day: today, now, bookedTo: request.bookedTo };
    const { record, bill, variants, moves, ledger } = saleReturnRows(request, inStock, booking);
    refuseSecondReturn(variants, stored.variants, unbilled);
    refuseBoughtBack(bill, record.items, { variants: stored.variants, moves: unitMoves });
    return {
      changes: {
        pos_variants: { upsert: variants },
        pos_stock_moves: { upsert: moves, front: true },
        pos_completed_orders: { upsert: [bill] },
        pos_returns: { upsert: [record], front: true },
        ...(ledger.length > 0 && { pos_ledger_txns: { upsert: ledger } }),
      },
      sets: { pos_business_day: open },
      answer: exchangeCreditOf(record),
    };
  },

  inShop: {
    /** The server gives the return its id, and notes who is signed in. */
    command({ id: _id, user: _user, bookedTo: _to, exchanging = false, ...request }) {
      if (!request.reason.trim()) throw new Refusal("Enter a return reason.");
      return { to: "customer", request: { op: "submit", action: { kind: "return", ...request, exchanging } } };
    },
    answer({ saleReturn }) {
      if (!saleReturn) throw new Refusal("Return needs recovery.");
      return saleReturn;
    },
  },
});

/**
 * A phone that was taken back without its bill is not paid for again with it, whichever of its rows that was. Nothing else
 * in stock stands in the way: rows of older programs can stand for several phones.
 */
function refuseSecondReturn(
  restocked: readonly Variant[],
  variants: readonly Variant[] = [],
  unbilled: readonly SaleReturn[] = [],
): void {
  const items = unbilled.flatMap((record) => (record.noReceipt ? record.items : []));
  for (const variant of restocked) {
    const serial = serialOf(variant);
    if (!serial) continue;
    const rows = variants.filter((row) => serialOf(row) === serial);
    if (!items.some(({ productId }) => rows.some(({ id }) => sameId(productId, id)))) continue;
    refuseUnitInStock(
      variants.find(({ id }) => id === variant.id),
      variant,
    );
  }
}
