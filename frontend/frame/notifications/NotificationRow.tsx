/*
 * Draws one notification as a list item that is a single button, for both the preview and the full
 * list. The short form cuts the message to two lines and marks unread with a blue dot; the full
 * form shows it whole with a "New" badge. A press only hands the notification to the caller, which
 * has to mark it as read.
 */
import { Badge, classes } from "../../kit";
import type { Notification } from "./buildNotifications";

interface Props {
  notification: Notification;
  /** With the whole message. */
  full?: boolean;
  onOpen(notification: Notification): void;
}

export function NotificationRow({ notification, full = false, onOpen }: Props) {
  const { type, title, message, read } = notification;
  // Every type other than "error" gets the amber dot.
  return (
    <li className="border-b border-line last:border-0">
      <button
        type="button"
        className="flex w-full gap-2.5 px-3.5 py-2.5 text-left hover:bg-soft focus-visible:-outline-offset-2"
        onClick={() => onOpen(notification)}
      >
        <Dot tone={type === "error" ? "red" : "amber"} />
        <span className="min-w-0 flex-1">
          <strong className="font-strong">{title}</strong>
          <span className={classes("text-muted", full ? "block" : "line-clamp-2")}>
            {/* An Urdu name at its beginning would turn the sentence round. */}
            <bdi dir="ltr">{message}</bdi>
          </span>
        </span>
        {!read && (full ? <Badge tone="accent">New</Badge> : <Dot tone="blue" label="Unread" />)}
      </button>
    </li>
  );
}

/**
 * Without a label the dot is mere decoration; with one, screen readers hear the words.
 */
function Dot({ tone, label }: { tone: "red" | "amber" | "blue"; label?: string }) {
  return (
    <span className={`tone tone-${tone} mt-1.5 size-2 flex-none rounded-full bg-(--tone)`}>
      {label && <span className="sr-only">{label}</span>}
    </span>
  );
}
