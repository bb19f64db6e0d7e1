/*
 * Shows the form for automatic backups and passes each choice to `useSchedule`, which holds the
 * unsaved schedule and saves it on submit. The chosen mode decides which fields appear, and
 * `TIMES_OF` which of the three lists of times is edited. Switching modes only changes `mode`, so
 * the times and days entered for another mode are still there on coming back.
 */
import { CalendarClock } from "lucide-react";
import { Card, Segments, SelectField } from "../../kit";
import { SaveButton } from "../SaveButton";
import { BackupTimes } from "./BackupTimes";
import { TIMES_OF } from "./scheduledTimes";
import { type ScheduleSurroundings, useSchedule } from "./useSchedule";

const MODES = [
  { value: "off", text: "Off" },
  { value: "daily", text: "Daily" },
  { value: "weekly", text: "Weekly" },
  { value: "monthly", text: "Monthly" },
] as const;
/**
 * These full names are what `weeklyDays` holds; the buttons merely show the first three letters.
 */
const DAYS_OF_WEEK = ["Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Sunday"];
/**
 * Texts from "1" to "31", without a leading zero, because `scheduledTimes` accepts `monthlyDate`
 * only in that form.
 */
const DAYS_OF_MONTH = Array.from({ length: 31 }, (_, day) => String(day + 1));

/** When backups are made by themselves. */
export function ScheduleCard({ surroundings }: { surroundings: ScheduleSurroundings }) {
  // `surroundings` are values from other cards, which are sent to the host along with the
  // schedule.
  const { schedule, change, saving, save } = useSchedule(surroundings);
  const { mode, weeklyDays, monthlyDate } = schedule;
  // Days stand in the order they were pressed, not that of the week: with Friday chosen, pressing
  // Monday gives Friday, Monday, and pressing Friday again leaves Monday.
  const toggleDay = (day: string) =>
    change({ weeklyDays: weeklyDays.includes(day) ? weeklyDays.filter((each) => each !== day) : [...weeklyDays, day] });

  return (
    <Card title="Schedule" icon={CalendarClock} className="flex flex-col">
      <form
        noValidate
        className="flex flex-1 flex-col gap-3.5"
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load the page. As `noValidate`
          // turns its own checks off too, `save` is the one to judge the entries.
          event.preventDefault();
          save();
        }}
      >
        <div className="grid flex-1 content-start justify-items-start gap-3.5">
          <Segments
            label="How often backups are made"
            choices={MODES}
            value={mode}
            onChange={(chosen) => change({ mode: chosen })}
          />
          {mode === "weekly" && (
            <fieldset>
              <legend className="field-label">Days</legend>
              <div className="segments">
                {DAYS_OF_WEEK.map((day) => (
                  <button
                    key={day}
                    type="button"
                    aria-label={day}
                    aria-pressed={weeklyDays.includes(day)}
                    onClick={() => toggleDay(day)}
                    className="segment"
                  >
                    {day.slice(0, 3)}
                  </button>
                ))}
              </div>
            </fieldset>
          )}
          {mode === "monthly" && (
            <SelectField
              label="Day of Month"
              hint="For dates 29-31, shorter months use their last day."
              value={monthlyDate}
              onChange={(day) => change({ monthlyDate: day })}
            >
              {DAYS_OF_MONTH.map((day) => (
                <option key={day}>{day}</option>
              ))}
            </SelectField>
          )}
          {mode === "off" ? (
            <p className="text-muted">Automatic backups are disabled. Use "Backup Now" to create backups manually.</p>
          ) : (
            <>
              <BackupTimes times={schedule[TIMES_OF[mode]]} onChange={(times) => change({ [TIMES_OF[mode]]: times })} />
              <p className="text-sm text-muted">
                Keep Kavro POS running at the chosen times. A missed backup is caught up once when the app runs again;
                missed times are not queued separately.
              </p>
            </>
          )}
        </div>
        <SaveButton label="Save Schedule" {...saving} />
      </form>
    </Card>
  );
}
