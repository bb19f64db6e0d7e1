/*
 * Turns a page of activity entries into table rows and reports which entry somebody wants to open.
 * It keeps no state: read marks, rows and the empty text all come from the caller. The wording
 * comes from the activity text helpers, so sign-ins and record changes share the same columns and
 * differ only in title, icon and second line.
 */
import { ArrowRight, FileText, LogIn, LogOut } from "lucide-react";
import type { ShownActivity } from "../../../shared/bridge/activityMethods";
import { formatDateTime, readableId } from "../../core/text/format";
import { Button, type Column, DataTable, EmptyState, TwoLines } from "../../kit";
import { actorPlace, entityLabel, isSession, summaryLine } from "./activityText";

interface Props {
  entries: readonly ShownActivity[];
  /** What stands in place of entries where there are none. */
  empty: string;
  onOpen(entry: ShownActivity): void;
}

export function ActivityTable({ entries, empty, onOpen }: Props) {
  const columns: Column<ShownActivity>[] = [
    { key: "time", title: "Date & time", width: "9.5rem", cell: (entry) => <Time entry={entry} /> },
    { key: "user", title: "Changed by", width: "13rem", cell: (entry) => <Actor entry={entry} /> },
    { key: "activity", title: "Activity", cell: (entry) => <Activity entry={entry} /> },
    {
      key: "details",
      title: "Details",
      width: "9rem",
      // The visible text is the same in each row, so the label adds the entry's title for screen
      // readers.
      cell: (entry) => (
        <Button
          variant="quiet"
          size="sm"
          className="-ml-1.5"
          aria-label={`View details of ${titleOf(entry)}`}
          onClick={() => onOpen(entry)}
        >
          View details
          <ArrowRight aria-hidden />
        </Button>
      ),
    },
  ];
  // An empty `empty` text stays "" here, so no empty state is drawn while the caller has nothing
  // to say yet.
  return (
    <DataTable
      label="Recent activity"
      columns={columns}
      rows={entries}
      rowKey={(entry) => entry.id}
      standsOut={(entry) => !entry.read}
      empty={empty && <EmptyState icon={FileText} title={empty} />}
    />
  );
}

function Time({ entry }: { entry: ShownActivity }) {
  // Relies on `formatDateTime` putting ", " between date and time. With another separator the
  // whole text would land in `date` and the second line would be blank.
  const [date, time] = formatDateTime(entry.createdAt).split(", ");
  return (
    <div className="flex gap-2">
      <span className="mt-1.25 size-2 flex-none">{!entry.read && <UnreadDot />}</span>
      <div>
        {date}
        <div className="text-sm text-muted">{time}</div>
      </div>
    </div>
  );
}

function UnreadDot() {
  return <span role="img" title="Unread" aria-label="Unread" className="block size-2 rounded-full bg-focus" />;
}

function Actor({ entry }: { entry: ShownActivity }) {
  // The tooltip explains the gap only where neither role nor counter is known. An unknown role
  // with a counter shows the usual place text.
  const isUnknown = entry.userRole === "unknown" && !entry.counter;
  const place = actorPlace(entry).join(" · ");
  return (
    <div title={isUnknown ? "This older entry did not save the staff role." : place}>
      <TwoLines main={entry.userName || "System"} sub={place} />
    </div>
  );
}

/**
 * A session's title already is its summary, so the second line is left out there instead of saying
 * the same twice.
 */
function Activity({ entry }: { entry: ShownActivity }) {
  const Icon = iconOf(entry);
  return (
    <div className="flex gap-2.5 py-1.5">
      <Icon size={16} className="mt-px flex-none text-accent" aria-hidden />
      <div className="min-w-0">
        <div className="truncate font-semibold">{titleOf(entry)}</div>
        {!isSession(entry) && (
          <div className="line-clamp-2 text-sm whitespace-normal text-muted">
            {entry.action === "deleted" && <span className="text-bad">Deleted · </span>}
            {readableId(summaryLine(entry))}
          </div>
        )}
      </div>
    </div>
  );
}

const titleOf = (entry: ShownActivity) => (isSession(entry) ? summaryLine(entry) : entityLabel(entry));

function iconOf(entry: ShownActivity) {
  // Among sessions only "logout" gets its own icon. A session action with another name falls to
  // the sign-in icon.
  if (!isSession(entry)) return FileText;
  return entry.action === "logout" ? LogOut : LogIn;
}
