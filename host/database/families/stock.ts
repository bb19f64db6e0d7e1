import { getDiff } from "../../../shared/events/stockAuditEntries";
import type { StoredRecord } from "../../../shared/records/common";
import type { StockAuditSession } from "../../../shared/records/stock";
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

/** An audit has an entry for each article of the shop: the log tells what came out, and the movements tell the rest. */
function auditSummary(record: StoredRecord): StoredRecord {
  const { id, ref, name, status, entries } = record as unknown as StockAuditSession;
  const differences = Object.values(entries ?? {}).map(getDiff);
  const count = (fits: (difference: number) => boolean) =>
    differences.filter((difference) => difference !== null && fits(difference)).length;
  return {
    ...{ id, ref, name, status },
    itemsCounted: count(() => true),
    short: count((difference) => difference < 0),
    over: count((difference) => difference > 0),
  };
}

/** Every change of the shop's stock, and its counts. */
export const stock = family(
  {
    stockMoves: { name: "stock_moves", columns: moveColumns },
    /** A row for each, since every scan writes one: they are moves that no audit has decided on yet. */
    unsavedCounts: { name: "stock_moves", columns: () => moveColumns({ type: "count" }) },
  },
  {
    pos_stock_moves: {
      table: "stockMoves",
      log: { action: () => "stock-adjusted", writtenWithDocument: "new row", productId: "of variant" },
    },
    pos_stock_audits: { log: { summary: auditSummary } },
    pos_unsaved_counts: { table: "unsavedCounts" },
  },
);
