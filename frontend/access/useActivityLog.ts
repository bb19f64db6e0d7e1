/*
 * Loads one page of the activity log through the desktop bridge, along with the unread count, and
 * holds the filter choice that decides what is asked for. A change of filter or page restarts the
 * loading, which then repeats every 30 seconds and at each activity event. Each request takes a
 * number, so that a slow answer can't overwrite a newer one.
 */
import { useEffect, useMemo, useState } from "react";
import type { ActivityFilter, ActivityPage } from "../../shared/bridge/activityMethods";
import { nextBusinessDate, startOfDay, validBusinessDate } from "../../shared/businessDay";
import { ACTIVITY_UPDATED_EVENT } from "../core/activityUpdated";
import { desktopMessage } from "../core/desktopMessage";

export const PAGE_SIZE = 50;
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
  // Empty texts and invalid dates leave their key out. The last day reaches to the start of the
  // next: 2025-03-10 in both fields gives the start of the 10th and of the 11th.
  return {
    ...(role && { role }),
    ...(userId && { userId }),
    ...(action && { action }),
    ...(validBusinessDate(from) && { from: startOfDay(from) }),
    ...(validBusinessDate(to) && { to: startOfDay(nextBusinessDate(to)) }),
    unreadOnly,
  };
}

/** One page of the activity log, kept up to date. */
export function useActivityLog() {
  const [choice, setChoice] = useState(EVERYTHING);
  const [page, setPage] = useState(1);
  const [log, setLog] = useState<ActivityPage>({ rows: [], total: 0, users: [] });
  const [unread, setUnread] = useState(0);
  const [error, setError] = useState("");
  // A new object at each render would restart the effect, and its answer would cause the next
  // render.
  const filter = useMemo(() => filterOf(choice), [choice]);

  useEffect(() => {
    const { activityQuery, activitySummary } = window.posDesktop ?? {};
    if (!activityQuery || !activitySummary) {
      setError("Activity history is available in the desktop app. Restart the app after an update.");
      return;
    }
    let newest = 0;
    const load = async () => {
      newest += 1;
      const turn = newest;
      try {
        const [answer, summary] = await Promise.all([
          activityQuery({ ...filter, limit: PAGE_SIZE, offset: (page - 1) * PAGE_SIZE }),
          activitySummary(),
        ]);
        if (turn !== newest) return;
        setLog(answer);
        setUnread(summary.unread);
        setError("");
        // The log can shrink: page 2 with a total of 50 no longer exists, so the first is loaded.
        if (page > pageCountOf(answer.total)) setPage(1);
      } catch (failure) {
        if (turn === newest) setError(desktopMessage(failure, "The activity log could not be loaded."));
      }
    };
    void load();
    const timer = setInterval(load, LOAD_EVERY_MS);
    window.addEventListener(ACTIVITY_UPDATED_EVENT, load);
    return () => {
      // NaN equals nothing and stays NaN when raised by one, so answers still under way are
      // dropped, failures too.
      newest = Number.NaN;
      clearInterval(timer);
      window.removeEventListener(ACTIVITY_UPDATED_EVENT, load);
    };
  }, [filter, page]);

  return {
    choice,
    choose(changes: Partial<ActivityChoice>) {
      setChoice({ ...choice, ...changes });
      setPage(1);
    },
    filter,
    page,
    setPage,
    pageCount: pageCountOf(log.total),
    log,
    unread,
    error,
    setError,
  };
}

const pageCountOf = (total: number) => Math.max(1, Math.ceil(total / PAGE_SIZE));
