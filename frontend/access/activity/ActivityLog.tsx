/*
 * Draws the activity log page and handles its two actions, marking entries as read and exporting
 * them. The hook holds the filter choice, the page number and the last answer from the desktop
 * bridge, while this component adds only the opened entry and the export state. Both actions run
 * through one wrapper that puts a failure into the hook's error line. Marking as read hands no
 * data back: it sends a window event, and the hook listens for that event and loads again.
 */
import { CheckCheck, History } from "lucide-react";
import { useState } from "react";
import type { ActivityMethods, ShownActivity } from "../../../shared/bridge/activityMethods";
import { grouped } from "../../../shared/money/grouped";
import { desktopMessage } from "../../core/desktopMessage";
import { ACTIVITY_UPDATED_EVENT } from "../../core/store/activityUpdated";
import { Badge, Button, ErrorLine, Page, PaginationBar, useFeatureGuard } from "../../kit";
import { ExportButtons, type ExportFormat, saveTable } from "../../printing";
import { ActivityDetails } from "./ActivityDetails";
import { ActivityFilters } from "./ActivityFilters";
import { ActivityTable } from "./ActivityTable";
import { activityCsv } from "./activityCsv";
import { collectActivity } from "./collectActivity";
import { useActivityLog } from "./useActivityLog";

/** Who changed what in the shop, and when. */
export function ActivityLog() {
  const { choice, choose, filter, pages, log, isRead, unread, error, setError } = useActivityLog();
  const [opened, open] = useState<ShownActivity | null>(null);
  const [isExporting, setExporting] = useState(false);
  const may = useFeatureGuard("Activity Log");

  // A failed `work` ends here as a message, so a caller that awaits this goes on to its next
  // statement either way.
  const orSay = async (work: () => Promise<void>) => {
    try {
      await work();
    } catch (failure) {
      setError(`Error: ${desktopMessage(failure, "The activity log could not be reached.")}`);
    }
  };
  const markRead = (entries: Parameters<ActivityMethods["activityMarkRead"]>[0]) =>
    orSay(async () => {
      // The event must come after this call has settled, or the reload could fetch the old read
      // marks. A rejected call skips the event. Without the bridge the optional call gives
      // undefined and the event is still sent.
      await window.posDesktop?.activityMarkRead?.(entries);
      window.dispatchEvent(new Event(ACTIVITY_UPDATED_EVENT));
    });

  const exportHistory = async (format: ExportFormat) => {
    const activityQuery = window.posDesktop?.activityQuery;
    if (!activityQuery || !may("export")) return;
    setExporting(true);
    await orSay(async () => {
      // Asks with the filter but not the page, so the export holds every matching entry and not
      // just those on screen.
      const csv = activityCsv(await collectActivity(activityQuery, filter));
      await saveTable(format, "Activity Log", {
        title: "Activity Log",
        filename: "activity-log.csv",
        csv,
        isPlain: true,
      });
    });
    // Also reached after a failed export, because `orSay` catches. Otherwise "Mark as read" would
    // stay disabled.
    setExporting(false);
  };

  // The table's empty text depends on what is known: after a first answer it says nothing matched,
  // after a failure without one it says the log could not be read, and before either it is "".
  return (
    <Page
      title="Activity Log"
      badge={unread > 0 && <Badge tone="accent">{`${grouped(unread)} unread`}</Badge>}
      subtitle="Track changes, staff activity and sign-ins."
      actions={
        <>
          <Button
            icon={CheckCheck}
            title="Mark all entries matching the current filters as read"
            disabled={isExporting || log.total === 0 || unread === 0}
            onClick={() => markRead({ ...filter, all: true })}
          >
            Mark as read
          </Button>
          <ExportButtons disabled={log.total === 0} onExport={exportHistory} />
        </>
      }
    >
      <ErrorLine>{error}</ErrorLine>
      <RetentionNote />
      <ActivityFilters choice={choice} onChoose={choose} users={log.users} />
      <div className="flex items-baseline justify-between text-page-ink">
        <h2 className="font-strong">Recent activity</h2>
        {isRead && <span className="text-page-muted">{`${grouped(log.total)} entries`}</span>}
      </div>
      <ActivityTable
        entries={log.rows}
        empty={(isRead && "No matching activity.") || (error && "The activity could not be read.")}
        onOpen={(entry) => {
          // Keeps the entry as it was when pressed, so the details stay open even when the reload
          // below replaces the rows or drops this one under the unread filter.
          open(entry);
          void markRead({ ids: [entry.id] });
        }}
      />
      <PaginationBar pages={pages} itemLabel="entries" />
      {opened && <ActivityDetails entry={opened} onClose={() => open(null)} />}
    </Page>
  );
}

function RetentionNote() {
  return (
    <section aria-label="Automatic activity cleanup" className="card flex items-center gap-2.5 px-3.5 py-2">
      <History size={16} className="flex-none text-accent" aria-hidden />
      <div>
        <p className="font-strong">Activity history: last 30 days</p>
        <p className="text-sm text-muted">
          History cannot be deleted manually. Entries older than 30 days are removed automatically. Sales, stock and
          customer records are kept.
        </p>
      </div>
    </section>
  );
}
