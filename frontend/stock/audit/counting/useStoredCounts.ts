import { useEffect, useRef, useState } from "react";
import {
  type Counts,
  forgetCounts,
  rememberCounts,
  savedCounts,
  storedCounts,
} from "../../../../shared/events/stockAuditCounts";
import { hasSameCounts } from "../../../../shared/events/stockAuditEntries";
import type { AuditEntry, StockAuditSession } from "../../../../shared/records/stock";
import { performEvent } from "../../../core/store/performEvent";
import { useStoredList } from "../../../core/store/storedState";

const failed = (error: unknown) => console.error("Counts could not be kept beside their audit.", error);

const NONE: Counts = {};

/**
 * The counts beside an audit: those that are saved, and those that aren't yet. Each is stored as soon as it is typed, so
 * that a power cut takes none. What nobody has saved is forgotten with the screen that holds it.
 */
export function useStoredCounts({ id: auditId, scope }: StockAuditSession, isOpen: boolean) {
  const rows = useStoredList("pos_unsaved_counts");
  const [stored] = useState(() => (isOpen ? storedCounts(rows, auditId) : { saved: NONE, unsaved: NONE }));
  const [saved, setSaved] = useState(stored.saved);
  const [counts, setCounts] = useState(stored.unsaved);
  const remembered = useRef(counts);
  useEffect(() => {
    const changed = Object.values(counts).filter((entry) => remembered.current[entry.productId] !== entry);
    remembered.current = counts;
    if (changed.length > 0) performEvent(rememberCounts, { auditId, entries: changed }).catch(failed);
  }, [auditId, counts]);
  useEffect(() => {
    const isKnown = (entry: AuditEntry) => {
      const known = saved[entry.productId];
      return counts[entry.productId] !== undefined || (known !== undefined && hasSameCounts(scope, entry, known));
    };
    // Another window of this PC has saved some.
    if (isOpen && !savedCounts(rows, auditId).every(isKnown)) setSaved(storedCounts(rows, auditId).saved);
  }, [isOpen, auditId, scope, rows, counts, saved]);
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
