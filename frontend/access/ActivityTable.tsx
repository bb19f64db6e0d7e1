/*
 * Lists activity entries in a table with a fixed layout, one row per entry, and hands the clicked
 * entry back through onOpen. Rows are keyed by the entry's id, and unread ones get a tinted
 * background and a dot. Nothing is stored here: order, filtering and the read flag all come in
 * with the entries, and an empty list shows a notice under the header.
 */
import { ArrowRight, FileText, LogIn, LogOut } from "lucide-react";
import type { ShownActivity } from "../../shared/bridge/activityMethods";
import { formatDateTime, readableId } from "../core/format";
import { Button, classes, ds, EmptyState } from "../frame/kit";
import { actorRole, entityLabel, isSession, summaryLine } from "./activityText";

/**
 * Pairs of heading and width class. The table layout is fixed, so Activity, which has no width,
 * takes whatever the other three leave. The order must match the cells in Row.
 */
const COLUMNS = [
  ["Date & time", "w-38"],
  ["Changed by", "w-52"],
  ["Activity", ""],
  ["Details", "w-36"],
];

interface Props {
  entries: readonly ShownActivity[];
  onOpen(entry: ShownActivity): void;
}

export function ActivityTable({ entries, onOpen }: Props) {
  return (
    <div className="card list-frame">
      <table aria-label="Recent activity" className="w-full table-fixed">
        <thead>
          <tr>
            {COLUMNS.map(([title, width]) => (
              <th key={title} scope="col" className={classes(ds.tableTh, "sticky top-0 z-1", width)}>
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {entries.map((entry) => (
            <Row key={entry.id} entry={entry} onOpen={() => onOpen(entry)} />
          ))}
        </tbody>
      </table>
      {entries.length === 0 && <EmptyState icon={FileText} title="No matching activity." />}
    </div>
  );
}

function Row({ entry, onOpen }: { entry: ShownActivity; onOpen(): void }) {
  // Relies on formatDateTime putting ", " between date and time: "A, B" gives A on the first line
  // and B below it. Without that separator the whole text lands in date and the second line stays
  // empty.
  const [date, time] = formatDateTime(entry.createdAt).split(", ");
  // The capital letter matters: JSX would read a lowercase name as an HTML tag rather than as this
  // variable.
  const Icon = iconOf(entry);
  return (
    <tr className={classes(ds.tableTr, !entry.read && "bg-soft")}>
      <td className={ds.tableTd}>
        <div className="flex gap-2">
          <span className="mt-1.25 size-2 flex-none">{!entry.read && <UnreadDot />}</span>
          <div>
            {date}
            <div className="text-sm text-muted">{time}</div>
          </div>
        </div>
      </td>
      <td className={ds.tableTd}>
        <div className="truncate font-semibold">{entry.userName || "System"}</div>
        <div
          className="truncate text-sm text-muted"
          title={entry.userRole === "unknown" ? "This older entry did not save the staff role." : undefined}
        >
          {actorRole(entry)}
        </div>
      </td>
      <td className={classes(ds.tableTd, "py-1.5")}>
        <div className="flex gap-2.5">
          <Icon size={16} className="mt-px flex-none text-accent" aria-hidden />
          <div className="min-w-0">
            <div className="truncate font-semibold">{isSession(entry) ? summaryLine(entry) : entityLabel(entry)}</div>
            {!isSession(entry) && (
              <div className="line-clamp-2 text-sm text-muted">{readableId(summaryLine(entry))}</div>
            )}
          </div>
        </div>
      </td>
      <td className={ds.tableTd}>
        <Button variant="quiet" size="sm" className="-ml-2" onClick={onOpen}>
          View details
          <ArrowRight aria-hidden />
        </Button>
      </td>
    </tr>
  );
}

/**
 * The dot carries meaning by colour alone, so the image role and label give screen readers the
 * same information.
 */
function UnreadDot() {
  return <span role="img" title="Unread" aria-label="Unread" className="block size-2 rounded-full bg-focus" />;
}

/**
 * Session entries other than "logout" all get the sign-in icon; everything outside a session gets
 * the document icon.
 */
function iconOf(entry: ShownActivity) {
  if (!isSession(entry)) return FileText;
  return entry.action === "logout" ? LogOut : LogIn;
}
