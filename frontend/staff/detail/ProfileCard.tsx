/*
 * Draws the head of an employee's page: avatar, name and status, job and joining date, and three
 * figures beside them. The base salary is read from the employee, while the advance due and the
 * days present are worked out by EmployeeDetail from the records. Nothing is kept here.
 */
import type { Employee } from "../../../shared/records/staff";
import { currency, fmtDate } from "../../../shared/staff/staffText";
import { DottedTexts } from "../../kit";
import { Avatar } from "../lists/Avatar";
import { EmployeeStatus } from "../lists/EmployeeStatus";

interface Props {
  emp: Employee;
  /**
   * What was given less what was repaid, over all of the employee's advances.
   */
  advanceDue: number;
  /** In the month that the attendance shows. */
  daysPresent: number;
}

/** Who it is, and how the shop stands with them. */
export function ProfileCard({ emp, advanceDue, daysPresent }: Props) {
  // Each label doubles as the key of its figure and must stay unique.
  const figures = [
    ["Base Salary", currency(emp.baseSalary)],
    ["Advance Due", currency(advanceDue)],
    ["Days Present", daysPresent],
  ] as const;
  return (
    <section aria-label="Employee" className="card flex items-center gap-3.5 px-3.5 py-2.5">
      <Avatar employee={emp} />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <h2 title={emp.name} className="truncate text-lg font-strong">
            {emp.name}
          </h2>
          <EmployeeStatus status={emp.status} />
        </div>
        <p className="truncate">
          <DottedTexts texts={[emp.designation, emp.department]} />
        </p>
        <p className="truncate text-sm text-muted">{`${emp.employeeId} · Joined ${fmtDate(emp.joinDate)}`}</p>
      </div>
      <dl className="flex gap-7">
        {figures.map(([label, value]) => (
          <div key={label} className="text-right">
            <dt className="stat-label">{label}</dt>
            <dd className="text-lg font-strong">{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
