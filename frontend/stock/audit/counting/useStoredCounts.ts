import { useEffect, useRef, useState } from "react";
import { type Counts, forgetCounts, rememberCounts, storedCounts } from "../../../../shared/events/stockAuditCounts";
import { readList } from "../../../core/settings";
import { performEvent } from "../../../core/store/performEvent";

const failed = (error: unknown) => console.error("Counts could not be kept beside their audit.", error);

const NONE: Counts = {};

/**
 * The counts beside an audit: those that are saved, and those that aren't yet. Each is stored as soon as it is typed, so
 * that a power cut takes none. What nobody has saved is forgotten with the screen that holds it.
 */
export function useStoredCounts(auditId: string, isOpen: boolean) {
  const [stored] = useState(() =>
    isOpen ? storedCounts(readList("pos_unsaved_counts"), auditId) : { saved: NONE, unsaved: NONE },
  );
  const [saved, setSaved] = useState(stored.saved);
  const [counts, setCounts] = useState(stored.unsaved);
  const remembered = useRef(counts);
  useEffect(() => {
    const changed = Object.values(counts).filter((entry) => remembered.current[entry.productId] !== entry);
    remembered.current = counts;
    if (changed.length > 0) performEvent(rememberCounts, { auditId, entries: changed }).catch(failed);
  }, [auditId, counts]);
  useEffect(() => () => void performEvent(forgetCounts, auditId).catch(failed), [auditId]);

  return {
    saved,
    counts,
    setCounts,
    /** These are saved now. What was counted meanwhile is still to be. */
    keepSaved(done: Counts): void {
      setSaved((known) => ({ ...known, ...done }));
      setCounts((now) => Object.fromEntries(Object.entries(now).filter(([id, entry]) => done[id] !== entry)));
    },
  };
}
