/*
 * Shows a dot while the host counts unread activity. useEvery gets the interval, the question and
 * the state setter; the function it returns is also called on the update event, so a change
 * needn't wait for the next turn.
 */
import { useEffect, useState } from "react";
import { ACTIVITY_UPDATED_EVENT } from "../../core/store/activityUpdated";
import { useEvery } from "../../core/useEvery";

const ASK_EVERY_MS = 15_000;

async function countUnread(): Promise<number> {
  // Without the host or its method the whole chain stops at undefined, catch included; a failed
  // request gives undefined too, and all three count as 0.
  const summary = await window.posDesktop?.activitySummary?.().catch(() => undefined);
  return summary?.unread ?? 0;
}

/** A dot while the activity log has something new. */
export function ActivityUnreadBadge() {
  const [unread, setUnread] = useState(0);
  const askNow = useEvery(ASK_EVERY_MS, countUnread, setUnread);
  useEffect(() => {
    window.addEventListener(ACTIVITY_UPDATED_EVENT, askNow);
    return () => window.removeEventListener(ACTIVITY_UPDATED_EVENT, askNow);
  }, [askNow]);

  if (unread === 0) return null;
  return (
    <span
      role="img"
      title="Unread activity"
      aria-label="Unread activity"
      className="block size-2 rounded-full bg-focus in-aria-[current=page]:bg-current"
    />
  );
}
