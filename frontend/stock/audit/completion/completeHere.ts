import { auditEnd, completeAudit } from "../../../../shared/events/stockAudit";
import { performEvent, readAnswers } from "../../../core/store/performEvent";
import { stageChange } from "../../../core/store/stageChange";

/**
 * Makes the counts of an audit the stock of a shop with one PC. At a first audit every article can differ: all that is
 * sent beforehand, a little at a time, so that a cashier can go on selling.
 */
export async function completeHere(request: { auditId: string; user: string }): Promise<void> {
  const stored = await readAnswers(completeAudit.asks(request));
  // The answer to the first press was lost.
  if (stored.stored?.status === "completed") return;
  const prepared = auditEnd(request, stored, new Date());
  const { pos_variants, pos_stock_moves } = prepared.changes;
  const staged = await stageChange({ pos_variants, pos_stock_moves });
  await performEvent(completeAudit, { ...request, prepared: { ...prepared, staged } });
}
