import { useCallback, useEffect, useRef, useState } from "react";
import type { SaleForReview, SalesConflict, SalesReviewRequest } from "../../../../shared/bridge/salesReview";
import type { KeptApart } from "../../../../shared/shopServer/restoredShop";
import { useAuth } from "../../../core/auth";
import { desktopMessage } from "../../../core/desktopMessage";
import { askReview, REVIEWED_EVENT, reviewsShop } from "../../../core/shopServer/useLostRecords";

type Command = Extract<SalesReviewRequest, { op: "salesRetry" | "salesReviewed" }>;

interface Review {
  /** The administrator on the server PC sees the flagged sales of all counters. */
  isAdmin: boolean;
  conflicts: readonly SalesConflict[];
  sales: readonly SaleForReview[];
  /** The server has more flagged sales than these. */
  more: boolean;
  /** What is only in safety backups: of all counters for the administrator, of this PC for others. */
  keptApart: readonly KeptApart[];
}

const NOTHING: Review = { isAdmin: false, conflicts: [], sales: [], more: false, keptApart: [] };

/** One question after the other, the command first. */
async function readReview(command?: Command): Promise<Review> {
  if (command) await askReview(command);
  const isAdmin = await reviewsShop();
  const { conflicts = [], keptApart: here = [] } = await askReview({ op: "salesConflicts" });
  if (!isAdmin) return { ...NOTHING, conflicts, keptApart: here };
  const { sales = [], more = false, keptApart = [] } = await askReview({ op: "salesReview" });
  return { isAdmin, conflicts, sales, more, keptApart };
}

/** What became of the counters' sales on the shop server, for whoever is signed in there. */
export function useSalesReview() {
  const { isShared, user } = useAuth();
  const [review, setReview] = useState(NOTHING);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  /** Whose lists are shown. Another user gets a new one, and an answer for an older one is dropped. */
  const owner = useRef<{ isLoading: boolean }>(undefined);

  const load = useCallback(async (command?: Command) => {
    const own = owner.current;
    if (!own || own.isLoading || !window.posCounter) return;
    own.isLoading = true;
    setBusy(true);
    setError("");
    try {
      const next = await readReview(command);
      if (own === owner.current) setReview(next);
      if (command) window.dispatchEvent(new Event(REVIEWED_EVENT));
    } catch (failure) {
      if (own === owner.current) setError(desktopMessage(failure, "Refresh sales review."));
    }
    own.isLoading = false;
    if (own === owner.current) setBusy(false);
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another user begins anew
  useEffect(() => {
    owner.current = { isLoading: false };
    setReview(NOTHING);
    setBusy(false);
    setError("");
    if (isShared) void load();
    return () => {
      owner.current = undefined;
    };
  }, [user?.id, isShared, load]);

  return { isShared, ...review, busy, error, load };
}
