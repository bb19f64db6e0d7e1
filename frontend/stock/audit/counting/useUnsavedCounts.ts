import { useEffect, useRef, useState } from "react";
import { type Counts, forgetCounts, rememberCounts } from "../../../../shared/events/stockAuditCounts";
import { performEvent } from "../../../core/store/performEvent";
import { unsavedCounts } from "./unsavedCounts";

const failed = (error: unknown) => console.error("Counts could not be kept beside their audit.", error);

/**
 * What is counted and not saved. Each count is stored at once beside the audit, so that a power cut takes none, and
 * forgotten with the screen that holds it.
 */
export function useUnsavedCounts(auditId: string, isOpen: boolean) {
  const [counts, setCounts] = useState<Counts>(() => (isOpen ? unsavedCounts(auditId) : {}));
  const remembered = useRef(counts);
  useEffect(() => {
    const changed = Object.values(counts).filter((entry) => remembered.current[entry.productId] !== entry);
    remembered.current = counts;
    if (changed.length > 0) performEvent(rememberCounts, { auditId, entries: changed }).catch(failed);
  }, [auditId, counts]);
  useEffect(() => () => void performEvent(forgetCounts, auditId).catch(failed), [auditId]);
  return [counts, setCounts] as const;
}
