/*
 * Joins the month's fields, a legend and the grid for all active employees. The month lives in
 * view, where the reports read it too. The records of all months are grouped by employee and date,
 * and the grid looks up the shown days in them, so choosing another month needs no new grouping.
 */
import { useMemo } from "react";
import { ATT_STATUS_CYCLE, attLabel, datesOf, marksByEmployee } from "../../../shared/staff/attendance";
import { classes, FilterBar } from "../../kit";
import { MonthFields } from "../forms/MonthFields";
import type { Staff } from "../useStaff";
import type { StaffView } from "../useStaffView";
import { AttendanceGrid } from "./AttendanceGrid";
import { markClass, STATUS_NAMES } from "./statusLook";

/** Who was there on which day of a month. */
export function AttendanceTab({ staff, view }: { staff: Staff; view: StaffView }) {
  const { attendanceMonth } = view;
  // Groups again only when staff hands over a new array of records; one changed in place would
  // leave old marks on the screen.
  const marks = useMemo(() => marksByEmployee(staff.attendanceRecords), [staff.attendanceRecords]);
  return (
    <>
      <FilterBar>
        <div className="staff-month">
          <MonthFields
            hideLabels
            value={attendanceMonth}
            onChange={(month) => view.choose({ attendanceMonth: month })}
          />
        </div>
        <ul aria-label="Legend" className="ml-auto flex flex-wrap gap-x-4 gap-y-1 px-1">
          {ATT_STATUS_CYCLE.map((status) => (
            <li key={status} className="flex items-center gap-1.5">
              <span aria-hidden className={classes("att-swatch", markClass(status))} />
              {`${attLabel[status]} = ${STATUS_NAMES[status]}`}
            </li>
          ))}
        </ul>
      </FilterBar>
      <AttendanceGrid staff={staff} marks={marks} dates={datesOf(attendanceMonth)} />
      <p className="text-page-muted">Click any cell to cycle: — → Present → Absent → Leave → Late → — (removes mark)</p>
    </>
  );
}
