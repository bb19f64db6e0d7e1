/*
 * Asks the host for the number of unread activities on mount, every 15 seconds after that, and
 * whenever the update event fires on the window. Each answer goes into one number, and the dot
 * shows while that number isn't zero.
 */
import { useEffect, useState } from "react";
import { ACTIVITY_UPDATED_EVENT } from "../core/activityUpdated";

const ASK_EVERY_MS = 15_000;

/** A dot while the activity log has something new. */
export function ActivityUnreadBadge() {
  const [unread, setUnread] = useState(0);

  useEffect(() => {
    const activitySummary = window.posDesktop?.activitySummary;
    if (!activitySummary) return;
    // An answer can arrive after the badge is gone; the cleanup lowers this flag so that it sets
    // nothing.
    let isShown = true;
    const ask = async () => {
      // A failed request counts as nothing unread.
      const summary = await activitySummary().catch(() => ({ unread: 0 }));
      if (isShown) setUnread(summary.unread);
    };
    void ask();
    const timer = setInterval(ask, ASK_EVERY_MS);
    window.addEventListener(ACTIVITY_UPDATED_EVENT, ask);
    return () => {
      isShown = false;
      clearInterval(timer);
      window.removeEventListener(ACTIVITY_UPDATED_EVENT, ask);
    };
  }, []);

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
