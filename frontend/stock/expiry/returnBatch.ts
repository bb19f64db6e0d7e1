/*
 * Takes a whole batch out of stock and books its cost as a debit on the supplier's ledger, both
 * under one id. The stock change and the ledger entry are handed over together first. Where the
 * stock is shared, the claim is then sent to the shop server as a separate step, and if that fails
 * the error says which return to add by hand.
 */
import { localDay } from "../../../shared/day/businessDay";
import { momentId } from "../../../shared/ids";
import type { LedgerEntry } from "../../../shared/records/ledger";
import { Refusal } from "../../../shared/refusal";
import { rupees } from "../../core/text/rupees";
import "../../core/bridge";
import type { CatalogueItem } from "../../catalogue";
import { desktopMessage } from "../../core/desktopMessage";
import type { SupplierSummary } from "../../core/providers/suppliers";
import { refreshDataKeys } from "../../core/store/storeClient";
import { RETURNED_TO_SUPPLIER } from "../rules/removalReasons";
import type { StockAdjustments } from "../rules/useStockAdjustment";
import { batchText, costValue } from "./expiryRows";

/** Sends a whole batch back to a supplier, who owes the shop what it has cost. */
export async function returnBatch(
  { isShared, adjust }: Pick<StockAdjustments, "isShared" | "adjust">,
  batch: CatalogueItem,
  supplier: SupplierSummary,
): Promise<void> {
  // One moment feeds the id, the day and both timestamps, so they can't disagree around midnight.
  const now = new Date();
  const id = momentId("SRT-", now.getTime());
  const goods = batchText(batch);
  const claim: LedgerEntry = {
    id,
    party: "supplier",
    partyId: supplier.id,
    date: localDay(now),
    type: "return",
    refNo: id,
    documentId: id,
    description: `Returned ${batch.stock} × ${goods}`,
    debit: costValue([batch]),
    credit: 0,
    createdAt: now.toISOString(),
    updatedAt: now.toISOString(),
  };
  // A batch of 12 gives an expected stock of 12 and a delta of -12. The external id is the claim's
  // id, which ties the movement to its ledger entry.
  const returned = {
    productId: batch.id,
    expectedStock: batch.stock,
    delta: -batch.stock,
    reason: RETURNED_TO_SUPPLIER,
    note: `${goods} → ${supplier.name}`,
    externalId: id,
  };
  await adjust([returned], { pos_ledger_txns: [claim] });
  // Comes after the stock change on purpose: if adjust rejects, nothing is claimed. A batch that
  // cost nothing has no amount to claim, so the step is left out.
  if (isShared && claim.debit > 0) await claimFromSupplier(claim, supplier);
}

/** The shop server keeps the stock and the accounts apart: the second may fail when the first is done. */
async function claimFromSupplier(claim: LedgerEntry, supplier: SupplierSummary): Promise<void> {
  const { type, date, refNo, description, debit: amount } = claim;
  const action = { kind: "entry", localId: Number(supplier.id), type, side: "debit", amount, date, refNo, description };
  try {
    const answer = await window.posCounter?.purchase({ op: "supplier", action });
    // A missing bridge gives no answer and is treated like a refused one. Thrown inside the try,
    // it also gets the explanation below that the goods are already out.
    if (!answer?.ok) throw new Refusal(answer?.error ?? "Shop connection is unavailable.");
  } catch (error) {
    const reason = desktopMessage(error, "The shop server did not answer.");
    throw new Refusal(
      `The goods are out of stock, but ${rupees(amount)} were not claimed from ${supplier.name}: ${reason} ` +
        `Add the return ${refNo} to the supplier's ledger.`,
    );
  }
  await refreshDataKeys(["pos_ledger_txns"]);
}
