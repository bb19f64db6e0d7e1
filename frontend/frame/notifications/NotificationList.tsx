/*
 * Shows the notifications in a card over the page, with buttons to read or clear them all. The
 * caller passes in its own useNotifications result and gets the pressed row back, so nothing is
 * loaded here. The only state is how many rows are drawn; it starts over each time the list is
 * mounted.
 */
import { BellRing } from "lucide-react";
import { type UIEvent, useState } from "react";
import { grouped } from "../../../shared/money/grouped";
import { Button, ConfirmationCard } from "../../kit";
import type { Notification } from "./buildNotifications";
import { NotificationRow } from "./NotificationRow";
import type { useNotifications } from "./useNotifications";

/** A catalogue without stock has thousands of alerts: the list grows as somebody scrolls down. */
const STEP = 100;
/**
 * How many pixels before the end the next rows are added, so that scrolling doesn't run into a
 * gap.
 */
const NEAR_END = 600;

interface Props {
  notifications: ReturnType<typeof useNotifications>;
  onOpen(notification: Notification): void;
  onClose(): void;
}

/** Every notification, over the page. */
export function NotificationList({ notifications, onOpen, onClose }: Props) {
  const { list, unread, readAll, clearAll } = notifications;
  const [shown, setShown] = useState(STEP);

  const growNearEnd = ({ currentTarget }: UIEvent<HTMLElement>) => {
    const { scrollTop, clientHeight, scrollHeight } = currentTarget;
    // In a view 400 high with 6,000 of content, the list grows once scrollTop passes 5,000, from
    // 100 rows to 200. The count may overshoot the list's length, which slice tolerates; from then
    // on it stays put.
    if (shown < list.length && scrollTop + clientHeight > scrollHeight - NEAR_END) setShown(shown + STEP);
  };

  return (
    <ConfirmationCard
      title="Notifications"
      description={`${grouped(unread)} unread`}
      icon={BellRing}
      tone="info"
      wide
      dismissOnOverlay
      onCancel={onClose}
    >
      <div className="flex items-center gap-2">
        <Button size="sm" onClick={readAll}>
          Read all
        </Button>
        <Button size="sm" onClick={clearAll}>
          Clear all
        </Button>
        <span className="ml-auto text-muted">{grouped(list.length)} total</span>
      </div>
      {list.length === 0 ? (
        <p className="py-10 text-center text-muted">No notifications.</p>
      ) : (
        <ul className="max-h-[60vh] overflow-y-auto rounded-xl border border-border" onScroll={growNearEnd}>
          {list.slice(0, shown).map((notification) => (
            <NotificationRow key={notification.id} notification={notification} full onOpen={onOpen} />
          ))}
        </ul>
      )}
    </ConfirmationCard>
  );
}
