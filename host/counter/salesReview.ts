import type { SalesConflict, SalesReviewOperations, SalesReviewRequest } from "../../shared/bridge/salesReview";
import { wholePaisa } from "../../shared/money/money";
import { Refusal } from "../../shared/refusal";
import { type KeptApart, type LostRecord, lostName } from "../../shared/shopServer/restoredShop";
import { requireAdministrator, requireSignedIn } from "../access/rights";
import type { HostContext } from "../context";
import type { Refused } from "../database/queries/counterWork";
import { type Counter, counterOf } from "./counter";
import { keptApartHere } from "./takeOver";

/** The sales that somebody has to look at: this PC's refused ones, and for the administrator those of the whole shop. */
export async function answerSalesReview(
  context: HostContext,
  request: SalesReviewRequest,
): Promise<SalesReviewOperations[SalesReviewRequest["op"]]["data"]> {
  const counter = counterOf(context);
  const { refused, tryAgain } = context.database.queries.counterWork;
  requireSignedIn(context);
  switch (request.op) {
    case "salesConflicts":
      // While the shop's history is copied, anything could still come back.
      return {
        conflicts: refused().map((each) => conflictOf(context, each)),
        keptApart: counter.copied ? [] : await stillApart(context, counter),
      };
    case "salesRetry":
      if (!tryAgain(request.invoiceId)) throw new Refusal("This sale does not wait any more. Refresh the review.");
      await counter.sendDone();
      return {};
    case "salesReview":
      requireAdministrator(context);
      return counter.ask("reviews", {});
    case "salesReviewed":
      requireAdministrator(context);
      return counter.ask("reviewed", { counterId: request.counterId, invoiceId: request.invoiceId });
  }
  throw new Refusal("This version of the program doesn't know that action.");
}

/**
 * Without what the administrator has seen to: entered again here, it would be in the shop twice. This PC forgets that for good,
 * since the next server may know nothing of it.
 */
async function stillApart(context: HostContext, counter: Counter): Promise<KeptApart[]> {
  const kept = keptApartHere(context);
  if (kept.length === 0 || !counter.link.isUp) return kept;
  // A server of an older version doesn't know the question.
  const { names } = await counter.ask("seenTo", {}).catch(() => ({ names: [] }));
  const seen = new Set(names);
  const isSeen = (record: LostRecord) => seen.has(lostName(record));
  if (!kept.some(({ records }) => records.some(isSeen))) return kept;
  const { note, keepNote } = context.database.queries.counterWork;
  const open = (note("keptApart") ?? []).map((each) => ({
    ...each,
    records: each.records.filter((record) => !isSeen(record)),
  }));
  keepNote(
    "keptApart",
    open.filter(({ records }) => records.length > 0),
  );
  return keptApartHere(context);
}

function conflictOf({ database }: HostContext, { id, item, code }: Refused): SalesConflict {
  if (item.kind === "sale") {
    const { cashier, total } = item.order;
    return { id, cashier, totalPaisa: wholePaisa(total), ...(code && { code }) };
  }
  const [settled] = database.rows("pos_returns", [id]);
  return {
    id,
    cashier: settled?.returnedBy ?? "",
    paidBackFor: item.orderId,
    totalPaisa: settled?.cashRefund === undefined ? null : wholePaisa(settled.cashRefund),
    ...(code && { code }),
  };
}
