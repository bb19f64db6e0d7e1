/*
 * Counts each active employee's attendance marks over one month and shows them as a table. The
 * records are grouped by employee first, then counted against the dates of the month, and the
 * columns merely read the finished rows.
 */
import type { AttendanceRecord, AttendanceStatus, Employee } from "../../../shared/records/staff";
import { countMarks, datesOf, marksByEmployee, type StaffMonth } from "../../../shared/staff/attendance";
import { monthText } from "../../../shared/staff/staffText";
import { type Column, LongText } from "../../kit";
import { ReportSection } from "./ReportSection";

interface Row {
  employee: Employee;
  counts: Readonly<Record<AttendanceStatus, number>>;
  /**
   * The number of dates that `datesOf` gives for the month, so it is the same in each row and
   * doesn't depend on any marks.
   */
  workingDays: number;
}

/**
 * The title is also the key, so no two of these columns may share one.
 */
const days = (title: string, of: (row: Row) => number): Column<Row> => ({
  key: title,
  title,
  width: "8rem",
  right: true,
  cell: of,
});

/**
 * No column depends on the props, so the table gets the same array at each drawing.
 */
const COLUMNS: readonly Column<Row>[] = [
  { key: "employee", title: "Employee", cell: ({ employee }) => <LongText>{employee.name}</LongText> },
  { key: "department", title: "Department", width: "9rem", cell: ({ employee }) => employee.department },
  days("Present Days", ({ counts }) => counts.present),
  days("Absent Days", ({ counts }) => counts.absent),
  days("Leave Days", ({ counts }) => counts.leave),
  days("Late Arrivals", ({ counts }) => counts.late),
  days("Working Days", ({ workingDays }) => workingDays),
];

interface Props {
  employees: readonly Employee[];
  records: readonly AttendanceRecord[];
  month: StaffMonth;
}

/** The days of everybody who works here, in the month that the attendance shows. */
export function AttendanceReport({ employees, records, month }: Props) {
  const marks = marksByEmployee(records);
  const dates = datesOf(month);
  // The rows start from the employees, not from the records, so somebody without a mark still gets
  // one. Inactive employees are left out even if they have marks in this month.
  const rows = employees
    .filter(({ status }) => status === "active")
    .map((employee) => ({
      employee,
      counts: countMarks(dates, marks.get(employee.id)),
      workingDays: dates.length,
    }));
  return (
    <ReportSection
      title={`Attendance Report — ${monthText(month)}`}
      columns={COLUMNS}
      rows={rows}
      rowKey={({ employee }) => employee.id}
    />
  );
}
