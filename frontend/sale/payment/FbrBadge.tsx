/*
 * Shows how many queued bills are pending or failed as one coloured badge, and lists the queue's
 * entries when the badge is pressed. The counts come from their own hook, while the rows are read
 * from the queue on a press of the badge or of Refresh, so an open list can lag behind the badge.
 * The panel opens once that read has answered, not at the press itself.
 */
import { X } from "lucide-react";
import { useRef, useState } from "react";
import type { FbrQueueEntry } from "../../../shared/bridge/fbrChannel";
import { isFbrEnabled, readFbrQueue } from "../../core/settings";
import { useStored } from "../../core/store/useStored";
import { formatTime, toDate } from "../../core/text/format";
import { Badge, Button, FloatingPanel, IconButton, usePressBeside } from "../../kit";
import { useFbrQueueCounts } from "../checkout/useFbrQueueCounts";

/** How the bills' way to the tax authority stands, and the list of what is under way. */
export function FbrBadge() {
  const isOn = useStored(isFbrEnabled);
  const { pending, failed } = useFbrQueueCounts(isOn);
  // Null is a closed panel and an empty array an open one with nothing queued, so no separate flag
  // says whether it is open.
  const [rows, setRows] = useState<readonly FbrQueueEntry[] | null>(null);
  const place = useRef<HTMLDivElement>(null);
  const close = () => setRows(null);
  usePressBeside(place, rows !== null, close);
  // Stands below the hooks, because React needs the same hooks in the same order when the setting
  // is switched while the badge is mounted.
  if (!isOn) return null;

  // Where that fails, what is shown stays as it is.
  const read = () => void readFbrQueue().then(setRows, () => undefined);
  // A failure outranks what waits: 2 failed and 5 pending read "FBR offline", while 0 failed and 5
  // pending read "FBR · 5".
  return (
    <div ref={place} className="flex-none">
      <button type="button" aria-expanded={rows !== null} onClick={() => (rows ? close() : read())}>
        <Badge tone={failed > 0 ? "bad" : pending > 0 ? "warn" : "good"}>
          {failed > 0 ? "FBR offline" : pending > 0 ? `FBR · ${pending}` : "FBR"}
        </Badge>
      </button>
      {rows && (
        <FloatingPanel label="FBR Queue" maxHeight={420} onClose={close} className="w-72">
          <header className="flex items-center justify-between border-b border-line py-2 pr-2 pl-3">
            <h3 className="font-strong">FBR Queue</h3>
            <IconButton icon={X} label="Close" data-popup-close className="size-6" onClick={close} />
          </header>
          {rows.length === 0 && <p className="px-3 py-6 text-center text-muted">Queue is empty</p>}
          <ul className="divide-y divide-line">
            {rows.map((row) => (
              <QueueRow key={`${row.kind} ${row.id}`} row={row} />
            ))}
          </ul>
          <footer className="sticky bottom-0 border-t border-line bg-card p-2">
            <Button size="sm" className="w-full" onClick={read}>
              Refresh status
            </Button>
          </footer>
        </FloatingPanel>
      )}
    </div>
  );
}

/**
 * A status that isn't listed here gets "warn" in QueueRow, so an unfamiliar one still shows with
 * its own text.
 */
const STATUS_TONES: Readonly<Record<string, "bad" | "good">> = { failed: "bad", sent: "good" };

function timeText(time: string): string {
  const date = toDate(time);
  return date ? formatTime(date) : "";
}

function QueueRow({ row }: { row: FbrQueueEntry }) {
  const { id, kind, status, queuedAt, lastError } = row;
  return (
    <li className="px-3 py-2">
      <p className="flex items-center gap-1.5">
        <span className="min-w-0 flex-1 truncate font-strong">{id}</span>
        <Badge>{kind === "sale" ? "Sale" : "Credit Note"}</Badge>
        <Badge tone={STATUS_TONES[status] ?? "warn"}>{status}</Badge>
      </p>
      <p className="text-sm text-muted">{timeText(queuedAt)}</p>
      {lastError && (
        <p title={lastError} className="truncate text-sm text-bad">
          {lastError}
        </p>
      )}
    </li>
  );
}
