/*
 * Edits a short list of clock times that the parent owns: each change goes out through `onChange`
 * as a whole list, and nothing is kept or checked here. Doubled or empty times can therefore stand
 * in the fields until `scheduledTimes` turns them down on saving.
 */
import { Plus, X } from "lucide-react";
import { Button, IconButton, TextField } from "../../kit";

/**
 * As many as `USUAL` holds, so whenever a time can be added at least one usual time is free: after
 * "11:00" alone comes "14:00".
 */
const MOST = 3;
/** Between the busy hours of a shop. */
const USUAL = ["11:00", "14:00", "22:00"];
const LATE = "23:00";

interface Props {
  times: readonly string[];
  onChange(times: string[]): void;
}

/** The times of day at which backups are made. */
export function BackupTimes({ times, onChange }: Props) {
  // Without `by` the time is removed: from 11:00, 14:00 and 22:00, `replace(1)` leaves 11:00 and
  // 22:00, while `replace(1, "15:00")` swaps the middle one. The list passed in is never altered.
  const replace = (place: number, ...by: string[]) =>
    onChange([...times.slice(0, place), ...by, ...times.slice(place + 1)]);
  return (
    <fieldset className="grid gap-2">
      <legend className="field-label">{`Backup times (${times.length}/${MOST})`}</legend>
      <div className="flex flex-wrap items-end gap-3">
        {times.map((time, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a time that is typed has no other name than its place
          <div key={place} className="flex items-end gap-1">
            <TextField
              label={`Time ${place + 1}`}
              aria-label={`Backup time ${place + 1}`}
              type="time"
              value={time}
              onChange={(typed) => replace(place, typed)}
            />
            {times.length > 1 && (
              <IconButton
                icon={X}
                label={`Remove backup time ${place + 1}`}
                onClick={() => replace(place)}
                className="mb-1"
              />
            )}
          </div>
        ))}
      </div>
      <div className="flex flex-wrap gap-2">
        {times.length < MOST && (
          <Button
            size="sm"
            icon={Plus}
            onClick={() => onChange([...times, USUAL.find((time) => !times.includes(time)) ?? LATE])}
          >
            Add time
          </Button>
        )}
        <Button size="sm" onClick={() => onChange(USUAL)}>
          Use 11 AM, 2 PM & 10 PM
        </Button>
      </div>
      <p className="text-sm text-muted">Up to 3 different times, using this PC's local clock.</p>
    </fieldset>
  );
}
