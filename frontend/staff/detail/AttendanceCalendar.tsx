/*
 * Shows one employee's month as day buttons, with a count for each status above them. It keeps no
 * state: month, marks and counts come from the caller, and a chosen month or a pressed day goes
 * back through onChoose and onMark. A new mark appears only when the caller passes changed marks.
 */
import type { AttendanceStatus } from "../../../shared/records/staff";
import { ATT_STATUS_CYCLE, attLabel, type Marks, type StaffMonth } from "../../../shared/staff/attendance";
import { Card, classes } from "../../kit";
import { markClass, STATUS_NAMES } from "../attendance/statusLook";
import { MonthFields } from "../forms/MonthFields";

interface Props {
  month: StaffMonth;
  onChoose(month: StaffMonth): void;
  /** The days of the month. */
  dates: readonly string[];
  marks: Marks;
  /**
   * To be counted over the same dates and marks as are passed here, or the figures would not fit
   * the days below them.
   */
  counts: Readonly<Record<AttendanceStatus, number>>;
  onMark(date: string): void;
}

/** An employee's days of a month, each a button that takes its mark a step on. */
export function AttendanceCalendar({ month, onChoose, dates, marks, counts, onMark }: Props) {
  return (
    <Card>
      <div className="mb-3 flex flex-wrap items-center gap-x-5 gap-y-2">
        <div className="staff-month">
          <MonthFields hideLabels value={month} onChange={onChoose} />
        </div>
        <ul aria-label="Days of the month" className="flex flex-wrap gap-x-4 gap-y-1">
          {ATT_STATUS_CYCLE.map((status) => (
            <li key={status} className="flex items-center gap-1.5">
              <span aria-hidden className={classes("att-swatch", markClass(status))} />
              {`${STATUS_NAMES[status]}: ${counts[status]}`}
            </li>
          ))}
        </ul>
      </div>
      <div className="flex flex-wrap gap-1.5">
        {dates.map((date, place) => (
          <Day key={date} date={date} day={place + 1} status={marks.get(date)} onMark={onMark} />
        ))}
      </div>
      <p className="mt-3 text-muted">Click any day to cycle: — → Present → Absent → Leave → Late → — (removes mark)</p>
    </Card>
  );
}

interface DayProps {
  date: string;
  day: number;
  status: AttendanceStatus | undefined;
  onMark(date: string): void;
}

function Day({ date, day, status, onMark }: DayProps) {
  // A time without a zone makes the browser read the date as local, which is also what getDay goes
  // by. A bare date would be read as midnight UTC, and west of Greenwich getDay would give the day
  // before. The count starts with 0 for Sunday, so 2025-03-07 gives 5. A Friday has the dashed
  // border only as long as it has no mark.
  const isFriday = new Date(`${date}T00:00:00`).getDay() === 5;
  return (
    <button
      type="button"
      title={`${date} — click to mark/change`}
      onClick={() => onMark(date)}
      className={classes("att-date", markClass(status), !status && isFriday && "border-dashed")}
    >
      <span className="block font-strong">{day}</span>
      <span className="block text-xs">{status ? attLabel[status] : "—"}</span>
    </button>
  );
}
