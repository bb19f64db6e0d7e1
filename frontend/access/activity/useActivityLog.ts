/*
 * Loads one page of the log together with the unread count, and loads again on a timer, on a
 * change of filter or page, and when the update event is sent. The choice is kept as the filter
 * controls show it and is turned into a query only on the way out. A failed load replaces the
 * error text alone, so the last good page stays visible.
 */
import { useEffect, useMemo, useState } from "react";
import type { ActivityFilter, ActivityPage } from "../../../shared/bridge/activityMethods";
import { nextBusinessDate, startOfDay, validBusinessDate } from "../../../shared/day/businessDay";
import { desktopMessage } from "../../core/desktopMessage";
import { ACTIVITY_UPDATED_EVENT } from "../../core/store/activityUpdated";
import { useEvery } from "../../core/useEvery";
import { pagesOf, usePageNumber } from "../../kit";

const PAGE_SIZE = 50;
const LOAD_EVERY_MS = 30_000;

/** What the filters show. Empty ones don't narrow the log. */
export interface ActivityChoice {
  role: string;
  userId: string;
  action: string;
  from: string;
  to: string;
  unreadOnly: boolean;
}

const EVERYTHING: ActivityChoice = { role: "", userId: "", action: "", from: "", to: "", unreadOnly: false };

/** Both days belong to the choice. */
export function filterOf({ role, userId, action, from, to, unreadOnly }: ActivityChoice): ActivityFilter {
  // Spreading "" or false adds no key, so a blank choice or an invalid date leaves that condition
  // out. The last day is sent as the start of the day after: `to` "2026-03-10" becomes midnight of
  // 11 March.
  return {
    ...(role && { role }),
    ...(userId && { userId }),
    ...(action && { action }),
    ...(validBusinessDate(from) && { from: startOfDay(from) }),
    ...(validBusinessDate(to) && { to: startOfDay(nextBusinessDate(to)) }),
    unreadOnly,
  };
}

const NOTHING_READ: ActivityPage = { rows: [], total: 0, users: [] };

/** One page of the activity log, kept up to date. */
export function useActivityLog() {
  const [choice, setChoice] = useState(EVERYTHING);
  const [known, setLog] = useState<ActivityPage>();
  const log = known ?? NOTHING_READ;
  const [unread, setUnread] = useState(0);
  const [error, setError] = useState("");
  const filter = useMemo(() => filterOf(choice), [choice]);
  const [page, setPage] = usePageNumber([choice]);

  const loadAgain = useEvery(
    LOAD_EVERY_MS,
    () => loadPage(filter, page),
    (answer) => {
      // A string is a failure message. Returning here leaves rows and unread count as they were,
      // and the next good answer clears the message.
      if (typeof answer === "string") return setError(answer);
      setLog(answer.log);
      setUnread(answer.unread);
      setError("");
      // The log can shrink while a later page is open. Going back to page 1 avoids showing an
      // empty page past the end.
      if (page > pagesOf(answer.log.total, PAGE_SIZE, page).pageCount) setPage(1);
    },
    JSON.stringify([filter, page]),
  );
  // Removes the same function it added, so a new `loadAgain` replaces the old listener and does
  // not run beside it.
  useEffect(() => {
    window.addEventListener(ACTIVITY_UPDATED_EVENT, loadAgain);
    return () => window.removeEventListener(ACTIVITY_UPDATED_EVENT, loadAgain);
  }, [loadAgain]);

  return {
    choice,
    // Merges into the choice of the current render, so a control passes only the fields it
    // changes.
    choose: (changes: Partial<ActivityChoice>) => setChoice({ ...choice, ...changes }),
    filter,
    pages: { ...pagesOf(log.total, PAGE_SIZE, page), setPage },
    log,
    /** Whether it was ever read: an empty log and one that can't be read are two things. */
    isRead: known !== undefined,
    unread,
    error,
    setError,
  };
}

/** What stands on the page and how much is unread, or why that can't be said. */
async function loadPage(filter: ActivityFilter, page: number): Promise<{ log: ActivityPage; unread: number } | string> {
  const { activityQuery, activitySummary } = window.posDesktop ?? {};
  if (!activityQuery || !activitySummary) {
    return "Activity history is available in the desktop app. Restart the app after an update.";
  }
  try {
    // Both calls must succeed, or neither result is used, so rows and count come from the same
    // load. Page 3 asks from offset 100.
    const [log, { unread }] = await Promise.all([
      activityQuery({ ...filter, limit: PAGE_SIZE, offset: (page - 1) * PAGE_SIZE }),
      activitySummary(),
    ]);
    return { log, unread };
  } catch (failure) {
    return desktopMessage(failure, "The activity log could not be loaded.");
  }
}
