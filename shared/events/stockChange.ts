import { sameId } from "../ids";
import type { None } from "../records/common";
import type { Variant } from "../records/product";
import type { StockMove } from "../records/stock";
import { Refusal } from "../refusal";
import { shopEvent } from "./event";
import { type ShopStockChange, stockCommand } from "./stockChangeCommand";
import { savedMoves, stockChangeRows } from "./stockChangeRows";

/** Stock that somebody adds or takes out by hand. */
export interface StockAdjustment {
  /** The variant. */
  productId: number;
  /** The stock that was shown. */
  expectedStock: number;
  /** What comes in, or goes out when negative. */
  delta: number;
  newCost?: number;
  reason: string;
  note?: string;
}

interface StockChangeRequest {
  /** Made once for each opened form: "+5" that is sent again is one +5. */
  id: string;
  adjustments: readonly StockAdjustment[];
  /** Who does it, by name. */
  user: string;
}

/** Adds stock or takes some out, all or none. Answers the new totals. */
export const changeStock = shopEvent({
  asks: ({ id }: StockChangeRequest) => ({ variants: "pos_variants", moves: { of: "pos_stock_moves", change: id } }),

  plan({ id, adjustments, user }, { variants = [], moves }, now) {
    const saved = savedMoves(moves, id);
    if (saved.length > 0) {
      if (!adjustments.every((adjustment, place) => isMoveOf(adjustment, saved[place]))) refuseAnother(saved);
      return { answer: adjustments.map(({ productId }) => stockOf(productId, variants)) };
    }
    const lines = adjustments.map(({ expectedStock, ...line }) => ({ ...line, type: "adjustment" as const, user }));
    const { changes, totals } = stockChangeRows(variants, lines, { id, now });
    return { changes, answer: totals };
  },

  inShop: {
    command({ id, adjustments }, { variants = [] }) {
      const lines = adjustments.map(({ delta, newCost, ...line }) => ({ ...line, quantity: delta, cost: newCost }));
      const command = stockCommand({ requestId: id, type: "adjustment" }, lines, variants);
      return { to: "stock", request: { op: "submit", command, auditId: null } };
    },
    answer: ({ changes = [] }) => changes.map(({ afterMilli }) => afterMilli / 1000),
  },
});

const stockOf = (productId: number, variants: readonly Variant[]): number =>
  variants.find(({ id }) => sameId(id, productId))?.stock ?? 0;

const isMoveOf = ({ productId, delta }: StockAdjustment, move: StockMove | undefined): boolean =>
  sameId(productId, move?.productId) && delta === move?.qty;

function refuseAnother(saved: readonly StockMove[]): never {
  const quantities = saved.map(({ qty }) => (qty > 0 ? `+${qty}` : qty)).join(", ");
  throw new Refusal(`This was already saved as ${quantities}. Look at the stock again before you change more of it.`);
}

type Forgotten = Exclude<keyof StockAdjustment, "delta" | "newCost" | keyof ShopStockChange>;
/** Fails to compile, naming the field, when the command for the shop server would lose one. */
export type NoneForgotten = None<Forgotten>;
