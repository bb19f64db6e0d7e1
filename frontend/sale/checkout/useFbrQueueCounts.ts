import { useEffect, useState } from "react";
import { getQueue } from "../../core/settings";
import { subscribeDataKeys } from "../../core/store/storeClient";

export interface FbrQueueCounts {
  pending: number;
  failed: number;
}

const NONE: FbrQueueCounts = { pending: 0, failed: 0 };
const KEYS = ["pos_completed_orders", "pos_returns", "pos_fbr_queue", "pos_fbr_settings"] as const;

function countQueue(before: FbrQueueCounts): FbrQueueCounts {
  try {
    const statuses = getQueue().map(({ status }) => status);
    const pending = statuses.filter((status) => status === "pending").length;
    const failed = statuses.filter((status) => status === "failed" || status === "unknown").length;
    return pending === before.pending && failed === before.failed ? before : { pending, failed };
  } catch {
    return before;
  }
}

/** How many documents wait for the tax authority, and how many have failed; none while invoicing is off. */
export function useFbrQueueCounts(active: boolean): FbrQueueCounts {
  const [counts, setCounts] = useState(NONE);
  useEffect(() => {
    if (!active) return undefined;
    const count = () => setCounts(countQueue);
    count();
    return subscribeDataKeys(KEYS, count);
  }, [active]);
  return active ? counts : NONE;
}
