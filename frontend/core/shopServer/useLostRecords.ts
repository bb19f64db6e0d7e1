import { useEffect, useState } from "react";
import type { SalesReviewOperations, SalesReviewRequest } from "../../../shared/bridge/salesReview";
import { Refusal } from "../../../shared/refusal";
import type { KeptApart, LostRecord } from "../../../shared/shopServer/restoredShop";
import { useAuth } from "../auth";
import { useEvery } from "../useEvery";

/** Raised on the window once somebody has seen to something in the sales review. */
export const REVIEWED_EVENT = "sales-reviewed";
const CHECK_MS = 15_000;
const NOTHING: readonly LostRecord[] = [];

export async function askReview<Op extends keyof SalesReviewOperations>(request: SalesReviewRequest & { op: Op }) {
  const answer = await window.posCounter?.salesReview(request);
  if (!answer?.ok) throw new Refusal(answer?.error ?? "");
  return answer.data as SalesReviewOperations[Op]["data"];
}

/** Whether this is the administrator on the server PC, who sees to what all counters tell. */
export async function reviewsShop(): Promise<boolean> {
  const status = await window.posCounter?.status();
  if (!status?.ok) throw new Refusal(status?.error ?? "");
  return status.data.isAdmin && status.data.isServerPc;
}

/**
 * What the shop lacks since it was brought back from a copy, until somebody has acknowledged it: of the whole shop for its
 * administrator, or what this PC knows of.
 */
export function useLostRecords(of: "shop" | "this PC"): readonly LostRecord[] {
  const { isShared, user } = useAuth();
  const [lost, show] = useState(NOTHING);
  const read = async (): Promise<readonly KeptApart[]> => {
    const op = of === "shop" && (await reviewsShop()) ? "salesReview" : "salesConflicts";
    return (await askReview({ op })).keptApart ?? [];
  };
  const isKnown = isShared && window.posCounter !== undefined;
  const readAgain = useEvery(
    isKnown ? CHECK_MS : null,
    // Without an answer, what was known stays.
    () => read().catch(() => undefined),
    (kept) => kept && show(kept.length > 0 ? kept.flatMap(({ records }) => records) : NOTHING),
    user?.id,
  );
  useEffect(() => {
    window.addEventListener(REVIEWED_EVENT, readAgain);
    return () => window.removeEventListener(REVIEWED_EVENT, readAgain);
  }, [readAgain]);
  return isKnown ? lost : NOTHING;
}
