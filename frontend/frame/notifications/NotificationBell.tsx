/*
 * Shows the number of unread notifications on a bell and opens either a short preview or the full
 * list, never both, since one view state says which is up. A single useNotifications call feeds
 * the badge, the preview and the list, so they agree after something is read or cleared. A
 * notification opened from either view takes the same way: it is marked as read, the view closes,
 * and its path goes to the caller.
 */
import { Bell } from "lucide-react";
import { useRef, useState } from "react";
import { grouped } from "../../../shared/money/grouped";
import { Button, FloatingPanel, IconButton } from "../../kit";
import type { Notification } from "./buildNotifications";
import { NotificationList } from "./NotificationList";
import { NotificationRow } from "./NotificationRow";
import { useNotifications } from "./useNotifications";

/**
 * How many rows the preview draws at most; the others are reached through "See all".
 */
const PREVIEWED = 4;

/** The bell of the title bar, with what it has to say. */
export function NotificationBell({ onOpen }: { onOpen(path: string): void }) {
  const notifications = useNotifications();
  // Undefined stands for closed.
  const [view, setView] = useState<"preview" | "list">();
  const bell = useRef<HTMLButtonElement>(null);
  const { list, unread, readAll, markRead } = notifications;

  const close = () => setView(undefined);
  const open = ({ id, path }: Notification) => {
    markRead(id);
    close();
    onOpen(path);
  };
  // The pressed button goes away with the preview, so the focus moves to the bell before the list
  // opens.
  const seeAll = () => {
    // The list gives the focus back to where it was.
    bell.current?.focus();
    setView("list");
  };

  // Pressing the bell while a view is open closes it. The badge stops at "9+" from 10 on, but the
  // label keeps the exact number, which is why the badge is hidden from screen readers. The
  // invisible button over the whole window catches a click beside the panel and stays out of the
  // tab order.
  return (
    <div className="relative">
      <IconButton
        ref={bell}
        icon={Bell}
        label={unread > 0 ? `Notifications, ${unread} unread` : "Notifications"}
        aria-expanded={view === "preview"}
        onClick={() => setView(view ? undefined : "preview")}
      />
      {unread > 0 && (
        <span
          aria-hidden
          className="tone tone-red pointer-events-none absolute -top-0.5 -right-1 min-w-4 rounded-full bg-(--tone) px-1 text-center text-2xs leading-4 font-strong text-white"
        >
          {unread > 9 ? "9+" : unread}
        </span>
      )}
      {view === "preview" && (
        <>
          <button
            type="button"
            tabIndex={-1}
            aria-label="Close notifications"
            className="fixed inset-0 z-50 cursor-default"
            onClick={close}
          />
          <FloatingPanel label="Notifications" className="w-80" onClose={close}>
            <header className="flex items-baseline justify-between border-b border-line px-3.5 py-2.5">
              <strong className="font-strong">Notifications</strong>
              <span className="text-sm text-muted">{grouped(unread)} unread</span>
            </header>
            {list.length === 0 ? (
              <p className="px-3.5 py-8 text-center text-muted">All clear — no alerts</p>
            ) : (
              <ul className="max-h-72 overflow-y-auto">
                {list.slice(0, PREVIEWED).map((notification) => (
                  <NotificationRow key={notification.id} notification={notification} onOpen={open} />
                ))}
              </ul>
            )}
            <footer className="flex justify-between border-t border-line px-2 py-1.5">
              <Button variant="quiet" size="sm" onClick={seeAll}>
                See all
              </Button>
              {list.length > 0 && (
                <Button variant="quiet" size="sm" onClick={readAll}>
                  Read all
                </Button>
              )}
            </footer>
          </FloatingPanel>
        </>
      )}
      {view === "list" && <NotificationList notifications={notifications} onOpen={open} onClose={close} />}
    </div>
  );
}
