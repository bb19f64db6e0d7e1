/*
 * Draws a month as a table in which a press on a day moves that employee's mark one step on. For
 * drawing, the marks come ready by employee and date, while a press looks its record up in staff
 * and leaves the step to useCycle, which has staff store or remove it. A single day button is
 * reachable with Tab; its place follows the focus, and pressKey moves the focus by reading the
 * table's own rows and cells.
 */
import { type KeyboardEvent, useState } from "react";
import { localDay } from "../../../shared/day/businessDay";
import type { Employee } from "../../../shared/records/staff";
import { ATT_STATUS_CYCLE, attLabel, countMarks, type Marks } from "../../../shared/staff/attendance";
import { classes } from "../../kit";
import type { Staff } from "../useStaff";
import { markClass, STATUS_NAMES } from "./statusLook";
import { useCycle } from "./useCycle";

interface Props {
  staff: Staff;
  marks: ReadonlyMap<string, Marks>;
  /** The days of the shown month. */
  dates: readonly string[];
}

/** A row for everybody who works here, and in it a button for each day. */
export function AttendanceGrid({ staff, marks, dates }: Props) {
  // Only active employees get a row; the marks of others are not drawn.
  const active = staff.employees.filter(({ status }) => status === "active");
  const cycleAtt = useCycle(staff);
  // Read once, when the grid is mounted, and kept for its later drawings.
  const [today] = useState(() => localDay(new Date()));
  /** Where Tab enters the grid, whose arrow keys do the rest: first at today. */
  const [entry, setEntry] = useState({ id: "", date: today });
  // The remembered employee may have left the list, and another month may be shown. Falling back
  // to the first row and the first day keeps one button at tabIndex 0; without it Tab would skip
  // the grid. With 2025-03-31 remembered and April shown, the entry is 2025-04-01.
  const entryId = active.some(({ id }) => id === entry.id) ? entry.id : active[0]?.id;
  const entryDate = dates.includes(entry.date) ? entry.date : dates[0];

  const press = ({ id }: Employee, date: string) => {
    // Undefined when the day has no mark. cycleAtt takes this only as the shown mark: a step given
    // moments ago and not drawn yet goes before it.
    const known = staff.attendanceRecords.find((mark) => mark.employeeId === id && mark.date === date);
    void cycleAtt(id, date, known?.status);
  };

  return (
    <div className="card list-frame att-frame">
      <table aria-label="Attendance" className="att-grid">
        <thead>
          <tr>
            <th scope="col" className="list-head">
              Employee
            </th>
            {dates.map((date, place) => (
              <th key={date} scope="col" aria-current={date === today ? "date" : undefined} className="list-head">
                {place + 1}
              </th>
            ))}
            {ATT_STATUS_CYCLE.map((status) => (
              <th key={status} scope="col" title={STATUS_NAMES[status]} className="list-head">
                {attLabel[status]}
              </th>
            ))}
          </tr>
        </thead>
        <tbody onKeyDown={pressKey}>
          {active.map((employee) => {
            // Undefined for an employee without any record, whose days are then drawn as dots.
            const own = marks.get(employee.id);
            const counts = countMarks(dates, own);
            return (
              <tr key={employee.id}>
                <th scope="row" title={employee.name} className="list-cell">
                  <div className="truncate font-semibold">{employee.name}</div>
                  <div className="truncate text-sm font-normal text-muted">{employee.designation}</div>
                </th>
                {dates.map((date) => {
                  const status = own?.get(date);
                  return (
                    <td key={date} className="border-t border-line">
                      <button
                        type="button"
                        title={date}
                        aria-label={`${employee.name}, ${date}: ${status ? STATUS_NAMES[status] : "no mark"}`}
                        tabIndex={employee.id === entryId && date === entryDate ? 0 : -1}
                        onFocus={() => setEntry({ id: employee.id, date })}
                        onClick={() => press(employee, date)}
                        className={classes("att-day", markClass(status))}
                      >
                        {status ? attLabel[status] : "·"}
                      </button>
                    </td>
                  );
                })}
                {ATT_STATUS_CYCLE.map((status) => (
                  <td key={status} className="border-t border-line text-center font-semibold">
                    {counts[status]}
                  </td>
                ))}
              </tr>
            );
          })}
        </tbody>
      </table>
    </div>
  );
}

const STEPS: Partial<Record<string, readonly [down: number, right: number]>> = {
  ArrowLeft: [0, -1],
  ArrowRight: [0, 1],
  ArrowUp: [-1, 0],
  ArrowDown: [1, 0],
};

/** The arrows go from day to day, and from one employee to the next. Enter that is held down is one press. */
function pressKey(event: KeyboardEvent<HTMLTableSectionElement>): void {
  // A browser turns each repeated Enter on a button into another click, so a held key would run
  // through the marks.
  if (event.key === "Enter" && event.repeat) event.preventDefault();
  const step = STEPS[event.key];
  const cell = (event.target as Element).closest("td");
  const row = cell?.closest("tr");
  if (!step || !cell || !row) return;
  // Keeps the arrow key from scrolling the frame, at the edge of the grid too.
  event.preventDefault();
  const [down, right] = step;
  // The name is cell 0, so day 1 is cell 1, and the counts follow the last day. Left of day 1 is
  // the name and right of the last day is a count; neither holds a button, so the focus stays
  // where it is. Above the first row the index is -1 and below the last it is past the end, and
  // both give undefined.
  const next = event.currentTarget.rows[row.sectionRowIndex + down]?.cells[cell.cellIndex + right];
  next?.querySelector("button")?.focus();
}
