import type { StoredRecord } from "../../../shared/records/common";
import { amount, reference, text } from "../engine/columns";
import { family } from "./family";

const moveColumns = (move: StoredRecord) => ({
  variant_id: reference("pos_variants", move.variantId ?? move.productId),
  type: text(move.type),
  quantity: amount(move.qty ?? 0),
  reason: text(move.reason),
  date: text(move.date),
  user: text(move.user),
});

/** Every change of the shop's stock, and its counts. */
export const stock = family(
  {
    stockMoves: { name: "stock_moves", columns: moveColumns },
    /** A row for each, since every scan writes one: they are moves that nobody has decided on yet. */
    unsavedCounts: { name: "stock_moves", columns: () => moveColumns({ type: "count" }) },
  },
  {
    pos_stock_moves: {
      table: "stockMoves",
      log: { action: () => "stock-adjusted", writtenWithDocument: "new row", productId: "of variant" },
    },
    pos_stock_audits: { log: {} },
    pos_unsaved_counts: { table: "unsavedCounts" },
  },
);
