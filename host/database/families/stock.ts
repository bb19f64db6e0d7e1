import { amount, reference, text } from "../engine/columns";
import { family } from "./family";

/** Every change of the shop's stock, and its counts. */
export const stock = family(
  {
    stockMoves: {
      name: "stock_moves",
      columns: (move) => ({
        variant_id: reference("pos_variants", move.variantId ?? move.productId),
        type: text(move.type),
        quantity: amount(move.qty ?? 0),
        reason: text(move.reason),
        date: text(move.date),
        user: text(move.user),
      }),
    },
  },
  {
    pos_stock_moves: {
      table: "stockMoves",
      log: { action: () => "stock-adjusted", writtenWithDocument: "new row", productId: "of variant" },
    },
    pos_stock_audits: { log: {} },
  },
);
