import { useCallback, useEffect, useRef, useState } from "react";
import type {
  SaleForReview,
  SalesConflict,
  SalesReviewOperations,
  SalesReviewRequest,
} from "../../../../shared/bridge/salesReview";
import { Refusal } from "../../../../shared/refusal";
import type { KeptApart } from "../../../../shared/shopServer/restoredShop";
import { useAuth } from "../../../core/auth";
import { desktopMessage } from "../../../core/desktopMessage";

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

async function ask<Op extends keyof SalesReviewOperations>(request: SalesReviewRequest & { op: Op }) {
  const answer = await window.posCounter?.salesReview(request);
  if (!answer?.ok) throw new Refusal(answer?.error ?? "");
  return answer.data as SalesReviewOperations[Op]["data"];
}

/** One question after the other, the command first. */
async function readReview(command?: Command): Promise<Review> {
  if (command) await ask(command);
  const status = await window.posCounter?.status();
  if (!status?.ok) throw new Refusal(status?.error ?? "");
  const isAdmin = status.data.isAdmin && status.data.isServerPc;
  const { conflicts = [], keptApart: here = [] } = await ask({ op: "salesConflicts" });
  if (!isAdmin) return { ...NOTHING, conflicts, keptApart: here };
  const { sales = [], more = false, keptApart = [] } = await ask({ op: "salesReview" });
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
