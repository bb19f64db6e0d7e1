/*
 * Counts the queued tax documents by status and keeps the counts current: once on activation, then
 * again whenever one of the watched keys changes. Runs may overlap because the queue is read
 * asynchronously, so each takes a number and only the latest may set the state.
 */
import { useEffect, useState } from "react";
import { readFbrQueue } from "../../core/settings";
import { subscribeDataKeys } from "../../core/store/storeClient";

export interface FbrQueueCounts {
  pending: number;
  failed: number;
}

const NONE: FbrQueueCounts = { pending: 0, failed: 0 };
const KEYS = ["pos_completed_orders", "pos_returns", "pos_fbr_queue", "pos_fbr_settings"] as const;

async function countQueue(): Promise<FbrQueueCounts> {
  const statuses = (await readFbrQueue()).map(({ status }) => status);
  const pending = statuses.filter((status) => status === "pending").length;
  const failed = statuses.filter((status) => status === "failed" || status === "unknown").length;
  return { pending, failed };
}

/** How many documents wait for the tax authority, and how many have failed; none while invoicing is off. */
export function useFbrQueueCounts(active: boolean): FbrQueueCounts {
  const [counts, setCounts] = useState(NONE);
  useEffect(() => {
    if (!active) return undefined;
    let newest = 0;
    const count = async () => {
      newest += 1;
      const own = newest;
      // A failed read becomes null, which leaves the last good counts standing.
      const counted = await countQueue().catch(() => null);
      if (counted && own === newest) setCounts(counted);
    };
    void count();
    const stopListening = subscribeDataKeys(KEYS, count);
    return () => {
      // Makes a count that is still running stale, so it can't set the state after the cleanup.
      newest += 1;
      stopListening();
    };
  }, [active]);
  return active ? counts : NONE;
}
