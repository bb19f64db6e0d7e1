/*
 * Hands the staff's records out to the four reports, of which only the attendance report also gets
 * the month; the lists of salaries and advances go on unfiltered.
 */
import type { StaffMonth } from "../../../shared/staff/attendance";
import type { Staff } from "../useStaff";
import { AdvanceReport } from "./AdvanceReport";
import { AttendanceReport } from "./AttendanceReport";
import { EmployeeReport } from "./EmployeeReport";
import { SalaryReport } from "./SalaryReport";

/** The four reports, one below the other. */
export function StaffReports({ staff, month }: { staff: Staff; month: StaffMonth }) {
  const { employees, salaryRecords, advanceRecords, attendanceRecords } = staff;
  const names = new Map(employees.map(({ id, name }) => [id, name]));
  // Records name their employee by id alone. One whose employee is no longer in the list gets a
  // dash.
  const nameOf = (employeeId: string) => names.get(employeeId) ?? "—";
  return (
    <div className="flex flex-col gap-5">
      <EmployeeReport employees={employees} />
      <SalaryReport salaries={salaryRecords} nameOf={nameOf} />
      <AdvanceReport advances={advanceRecords} nameOf={nameOf} />
      <AttendanceReport employees={employees} records={attendanceRecords} month={month} />
    </div>
  );
}
